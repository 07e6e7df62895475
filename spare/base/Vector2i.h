#pragma once

#include "base/Math.h"
#include "base/Text.h"

#include <cstdlib>
#include <functional>
#include <sstream>

namespace Base {

/// A point on a grid. As a text it is "3  4".
struct Vector2i {
    static const Vector2i Zero, One, Left, Right, Up, Down;
    int x = 0, y = 0;

    /// Returns (0, 0) if the text has not exactly two parts. A part that is no number becomes 0.
    static Vector2i FromText(std::string_view text) {
        std::istringstream words{std::string(text)};
        std::string first, second, more;
        if (!(words >> first >> second) || words >> more) return {};
        return {ParseNumber<int>(first).value_or(0), ParseNumber<int>(second).value_or(0)};
    }
    std::string ToText() const { return std::to_string(x) + "  " + std::to_string(y); }

    Vector3 ConvertToV3() const { return {static_cast<float>(x), static_cast<float>(y), 0}; }
    /// Returns the number of steps along the axes, not the length of the straight line.
    static int Distance(Vector2i a, Vector2i b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

    friend constexpr Vector2i operator+(Vector2i a, Vector2i b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr bool operator==(Vector2i, Vector2i) = default;
};

inline constexpr Vector2i Vector2i::Zero{0, 0};
inline constexpr Vector2i Vector2i::One{1, 1};
inline constexpr Vector2i Vector2i::Left{-1, 0};
inline constexpr Vector2i Vector2i::Right{1, 0};
inline constexpr Vector2i Vector2i::Up{0, 1};
inline constexpr Vector2i Vector2i::Down{0, -1};

} // namespace Base

template <>
struct std::hash<Base::Vector2i> {
    std::size_t operator()(Base::Vector2i point) const { return static_cast<std::size_t>(point.x ^ point.y); }
};
