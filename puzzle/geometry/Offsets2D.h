#pragma once

#include "puzzle/geometry/CellPosition.h"

#include <initializer_list>
#include <string_view>
#include <vector>

namespace Puzzle {

/// A pattern of cells around or beside one cell: the area of an effect, the shape of a match. Its offsets stand row by
/// row from the lowest, left to right.
class Offsets2D {
public:
    Offsets2D() = default;
    explicit Offsets2D(std::vector<CellOffset> offsets);

    /// Drawn as text: every '*' is a cell, and the last line is row 0.
    Offsets2D(std::initializer_list<const char*> lines);

    static Offsets2D FromSquare(int radius);
    static Offsets2D FromRadiusSquare(int radiusSquare);

    int Length() const { return static_cast<int>(offsets.size()); }
    CellOffset OffsetAt(int index) const { return offsets.at(static_cast<std::size_t>(index)); }
    auto begin() const { return offsets.begin(); }
    auto end() const { return offsets.end(); }

    int MinX() const { return min.X; }
    int MinY() const { return min.Y; }
    int MaxX() const { return max.X; }
    int MaxY() const { return max.Y; }

    /// Moves the pattern so that (dx, dy) becomes its centre.
    void OffsetPivot(int dx, int dy);

    /// The pattern after a quarter turn clockwise.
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
