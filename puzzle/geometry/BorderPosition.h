#pragma once

#include "puzzle/geometry/CellPosition.h"

namespace Puzzle {

/// The sides of a cell.
enum class BorderDirection : std::int32_t { Up = 0, Down = 1, Left = 2, Right = 3 };

enum class BorderAlign : std::int32_t { Horizontal = 0, Vertical = 1 };

/// Position of an edge between two cells, or around the board. The grid of edges has rows of its own, from 0 to twice
/// the height of the board: even rows hold the edges below and above cells, odd rows those beside them.
struct BorderPosition {
    std::int32_t X = 0, Y = 0;

    static const BorderPosition Invalid;

    static constexpr BorderPosition Of(CellPosition cell, BorderDirection side) {
        const auto [x, y] = cell;
        switch (side) {
        case BorderDirection::Up: return {x, 2 * y + 2};
        case BorderDirection::Down: return {x, 2 * y};
        case BorderDirection::Left: return {x, 2 * y + 1};
        case BorderDirection::Right: return {x + 1, 2 * y + 1};
        }
        return Invalid;
    }

    static constexpr BorderAlign GetAlign(std::int32_t y) { return static_cast<BorderAlign>(y & 1); }
    constexpr BorderAlign Align() const { return GetAlign(Y); }

    std::string ToString() const { return CellOffset{X, Y}.ToString(); }

    friend constexpr bool operator==(BorderPosition, BorderPosition) = default;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(X, Y); }
};

inline constexpr BorderPosition BorderPosition::Invalid{-1, -1};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::BorderPosition> : Puzzle::GridHash<Puzzle::BorderPosition> {};
