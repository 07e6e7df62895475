#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"

#include <map>
#include <span>
#include <vector>

/// When events take place: week after week, at the same day and hour. Weeks begin on Monday, and all times are those of
/// the clock that callers read, which is confirmed by a server and in UTC.
namespace Dodi {

/// What configs may say of when an event begins.
inline constexpr Base::FieldMarks AWeekday{.atLeast = 0, .atMost = 6}, AnHour{.atLeast = 0, .atMost = 23};
/// And of how many minutes it lasts: at most a year.
inline constexpr Base::FieldMarks AnEventsLength{.atMost = 366 * 24 * 60};

/// The weeks of a year in which an event takes place.
struct FeatureWeekStartInfo {
    enum class WeekStrategy { Ignore, OnlyOdd, OnlyEven, SelectedNumbers, CustomPeriod };
    friend ENUM_NAMES(WeekStrategy, Ignore, OnlyOdd, OnlyEven, SelectedNumbers, CustomPeriod);

    std::vector<std::int32_t> WeekNumbersInYear;
    WeekStrategy Strategy = WeekStrategy::Ignore;
    std::int32_t startWeekNumber = 0, period = 0; // of CustomPeriod, in weeks

    bool Allows(int week) const;
    void Describe(Base::Fields& f);
};

/// One time in the week at which an event begins.
struct FeatureStartEventTimeInfo {
    bool HasStartTime = true;                                 // else it begins whenever somebody looks
    bool HasDuration = true;                                  // else it has no end
    std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0; // 0 is Sunday
    bool SnapDurationToStartDay = false;                      // it ends at the midnight before its end
    std::int32_t EventDurationMinutes = 0;
    std::int32_t StartEventMinimumMinutesLeft = 0; // or else nobody joins any more
    std::optional<FeatureWeekStartInfo> WeekStartInfo;

    /// In the week of this time, or in the one before.
    Base::DateTime GetStartTime(bool isPreviousWeek, Base::DateTime currentTime) const;
    bool AllowForWeek(Base::DateTime now) const;
    /// From Monday on; the first week of a year has its first Thursday.
    static int GetIso8601WeekOfYear(Base::DateTime time);

    void Describe(Base::Fields& f);
};

/// When an event takes place.
struct EventWindow {
    Base::DateTime Start{3000, 1, 1};
    int DurationMinutes = -1, MinimumMinutesLeft = 0x7fffffff;
    int LongestMinutes = -1; // of all events that can begin at these times

    Base::DateTime End() const { return Start + Base::TimeSpan::FromMinutes(DurationMinutes); }
    /// It runs, and enough of it is left.
    bool CanBeStarted(Base::DateTime now) const;
    /// For developers: the same event, but it runs now, for once or twice its time.
    EventWindow AtAnyTime(Base::DateTime now) const;
    /// For the end of an event that the player is in. One that is further away than that of any event that begins now
    /// was set while the clock was ahead: it ends now, so that he is paid and the next one can come. Answers whether it
    /// was so.
    bool EndIfFromFuture(Base::DateTime& end, Base::DateTime now) const;
};

/// When something ends that the player is in, and the times at which such events take place.
struct RunningEvent {
    Base::DateTime& End;
    EventWindow Window;
};

/// How long the events that the player is in may last, by feature. A config that has come since may have shorter ones.
class EventLengthsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "EventLengths";
    static constexpr int StorageVersion = 1;

    std::map<std::string, std::int32_t> Minutes;

    /// Before each save, so that it knows what has just begun.
    void Follow(const std::string& feature, std::span<const RunningEvent> events, Base::DateTime now);
    /// Answers whether there was any that was begun while the clock was ahead.
    bool EndWhatIsFromFuture(const std::string& feature, std::span<const RunningEvent> events,
                             Base::DateTime now) const;
    void Describe(Base::Fields& f) override { f("Minutes", Minutes); }
};

/// The last event that has begun, of those that stand in the order of the week. Far in the future where there is none.
EventWindow GetStartEventTimeInfo(std::span<const FeatureStartEventTimeInfo> times, Base::DateTime currentTime);

/// When the next one begins, be it in a later week. Latest where there is none.
Base::DateTime GetNextStartTime(std::span<const FeatureStartEventTimeInfo> times, Base::DateTime currentTime);

/// The next day with this number in its month, at midnight. Not every month has a 31st.
Base::DateTime NextMonthByDayNumber(Base::DateTime now, int desiredDay);

// --- events that count themselves

struct WeeklyEventConfig {
    std::int32_t startDayOfWeek = 0, startHour = 0, durationMinutes = 0, startEventMinimumTimeLeftMinutes = 0;

    struct Range {
        bool InRange; // and there is still time to join
        Base::DateTime Start, End;
    };
    /// The event of this time, or the next one.
    Range GetDateTimeRange(Base::DateTime now) const;
    FeatureStartEventTimeInfo Time() const;

    void Describe(Base::Fields& f);
};

enum class FeatureEventState : std::int32_t { Unknown, Inactive, Active, WaitingForDeactivation };

struct WeeklyEventSave {
    std::int64_t startDateTimeTicks = 0, endDateTimeTicks = 0, lastUserSeenEventTicks = 0;
    std::int32_t InstanceID = 0; // counts the events of this player
    float EventBalance = 0;
    FeatureEventState State = FeatureEventState::Inactive;

    Base::DateTime StartDateTime() const { return Base::DateTime(startDateTimeTicks); }
    Base::DateTime EndDateTime() const { return Base::DateTime(endDateTimeTicks); }

    void Describe(Base::Fields& f);
};

/// Opens and closes a weekly event. When its time is over it waits until somebody has settled it.
class WeeklyEvent {
public:
    WeeklyEvent(std::vector<WeeklyEventConfig> configs, WeeklyEventSave& save, int startGoldBalance);

    Base::Signal<FeatureEventState> StateChanged;
    bool IsAtAnyTime = false; // for developers

    bool IsActiveEvent() const { return save.State == FeatureEventState::Active; }
    bool IsWaitingForDeactivation() const { return save.State == FeatureEventState::WaitingForDeactivation; }
    bool IsInProcess() const { return IsActiveEvent() || IsWaitingForDeactivation(); }

    void UpdateSelf(Base::DateTime now);
    void CloseCurrentEvent() { Become(FeatureEventState::Inactive); }

    float Balance() const { return save.EventBalance; }
    void OnBalanceChanged(float delta) { save.EventBalance += delta; }
    /// 0 on the first.
    int GetCurrentEventDay(Base::DateTime now) const { return (now - save.StartDateTime()).Days(); }

    EventWindow GetWindow(Base::DateTime now) const;

private:
    void Become(FeatureEventState state);

    const std::vector<FeatureStartEventTimeInfo> times;
    WeeklyEventSave& save;
    const int startGoldBalance;
};

} // namespace Dodi
