#include "meta/home/Invitations.h"

namespace Dodi {

using Base::TimeSpan;

static const TimeSpan Pause = TimeSpan::FromHours(20); // the next day, also for who comes a little earlier then
static const TimeSpan Silence = TimeSpan::FromDays(7);
static constexpr int Patience = 3;

/// A clock that was ahead keeps nobody silent.
bool InvitationsStorage::MayCome(const std::string& feature, Base::DateTime now) const {
    const auto last = Last.find(feature);
    if (last == Last.end() || now < last->second.Time) return true;
    return now - last->second.Time >= (last->second.Refusals < Patience ? Pause : Silence);
}

void InvitationsStorage::HasCome(const std::string& feature, bool isRefused, Base::DateTime now) {
    Invitation& last = Last[feature];
    last = {now, isRefused ? last.Refusals % Patience + 1 : 0};
}

} // namespace Dodi
