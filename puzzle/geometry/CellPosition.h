#pragma once

#include "puzzle/values/FixedMath.h"
#include "serializer/Serializer.h"

#include <cstdint>
#include <string>

namespace Puzzle {

/// Offset from one cell to another.
struct CellOffset {
    std::int32_t X = 0, Y = 0;

    static const CellOffset Zero;

    Fixed Length() const;
    /// Returns the number of steps between neighbouring cells, without diagonal ones.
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

/// Position of a cell on the board: the column X from the left and the row Y from the bottom, both from 0.
struct CellPosition {
    std::int32_t X = 0, Y = 0;

    /// Stands for "no cell".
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

/// Hash for types with the integer coordinates X and Y.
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
