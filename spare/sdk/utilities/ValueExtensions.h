#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Math.h"
#include "base/Text.h"

#include <cstdint>

// Converts colours, vectors, texts and times for tools of the SDK. The game uses Base::ToText and
// ui/widgets/TimeStringBuilder.
namespace Modules::General::HelperClasses {

class ColorExtension {
public:
    /// Always opaque.
    static Base::Color RandomColor();

    // Values of the HSL colour model: hue in degrees below 360, the other two from 0 to 1.
    static float GetHue(Base::Color color);
    static float GetSaturation(Base::Color color);
    static float GetBrightness(Base::Color color);

    /// Adds `shift` to red, green and blue, and clamps them.
    static Base::Color Shift(Base::Color c, float shift);
    static std::string ToHex(Base::Color c) { return Base::ToHex(c); }
};

/// Colour with one byte per channel.
struct Color32 {
    std::uint8_t r = 0, g = 0, b = 0, a = 255;

    static Color32 RandomColor();
    /// Returns 0xAARRGGBB.
    constexpr std::uint32_t ToUInt() const {
        return std::uint32_t(a) << 24 | std::uint32_t(r) << 16 | std::uint32_t(g) << 8 | b;
    }
    static constexpr Color32 ToColor32(std::uint32_t color) {
        return {std::uint8_t(color >> 16), std::uint8_t(color >> 8), std::uint8_t(color), std::uint8_t(color >> 24)};
    }
    constexpr Base::Color ToColor() const { return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255}; }
    /// Adds `shift` to red, green and blue, up to 255.
    Color32 Shift(std::uint8_t shift) const;
    std::string ToHex() const { return Base::ToHex(ToColor()); }

    friend constexpr bool operator==(Color32, Color32) = default;
};

class VectorExtension {
public:
    template <class Vector>
    static Vector SetX(Vector vector, float x) {
        vector.x = x;
        return vector;
    }
    template <class Vector>
    static Vector SetY(Vector vector, float y) {
        vector.y = y;
        return vector;
    }
    static Base::Vector3 SetZ(Base::Vector3 vector, float z) { return {vector.XY(), z}; }
    template <class Vector>
    static Vector FlipX(Vector vector) {
        return SetX(vector, -vector.x);
    }
    template <class Vector>
    static Vector FlipY(Vector vector) {
        return SetY(vector, -vector.y);
    }
    static Base::Vector3 FlipZ(Base::Vector3 vector) { return SetZ(vector, -vector.z); }

    /// Whether the vectors are equal, or differ by less than `epsilon` in each coordinate.
    static bool CompareTo(Base::Vector3 a, Base::Vector3 b, float epsilon = 0);
    static Base::Vector3 Clamp(Base::Vector3 v, float a, float b);
};

class StringExtension {
public:
    /// "Coins 12345" becomes "Coins 12.3k". Shortens each number in the text, without rounding.
    static std::string GetShortNumberForm(std::string s);
    /// Removes control characters, but not line breaks.
    static std::string RemoveCharsControl(std::string s);
    static std::string RemoveCharsNewline(std::string s) { return RemoveChars(std::move(s), '\n'); }
    static std::string RemoveCharsWhiteSpace(std::string s) { return RemoveChars(std::move(s), ' '); }
    static std::string RemoveChars(std::string s, char removeChar) {
        std::erase(s, removeChar);
        return s;
    }
    /// "PascalCase" becomes "pascal_case".
    static std::string PascalToSnakeCase(std::string_view s);
    static std::string ReplaceLastOccurrence(std::string source, std::string_view find, std::string_view replace);

    static float ParseFloat(std::string_view str, float defaultValue = 0) { return Parse(str, defaultValue); }
    static int ParseInt(std::string_view str, int defaultValue = 0) { return Parse(str, defaultValue); }
    static std::uint16_t ParseUShort(std::string_view str, std::uint16_t defaultValue = 0);

private:
    template <class Number>
    static Number Parse(std::string_view str, Number defaultValue) {
        return Base::ParseNumber<Number>(Base::Trim(str)).value_or(defaultValue);
    }
};

class TimeSpanExtension {
public:
    // These three show the hours, minutes and seconds of a time, without its days. Negative times are shown as zero.
    static std::string ToHHMMSS(Base::TimeSpan time);
    static std::string ToHHMM(Base::TimeSpan time);
    static std::string ToMMSS(Base::TimeSpan time);
    /// Returns minutes and seconds, with hours counted as minutes: "62:03". Days are left out.
    static std::string ToTimerString(Base::TimeSpan time);
    /// Returns hours, minutes and seconds, with days counted as hours: "26:03:04".
    static std::string ToShortTimeString(Base::TimeSpan time);
};

} // namespace Modules::General::HelperClasses
