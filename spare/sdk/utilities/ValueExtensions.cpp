/*
 * Converts colours, vectors, texts and times, and keeps no state apart from one cached locale.
 * Random colours come from the application's shared random generator. Number parsing answers
 * unreadable text with the caller's default instead of an error. The time methods differ in which
 * units they drop and which they carry over into the next smaller one.
 */
#include "spare/sdk/utilities/ValueExtensions.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <cwctype>

namespace Modules::General::HelperClasses {

using Base::NearlyEqual;

namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// "12345" becomes "12.3k".
std::string ShortNumber(std::string_view digits) {
    if (digits.size() < 4) return std::string(digits);
    // Four to six digits lose three and get "k", longer numbers lose six and get "M", so
    // "1234567890" becomes "1234M".
    const std::size_t shownDigits = digits.size() - (digits.size() < 7 ? 3 : 6);
    std::string text(digits.substr(0, shownDigits));
    // A decimal appears only after one or two digits and only if it is not 0: "10500" gives
    // "10.5k", "10000" gives "10k" and "123456" gives "123k".
    if (shownDigits <= 2 && digits[shownDigits] != '0') (text += '.') += digits[shownDigits];
    return text + (digits.size() < 7 ? "k" : "M");
}

} // namespace

// --- colours

Base::Color ColorExtension::RandomColor() {
    Base::Random& random = Engine::App().random;
    const float r = random.Fraction(), g = random.Fraction(), b = random.Fraction();
    return {r, g, b, 1};
}

float ColorExtension::GetBrightness(Base::Color color) {
    const auto [min, max] = std::minmax({color.r, color.g, color.b});
    return (max + min) / 2;
}

float ColorExtension::GetSaturation(Base::Color color) {
    const auto [min, max] = std::minmax({color.r, color.g, color.b});
    // Greys end here, because black and white would make the divisor below 0.
    if (NearlyEqual(min, max)) return 0;
    // The divisor is the largest spread possible at this brightness. For (1, 0.5, 0.5) the
    // brightness is 0.75, and 0.5 / (2 - 1.5) gives 1.
    return (max - min) / ((max + min) / 2 <= 0.5f ? max + min : 2 - max - min);
}

float ColorExtension::GetHue(Base::Color color) {
    const auto [r, g, b, a] = color;
    // Grey has no hue, and delta would be 0.
    if (NearlyEqual(r, g) && NearlyEqual(g, b)) return 0;
    const auto [min, max] = std::minmax({r, g, b});
    const float delta = max - min;
    // Counts in sectors of 60 degrees, with red at 0, green at 2 and blue at 4; the fraction moves
    // towards the neighbouring colour.
    const float sector = NearlyEqual(max, r)   ? (g - b) / delta
                         : NearlyEqual(max, g) ? (b - r) / delta + 2
                                               : (r - g) / delta + 4;
    // Red with more blue than green is negative: (1, 0, 0.5) gives -0.5, which is -30 and so 330
    // degrees.
    return sector < 0 ? sector * 60 + 360 : sector * 60;
}

Base::Color ColorExtension::Shift(Base::Color c, float shift) {
    return {Base::Clamp01(c.r + shift), Base::Clamp01(c.g + shift), Base::Clamp01(c.b + shift), c.a};
}

Color32 Color32::RandomColor() {
    const auto channel = [] { return static_cast<std::uint8_t>(Engine::App().random.Integer(0, 256)); };
    const std::uint8_t r = channel(), g = channel(), b = channel();
    return {r, g, b, 255};
}

Color32 Color32::Shift(std::uint8_t shift) const {
    const auto shifted = [shift](std::uint8_t channel) {
        // The sum is an int, so 250 + 10 reaches 260 and is cut to 255 instead of wrapping round.
        return static_cast<std::uint8_t>(std::min(channel + shift, 255));
    };
    return {shifted(r), shifted(g), shifted(b), a};
}

// --- vectors

bool VectorExtension::CompareTo(Base::Vector3 a, Base::Vector3 b, float epsilon) {
    // The test for equality comes first because no difference is less than the default epsilon of
    // 0, and because equal infinities differ by NaN.
    const auto isNear = [epsilon](float one, float other) { return one == other || std::abs(one - other) < epsilon; };
    return isNear(a.x, b.x) && isNear(a.y, b.y) && isNear(a.z, b.z);
}

Base::Vector3 VectorExtension::Clamp(Base::Vector3 v, float a, float b) {
    // Unlike std::clamp, this stays defined if a is greater than b.
    const auto clamped = [a, b](float part) { return part < a ? a : part > b ? b : part; };
    return {clamped(v.x), clamped(v.y), clamped(v.z)};
}

// --- texts

std::string StringExtension::GetShortNumberForm(std::string s) {
    std::string text;
    // Each pass shortens one run of digits and copies the text up to the next. The first run is
    // empty if the text starts with something else, so "-12345" becomes "-12.3k".
    for (auto position = s.begin(); position != s.end();) {
        const auto end = std::find_if_not(position, s.end(), IsDigit);
        text += ShortNumber({position, end});
        position = std::find_if(end, s.end(), IsDigit);
        text.append(end, position);
    }
    return text;
}

std::string StringExtension::RemoveCharsControl(std::string s) {
    // Bytes of multi-byte UTF-8 characters are negative where char is signed, and the first test
    // keeps them. Tabs and carriage returns are removed.
    std::erase_if(s, [](char c) { return c >= 0 && c < ' ' && c != '\n'; });
    return s;
}

std::string StringExtension::PascalToSnakeCase(std::string_view s) {
    // Created once and kept, so the result doesn't depend on the program's current locale. The "C"
    // fallback still handles ASCII letters.
    static const locale_t everyLanguage = [] {
        const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        return unicode ? unicode : newlocale(LC_CTYPE_MASK, "C", nullptr);
    }();
    std::u16string text;
    for (const char16_t c : Base::ToUtf16(s)) {
        // Each capital after the first character gets its own underscore: "HTTPServer" becomes
        // "h_t_t_p_server".
        if (iswupper_l(c, everyLanguage) && !text.empty()) text += u'_';
        text += static_cast<char16_t>(towlower_l(c, everyLanguage));
    }
    return Base::ToUtf8(text);
}

std::string StringExtension::ReplaceLastOccurrence(std::string source, std::string_view find,
                                                   std::string_view replace) {
    const auto position = source.rfind(find);
    // An empty `find` matches at the end, so `replace` is then appended.
    return position == source.npos ? source : source.replace(position, find.size(), replace);
}

std::uint16_t StringExtension::ParseUShort(std::string_view str, std::uint16_t defaultValue) {
    // The default of -1 marks unreadable text, which then fails the range check just as "-5" and
    // "70000" do.
    const int number = ParseInt(str, -1);
    return number >= 0 && number <= 65535 ? static_cast<std::uint16_t>(number) : defaultValue;
}

// --- times

std::string TimeSpanExtension::ToHHMMSS(Base::TimeSpan time) {
    time = std::max(time, Base::TimeSpan());
    return Base::Format("{0:D2}:{1:D2}:{2:D2}", time.Hours(), time.Minutes(), time.Seconds());
}

std::string TimeSpanExtension::ToHHMM(Base::TimeSpan time) {
    time = std::max(time, Base::TimeSpan());
    return Base::Format("{0:D2}:{1:D2}", time.Hours(), time.Minutes());
}

// Drops hours too: 1:02:03 gives "02:03", where ToTimerString() gives "62:03".
std::string TimeSpanExtension::ToMMSS(Base::TimeSpan time) {
    time = std::max(time, Base::TimeSpan());
    return Base::Format("{0:D2}:{1:D2}", time.Minutes(), time.Seconds());
}

std::string TimeSpanExtension::ToTimerString(Base::TimeSpan time) {
    return Base::Format("{0:D2}:{1:D2}", time.Hours() * 60 + time.Minutes(), time.Seconds());
}

std::string TimeSpanExtension::ToShortTimeString(Base::TimeSpan time) {
    return Base::Format("{0}:{1:D2}:{2:D2}", time.Days() * 24 + time.Hours(), time.Minutes(), time.Seconds());
}

} // namespace Modules::General::HelperClasses
