/*
 * Checks when weekly events start and end, which weeks they skip, and what happens to a running
 * event when the clock is corrected. Most times are given by At, as a day counted from a fixed
 * Monday, so that expected values can be read as weekdays. The window found for a time knows its
 * start, its end and the longest possible length, and an event with more time left than that must
 * come from a wrong clock. WeeklyEvent adds a saved state that UpdateSelf moves forward and
 * CloseCurrentEvent settles.
 */
#include "app/features/EventTimes.h"

#include <gtest/gtest.h>

#include <array>

using namespace Dodi;
using Base::DateTime;

namespace {

/// Returns a time in 2026. Day 1 is Monday, January 5th; larger numbers lead into the next weeks.
DateTime At(int day, int hour, int minute = 0) {
    // Days below 1 lead back into the weeks before: At(-5, 10) is Tuesday, December 30th, at
    // 10:00.
    return DateTime(2026, 1, 5, hour, minute) + Base::TimeSpan::FromDays(day - 1);
}

// Sunday has the lowest number although it is the last day of an event's week, so these numbers
// cannot be compared to find the order of days.
constexpr int Sunday = 0, Monday = 1, Tuesday = 2, Saturday = 6;
constexpr int ThreeDays = 4320; // in minutes

TEST(EventTimesTest, FindsTheLatestEvent) {
    const std::vector<FeatureStartEventTimeInfo> tuesdays{{.EventStartDayOfWeek = Tuesday,
                                                           .EventStartHour = 10,
                                                           .EventDurationMinutes = ThreeDays,
                                                           .StartEventMinimumMinutesLeft = 60,
                                                           .WeekStartInfo = {}}};
    const EventWindow wednesday = GetStartEventTimeInfo(tuesdays, At(3, 8));
    // Three days from Tuesday, 10:00, end on Friday, 10:00. As 60 minutes must be left, Friday,
    // 9:00, is the last moment to start.
    EXPECT_EQ(wednesday.Start, At(2, 10));
    EXPECT_EQ(wednesday.End(), At(5, 10));
    EXPECT_TRUE(wednesday.CanBeStarted(At(5, 9)));
    EXPECT_FALSE(wednesday.CanBeStarted(At(5, 9, 1))) << "an event must not start when too little time is left";
    const EventWindow monday = GetStartEventTimeInfo(tuesdays, At(1, 9));
    EXPECT_EQ(monday.Start, At(2 - 7, 10)) << "before Tuesday, last week's event must be the latest";
    // The next start must be later than the given time: asked at 9:00, it is the same day at
    // 10:00, but asked at 10:00, it is a week away.
    EXPECT_EQ(GetNextStartTime(tuesdays, At(2, 9)), At(2, 10));
    EXPECT_EQ(GetNextStartTime(tuesdays, At(2, 10)), At(9, 10));
    EXPECT_FALSE(monday.CanBeStarted(At(1, 9)));
    std::vector<FeatureStartEventTimeInfo> everySecondWeek = tuesdays;
    // Day 1 lies in ISO week 2, which is even. The odd weeks after it are 3 and 5, with their
    // Tuesdays on days 9 and 23.
    everySecondWeek[0].WeekStartInfo = {.WeekNumbersInYear = {},
                                        .Strategy = FeatureWeekStartInfo::WeekStrategy::OnlyOdd};
    EXPECT_EQ(GetNextStartTime(everySecondWeek, At(1, 9)), At(9, 10));
    EXPECT_EQ(GetNextStartTime(everySecondWeek, At(9, 10)), At(23, 10));

    std::vector<FeatureStartEventTimeInfo> sundays{
        {.EventStartDayOfWeek = Sunday, .EventStartHour = 20, .WeekStartInfo = {}}};
    EXPECT_EQ(GetStartEventTimeInfo(sundays, At(7, 21)).Start, At(7, 20))
        << "Sunday must be the last day of the week, not the first";
    sundays[0].WeekStartInfo = everySecondWeek[0].WeekStartInfo;
    // Day 14 is the Sunday of week 3, and day 15 is already the Monday of week 4, an even week
    // without an event of its own.
    EXPECT_EQ(GetStartEventTimeInfo(sundays, At(15, 1)).Start, At(14, 20))
        << "Sunday's event must go on in the next week, though that has none";
    const std::vector<FeatureStartEventTimeInfo> mondays{{.EventStartDayOfWeek = Monday,
                                                          .EventStartHour = 10,
                                                          .SnapDurationToStartDay = true,
                                                          .EventDurationMinutes = ThreeDays,
                                                          .WeekStartInfo = {}}};
    // 10 of the 72 hours lie between midnight and the start: 4320 - 600 = 3720 minutes.
    EXPECT_EQ(GetStartEventTimeInfo(mondays, At(1, 11)).DurationMinutes, 3720)
        << "the three days must be counted from midnight, not from 10:00";
    EXPECT_FALSE(GetStartEventTimeInfo({}, At(1, 1)).CanBeStarted(At(1, 1)));
}

/// The clock was ahead when the player joined the event, and has been set right since.
TEST(EventTimesTest, EventFromTheFutureEndsNow) {
    const std::vector<FeatureStartEventTimeInfo> times{
        {.EventStartDayOfWeek = Tuesday, .EventStartHour = 10, .EventDurationMinutes = ThreeDays, .WeekStartInfo = {}},
        {.EventStartDayOfWeek = Saturday, .EventStartHour = 10, .EventDurationMinutes = 60, .WeekStartInfo = {}}};
    const DateTime now = At(6, 10, 30);
    // The longest event lasts 3 days. Seen from the right time, even the smallest error of 7 days
    // leaves an event that ends in 7 days and 30 minutes, more than 3 days, so its end is moved to
    // now.
    for (const int daysAhead : {1100, 8, 7}) {
        const DateTime wrongTime = now + Base::TimeSpan::FromDays(daysAhead);
        DateTime end = GetStartEventTimeInfo(times, wrongTime).End();
        const DateTime expected = end;
        EXPECT_FALSE(GetStartEventTimeInfo(times, wrongTime).EndIfFromFuture(end, wrongTime))
            << "an event that has just begun by this clock must go on";
        EXPECT_EQ(end, expected);
        EXPECT_TRUE(GetStartEventTimeInfo(times, now).EndIfFromFuture(end, now)) << daysAhead;
        EXPECT_EQ(end, now);
    }
    DateTime tuesdayEnd = At(5, 10);
    // Exactly 3 days are left, as much as the longest event has at its start, so this is still
    // possible.
    EXPECT_FALSE(GetStartEventTimeInfo(times, At(2, 10)).EndIfFromFuture(tuesdayEnd, At(2, 10)));
    EXPECT_FALSE(EventWindow().EndIfFromFuture(tuesdayEnd, At(1, 1))) << "without a known length, the event must go on";
    DateTime offerEnd = now + Base::TimeSpan::FromHours(24);
    EXPECT_FALSE(EventWindow{.LongestMinutes = 24 * 60}.EndIfFromFuture(offerEnd, now - Base::TimeSpan::FromMinutes(5)))
        << "a few minutes' correction of the clock must not end the event";
    const FeatureStartEventTimeInfo endless{.HasDuration = false, .EventDurationMinutes = 60, .WeekStartInfo = {}};
    // The offer has 24 hours left, far more than 60 minutes, but that length must not count while
    // `HasDuration` is false.
    EXPECT_FALSE(GetStartEventTimeInfo({&endless, 1}, now).EndIfFromFuture(offerEnd, now))
        << "an endless event must go on";
}

TEST(EventTimesTest, RunningEventKeepsItsLengthWhenLaterOnesAreShorter) {
    EventLengthsStorage lengths;
    const DateTime now = At(2, 11);
    DateTime end = now + Base::TimeSpan::FromDays(7);
    lengths.Follow("Cup", std::array{RunningEvent{end, {.LongestMinutes = 7 * 24 * 60}}}, now);
    const std::array shorter{RunningEvent{end, {.LongestMinutes = ThreeDays}}};
    // The list now allows 3 days while 7 are left, so the length remembered by the first call must
    // be kept. With the clock a day earlier, 8 days would be left, more than the 7 remembered, and
    // the event ends.
    lengths.Follow("Cup", shorter, now);
    EXPECT_FALSE(lengths.EndWhatIsFromFuture("Cup", shorter, now));
    EXPECT_TRUE(lengths.EndWhatIsFromFuture("Cup", shorter, now - Base::TimeSpan::FromDays(1)))
        << "an event that would last longer than any must end";
    // Once the event has ended, the next call must forget its length, or it would be applied to
    // later events.
    lengths.Follow("Cup", shorter, now);
    EXPECT_TRUE(lengths.Minutes.empty());

    WeeklyEventSave save;
    // This event starts with a length of 7 days and leaves its state in `save`. The next object
    // reads the same save with a length of 3 days and must still let the event go on.
    WeeklyEvent({{.startDayOfWeek = Tuesday, .startHour = 10, .durationMinutes = 7 * 24 * 60}}, save, 0)
        .UpdateSelf(now);
    WeeklyEvent today({{.startDayOfWeek = Tuesday, .startHour = 10, .durationMinutes = ThreeDays}}, save, 0);
    today.UpdateSelf(now);
    EXPECT_TRUE(today.IsActiveEvent());
    today.UpdateSelf(now - Base::TimeSpan::FromDays(1));
    EXPECT_TRUE(today.IsWaitingForDeactivation());
}

TEST(EventTimesTest, WeeksCanBeSkipped) {
    // Weeks belong to the year that holds their Thursday: January 3rd, 2021, still lies in week 53
    // of 2020, and December 30th, 2024, already in week 1 of 2025.
    EXPECT_EQ(FeatureStartEventTimeInfo::GetIso8601WeekOfYear(DateTime(2021, 1, 3)), 53);
    EXPECT_EQ(FeatureStartEventTimeInfo::GetIso8601WeekOfYear(DateTime(2026, 12, 28)), 53);
    EXPECT_EQ(FeatureStartEventTimeInfo::GetIso8601WeekOfYear(DateTime(2024, 12, 30)), 1);
    using enum FeatureWeekStartInfo::WeekStrategy;
    const FeatureWeekStartInfo even{.Strategy = OnlyEven},
        listed{.WeekNumbersInYear = {4, 9}, .Strategy = SelectedNumbers};
    const FeatureWeekStartInfo third{
        .WeekNumbersInYear = {}, .Strategy = CustomPeriod, .startWeekNumber = 10, .period = 3};
    // The distance from this start to week 1 is 2,147,483,649, which does not fit into a signed
    // 32-bit number.
    const FeatureWeekStartInfo senseless{
        .WeekNumbersInYear = {}, .Strategy = CustomPeriod, .startWeekNumber = INT32_MIN, .period = 1};
    EXPECT_FALSE(even.Allows(53));
    EXPECT_TRUE(listed.Allows(9) && !listed.Allows(10));
    // From week 10 on, each third week is allowed: 10, 13, 16. Week 7 would fit the period too,
    // but it lies before the start.
    EXPECT_TRUE(third.Allows(10) && third.Allows(16) && !third.Allows(7) && !third.Allows(11));
    EXPECT_TRUE(senseless.Allows(1)) << "a period of one week must allow every week, whatever start the server sends";
}

TEST(EventTimesTest, WeeklyEventOpensAndWaitsToBeSettled) {
    WeeklyEventSave save;
    WeeklyEvent event({{.startDayOfWeek = Tuesday, .startHour = 10, .durationMinutes = 120}}, save, 50);
    std::vector<FeatureEventState> states;
    const auto changes = event.StateChanged.Subscribe([&](auto state) { states.push_back(state); });
    event.UpdateSelf(At(2, 9));
    event.UpdateSelf(At(2, 10));
    event.OnBalanceChanged(5);
    event.UpdateSelf(At(2, 11));
    EXPECT_EQ(event.Balance(), 55);
    // Days are counted from 0 and begin at 10:00, the hour of the start. Thursday, 9:00, is 47
    // hours after it, so one full day has passed.
    EXPECT_EQ(event.GetCurrentEventDay(At(4, 9)), 1) << "the second day must last until the hour of the start";
    // Another event is due by now, but the old one must be settled first. It waits for that
    // through repeated updates, and only after CloseCurrentEvent does the next update open the
    // second event, with the balance back at 50.
    event.UpdateSelf(At(9, 11)); // the game was closed for a week
    event.UpdateSelf(At(9, 11));
    EXPECT_TRUE(event.IsWaitingForDeactivation());
    event.CloseCurrentEvent();
    event.UpdateSelf(At(9, 11));
    using enum FeatureEventState;
    EXPECT_EQ(states, (std::vector{Active, WaitingForDeactivation, Inactive, Active}));
    EXPECT_EQ(save.InstanceID, 2);
    EXPECT_EQ(event.Balance(), 50);
}

TEST(EventTimesTest, EventCanContinueIntoTheNextWeek) {
    const WeeklyEventConfig late{
        .startDayOfWeek = Saturday, .startHour = 22, .durationMinutes = 240, .startEventMinimumTimeLeftMinutes = 30};
    // The event lasts from Saturday, 22:00, to Sunday, 2:00. At 1:00 there is an hour left, more
    // than the 30 minutes needed.
    const auto during = late.GetDateTimeRange(At(7, 1));
    EXPECT_TRUE(during.InRange);
    EXPECT_EQ(during.Start, At(6, 22));
    // At 1:45 only 15 minutes are left, so the event is no longer open to join, although it has
    // not ended.
    EXPECT_FALSE(late.GetDateTimeRange(At(7, 1, 45)).InRange);
    // Outside of an event, the range is that of the coming one: next Saturday once this one is
    // over, or this Saturday when asked on Wednesday.
    EXPECT_EQ(late.GetDateTimeRange(At(7, 3)).Start, At(13, 22));
    EXPECT_EQ(late.GetDateTimeRange(At(3, 3)).Start, At(6, 22));
}

TEST(EventTimesTest, MonthsWithoutTheDayAreSkipped) {
    // January 30th has passed and February has no such day, so March follows. The result is at
    // midnight, whatever the hour of the given time.
    EXPECT_EQ(NextMonthByDayNumber(DateTime(2026, 1, 31, 12), 30), DateTime(2026, 3, 30));
    EXPECT_EQ(NextMonthByDayNumber(DateTime(2026, 5, 15), 15), DateTime(2026, 6, 15));
    // No month has 32 days, so skipping months would never lead to a result.
    EXPECT_THROW(NextMonthByDayNumber(DateTime(2026, 5, 15), 32), std::out_of_range);
}

} // namespace
