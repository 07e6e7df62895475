#pragma once

#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/FixedVector2.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

/// Direction on the board, or a set of directions: all combinations of the four single ones are valid.
enum class Direction : std::uint8_t {
    None = 0,
    Up = 1, // towards higher rows
    Right = 2,
    Bottom = 4,
    Left = 8,
    RightUp = Right | Up,
    RightBottom = Right | Bottom,
    LeftUp = Left | Up,
    LeftBottom = Left | Bottom,
    Vertical = Up | Bottom,
    Horizontal = Right | Left,
};

inline constexpr std::array SingleDirections{Direction::Up, Direction::Right, Direction::Bottom, Direction::Left};

constexpr Direction operator|(Direction a, Direction b) {
    return static_cast<Direction>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
constexpr bool Has(Direction directions, Direction single) {
    return (static_cast<unsigned>(directions) & static_cast<unsigned>(single)) != 0;
}

/// Return the offset to the next cell. Opposite directions cancel each other out.
constexpr int GetX(Direction direction) { return Has(direction, Direction::Right) - Has(direction, Direction::Left); }
constexpr int GetY(Direction direction) { return Has(direction, Direction::Up) - Has(direction, Direction::Bottom); }
constexpr CellOffset ToOffset(Direction direction) { return {GetX(direction), GetY(direction)}; }
constexpr FixedVector2 ToFixedVector(Direction direction) { return {GetX(direction), GetY(direction)}; }

/// Returns the neighbour on that side, which may lie outside the board.
constexpr CellPosition GetAdjacent(CellPosition source, Direction direction) { return source + ToOffset(direction); }

/// Returns the direction of an offset of any length.
constexpr Direction ToDirection(CellOffset offset) {
    return (offset.X < 0   ? Direction::Left
            : offset.X > 0 ? Direction::Right
                           : Direction::None) |
           (offset.Y < 0   ? Direction::Bottom
            : offset.Y > 0 ? Direction::Up
                           : Direction::None);
}

constexpr bool IsDiagonal(Direction direction) { return GetX(direction) != 0 && GetY(direction) != 0; }

/// Returns the single directions of a set, in the order up, right, bottom, left.
std::vector<Direction> Split(Direction direction);

/// These functions turn single directions only, and return `None` for all others.
constexpr Direction Rotate90CW(Direction direction) {
    switch (direction) {
    case Direction::Up: return Direction::Right;
    case Direction::Right: return Direction::Bottom;
    case Direction::Bottom: return Direction::Left;
    case Direction::Left: return Direction::Up;
    default: return Direction::None;
    }
}
constexpr Direction Reverse(Direction direction) { return Rotate90CW(Rotate90CW(direction)); }
constexpr Direction Rotate90CCW(Direction direction) { return Rotate90CW(Reverse(direction)); }

} // namespace Puzzle::Match3
