#pragma once

#include "puzzle/values/FixedMath.h"
#include "serializer/Serializer.h"

#include <cstdint>
#include <cstdlib>
#include <string>

namespace Puzzle {

/// A step between two cells.
struct CellOffset {
    std::int32_t X = 0, Y = 0;

    static const CellOffset Zero;

    Fixed Length() const;
    constexpr std::int32_t OrtoLength() const { return (X < 0 ? -X : X) + (Y < 0 ? -Y : Y); }

    constexpr CellOffset operator*(std::int32_t n) const { return {WrappingMultiply(X, n), WrappingMultiply(Y, n)}; }
    friend constexpr CellOffset operator+(CellOffset a, CellOffset b) {
        return {WrappingAdd(a.X, b.X), WrappingAdd(a.Y, b.Y)};
    }
    friend constexpr bool operator==(CellOffset, CellOffset) = default;

    /// "[x, y]"
    std::string ToString() const;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(X, Y); }
};

inline constexpr CellOffset CellOffset::Zero;

/// A cell of the board: columns from the left, rows from the bottom.
struct CellPosition {
    std::int32_t X = 0, Y = 0;

    /// No cell.
    static const CellPosition Invalid;

    Fixed Length() const { return CellOffset{X, Y}.Length(); }
    constexpr std::int32_t OrtoLength() const { return CellOffset{X, Y}.OrtoLength(); }

    friend constexpr CellPosition operator+(CellPosition p, CellOffset step) {
        return {WrappingAdd(p.X, step.X), WrappingAdd(p.Y, step.Y)};
    }
    friend constexpr CellOffset operator-(CellPosition to, CellPosition from) {
        return {WrappingSubtract(to.X, from.X), WrappingSubtract(to.Y, from.Y)};
    }
    friend constexpr bool operator==(CellPosition, CellPosition) = default;

    std::string ToString() const { return CellOffset{X, Y}.ToString(); }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(X, Y); }
};

inline constexpr CellPosition CellPosition::Invalid{-1, -1};

/// Of all that has two coordinates on the grid.
template <class Point>
struct GridHash {
    std::size_t operator()(Point p) const {
        return static_cast<std::uint32_t>(p.X) * 397u ^ static_cast<std::uint32_t>(p.Y);
    }
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::CellPosition> : Puzzle::GridHash<Puzzle::CellPosition> {};
template <>
struct std::hash<Puzzle::CellOffset> : Puzzle::GridHash<Puzzle::CellOffset> {};
