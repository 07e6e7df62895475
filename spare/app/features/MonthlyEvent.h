#pragma once

#include "app/features/EventTimes.h"

namespace Dodi {

struct MonthlyEventConfig {
    std::int32_t DayNumberOfStart = 0; // day of the month, from 1
    std::int32_t DurationMinutes = 0;

    Base::TimeSpan Duration() const { return Base::TimeSpan::FromMinutes(DurationMinutes); }
    /// Returns the period of the event in the month of `now`, and whether it has begun.
    WeeklyEventConfig::Range GetDatesRange(Base::DateTime now) const;
    void Describe(Base::Fields& f) {
        f("DayNumberOfStart", DayNumberOfStart)("DurationMinutes", DurationMinutes, AnEventsLength);
    }
};

struct MonthlyEventSave {
    std::int32_t InstanceId = 0;
    FeatureEventState State = FeatureEventState::Inactive;
    std::int64_t startDateTimeTicks = 0, endDateTimeTicks = 0;

    Base::DateTime StartDateTime() const { return Base::DateTime(startDateTimeTicks); }
    Base::DateTime EndDateTime() const { return Base::DateTime(endDateTimeTicks); }
    bool Started() const { return startDateTimeTicks != 0; }
    void Describe(Base::Fields& f) {
        f("InstanceId", InstanceId)("State", State)("startDateTimeTicks", startDateTimeTicks)("endDateTimeTicks",
                                                                                              endDateTimeTicks);
    }
};

/// Event that begins on the same day of each month, like WeeklyEvent on a day of the week. The game doesn't use it: the
/// season pass, its only monthly event, has its own dates.
class MonthlyEvent {
public:
    explicit MonthlyEvent(const MonthlyEventConfig& config, MonthlyEventSave save = {}) : Config(config), Save(save) {}

    const MonthlyEventConfig Config;
    MonthlyEventSave Save;
    Base::Signal<FeatureEventState> StateChanged;

    bool IsInProcess() const {
        return Save.State == FeatureEventState::Active || Save.State == FeatureEventState::WaitingForDeactivation;
    }
    /// Ends an active event when its time is over. If there is no event, or the last one was closed, starts that of
    /// this month from its first day on, even if its time is over or it was closed before.
    void Refresh(Base::DateTime now);
    void CloseCurrentEvent() { SetState(FeatureEventState::Inactive); }

private:
    void SetState(FeatureEventState state);
};

} // namespace Dodi
