/*
 * Checks the conversions between values and text: number patterns, parsing, placeholders,
 * splitting, encodings and names of enum values. Most tests compare a call with its exact expected
 * text, since the output must not depend on the platform or its language settings. Lists of wrong
 * input show what the parsers refuse; they return an empty result instead of throwing.
 */
#include "base/Text.h"

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Base;

namespace {

// Wild and Furious share the value 7 and Sad is negative, so a name cannot be found by using the
// value as an index.
enum class Mood { Calm, Wild = 7, Furious = Wild, Sad = -1 };
ENUM_NAMES(Mood, Calm, Wild, Furious, Sad);

struct Door {
    enum class State { Open, Shut };
    // As a friend, what the macro declares does not become a member of Door.
    friend ENUM_NAMES(State, Open, Shut);
};

} // namespace

TEST(Text, FormatsNumbersByPattern) {
    // A 0 demands a digit, while a # shows one only if it is needed: 4.04 becomes "4" with "0.#",
    // but 5 becomes "5.0" with "0.0###". Halves are rounded up by their decimal notation: 2.675
    // gives "2.68", although the nearest double lies slightly below it. A negative number that
    // rounds to zero loses its sign.
    const struct {
        TextArgument value;
        const char *pattern, *text;
    } cases[] = {
        {7, "0000", "0007"},
        {12345, "0000", "12345"},
        {-7, "D2", "-07"},
        {1234567, "N0", "1,234,567"},
        {123, "N0", "123"},
        {255, "X2", "FF"},
        {-1, "X2", "FFFFFFFF"},
        {7, "x3", "007"},
        {2.675, "F2", "2.68"},
        {0.125, "F2", "0.13"},
        {9.996, "F2", "10.00"},
        {0.06, "F1", "0.1"},
        {0.04, "F1", "0.0"},
        {-0.004, "F2", "0.00"},
        {3, "F1", "3.0"},
        {1e21, "F0", "1000000000000000000000"},
        {0.256, "P0", "26%"},
        {0.5, "0.#", "0.5"},
        {4.04, "0.#", "4"},
        {0.5, "#.#", ".5"},
        {4.99, "0.0###", "4.99"},
        {5, "0.0###", "5.0"},
        {1234.5, "#,##0.00", "1,234.50"},
        {3.7, "about 0 pieces", "about 4 pieces"},
    };
    for (const auto& c : cases) EXPECT_EQ(ToText(c.value, c.pattern), c.text) << c.pattern;
    // The separators can be replaced: the group sign becomes a space and the point a comma.
    EXPECT_EQ(ToText(12500.5, "N1", {.point = ",", .group = " "}), "12 500,5");
}

TEST(Text, WritesNumbersSoThatTheyReadBack) {
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(100000.0), "100000");
    EXPECT_EQ(ToText(1e20), "1E+20");
    EXPECT_EQ(ToText(1.5e-7), "1.5E-07");
    EXPECT_EQ(ToText(-0.0001), "-0.0001");
    EXPECT_EQ(ToText(NAN), "NaN");
    // The expected limits are those of a long with 64 bits.
    EXPECT_EQ(ToText(std::numeric_limits<long>::min()), "-9223372036854775808");
    EXPECT_EQ(ToText(std::numeric_limits<unsigned long>::max()), "18446744073709551615");
    // These include sums and fractions without a short decimal form and the smallest and largest
    // positive doubles. Reading the text back must give exactly the same number, not just a close
    // one.
    for (const double number : {0.1 + 0.2, 1 / 3.0, 5e-324, 1.7976931348623157e308, 123456789012345678.0, -0.00012345})
        EXPECT_EQ(ParseNumber<double>(ToText(number)), number);
}

TEST(Text, ParsesNumbersOnlyIfTheWholeTextIsOne) {
    EXPECT_EQ(ParseNumber<int>("-12"), -12);
    EXPECT_EQ(ParseNumber<int>("+12"), 12);
    EXPECT_EQ(ParseNumber<float>("1.5e3"), 1500);
    // 2147483648 is one more than the largest int, so it must be refused rather than wrapped
    // around.
    for (const char* wrong : {"", " 1", "1 ", "1.5", "0x10", "2147483648", "+-1", "+", "one"})
        EXPECT_FALSE(ParseNumber<int>(wrong)) << wrong;
    // "nan" and "inf" are refused although ToText() can write "NaN".
    for (const char* wrong : {"1,5", "nan", "inf", "1e999", "1.5f"}) EXPECT_FALSE(ParseNumber<double>(wrong)) << wrong;
}

TEST(Text, FillsPlaceholdersOfAPattern) {
    const DateTime date(2024, 3, 1, 14, 5, 9);
    EXPECT_EQ(Format("Last replay {0:dd-MM-yyyy - HH.mm.ss}.{1}", date, std::string("bin")),
              "Last replay 01-03-2024 - 14.05.09.bin");
    // Arguments may be used repeatedly and in any order. The pattern "0" after the colon rounds
    // 2.5 to 3.
    EXPECT_EQ(Format("{1}{0}{1} {2} {3:0}", 'a', "b", true, 2.5f), "bab True 3");
    // Doubled braces stand for one literal brace, so the outer pairs remain around the inserted
    // name.
    EXPECT_EQ(Format("{{{0}}}", Mood::Wild), "{Wild}");
    EXPECT_EQ(Format("{0} {1}", TimeSpan::FromHours(1), std::string_view("long")), "01:00:00 long");
    // Wrong patterns are returned as they are.
    for (const char* pattern : {"{0} {1}", "{", "}", "a } b", "{0", "{}", "{x}", "{-1}", "{0} {", "{0}}"})
        EXPECT_EQ(Format(pattern, 1), pattern);
}

TEST(Text, ComparesNamesWithoutCase) {
    EXPECT_TRUE(EqualIgnoringCase("RocketH", "rocketh"));
    EXPECT_FALSE(EqualIgnoringCase("Rocket", "RocketH"));
    EXPECT_LT(CompareIgnoringCase("abc", "ABD"), 0);
    EXPECT_GT(CompareIgnoringCase("abc", "AB"), 0);
    EXPECT_EQ(Upper("Wild 7"), "WILD 7");
    EXPECT_EQ(Lower("Wild 7"), "wild 7");
}

TEST(Text, SplitsJoinsAndTrims) {
    using Parts = std::vector<std::string>;
    EXPECT_EQ(Split("a,,b,", ","), (Parts{"a", "", "b", ""}));
    // An empty text has one empty part, not zero parts.
    EXPECT_EQ(Split("", ","), Parts{""});
    EXPECT_EQ(Split("a--b", "--"), (Parts{"a", "b"}));
    EXPECT_EQ(Join({"", "b", ""}, ", "), ", b, ");
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
}

TEST(Text, ChangesBetweenUtf8AndUtf16) {
    // These characters take 1, 2, 2, 3 and 4 bytes in UTF-8. The last one needs two units in
    // UTF-16.
    const std::string text = "a\u00DF\u0416\u20AC\U0001F600";
    EXPECT_EQ(ToUtf16(text), u"a\u00DF\u0416\u20AC\U0001F600");
    EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
    for (const char* broken : {"\xC3", "\xE2\x82", "\xC0", "\xF5", "\xED\xA0\x80", "\xE0\x80\x80"})
        EXPECT_EQ(ToUtf16(broken)[0], u'\uFFFD');
    // Only the broken start is replaced. Reading goes on at the bracket, so that valid characters
    // after an error are kept.
    EXPECT_EQ(ToUtf16("\xE2(x"), u"\uFFFD(x");
    // The two halves of a pair are separated by the x, so each is replaced on its own.
    EXPECT_EQ(ToUtf8(std::u16string{0xD83D, u'x', 0xDE00}), "\uFFFDx\uFFFD");
}

TEST(Text, GroupsThousandsForPlayers) {
    EXPECT_EQ(ToStringSeparateThousands(999), "999");
    EXPECT_EQ(ToStringSeparateThousands(-1234567), "-1 234 567");
}

TEST(Text, EncodesBytesAndUrls) {
    // The length is given because the first byte is zero, which would end an ordinary C string.
    EXPECT_EQ(BytesToHex(std::string_view("\0\x7f\xff", 3)), "007fff");
    EXPECT_EQ(BytesFromHex("007FFF"), std::string("\0\x7f\xff", 3));
    // An odd number of digits, a wrong digit and lower-case digits are refused.
    for (const char* wrong : {"0", "0G", "ff"}) EXPECT_FALSE(BytesFromHex(wrong)) << wrong;
    EXPECT_EQ(EscapeForAddress("a-b_1.~"), "a-b_1.~");
    EXPECT_EQ(EscapeForAddress("a/b?\xC3\xA4"), "a%2Fb%3F%C3%A4");
    EXPECT_EQ(EscapeForAddress(".."), "%2E%2E") << "unescaped, it would lead to another folder";
}

// Channels are limited to 0 to 1 first: 1.5 becomes FF and -1 becomes 00. Half of 255 is 127.5,
// which is rounded to 128, or 80 in hexadecimal.
TEST(Text, WritesColours) { EXPECT_EQ(ToHex({1.5f, 0.5f, -1, 1}), "#FF8000FF"); }

TEST(Text, HashIsTheSameEverywhere) { EXPECT_EQ(StableHash("a"), 0xAF63DC4C8601EC8Cu); }

TEST(EnumNames, ConvertBetweenValuesAndNames) {
    EXPECT_EQ(NameOf(Mood::Wild), "Wild");
    EXPECT_EQ(NameOf(static_cast<Mood>(12)), "12");
    EXPECT_EQ(ValueOf<Mood>("wILD"), Mood::Wild);
    // Furious has the same value as Wild; NameOf() above returns the name listed first.
    EXPECT_EQ(ValueOf<Mood>("furious"), Mood::Wild);
    EXPECT_EQ(ValueOf<Mood>("-1"), Mood::Sad);
    for (const char* wrong : {"", "Cal", "Calmer", "Calm,", "1.5"}) EXPECT_FALSE(ValueOf<Mood>(wrong)) << wrong;
    EXPECT_EQ(NameOf(Door::State::Shut), "Shut");
    EXPECT_EQ(EnumNamesOf(Mood()).Entries().size(), 4u);
}
