#pragma once

#include "puzzle/geometry/CellPosition.h"

#include <initializer_list>
#include <string_view>
#include <vector>

namespace Puzzle {

/// Pattern of cells relative to one cell, such as the area of an effect or the shape of a match. The offsets are sorted
/// by row from the lowest, and from left to right within a row.
class Offsets2D {
public:
    Offsets2D() = default;
    explicit Offsets2D(std::vector<CellOffset> offsets);

    /// Reads a pattern drawn as text: each '*' is a cell, and the last line is row 0.
    Offsets2D(std::initializer_list<const char*> lines);

    /// Returns all cells in a square of 2 * `radius` + 1 cells a side, with offset (0, 0) in the middle.
    static Offsets2D FromSquare(int radius);
    /// Returns all cells in a circle around offset (0, 0). `radiusSquare` is the squared radius.
    static Offsets2D FromRadiusSquare(int radiusSquare);

    int Length() const { return static_cast<int>(offsets.size()); }
    CellOffset OffsetAt(int index) const { return offsets.at(static_cast<std::size_t>(index)); }
    auto begin() const { return offsets.begin(); }
    auto end() const { return offsets.end(); }

    int MinX() const { return min.X; }
    int MinY() const { return min.Y; }
    int MaxX() const { return max.X; }
    int MaxY() const { return max.Y; }

    /// Shifts the pattern so that the offset (dx, dy) becomes (0, 0).
    void OffsetPivot(int dx, int dy);

    /// Returns the pattern turned clockwise by 90 degrees.
    Offsets2D RotateRight() const;

    friend bool operator==(const Offsets2D& a, const Offsets2D& b) { return a.offsets == b.offsets; }

    void Serialize(OrderedSerializer::IOrderedSerializer& s);

private:
    void Normalize();

    std::vector<CellOffset> offsets;
    CellOffset min, max;
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::Offsets2D> {
    std::size_t operator()(const Puzzle::Offsets2D& pattern) const {
        return static_cast<std::size_t>(pattern.Length());
    }
};
