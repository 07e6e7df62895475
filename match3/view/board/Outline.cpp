/*
 * Traces a closed line just inside the edge of a group of cells, and finds points on that line by
 * distance. WalkOutline() makes the corner points; LengthOf() and PointOf() read them as a ring,
 * where the last point joins the first.
 */
#include "match3/view/board/Outline.h"

#include "match3/view/animation/Vectors.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector2;

// Cell (2, 3) alone gives eight points, two for each side, from (1.7, 2.54) and (2.3, 2.54) below
// it. Cells that don't touch the lowest one's group are left out.
std::vector<Vector2> WalkOutline(const std::vector<CellPosition>& cells) {
    std::vector<Vector2> outline;
    if (cells.empty()) return outline;
    const auto has = [&](CellPosition cell) { return std::ranges::find(cells, cell) != cells.end(); };
    // It goes around outside, with the cells on its left hand.
    const CellPosition start = *std::ranges::min_element(cells, {}, &CellPosition::Y) + CellOffset{0, -1};
    // `place` is never one of the cells: a turn to the right changes only `forward`.
    CellPosition place = start;
    CellOffset forward{1, 0};
    do {
        const CellOffset left{-forward.Y, forward.X};
        if (!has(place + left)) {
            forward = left;
            place = place + left;
            continue;
        }
        const Vector2 edge = ToVector(place + left) - ToVector(left) * 0.46f, along = ToVector(forward) * 0.3f;
        outline.push_back(edge - along);
        outline.push_back(edge + along);
        if (has(place + forward))
            forward = left * -1;
        else
            place = place + forward;
    } while (place != start || forward != CellOffset{1, 0});
    return outline;
}

float LengthOf(const std::vector<Vector2>& outline) {
    float length = 0;
    for (std::size_t i = 0; i < outline.size(); ++i)
        length += (outline[(i + 1) % outline.size()] - outline[i]).Length();
    return length;
}

Vector2 PointOf(const std::vector<Vector2>& outline, float way) {
    // The rest after whole rounds: 23 on a line of length 10 gives 3. The minimum avoids a
    // division by zero when all points coincide.
    float left = std::fmod(way, std::max(LengthOf(outline), 0.001f));
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 from = outline[i], to = outline[(i + 1) % outline.size()];
        const float length = (to - from).Length();
        if (left <= length) return Base::Mix(from, to, length > 0 ? left / length : 0);
        left -= length;
    }
    // Reached if rounding leaves a small rest. The outline needs at least one point.
    return outline.front();
}

} // namespace Puzzle::Match3
