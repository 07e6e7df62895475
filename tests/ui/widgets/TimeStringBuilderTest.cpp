/*
 * Checks how time spans and large numbers are turned into short text, with expected strings for
 * normal, zero and negative input.
 */
#include "ui/widgets/TimeStringBuilder.h"

#include "engine/text/Languages.h"
#include "tests/TestApplication.h"

namespace Dodi {
namespace {

using Base::TimeSpan;

TimeSpan Span(int days, int hours, int minutes, int seconds) {
    return TimeSpan::FromDays(days) + TimeSpan::FromHours(hours) + TimeSpan::FromMinutes(minutes) +
           TimeSpan::FromSeconds(seconds);
}

TEST(TimeStrings, ShowTheLargestParts) {
    TestApplication app("content");
    app.languages.Switch("English");
    // Two units are shown, the second with two digits. Forced seconds add a third part to hours
    // and minutes (5h 03m 10s), but not to days. Zero and negative spans give an empty text.
    const struct {
        TimeSpan span;
        const char *usual, *withSeconds, *plain;
    } cases[] = {
        {Span(2, 5, 30, 10), "2d 05h ", "2d 05h ", "2:05"},
        {Span(1, 0, 0, 0), "1d 00h ", "1d 00h ", "1:00"},
        {Span(0, 5, 3, 10), "5h 03m ", "5h 03m 10s ", "5:03"},
        {Span(0, 0, 1, 0), "1m 00s ", "1m 00s ", "1:00"},
        {Span(0, 0, 0, 59), "0m 59s ", "0m 59s ", "0:59"},
        {TimeSpan(), "", "", ""},
        {-Span(0, 0, 3, 0), "", "", ""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.span.ToText());
        EXPECT_EQ(GetTimeString(test.span), test.usual);
        EXPECT_EQ(GetTimeString(test.span, {.forceShowSeconds = true}), test.withSeconds);
        EXPECT_EQ(GetTimeString(test.span, {.useLocalizedSuffixes = false}), test.plain);
    }
    EXPECT_EQ(GetTimeString(Span(0, 0, 2, 5), {.forceShowHours = true}), "0h 02m ");
    // Days are counted into the hours, 24 + 12 = 36, and the 50 minutes are cut off, not rounded
    // up.
    EXPECT_EQ(FormatHoursOnly(Span(1, 12, 50, 0)), "36h");
    EXPECT_EQ(FormatMinutesOnly(Span(0, 1, 30, 0)), "90m");
    app.languages.Switch("Russian");
    EXPECT_EQ(GetTimeString(Span(0, 5, 3, 10)), "5ч 03м ");
}

TEST(ShortFormat, HasOneDecimal) {
    const std::pair<int, const char*> cases[] = {{9'999, "9999"},    {10'000, "10K"},   {12'345, "12.3K"},
                                                 {999'999, "1000K"}, {1'000'000, "1M"}, {2'147'483'647, "2.1B"},
                                                 {-20'000, "-20000"}};
    for (const auto& [number, text] : cases) EXPECT_EQ(ShortFormat(number), text);
}

} // namespace
} // namespace Dodi
