#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"

#include <map>
#include <span>
#include <vector>

// Times of events, which take place on the same day and at the same hour of every week, or only of some weeks of the
// year. Weeks begin on Monday. All times are UTC, from a clock that a server has confirmed.
namespace Dodi {

/// Limits of config fields that say when an event begins: the day of the week (0 = Sunday), and the hour.
inline constexpr Base::FieldMarks AWeekday{.atLeast = 0, .atMost = 6}, AnHour{.atLeast = 0, .atMost = 23};
/// Limits of config fields that say how long an event is, in minutes: at most a year.
inline constexpr Base::FieldMarks AnEventsLength{.atMost = 366 * 24 * 60};

/// The weeks of a year in which an event takes place.
struct FeatureWeekStartInfo {
    enum class WeekStrategy { Ignore, OnlyOdd, OnlyEven, SelectedNumbers, CustomPeriod };
    friend ENUM_NAMES(WeekStrategy, Ignore, OnlyOdd, OnlyEven, SelectedNumbers, CustomPeriod);

    std::vector<std::int32_t> WeekNumbersInYear;
    WeekStrategy Strategy = WeekStrategy::Ignore;
    std::int32_t startWeekNumber = 0, period = 0; // CustomPeriod: first week, and weeks from one event to the next

    bool Allows(int week) const;
    void Describe(Base::Fields& f);
};

/// Time in the week at which an event begins.
struct FeatureStartEventTimeInfo {
    bool HasStartTime = true;                                 // false: it can begin at any time
    bool HasDuration = true;                                  // false: no end; only for single offers
    std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0; // day: 0 = Sunday
    bool SnapDurationToStartDay = false;                      // ends at the last midnight before its regular end
    std::int32_t EventDurationMinutes = 0;
    std::int32_t StartEventMinimumMinutesLeft = 0; // players can't join when less is left
    std::optional<FeatureWeekStartInfo> WeekStartInfo;

    /// Returns the start in the week of `currentTime`, or in the week before.
    Base::DateTime GetStartTime(bool isPreviousWeek, Base::DateTime currentTime) const;
    bool AllowForWeek(Base::DateTime now) const;
    /// Returns the number of the week. Weeks begin on Monday, and the first one of a year contains its first Thursday.
    static int GetIso8601WeekOfYear(Base::DateTime time);

    void Describe(Base::Fields& f);
};

/// Start and length of one event. The default value means that there is none: it begins in the far future.
struct EventWindow {
    Base::DateTime Start{3000, 1, 1};
    int DurationMinutes = -1, MinimumMinutesLeft = 0x7fffffff;
    int LongestMinutes = -1; // longest duration among all times of the feature

    Base::DateTime End() const { return Start + Base::TimeSpan::FromMinutes(DurationMinutes); }
    /// Returns the last moment at which players can join.
    Base::DateTime LastStart() const { return End() - Base::TimeSpan::FromMinutes(MinimumMinutesLeft); }
    /// Returns true while the event runs and players can still join.
    bool CanBeStarted(Base::DateTime now) const;
    /// For developers: returns the same event with other times. It runs now, and once or twice its length is left.
    EventWindow AtAnyTime(Base::DateTime now) const;
    /// Corrects `end`, the saved end of an event that the player has joined while the clock was ahead. If `end` is
    /// later than the end of the longest event that could begin now, it becomes `now`, so that the player is paid and
    /// the next event can begin. Returns true if `end` was changed.
    bool EndIfFromFuture(Base::DateTime& end, Base::DateTime now) const;
};

/// Event that the player takes part in: its saved end, and the times at which such events take place.
struct RunningEvent {
    Base::DateTime& End;
    EventWindow Window;
};

/// Record with the longest duration that the running events of each feature may have, in minutes. Needed when a newer
/// config has shorter events than the one that the player is in.
class EventLengthsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "EventLengths";
    static constexpr int StorageVersion = 1;

    std::map<std::string, std::int32_t> Minutes;

    /// Notes the durations of the events that run now. Called before each save.
    void Follow(const std::string& feature, std::span<const RunningEvent> events, Base::DateTime now);
    /// Ends all events that were begun while the clock was ahead (see EventWindow::EndIfFromFuture). Returns true if
    /// there were any.
    bool EndWhatIsFromFuture(const std::string& feature, std::span<const RunningEvent> events,
                             Base::DateTime now) const;
    void Describe(Base::Fields& f) override { f("Minutes", Minutes); }
};

/// Returns the last event that has begun. `times` must be in the order of the week. If there is no event, the result
/// lies in the far future.
EventWindow GetStartEventTimeInfo(std::span<const FeatureStartEventTimeInfo> times, Base::DateTime currentTime);

/// Returns the start of the next event, also in a later week, or DateTime::Latest if there is none.
Base::DateTime GetNextStartTime(std::span<const FeatureStartEventTimeInfo> times, Base::DateTime currentTime);

/// Returns the midnight at which the next day with this number begins. Months without such a day are skipped.
Base::DateTime NextMonthByDayNumber(Base::DateTime now, int desiredDay);

// --- weekly events that keep their own state

struct WeeklyEventConfig {
    std::int32_t startDayOfWeek = 0, startHour = 0, durationMinutes = 0, startEventMinimumTimeLeftMinutes = 0;

    struct Range {
        bool InRange; // the event runs, and players can still join
        Base::DateTime Start, End;
    };
    /// Returns the event that runs at `now`, or the next one.
    Range GetDateTimeRange(Base::DateTime now) const;
    FeatureStartEventTimeInfo Time() const;

    void Describe(Base::Fields& f);
};

enum class FeatureEventState : std::int32_t { Unknown, Inactive, Active, WaitingForDeactivation };

struct WeeklyEventSave {
    std::int64_t startDateTimeTicks = 0, endDateTimeTicks = 0, lastUserSeenEventTicks = 0;
    std::int32_t InstanceID = 0; // counts the events that this player has had
    float EventBalance = 0;
    FeatureEventState State = FeatureEventState::Inactive;

    Base::DateTime StartDateTime() const { return Base::DateTime(startDateTimeTicks); }
    Base::DateTime EndDateTime() const { return Base::DateTime(endDateTimeTicks); }

    void Describe(Base::Fields& f);
};

/// Begins and ends a weekly event. When its time is over, the event waits for deactivation until CloseCurrentEvent() is
/// called. Balance() is `startGoldBalance` at the beginning of each event.
class WeeklyEvent {
public:
    WeeklyEvent(std::vector<WeeklyEventConfig> configs, WeeklyEventSave& save, int startGoldBalance);

    Base::Signal<FeatureEventState> StateChanged;
    bool IsAtAnyTime = false; // for developers: the event runs on any day

    bool IsActiveEvent() const { return save.State == FeatureEventState::Active; }
    bool IsWaitingForDeactivation() const { return save.State == FeatureEventState::WaitingForDeactivation; }
    bool IsInProcess() const { return IsActiveEvent() || IsWaitingForDeactivation(); }

    /// Begins or ends the event if it is time. Must be called regularly.
    void UpdateSelf(Base::DateTime now);
    void CloseCurrentEvent() { SetState(FeatureEventState::Inactive); }

    float Balance() const { return save.EventBalance; }
    /// Adds `delta` to Balance().
    void OnBalanceChanged(float delta) { save.EventBalance += delta; }
    /// Returns 0 on the first day.
    int GetCurrentEventDay(Base::DateTime now) const { return (now - save.StartDateTime()).Days(); }

    EventWindow GetWindow(Base::DateTime now) const;

private:
    void SetState(FeatureEventState state);

    const std::vector<FeatureStartEventTimeInfo> times;
    WeeklyEventSave& save;
    const int startGoldBalance;
};

} // namespace Dodi
