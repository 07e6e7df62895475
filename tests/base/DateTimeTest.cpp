/*
 * Checks TimeSpan and DateTime: their parts, limits, texts, binary form and conversions between
 * local time and UTC. Most date tests start from leapEvening, a leap day with a fraction of a
 * second, and write it, read it back and compare. Tests that depend on the time zone of the
 * process hold a DeviceZone, which restores the former zone at the end of the test.
 */
#include "base/DateTime.h"

#include "tests/base/DeviceZone.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace Base;

namespace {

// A POSIX rule: one hour ahead of UTC, and two from the last Sunday of March to the last Sunday of
// October. Written out in full, it needs no time zone database.
constexpr const char* CentralEurope = "CET-1CEST,M3.5.0,M10.5.0/3"; // with daylight saving time
const DateTime leapEvening = DateTime(2024, 2, 29, 20, 5, 9) + TimeSpan::FromMilliseconds(250);

} // namespace

TEST(TimeSpan, HasPartsTotalsAndAText) {
    const TimeSpan span = TimeSpan::FromDays(1) + TimeSpan::FromHours(2.5) + TimeSpan::FromSeconds(0.1);
    EXPECT_EQ(span.Days(), 1);
    EXPECT_EQ(span.Hours(), 2);
    // The half of 2.5 hours. The parts are remainders, while TotalHours covers the whole span.
    EXPECT_EQ(span.Minutes(), 30);
    EXPECT_DOUBLE_EQ(span.TotalHours(), 26.5 + 0.1 / 3600);
    EXPECT_EQ(span.ToText(), "1.02:30:00.1");
    EXPECT_EQ((-span).ToText(), "-1.02:30:00.1");
    for (const TimeSpan value : {span, -span, TimeSpan(), TimeSpan(1), TimeSpan::Min, TimeSpan::Max})
        EXPECT_EQ(TimeSpan::FromText(value.ToText()), value) << value.ToText();
    // Days need a dot before the hours, seconds are required, hours end at 23 and minutes at 59,
    // and nothing may follow.
    for (const char* wrong : {"", "5", "24:00:00", "01:60:00", "1.2.03:00:00", "01:00:00x", "01:00"})
        EXPECT_FALSE(TimeSpan::FromText(wrong)) << wrong;
}

TEST(TimeSpan, StaysInRange) {
    EXPECT_EQ(TimeSpan::FromDays(1e300), TimeSpan::Max);
    EXPECT_EQ(TimeSpan::FromDays(-1e300), TimeSpan::Min);
    EXPECT_EQ(TimeSpan::FromSeconds(1.0 / 0.0), TimeSpan::Max);
    // One tick more must stay at the limit and not wrap around to a negative span.
    EXPECT_EQ(TimeSpan::Max + TimeSpan(1), TimeSpan::Max);
    EXPECT_EQ(-TimeSpan::Min, TimeSpan::Max);
}

TEST(DateTime, KnowsTheCalendar) {
    EXPECT_EQ(leapEvening.Year(), 2024);
    EXPECT_EQ(leapEvening.Month(), 2);
    EXPECT_EQ(leapEvening.Day(), 29);
    // 31 days of January plus 29.
    EXPECT_EQ(leapEvening.DayOfYear(), 60);
    EXPECT_EQ(leapEvening.DayOfWeek(), 4); // Thursday
    EXPECT_EQ(leapEvening.Date(), DateTime(2024, 2, 29));
    // The day is limited to the last one of the target month: 29 February becomes the 28th in
    // 2023.
    EXPECT_EQ(leapEvening.AddMonths(-12).Date(), DateTime(2023, 2, 28));
    EXPECT_EQ(DateTime(2024, 1, 31).AddMonths(1), DateTime(2024, 2, 29));
    // The span contains 29 February 2024, hence 366 and not 365.
    EXPECT_EQ((DateTime(2024, 3, 1) - DateTime(2023, 3, 1)).Days(), 366);
    EXPECT_EQ(DateTime::FromUnixSeconds(1709237109), DateTime(2024, 2, 29, 20, 5, 9));
    EXPECT_EQ(DateTime(1969, 12, 31).UnixSeconds(), -86400);
    EXPECT_THROW(DateTime(2023, 2, 29), std::out_of_range);
}

TEST(DateTime, NeverAndLatestAreUnchangedByArithmetic) {
    EXPECT_EQ(DateTime::Latest.ToText("yyyy-MM-dd"), "9999-12-31");
    EXPECT_EQ(DateTime::Latest + TimeSpan::Max, DateTime::Latest);
    EXPECT_EQ(DateTime::Never - TimeSpan::FromDays(1), DateTime::Never);
    EXPECT_EQ(DateTime::Latest.AddYears(1), DateTime::Latest);
    EXPECT_EQ(DateTime::Never.AddMonths(-1), DateTime::Never);
    // In a zone other than UTC, a conversion would move the limits by an hour or more if they were
    // not exempt.
    const DeviceZone deviceZone(CentralEurope);
    for (const DateTime limit : {DateTime::Never, DateTime::Latest}) {
        EXPECT_EQ(limit.ToLocal(), limit);
        EXPECT_EQ(limit.As(DateKind::Local).ToUtc(), limit);
        EXPECT_EQ(DateTime::FromText(limit.As(DateKind::Local).ToText()), limit);
    }
}

TEST(DateTime, IsoTextAndBinaryFormKeepTheKind) {
    const DeviceZone deviceZone(CentralEurope);
    // The ending of the text carries the kind: none, Z for UTC, or the offset for local time,
    // which is +01:00 in February and +02:00 in July.
    const struct {
        DateTime date;
        const char* text;
    } cases[] = {
        {leapEvening, "2024-02-29T20:05:09.25"},
        {leapEvening.As(DateKind::Utc), "2024-02-29T20:05:09.25Z"},
        {leapEvening.As(DateKind::Local), "2024-02-29T20:05:09.25+01:00"},
        {DateTime(2024, 7, 1, 1).As(DateKind::Local), "2024-07-01T01:00:00+02:00"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.date.ToText(), c.text);
        for (const auto& read : {DateTime::FromText(c.text), DateTime::FromBinary(c.date.ToBinary())}) {
            EXPECT_EQ(read, c.date) << c.text;
            // Compared separately, because dates of different kinds can be equal.
            EXPECT_EQ(read->Kind(), c.date.Kind()) << c.text;
        }
    }
    // Times with an offset are converted to the time zone of the device.
    EXPECT_EQ(DateTime::FromText("2024-02-29T15:05:09.25-05:00"), leapEvening + TimeSpan::FromHours(1));
    // Without a time, the text means midnight.
    EXPECT_EQ(DateTime::FromText("2024-02-29"), leapEvening.Date());
    for (const char* wrong : {"", "2023-02-29", "2024-13-01", "2024-02-29T25:00", "2024-02-29T20:05Zx", "2024-2-29T"})
        EXPECT_FALSE(DateTime::FromText(wrong)) << wrong;
    EXPECT_FALSE(DateTime::FromBinary((std::int64_t(1) << 62) - 1)); // after the year 9999
}

TEST(DateTime, ConvertsBetweenLocalTimeAndUtc) {
    const DeviceZone deviceZone(CentralEurope);
    const DateTime summer = DateTime(2024, 7, 1, 12).As(DateKind::Utc);
    EXPECT_EQ(summer.ToLocal(), summer + TimeSpan::FromHours(2));
    EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
    // A date that is already local must not be shifted a second time.
    EXPECT_EQ(summer.ToLocal().ToLocal(), summer.ToLocal());
    // A given offset replaces the zone of the device: 12:00 becomes 07:00 and not 14:00.
    EXPECT_EQ(summer.ToLocal(TimeSpan::FromHours(-5)), summer - TimeSpan::FromHours(5));
    // Half an hour before and after the clocks change.
    for (const int hour : {1, 3}) {
        // Clocks jump from 2:00 to 3:00 that night. 1:30 is 00:30 UTC and 3:30 is 01:30 UTC; 2:30
        // does not exist, so it could not survive the round trip.
        const DateTime local = DateTime(2024, 3, 31, hour, 30).As(DateKind::Local);
        EXPECT_EQ(local.ToUtc().ToLocal(), local);
    }
}

TEST(DateTime, IsWrittenAndReadByPattern) {
    const struct {
        const char *pattern, *text;
    } cases[] = {
        {"dd-MM-yyyy - HH.mm.ss", "29-02-2024 - 20.05.09"},
        {"yyyy-MM-ddTHH:mm:ss.fffZ", "2024-02-29T20:05:09.250Z"},
        {"d.M.yy", "29.2.24"},
        {"'day' d, MM.yyyy", "day 29, 02.2024"},
        {"hh:mm", "08:05"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(leapEvening.ToText(c.pattern), c.text);
        const auto read = DateTime::FromText(c.text, c.pattern);
        ASSERT_TRUE(read) << c.text;
        // Texts are compared and not dates, since a pattern can lose parts: "hh:mm" turns 20:05
        // into 08:05.
        EXPECT_EQ(read->ToText(c.pattern), c.text);
    }
    EXPECT_EQ(DateTime::FromText("29.02.2024", "dd.MM.yyyy"), leapEvening.Date());
    // "dd" requires two digits, the date has to exist, and the text must match the whole pattern
    // without a trailing space.
    for (const char* wrong : {"29.2.2024", "30.02.2024", "29.02.2024 ", "29.02"})
        EXPECT_FALSE(DateTime::FromText(wrong, "dd.MM.yyyy")) << wrong;
}
