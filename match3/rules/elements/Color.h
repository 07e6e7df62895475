#pragma once

#include "base/EnumNames.h"
#include "serializer/Serializer.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>

namespace Puzzle::Match3 {

enum class ColorEnum : std::int32_t { Red = 0, Orange = 1, Yellow = 2, Green = 3, Blue = 4, Violet = 5 };
ENUM_NAMES(ColorEnum, Red, Orange, Yellow, Green, Blue, Violet);

/// Colour of a piece, or colourless (the default).
class Color {
public:
    /// Number of colours; their indexes are 0 to 5.
    static constexpr int Count = 6;

    constexpr Color() = default;
    constexpr Color(ColorEnum color) : Color(static_cast<int>(color)) {}
    constexpr explicit Color(int index) : value(index + 1) {
        if (index < 0) throw std::invalid_argument("Color can't be less then 0");
        if (index >= Count) throw std::invalid_argument("There is no such color");
    }

    constexpr bool IsColorless() const { return value == 0; }

    /// Returns the index. Throws for colourless.
    constexpr int ColorId() const {
        if (IsColorless()) throw std::invalid_argument("Can't return colorless color");
        return value - 1;
    }

    friend constexpr bool operator==(Color, Color) = default;

    // Compare the indexes, so they throw for colourless. CompareTo() does not.
    friend constexpr bool operator<(Color a, Color b) { return a.ColorId() < b.ColorId(); }
    friend constexpr bool operator>(Color a, Color b) { return a.ColorId() > b.ColorId(); }
    friend constexpr bool operator<=(Color a, Color b) { return a == b || a < b; }
    friend constexpr bool operator>=(Color a, Color b) { return a == b || a > b; }

    /// -1, 0 or 1. Colourless comes first, then the colours by their indexes.
    constexpr int CompareTo(Color other) const { return (value > other.value) - (value < other.value); }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) {
        std::int32_t stored = value;
        s.Add(stored);
        if (s.IsWriter()) return;
        if (stored < 0) throw std::invalid_argument("Color can't be less then 0");
        *this = stored ? Color(stored - 1) : Color();
    }

private:
    friend std::hash<Color>;

    std::int32_t value = 0; // the index plus one; 0: colourless
};

} // namespace Puzzle::Match3

template <>
struct std::hash<Puzzle::Match3::Color> {
    std::size_t operator()(Puzzle::Match3::Color color) const { return static_cast<std::size_t>(color.value); }
};
