/*
 * Works out when weekly events start and end, and moves a weekly event through its states.
 * GetStartEventTimeInfo() turns a list of start times into the window of the event that began
 * last, and GetNextStartTime() looks ahead. WeeklyEvent::UpdateSelf() compares that window with
 * the saved times to begin or end the event. Since the device's clock may have been ahead when an
 * event began, EventWindow and EventLengthsStorage also end events whose end lies further away
 * than the longest known length allows.
 */
#include "app/features/EventTimes.h"

#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

namespace {

/// Returns 1 for Monday to 7 for Sunday.
int DayFromMonday(int dayOfWeek) { return dayOfWeek == 0 ? 7 : dayOfWeek; }

TimeSpan FromMinutes(int count) { return TimeSpan::FromMinutes(count); }

EventWindow WindowOf(const FeatureStartEventTimeInfo& time, DateTime start) {
    EventWindow window{start, time.EventDurationMinutes, time.StartEventMinimumMinutesLeft};
    // Counts to the midnight at which the last day begins. An event from Monday 10:00 with 2880
    // minutes would end on Wednesday at 10:00; snapped, it lasts 2280 and ends as Wednesday
    // begins. If it ends on the day it starts, the result is not positive and the length stays.
    const int untilMidnight = static_cast<int>((window.End().Date() - start).TotalMinutes());
    if (time.SnapDurationToStartDay && untilMidnight > 0) window.DurationMinutes = untilMidnight;
    return window;
}

} // namespace

void FeatureWeekStartInfo::Describe(Base::Fields& f) {
    FIELDS(f, WeekNumbersInYear, Strategy, startWeekNumber, period);
}

bool FeatureWeekStartInfo::Allows(int week) const {
    switch (Strategy) {
    case WeekStrategy::Ignore: return true;
    case WeekStrategy::OnlyOdd: return week % 2 == 1;
    case WeekStrategy::OnlyEven: return week % 2 == 0;
    case WeekStrategy::SelectedNumbers: return std::ranges::find(WeekNumbersInYear, week) != WeekNumbersInYear.end();
    case WeekStrategy::CustomPeriod: {
        // Computed in 64 bits, so that an extreme start week from a config can't overflow.
        const auto weeksSinceStart = std::int64_t{week} - startWeekNumber;
        // With start week 10 and period 3 this allows weeks 10, 13, 16 and so on, and none before
        // 10, in each year anew. `period` is tested before the division; with 0 only the start
        // week itself counts.
        return weeksSinceStart == 0 || (weeksSinceStart > 0 && period > 0 && weeksSinceStart % period == 0);
    }
    }
    // Reached only if Strategy holds a number outside the enum, since each case above returns. The
    // event then doesn't start.
    Engine::Log::Error("Undefined stat " + std::to_string(static_cast<int>(Strategy)));
    return false;
}

void FeatureStartEventTimeInfo::Describe(Base::Fields& f) {
    f("HasStartTime", HasStartTime)("HasDuration", HasDuration)("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday);
    f("EventStartHour", EventStartHour, AnHour)("SnapDurationToStartDay", SnapDurationToStartDay);
    f("EventDurationMinutes", EventDurationMinutes, AnEventsLength);
    FIELDS(f, StartEventMinimumMinutesLeft, WeekStartInfo);
}

DateTime FeatureStartEventTimeInfo::GetStartTime(bool isPreviousWeek, DateTime currentTime) const {
    if (!HasStartTime) return currentTime;
    // Negative if the day is still to come this week: on Wednesday, an event of Friday gives 3 - 5
    // = -2, a start two days ahead. Weeks begin on Monday, so on Sunday an event of Monday began
    // six days ago.
    const int daysAgo = DayFromMonday(currentTime.DayOfWeek()) - DayFromMonday(EventStartDayOfWeek);
    return currentTime.Date() - TimeSpan::FromDays(daysAgo + (isPreviousWeek ? 7 : 0)) +
           TimeSpan::FromHours(EventStartHour);
}

int FeatureStartEventTimeInfo::GetIso8601WeekOfYear(DateTime time) {
    // A week belongs to the year that contains its Thursday. For Friday, 1 January 2021, that is
    // 31 December 2020, day 366, which gives 365 / 7 + 1 = week 53.
    const DateTime thursday = time + TimeSpan::FromDays(4 - DayFromMonday(time.DayOfWeek()));
    return (thursday.DayOfYear() - 1) / 7 + 1;
}

bool FeatureStartEventTimeInfo::AllowForWeek(DateTime now) const {
    return !WeekStartInfo || WeekStartInfo->Allows(GetIso8601WeekOfYear(now));
}

bool EventWindow::CanBeStarted(DateTime now) const {
    return now >= Start && now <= LastStart() + TimeSpan::FromSeconds(1);
}

/// Tolerated error of the clock. Events that seem to be wrong by less aren't ended: players may have paid for them.
constexpr TimeSpan ClockTolerance = TimeSpan::FromHours(1);

/// The start is a multiple of the event's length, so that the end stays the same for a while: features recognise an
/// event by its end.
EventWindow EventWindow::AtAnyTime(DateTime now) const {
    constexpr int minutesPerWeek = 7 * 24 * 60;
    // A length of zero would make the remainder below a division by zero, so a week is used
    // instead.
    const int minutes = DurationMinutes > 0 ? DurationMinutes : minutesPerWeek;
    // The length is doubled so that at least one full length is left at any moment. With 60
    // minutes, 25 minutes after a multiple, the window began 25 minutes ago and has 95 left.
    return {.Start = now - TimeSpan(now.Ticks() % FromMinutes(minutes).Ticks()),
            .DurationMinutes = 2 * minutes,
            .MinimumMinutesLeft = 0,
            .LongestMinutes = std::max(LongestMinutes, 2 * minutes)};
}

bool EventWindow::EndIfFromFuture(DateTime& end, DateTime now) const {
    const int maxMinutes = std::max(DurationMinutes, LongestMinutes);
    // Nothing is ended while the clock isn't set or no length is known. With a longest length of
    // 120 minutes the limit is 180: an end 170 minutes ahead stays, one 200 minutes ahead becomes
    // `now`.
    if (!IsClockSet(now) || maxMinutes <= 0 || end - now <= FromMinutes(maxMinutes) + ClockTolerance) return false;
    end = now;
    return true;
}

void EventLengthsStorage::Follow(const std::string& feature, std::span<const RunningEvent> events, DateTime now) {
    const auto stored = Minutes.find(feature);
    const int previousMax = stored == Minutes.end() ? 0 : stored->second;
    int newMax = 0;
    // While an event is running, the remembered length can only grow: if 2880 is stored and a new
    // config says 1440, it stays 2880, so the running event isn't taken for one from the future.
    // Once none is running, it falls to 0 and is forgotten.
    for (const auto& [end, window] : events)
        if (end > now) newMax = std::max({newMax, previousMax, window.DurationMinutes, window.LongestMinutes});
    // Also protects the erase() below: if the new value is 0 and differs from the old one, an
    // entry must have been found.
    if (newMax == previousMax) return;
    if (newMax > 0)
        Minutes[feature] = newMax;
    else
        Minutes.erase(stored);
    Storage::MarkForSaving<EventLengthsStorage>();
}

bool EventLengthsStorage::EndWhatIsFromFuture(const std::string& feature, std::span<const RunningEvent> events,
                                              DateTime now) const {
    const auto stored = Minutes.find(feature);
    bool hasChanged = false;
    for (auto [end, window] : events) {
        if (stored != Minutes.end()) window.LongestMinutes = std::max(window.LongestMinutes, stored->second);
        // Uses |= and not ||, which would skip the remaining events after the first change.
        hasChanged |= window.EndIfFromFuture(end, now);
    }
    return hasChanged;
}

static EventWindow FindLast(std::span<const FeatureStartEventTimeInfo> times, DateTime currentTime) {
    // Goes backwards and takes the first start that has passed, so the entries must be in the
    // order of their starts within the week. If none fits, the last entry is tried for the
    // previous week, with that week's number.
    for (std::size_t i = times.size(); i-- > 0;)
        if (const DateTime start = times[i].GetStartTime(false, currentTime);
            start <= currentTime && times[i].AllowForWeek(currentTime))
            return WindowOf(times[i], start);
    if (times.empty()) return {};
    const DateTime start = times.back().GetStartTime(true, currentTime);
    return times.back().AllowForWeek(start) ? WindowOf(times.back(), start) : EventWindow();
}

EventWindow GetStartEventTimeInfo(std::span<const FeatureStartEventTimeInfo> times, DateTime currentTime) {
    EventWindow window = FindLast(times, currentTime);
    // Takes the longest of all entries, because a running event may stem from another one than the
    // window found. Without a duration there is practically no limit.
    for (const FeatureStartEventTimeInfo& time : times)
        window.LongestMinutes =
            std::max(window.LongestMinutes,
                     time.HasDuration ? time.EventDurationMinutes : std::numeric_limits<std::int32_t>::max());
    return window;
}

DateTime GetNextStartTime(std::span<const FeatureStartEventTimeInfo> times, DateTime currentTime) {
    DateTime next = DateTime::Latest;
    for (const FeatureStartEventTimeInfo& time : times) {
        DateTime start = time.GetStartTime(false, currentTime);
        if (start <= currentTime) start += TimeSpan::FromDays(7);
        // The limit of 53 weeks ends the search when the strategy allows no week at all. That is
        // why the next line asks once more, and `next` may remain DateTime::Latest.
        for (int week = 0; week < 53 && !time.AllowForWeek(start); ++week) start += TimeSpan::FromDays(7);
        if (time.HasStartTime && time.AllowForWeek(start)) next = std::min(next, start);
    }
    return next;
}

DateTime NextMonthByDayNumber(DateTime now, int desiredDay) {
    // The loop below would never end for a day that no month has.
    if (desiredDay < 1 || desiredDay > 31) throw std::out_of_range("No month has such a day");
    DateTime day = now.Date();
    // Begins with tomorrow, so if today is the desired day, the result is in a later month. Months
    // without the day are passed over: from 5 April, day 31 leads to 31 May.
    do day += TimeSpan::FromDays(1);
    while (day.Day() != desiredDay);
    return day;
}

// --- weekly events

void WeeklyEventConfig::Describe(Base::Fields& f) {
    f("startDayOfWeek", startDayOfWeek, {.required = true, .atLeast = 0, .atMost = 6});
    f("startHour", startHour, {.required = true, .atLeast = 0, .atMost = 23});
    f("durationMinutes", durationMinutes, {.required = true, .atLeast = 1, .atMost = AnEventsLength.atMost});
    f("startEventMinimumTimeLeftMinutes", startEventMinimumTimeLeftMinutes, {.required = true});
}

auto WeeklyEventConfig::GetDateTimeRange(DateTime now) const -> Range {
    const FeatureStartEventTimeInfo time = Time();
    EventWindow window = GetStartEventTimeInfo({&time, 1}, now);
    // Weekly events have no week strategy, so the next one is exactly seven days later.
    if (now >= window.End()) window.Start += TimeSpan::FromDays(7); // the last one is over
    const bool isInRange = now >= window.Start && now <= window.End() - FromMinutes(startEventMinimumTimeLeftMinutes);
    return {isInRange, window.Start, window.End()};
}

FeatureStartEventTimeInfo WeeklyEventConfig::Time() const {
    return {.EventStartDayOfWeek = startDayOfWeek,
            .EventStartHour = startHour,
            .EventDurationMinutes = durationMinutes,
            .StartEventMinimumMinutesLeft = startEventMinimumTimeLeftMinutes,
            .WeekStartInfo = {}};
}

void WeeklyEventSave::Describe(Base::Fields& f) {
    f("startDateTimeTicks", startDateTimeTicks)("endDateTimeTicks", endDateTimeTicks);
    f("lastUserSeenEventTicks", lastUserSeenEventTicks)("InstanceID", InstanceID)("EventBalance", EventBalance);
    f("State", State);
}

// The configs are converted once, here. `save` is kept by reference and must outlive the event.
WeeklyEvent::WeeklyEvent(std::vector<WeeklyEventConfig> configs, WeeklyEventSave& save, int startGoldBalance)
    : times([&] {
          std::vector<FeatureStartEventTimeInfo> startTimes;
          for (auto& config : configs) startTimes.push_back(config.Time());
          return startTimes;
      }()),
      save(save), startGoldBalance(startGoldBalance) {}

EventWindow WeeklyEvent::GetWindow(DateTime now) const {
    const EventWindow window = GetStartEventTimeInfo(times, now);
    return IsAtAnyTime ? window.AtAnyTime(now) : window;
}

void WeeklyEvent::UpdateSelf(DateTime now) {
    const EventWindow window = GetWindow(now);
    // The event was begun while the clock was ahead.
    const bool isFromFuture = IsClockSet(now) && save.StartDateTime() > now + ClockTolerance;
    if (IsActiveEvent() && (isFromFuture || now > save.EndDateTime())) {
        // Moves the saved end to the present, so that it no longer lies ahead once the event is
        // over.
        if (isFromFuture) save.endDateTimeTicks = now.Ticks();
        return SetState(FeatureEventState::WaitingForDeactivation);
    }
    // An ended event waits for deactivation, so a new one can't begin until the state has been set
    // back to Inactive elsewhere.
    if (save.State != FeatureEventState::Inactive || !window.CanBeStarted(now)) return;
    ++save.InstanceID;
    save.startDateTimeTicks = window.Start.Ticks();
    save.endDateTimeTicks = window.End().Ticks();
    save.EventBalance = static_cast<float>(startGoldBalance);
    // Comes last, because it raises StateChanged: listeners must find the new times and balance in
    // the save.
    SetState(FeatureEventState::Active);
}

void WeeklyEvent::SetState(FeatureEventState state) {
    save.State = state;
    StateChanged.Raise(state);
}

} // namespace Dodi
