#include "app/features/Invitations.h"

namespace Dodi {

using Base::TimeSpan;

static const TimeSpan Pause = TimeSpan::FromHours(20); // the next day, also for who comes a little earlier then
static const TimeSpan Silence = TimeSpan::FromDays(7);
static constexpr int Patience = 3;

/// A clock that was ahead keeps nobody silent for longer.
bool InvitationsStorage::MayCome(const std::string& feature, Base::DateTime now) const {
    const auto rest = Resting.find(feature);
    return rest == Resting.end() || now >= rest->second.End || rest->second.End - now > Silence;
}

void InvitationsStorage::HasCome(const std::string& feature, bool isRefused, Base::DateTime now) {
    Rest& rest = Resting[feature];
    rest.Refusals = isRefused ? rest.Refusals + 1 : 0;
    const bool isEnough = rest.Refusals >= Patience;
    if (isEnough) rest.Refusals = 0;
    rest.End = now + (isEnough ? Silence : Pause);
}

} // namespace Dodi
