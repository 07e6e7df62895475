/*
 * Writes values as text, fills placeholders, and parses, compares, splits and converts strings.
 * FormatList() hands each placeholder's argument and format to ToText(), which runs a TextWriter.
 * Finite numbers pass from there through a Decimal, which rounds and lays out decimal digits
 * instead of calculating with floating-point values; only hexadecimal output bypasses it.
 * ParseNumber() also serves the formatting code, for placeholder indexes and digit counts. The
 * functions share no changing state, so they can be called in any order.
 */
#include "base/Text.h"

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Math.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace Base {

namespace {

constexpr char32_t replacementCharacter = 0xFFFD;

// Bytes outside A to Z, such as those of UTF-8 sequences, pass unchanged, whatever the locale.
char LowerLetter(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; }
char UpperLetter(char letter) { return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 32) : letter; }

template <class Number>
std::string Digits(Number value, int base = 10) {
    char buffer[64];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value, base).ptr};
}

/// Number of digits to write.
struct DigitCounts {
    int minIntegerDigits = 1;
    int minDecimals = 0, maxDecimals = 0;
    bool grouped = false;
};

/// Decimal number 0.digits × 10^point, for writing. Zero has no digits.
class Decimal {
public:
    Decimal(bool negative, std::string_view integerDigits)
        : negative(negative), digits(integerDigits), point(static_cast<int>(integerDigits.size())) {
        DropZeros();
    }

    /// Uses as few digits as are needed to read back the same number.
    template <class Number>
    static Decimal Shortest(Number value) {
        char buffer[64];
        const char* end =
            std::to_chars(buffer, buffer + sizeof buffer, std::abs(value), std::chars_format::scientific).ptr;
        const char* exponent = std::find<const char*>(buffer, end, 'e');
        // For 12.5 the buffer holds "1.25e+01": the 1 goes in here, "25" is appended without the
        // '.', and exponent 1 becomes point 2, since the digits stand behind "0.".
        Decimal decimal(std::signbit(value), {buffer, 1});
        if (exponent > buffer + 1) decimal.digits.append(buffer + 2, exponent - buffer - 2);
        // std::from_chars() accepts a minus sign but no plus sign.
        std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, decimal.point);
        ++decimal.point;
        return decimal;
    }

    void MultiplyByHundred() { point += 2; }

    // Rounds the stored digits themselves, so a later call cannot bring back dropped decimals.
    std::string Write(DigitCounts counts, const NumberStyle& style) {
        Round(counts.maxDecimals);
        // Decided after rounding: -0.4 without decimals becomes "0", not "-0".
        std::string text = negative && !digits.empty() ? "-" : "";
        // `place` is 1 for the units digit, so in 1234 the separator follows place 4. Padding
        // comes from DigitAt(), which returns '0' for negative indexes.
        for (int place = std::max(digits.empty() ? 0 : point, counts.minIntegerDigits); place > 0; --place) {
            text += DigitAt(point - place);
            if (counts.grouped && place > 1 && place % 3 == 1) text += style.group;
        }
        const int decimals = std::max(static_cast<int>(digits.size()) - point, counts.minDecimals);
        if (decimals > 0) text += style.point;
        for (int i = 0; i < decimals; ++i) text += DigitAt(point + i);
        return text;
    }

    std::string WriteAll() {
        constexpr DigitCounts allDigits{.maxDecimals = 99};
        // 0.0001 (point -3) is still written plainly, 0.00001 becomes "1E-05", and 10^15 (point
        // 16) becomes "1E+15".
        if (point > -4 && point <= 15) return Write(allDigits, {});
        const int exponent = point - 1;
        point = 1; // scientific form: one digit before the decimal point
        return Write(allDigits, {}) + (exponent < 0 ? "E-" : "E+") + ToText(std::abs(exponent), "00");
    }

private:
    char DigitAt(int index) const {
        return index >= 0 && index < static_cast<int>(digits.size()) ? digits[static_cast<std::size_t>(index)] : '0';
    }

    void DropZeros() {
        // If there are only zeros, npos + 1 wraps to 0 and everything is erased.
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.empty()) point = 0;
    }

    // Rounds the decimal digits, not the binary value: 1.005 with 2 decimals has digits "1005" and
    // point 1, keeps 3 digits, meets the '5' and becomes 1.01.
    void Round(int decimals) {
        const int keptDigits = point + decimals;
        if (keptDigits >= static_cast<int>(digits.size())) return;
        // Below zero, the first dropped place is itself a zero: 0.004 with 1 decimal has point -2,
        // keeps -1 digits and becomes zero.
        const bool roundsUp = keptDigits >= 0 && DigitAt(keptDigits) >= '5';
        digits.resize(static_cast<std::size_t>(std::max(keptDigits, 0)));
        if (roundsUp) {
            // A carry turns trailing nines into zeros, which are not stored: 0.996 with 2 decimals
            // keeps "99", loses both nines, and becomes "1" with point 1, written as 1.00.
            digits.erase(digits.find_last_not_of('9') + 1);
            if (digits.empty()) {
                digits = "1";
                ++point;
            } else {
                ++digits.back();
            }
        }
        DropZeros();
    }

    bool negative;
    std::string digits;
    // May lie outside the digits: 0.005 is "5" with point -2, 1200 is "12" with point 4.
    int point;
};

} // namespace

/// Writes one TextArgument.
class TextWriter {
public:
    TextWriter(const TextArgument& value, const NumberStyle& style) : value(value), style(style) {}

    // Texts, enums and time spans ignore the format, as do NaN and the infinities, for which
    // Decimal has no form.
    std::string Write(std::string_view format) const {
        switch (value.kind) {
        case Kind::Text: return std::string(value.text);
        case Kind::Enum: return static_cast<const EnumNames*>(value.object)->NameOf(value.integer);
        case Kind::Span: return static_cast<const TimeSpan*>(value.object)->ToText();
        case Kind::Date: {
            const auto& date = *static_cast<const DateTime*>(value.object);
            return format.empty() ? date.ToText() : date.ToText(format);
        }
        case Kind::Float:
        case Kind::Double:
            if (std::isnan(value.real)) return "NaN";
            if (std::isinf(value.real)) return value.real < 0 ? "-Infinity" : "Infinity";
            break;
        case Kind::Integer:
        case Kind::Unsigned: break;
        }
        return format.empty() ? WriteNumber() : WriteNumber(format);
    }

private:
    using Kind = TextArgument::Kind;

    Decimal Number() const {
        switch (value.kind) {
        // Searched as a float, 0.1f gives "0.1"; as a double it would give 0.10000000149011612.
        case Kind::Float: return Decimal::Shortest(static_cast<float>(value.real));
        case Kind::Double: return Decimal::Shortest(value.real);
        case Kind::Unsigned: return Decimal(false, Digits(static_cast<std::uint64_t>(value.integer)));
        default: {
            const auto magnitude = static_cast<std::uint64_t>(value.integer);
            // Negated as unsigned, because the smallest 64-bit integer has no positive counterpart
            // in the signed type.
            return Decimal(value.integer < 0, Digits(value.integer < 0 ? 0 - magnitude : magnitude));
        }
        }
    }

    std::string WriteNumber() const {
        const bool isReal = value.kind == Kind::Float || value.kind == Kind::Double;
        return isReal ? Number().WriteAll() : Number().Write({}, {});
    }

    std::string WriteNumber(std::string_view format) const {
        // Needs a non-empty format, which Write() ensures. "000" also gets a count here, but '0'
        // matches no case below, so it still reaches WriteByPattern().
        const auto count = format.size() <= 3 ? ParseNumber<unsigned>(format.substr(1)) : std::nullopt;
        if (format.size() == 1 || count) {
            const int decimals = static_cast<int>(count.value_or(2));
            const DigitCounts counts{.minDecimals = decimals, .maxDecimals = decimals};
            switch (UpperLetter(format[0])) {
            case 'D': return Number().Write({.minIntegerDigits = static_cast<int>(count.value_or(1))}, style);
            case 'F': return Number().Write(counts, style);
            case 'N': return Number().Write({.minDecimals = decimals, .maxDecimals = decimals, .grouped = true}, style);
            case 'P': {
                Decimal number = Number();
                // Moves the decimal point, so no binary error arises: 0.125 as "P1" becomes
                // "12.5%".
                number.MultiplyByHundred();
                return number.Write(counts, style) + '%';
            }
            case 'X': return Hexadecimal(count.value_or(1), format[0] == 'X');
            }
        }
        return WriteByPattern(format);
    }

    std::string Hexadecimal(std::size_t minDigits, bool upper) const {
        const bool isNegativeInt32 = value.integer >= std::numeric_limits<std::int32_t>::min() && value.integer < 0;
        const auto bits = static_cast<std::uint64_t>(value.integer);
        const std::string digits = Digits(isNegativeInt32 ? bits & 0xFFFF'FFFF : bits, 16);
        const std::string zeros(minDigits - std::min(minDigits, digits.size()), '0');
        return zeros + (upper ? Upper(digits) : digits);
    }

    /// Writes by a pattern such as "#,##0.0#": "0" is a digit that is always written, "#" one that may be missing. Text
    /// around the pattern is copied.
    std::string WriteByPattern(std::string_view format) const {
        const auto start = std::min(format.find_first_of("0#."), format.size());
        const auto end = std::min(format.find_first_not_of("0#.,", start), format.size());
        const auto digitPattern = format.substr(start, end - start);
        // A format without digit places is returned as it is, and the number does not appear.
        if (digitPattern.empty()) return std::string(format);

        const auto integerPart = digitPattern.substr(0, digitPattern.find('.'));
        const auto decimals = digitPattern.substr(std::min(integerPart.size() + 1, digitPattern.size()));
        // Digits are required from the first '0' on: "#,##0.0#" needs 1 integer digit and 1 to 2
        // decimals, so 1234.5 becomes "1,234.5". "0,000" needs 4, as the comma is not counted.
        // Without a '0', as in "#.0", 0.5 becomes ".5".
        const auto firstZero = std::min(integerPart.find('0'), integerPart.size());
        const auto requiredDigits = integerPart.substr(firstZero);
        const auto commas = std::count(requiredDigits.begin(), requiredDigits.end(), ',');
        const DigitCounts counts{.minIntegerDigits = static_cast<int>(requiredDigits.size() - commas),
                                 .minDecimals = static_cast<int>(decimals.find_last_of('0') + 1),
                                 .maxDecimals = static_cast<int>(decimals.size()),
                                 .grouped = integerPart.find(',') != integerPart.npos};
        return std::string(format.substr(0, start)) + Number().Write(counts, style) + std::string(format.substr(end));
    }

    const TextArgument& value;
    const NumberStyle& style;
};

std::string ToText(const TextArgument& value, std::string_view format, const NumberStyle& style) {
    return TextWriter(value, style).Write(format);
}

std::string FormatList(std::string_view pattern, std::initializer_list<TextArgument> arguments) {
    // `pattern` is consumed below, but a malformed one must be returned whole.
    const std::string original(pattern);
    std::string text;
    while (!pattern.empty()) {
        const char character = pattern[0];
        const bool isBrace = character == '{' || character == '}';
        // A doubled brace is tested before placeholders, so "{{0}}" becomes "{0}".
        if (!isBrace || (pattern.size() > 1 && pattern[1] == character)) {
            text += character;
            pattern.remove_prefix(isBrace ? 2 : 1);
            continue;
        }
        const auto end = pattern.find('}');
        if (character == '}' || end == pattern.npos) return original;
        const auto placeholder = pattern.substr(1, end - 1);
        const auto colon = std::min(placeholder.find(':'), placeholder.size());
        const auto index = ParseNumber<unsigned>(placeholder.substr(0, colon));
        if (!index || *index >= arguments.size()) return original;
        // Without a colon, `colon` is the placeholder's size; the limit keeps substr() from
        // throwing and gives an empty format. The inserted text is not scanned again, so braces in
        // arguments stay as they are.
        text += ToText(arguments.begin()[*index], placeholder.substr(std::min(colon + 1, placeholder.size())));
        pattern.remove_prefix(end + 1);
    }
    return text;
}

std::string ToStringSeparateThousands(std::int64_t number) { return ToText(number, "N0", {.group = " "}); }

std::string ToHex(const Color& color) {
    std::string text = "#";
    for (const float channel : {color.r, color.g, color.b, color.a})
        text += ToText(Round(Clamp01(channel) * 255), "X2");
    return text;
}

std::string BytesToHex(std::string_view bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    // A plain char may be signed, and bytes from 0x80 on would then give negative indexes.
    for (const unsigned char byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

// Text from BytesToHex() must pass through Upper() first if it contains letters. An empty text
// gives an empty string, not nullopt.
std::optional<std::string> BytesFromHex(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    if (text.size() % 2) return {};
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i += 2) {
        const auto high = digits.find(text[i]), low = digits.find(text[i + 1]);
        if (high == digits.npos || low == digits.npos) return {};
        bytes += static_cast<char>(high * 16 + low);
    }
    return bytes;
}

std::string EscapeForAddress(std::string_view text) {
    constexpr std::string_view unreserved = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    const bool isDotSegment = text == "." || text == ".."; // a server would take "." and ".." for folders
    std::string escaped;
    // Works byte by byte: "é" in UTF-8 becomes "%C3%A9".
    for (const char c : text)
        if (!isDotSegment && unreserved.find(c) != unreserved.npos)
            escaped += c;
        else
            escaped += "%" + Upper(BytesToHex({&c, 1}));
    return escaped;
}

template <class Number>
std::optional<Number> ParseNumber(std::string_view text) {
    // std::from_chars() takes no plus sign, so one is skipped; "+-5" keeps its plus and is
    // therefore rejected.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    // Rejects overflow, an empty text and anything left over, such as the blank in "12 ".
    if (error != std::errc() || stop != end) return {};
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(number)) return {};
    return number;
}

// The template is defined only in this source file, so a type that is not listed here would fail
// to link elsewhere.
template std::optional<int> ParseNumber(std::string_view);
template std::optional<unsigned> ParseNumber(std::string_view);
template std::optional<long> ParseNumber(std::string_view);
template std::optional<unsigned long> ParseNumber(std::string_view);
template std::optional<long long> ParseNumber(std::string_view);
template std::optional<unsigned long long> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

int CompareIgnoringCase(std::string_view a, std::string_view b) {
    const auto [left, right] = std::mismatch(a.begin(), a.end(), b.begin(), b.end(),
                                             [](char x, char y) { return LowerLetter(x) == LowerLetter(y); });
    // One text is the beginning of the other, or they are equal: "ab" against "abc" gives 0 - 1 =
    // -1.
    if (left == a.end() || right == b.end()) return (left != a.end()) - (right != b.end());
    return static_cast<unsigned char>(LowerLetter(*left)) - static_cast<unsigned char>(LowerLetter(*right));
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CompareIgnoringCase(a, b) == 0;
}

std::string Lower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(), LowerLetter);
    return lower;
}

std::string Upper(std::string_view text) {
    std::string upper(text);
    std::transform(upper.begin(), upper.end(), upper.begin(), UpperLetter);
    return upper;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    auto end = text.npos;
    // An empty separator would be found at 0 forever, so the whole text becomes one part.
    while (!separator.empty() && (end = text.find(separator)) != text.npos) {
        parts.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    parts.emplace_back(text);
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (const auto& part : parts) {
        // Compares addresses, not contents, so parts equal to the first one still get their
        // separator.
        if (&part != &parts.front()) text += separator;
        text += part;
    }
    return text;
}

std::string Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    // A text of blanks only becomes empty here, and the npos + 1 below then wraps to 0.
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return std::string(text.substr(0, text.find_last_not_of(blanks) + 1));
}

char32_t TakeCodePoint(std::string_view& text) {
    const auto take = [&] {
        const auto byte = static_cast<unsigned char>(text[0]);
        text.remove_prefix(1);
        return byte;
    };
    const unsigned first = take();
    if (first < 0x80) return first;
    // Excludes stray continuation bytes, 0xC0 and 0xC1, which could only start overlong forms, and
    // lead bytes of codes above 0x10FFFF.
    if (first < 0xC2 || first > 0xF4) return replacementCharacter;
    const int continuationBytes = first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    // Keeps the payload of the lead byte: 5, 4 or 3 bits for 1, 2 or 3 continuation bytes.
    char32_t code = first & (0x3Fu >> continuationBytes);
    for (int i = 0; i < continuationBytes; ++i) {
        // The unexpected byte is not taken, so it starts the next code point: 0xE2 followed by "A"
        // gives U+FFFD, then "A".
        if (text.empty() || (text[0] & 0xC0) != 0x80) return replacementCharacter;
        code = code << 6 | (take() & 0x3Fu);
    }
    // Smallest code that needs each length; E0 80 80 decodes to 0, below 0x800, and is rejected as
    // overlong.
    constexpr char32_t minCodes[] = {0x80, 0x800, 0x10000};
    const bool isSurrogate = code >= 0xD800 && code < 0xE000;
    return code < minCodes[continuationBytes - 1] || code > 0x10FFFF || isSurrogate ? replacementCharacter : code;
}

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string units;
    units.reserve(utf8.size());
    while (!utf8.empty()) {
        const char32_t code = TakeCodePoint(utf8);
        // 0xD7C0 is 0xD800 - (0x10000 >> 10): U+1F600 gives 0xD83D here and 0xDE00 below.
        if (code >= 0x10000) units += static_cast<char16_t>(0xD7C0 + (code >> 10));
        units += static_cast<char16_t>(code < 0x10000 ? code : 0xDC00 + (code & 0x3FF));
    }
    return units;
}

std::string ToUtf8(std::u16string_view utf16) {
    const auto isSurrogate = [](char32_t unit, char32_t start) { return unit >= start && unit < start + 0x400; };
    std::string text;
    text.reserve(utf16.size());
    for (std::size_t i = 0; i < utf16.size(); ++i) {
        char32_t code = utf16[i];
        // A valid pair takes two units, the second through ++i; a lone surrogate is replaced.
        if (isSurrogate(code, 0xD800) && i + 1 < utf16.size() && isSurrogate(utf16[i + 1], 0xDC00))
            code = 0x10000 + ((code - 0xD800) << 10) + (utf16[++i] - 0xDC00u);
        else if (isSurrogate(code, 0xD800) || isSurrogate(code, 0xDC00))
            code = replacementCharacter;
        const int continuationBytes = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        constexpr unsigned leadBytes[] = {0, 0xC0, 0xE0, 0xF0};
        // U+00E9 has one continuation byte: 0xC0 | 3 gives C3, and the loop adds A9.
        text += static_cast<char>(leadBytes[continuationBytes] | code >> (6 * continuationBytes));
        for (int remaining = continuationBytes - 1; remaining >= 0; --remaining)
            text += static_cast<char>(0x80 | (code >> (6 * remaining) & 0x3F));
    }
    return text;
}

std::uint64_t StableHash(std::string_view text) {
    std::uint64_t hash = 0xCBF2'9CE4'8422'2325;
    // Without the cast, bytes from 0x80 on would hash differently where char is signed. The
    // product wraps modulo 2^64; changing a constant or the order of the two operations changes
    // the hashes.
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 0x100'0000'01B3;
    return hash;
}

} // namespace Base
