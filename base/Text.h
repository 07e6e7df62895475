#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Base {

class DateTime;
class EnumNames;
class TimeSpan;
struct Color;

/// Argument of ToText() and Format(). Keeps references to strings and dates, so use it only within the call.
class TextArgument {
public:
    TextArgument(bool value) : TextArgument(std::string_view(value ? "True" : "False")) {}
    TextArgument(const char& value) : kind(Kind::Text), text(&value, 1) {}
    TextArgument(int value) : kind(Kind::Integer), integer(value) {}
    TextArgument(long value) : kind(Kind::Integer), integer(value) {}
    TextArgument(long long value) : kind(Kind::Integer), integer(value) {}
    TextArgument(unsigned value) : kind(Kind::Integer), integer(value) {}
    TextArgument(unsigned long value) : kind(Kind::Unsigned), integer(static_cast<std::int64_t>(value)) {}
    TextArgument(unsigned long long value) : kind(Kind::Unsigned), integer(static_cast<std::int64_t>(value)) {}
    TextArgument(float value) : kind(Kind::Float), real(value) {}
    TextArgument(double value) : kind(Kind::Double), real(value) {}
    TextArgument(const char* value) : kind(Kind::Text), text(value) {}
    TextArgument(const std::string& value) : kind(Kind::Text), text(value) {}
    TextArgument(std::string_view value) : kind(Kind::Text), text(value) {}
    TextArgument(const DateTime& value) : kind(Kind::Date), object(&value) {}
    TextArgument(const TimeSpan& value) : kind(Kind::Span), object(&value) {}
    template <class Enum>
        requires requires(Enum value) { EnumNamesOf(value); }
        TextArgument(Enum value)
            : kind(Kind::Enum), integer(static_cast<std::int64_t>(value)), object(&EnumNamesOf(value)) {}

    private:
        friend class TextWriter;
        enum class Kind : std::uint8_t { Integer, Unsigned, Float, Double, Text, Date, Span, Enum };

        Kind kind;
        std::int64_t integer = 0;
        double real = 0;
        std::string_view text;
        const void* object = nullptr;
};

/// Decimal point and separator of thousands.
struct NumberStyle {
    std::string_view point = ".";
    std::string_view group = ",";
};

/// Writes a value as text. Formats of numbers are "D2" (at least 2 digits), "F1" (1 decimal), "N0" (no decimals,
/// thousands separated), "P0" (per cent, no decimals), "X2" (at least 2 hexadecimal digits), and patterns such as
/// "0000", "0.0#", "#,##0"; halves are rounded away from zero. Dates accept patterns such as "dd-MM-yyyy". Without a
/// format, a number gets all digits that are needed to read it back.
std::string ToText(const TextArgument& value, std::string_view format = {}, const NumberStyle& style = {});

/// Writes a number for players, with a blank between thousands: "12 500".
std::string ToStringSeparateThousands(std::int64_t number);

std::string FormatList(std::string_view pattern, std::initializer_list<TextArgument> arguments);

/// Replaces placeholders such as "{0}" and "{1:F2}". "{{" and "}}" write braces. Returns the pattern unchanged if it
/// has a stray brace or an index without an argument.
template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    return FormatList(pattern, {TextArgument(arguments)...});
}

/// Returns "#RRGGBBAA", the form of colours in text tags and data.
std::string ToHex(const Color& color);

/// Returns two hexadecimal digits for each byte, in lower case.
std::string BytesToHex(std::string_view bytes);
/// Reads hexadecimal digits; letters must be upper-case. Empty if the text is invalid.
std::optional<std::string> BytesFromHex(std::string_view text);

/// Percent-encodes a text as one segment of a URL's path, or as a value of its query.
std::string EscapeForAddress(std::string_view text);

/// Returns nothing unless the whole text is a finite number of this type. Exists for int, long, long long (also
/// unsigned), float and double.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text);

/// CompareIgnoringCase(), EqualIgnoringCase(), Lower() and Upper() know only the letters A to Z. Use them for
/// identifiers, not for texts of players.
int CompareIgnoringCase(std::string_view a, std::string_view b);
bool EqualIgnoringCase(std::string_view a, std::string_view b);
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);

/// Parts may be empty. Returns at least one part.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
/// Removes white space from both ends.
std::string Trim(std::string_view text);

/// Removes the first code point of a UTF-8 text, and returns it. The text must not be empty. Invalid bytes become
/// U+FFFD, also in the conversions below.
char32_t TakeCodePoint(std::string_view& text);
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);

/// Hash that is the same on all platforms and in all runs.
std::uint64_t StableHash(std::string_view text);

} // namespace Base
