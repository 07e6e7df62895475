#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Math.h"
#include "base/Text.h"

#include <cstdint>

/// Colours, places, texts and times in the forms in which the SDK's tools want them. The game writes its own with
/// Base::ToText and ui/widgets/TimeStringBuilder.
namespace Modules::General::HelperClasses {

class ColorExtension {
public:
    /// Opaque.
    static Base::Color RandomColor();

    // As hue, saturation and lightness describe it: degrees below 360, and shares.
    static float GetHue(Base::Color color);
    static float GetSaturation(Base::Color color);
    static float GetBrightness(Base::Color color);

    /// Lighter or darker, as far as it goes.
    static Base::Color Shift(Base::Color c, float shift);
    static std::string ToHex(Base::Color c) { return Base::ToHex(c); }
};

/// A colour in a byte for each part.
struct Color32 {
    std::uint8_t r = 0, g = 0, b = 0, a = 255;

    static Color32 RandomColor();
    /// 0xAARRGGBB
    constexpr std::uint32_t ToUInt() const {
        return std::uint32_t(a) << 24 | std::uint32_t(r) << 16 | std::uint32_t(g) << 8 | b;
    }
    static constexpr Color32 ToColor32(std::uint32_t color) {
        return {std::uint8_t(color >> 16), std::uint8_t(color >> 8), std::uint8_t(color), std::uint8_t(color >> 24)};
    }
    constexpr Base::Color ToColor() const { return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255}; }
    /// Only lighter.
    Color32 Shift(std::uint8_t shift) const;
    std::string ToHex() const { return Base::ToHex(ToColor()); }

    friend constexpr bool operator==(Color32, Color32) = default;
};

class VectorExtension {
public:
    template <class Vector>
    static Vector SetX(Vector vector, float x) {
        return vector.x = x, vector;
    }
    template <class Vector>
    static Vector SetY(Vector vector, float y) {
        return vector.y = y, vector;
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

    /// Without an epsilon they have to be the same.
    static bool CompareTo(Base::Vector3 a, Base::Vector3 b, float epsilon = 0);
    static Base::Vector3 Clamp(Base::Vector3 v, float a, float b);
};

class StringExtension {
public:
    /// "Coins 12.3k" of "Coins 12345": every number in the text, cut and not rounded.
    static std::string GetShortNumberForm(std::string s);
    /// Line ends stay.
    static std::string RemoveCharsControl(std::string s);
    static std::string RemoveCharsNewline(std::string s) { return RemoveChars(std::move(s), '\n'); }
    static std::string RemoveCharsWhiteSpace(std::string s) { return RemoveChars(std::move(s), ' '); }
    static std::string RemoveChars(std::string s, char removeChar) { return std::erase(s, removeChar), s; }
    /// "pascal_case" of "PascalCase".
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
    // These three show the parts of a time, and nothing of one that is over.
    static std::string ToHHMMSS(Base::TimeSpan time);
    static std::string ToHHMM(Base::TimeSpan time);
    static std::string ToMMSS(Base::TimeSpan time);
    /// All minutes of a day: "62:03".
    static std::string ToTimerString(Base::TimeSpan time);
    /// All hours: "26:03:04".
    static std::string ToShortTimeString(Base::TimeSpan time);
};

} // namespace Modules::General::HelperClasses
