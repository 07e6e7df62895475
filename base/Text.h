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

/// A value that is to become text. It refers to texts and dates, so it lives no longer than the call it is made for.
class TextArgument {
public:
    TextArgument(bool value) : TextArgument(std::string_view(value ? "True" : "False")) {}
    TextArgument(const char& value) : kind(Kind::Text), text(&value, 1) {}
    TextArgument(int value) : kind(Kind::Whole), whole(value) {}
    TextArgument(long value) : kind(Kind::Whole), whole(value) {}
    TextArgument(long long value) : kind(Kind::Whole), whole(value) {}
    TextArgument(unsigned value) : kind(Kind::Whole), whole(value) {}
    TextArgument(unsigned long value) : kind(Kind::Natural), whole(static_cast<std::int64_t>(value)) {}
    TextArgument(unsigned long long value) : kind(Kind::Natural), whole(static_cast<std::int64_t>(value)) {}
    TextArgument(float value) : kind(Kind::Single), real(value) {}
    TextArgument(double value) : kind(Kind::Real), real(value) {}
    TextArgument(const char* value) : kind(Kind::Text), text(value) {}
    TextArgument(const std::string& value) : kind(Kind::Text), text(value) {}
    TextArgument(std::string_view value) : kind(Kind::Text), text(value) {}
    TextArgument(const DateTime& value) : kind(Kind::Date), object(&value) {}
    TextArgument(const TimeSpan& value) : kind(Kind::Span), object(&value) {}
    template <class Enum>
        requires requires(Enum value) { EnumNamesOf(value); }
    TextArgument(Enum value) : kind(Kind::Enum), whole(static_cast<std::int64_t>(value)), object(&EnumNamesOf(value)) {}

private:
    friend class TextWriter;
    enum class Kind : std::uint8_t { Whole, Natural, Single, Real, Text, Date, Span, Enum };

    Kind kind;
    std::int64_t whole = 0;
    double real = 0;
    std::string_view text;
    const void* object = nullptr;
};

/// How a player is used to see numbers.
struct NumberStyle {
    std::string_view point = ".";
    std::string_view group = ",";
};

/// Numbers take the forms "D2", "F1", "N0", "P0", "X2" and "0000", "0.0#", "#,##0"; halves are rounded away from zero.
/// Dates take patterns such as "dd-MM-yyyy". Without a form a number has all the digits that it takes to read it back.
std::string ToText(const TextArgument& value, std::string_view form = {}, const NumberStyle& style = {});

/// As players read large numbers: "12 500".
std::string ToStringSeparateThousands(std::int64_t number);

std::string FormatList(std::string_view pattern, std::initializer_list<TextArgument> arguments);

/// Fills the places of patterns such as "{0}: {1:F2}". A pattern that has stray braces, or places for more than there
/// is, comes out as it is.
template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    return FormatList(pattern, {TextArgument(arguments)...});
}

/// "#RRGGBBAA", as tags in texts and stored colours have it.
std::string ToHex(const Color& color);

/// Two small letters or digits a byte.
std::string BytesToHex(std::string_view bytes);
/// As those write them who read these: in capital letters. None when it is no such text.
std::optional<std::string> BytesFromHex(std::string_view text);

/// As one step of an address's path, or one value behind its question mark, whatever is in it.
std::string EscapeForAddress(std::string_view text);

/// None unless the whole text is a number of this type. For the whole numbers of 32 and 64 bits, float and double.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text);

/// These look at the letters A to Z only: they are for names, not for what players write.
int CompareIgnoringCase(std::string_view a, std::string_view b);
bool EqualIgnoringCase(std::string_view a, std::string_view b);
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);

/// Parts may be empty, and there is always one.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
/// Without the blanks and line ends around it.
std::string Trim(std::string_view text);

/// Takes the first code point off a UTF-8 text that is not empty. What is no valid text becomes U+FFFD, here and below.
char32_t TakeCodePoint(std::string_view& text);
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);

/// The same number for the same text on every machine and in every run.
std::uint64_t StableHash(std::string_view text);

} // namespace Base
