/*
 * Moves a monthly event between its states: Refresh starts and ends it by the clock, and SetState
 * stores each change and announces it.
 */
#include "spare/app/features/MonthlyEvent.h"

using Base::DateTime;
using Base::TimeSpan;

namespace Dodi {

auto MonthlyEventConfig::GetDatesRange(DateTime now) const -> WeeklyEventConfig::Range {
    // On the 20th, with a start day of 5, the offset is -15 days, which leads back to the 5th.
    const DateTime start = now.Date() + TimeSpan::FromDays(DayNumberOfStart - now.Day());
    return {now.Day() >= DayNumberOfStart, start, start + Duration()};
}

void MonthlyEvent::Refresh(DateTime now) {
    if (Save.State == FeatureEventState::Active && now > Save.EndDateTime())
        return SetState(FeatureEventState::WaitingForDeactivation);
    const auto [hasBegun, start, end] = Config.GetDatesRange(now);
    if (Save.State != FeatureEventState::Inactive || !hasBegun) return;
    ++Save.InstanceId;
    // The dates must be in the save before SetState, because that call tells the listeners.
    Save.startDateTimeTicks = start.Ticks();
    Save.endDateTimeTicks = end.Ticks();
    SetState(FeatureEventState::Active);
}

void MonthlyEvent::SetState(FeatureEventState state) {
    Save.State = state;
    StateChanged.Raise(state);
}

} // namespace Dodi
