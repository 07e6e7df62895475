/*
 * Turns outlines with holes into triangles, and removes short edges from outlines. Triangulate()
 * makes the outline run counter-clockwise and the holes clockwise, joins every hole to the outline
 * by a cut, and then clips corners off the single ring that results. Its triangles index the
 * points of that ring, which is returned with them. MergeShortEdges() works independently and
 * replaces short edges by the crossing of their neighbours.
 */
#include "sdk/shapes/Outlines.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <optional>

namespace Geometry {

using Base::Vector2;

namespace {

/// Above 0 when the way from a by b to c turns left.
float Turn(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// Twice the area, above 0 for a counter-clockwise outline; the callers use just the sign. The
// square (0, 0), (1, 0), (1, 1), (0, 1) gives 0 + 1 + 1 + 0 = 2.
float Area(const Outline& points) {
    float area = 0;
    for (std::size_t i = 0; i < points.size(); ++i) area += Turn({}, points[i], points[(i + 1) % points.size()]);
    return area;
}

// Lines that merely touch or share an end give a product of 0 and do not count. Otherwise each way
// would be blocked by the edges at its own two ends.
bool Cross(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    return Turn(a, b, c) * Turn(a, b, d) < 0 && Turn(c, d, a) * Turn(c, d, b) < 0;
}

bool CrossesAny(Vector2 a, Vector2 b, const Outline& outline) {
    for (std::size_t i = 0; i < outline.size(); ++i)
        if (Cross(a, b, outline[i], outline[(i + 1) % outline.size()])) return true;
    return false;
}

/// Makes the hole a part of the outline: a way leads to it from the nearest point that sees it, and back.
void CutIn(Outline& outline, const Outline& hole, const std::vector<Outline>& others) {
    // If no pair of points sees each other, both stay 0 and the way joins the first points.
    std::size_t from = 0, to = 0;
    float nearest = std::numeric_limits<float>::infinity();
    for (std::size_t i = 0; i < outline.size(); ++i)
        for (std::size_t k = 0; k < hole.size(); ++k) {
            const float distance = (outline[i] - hole[k]).Length();
            // `others` holds all holes, this one too, so a way cannot lead through the hole it
            // goes to.
            if (distance >= nearest || CrossesAny(outline[i], hole[k], outline) ||
                std::ranges::any_of(others, [&](auto& other) { return CrossesAny(outline[i], hole[k], other); }))
                continue;
            nearest = distance;
            from = i;
            to = k;
        }
    // Goes once around the hole, back to its entry point, and then to the outline point again,
    // which adds two points to those of the hole. With the outline A B C D, the hole P Q R and a
    // way from B to Q, the ring becomes A B Q R P Q B C D.
    Outline way(hole.begin() + static_cast<std::ptrdiff_t>(to), hole.end());
    way.insert(way.end(), hole.begin(), hole.begin() + static_cast<std::ptrdiff_t>(to) + 1);
    way.push_back(outline[from]);
    outline.insert(outline.begin() + static_cast<std::ptrdiff_t>(from) + 1, way.begin(), way.end());
}

} // namespace

Triangles Triangulate(Outline outline, std::vector<Outline> holes) {
    std::erase_if(holes, [](auto& hole) { return hole.size() < 3; });
    if (outline.size() < 3) return {};
    if (Area(outline) < 0) std::ranges::reverse(outline);
    // Those that lie to the right first: a way to one further left would lead through them.
    std::ranges::sort(holes, std::greater(), [](auto& hole) { return std::ranges::max(hole, {}, &Vector2::x).x; });
    for (auto& hole : holes) {
        // A hole runs against the outline, so that the filled area stays on the left all along the
        // ring.
        if (Area(hole) > 0) std::ranges::reverse(hole);
        CutIn(outline, hole, holes);
    }

    // One corner after the other is cut off.
    std::vector<std::uint16_t> left(outline.size()), corners;
    // Indices have 16 bits, which limits the ring, cuts included, to 65536 points.
    std::iota(left.begin(), left.end(), std::uint16_t(0));
    // A corner can go if it turns left and no remaining point lies in its triangle or on the
    // border. Points are compared by position, not by index, since the cuts put some into the ring
    // twice.
    const auto isFree = [&](std::size_t place) {
        const Vector2 a = outline[left[(place + left.size() - 1) % left.size()]], b = outline[left[place]],
                      c = outline[left[(place + 1) % left.size()]];
        return Turn(a, b, c) > 0 && std::ranges::none_of(left, [&](std::uint16_t other) {
                   const Vector2 p = outline[other];
                   return p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
               });
    };
    while (left.size() > 2) {
        std::size_t place = 0;
        while (place < left.size() && !isFree(place)) ++place;
        // Cutting the first corner anyway keeps the loop finite: each pass removes one point, so n
        // points give n - 2 triangles.
        if (place == left.size()) place = 0; // lines cross, or this is a straight one
        // Previous, this, next. A square whose corners 0 and 1 are cut in turn gives 3 0 1 and 3 1
        // 2.
        for (const std::size_t corner : {left.size() - 1, std::size_t(0), std::size_t(1)})
            corners.push_back(left[(place + corner) % left.size()]);
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(place));
    }
    return {std::move(outline), std::move(corners)};
}

namespace {

/// None for parallel lines.
std::optional<Vector2> CalculateLinesCrossPoint(Vector2 start1, Vector2 end1, Vector2 start2, Vector2 end2) {
    const Vector2 along1 = end1 - start1, along2 = end2 - start2;
    const float share = along1.x * along2.y - along2.x * along1.y;
    if (share == 0) return {};
    const Vector2 between = start2 - start1;
    // The lines have no ends here, so the point may lie beyond the given ones. From (0, 0) to (4,
    // 0) and from (5, 1) to (5, 3), the factor is 10 / 8 = 1.25 and the point is (5, 0).
    return start1 + along1 * ((between.x * along2.y - along2.x * between.y) / share);
}

} // namespace

Outline MergeShortEdges(const Outline& points, float threshold) {
    const std::size_t count = points.size();
    std::size_t first = 0; // a long edge, to begin with
    while (first + 1 < count && (points[first] - points[first + 1]).Length() <= threshold) ++first;
    // All edges tried were short, or there are fewer than two points.
    if (first + 1 >= count) return points;

    Outline merged;
    Vector2 before = points[first], pending = points[first + 1];
    bool isMerged = false;
    for (std::size_t step = 2; step < count + 2; ++step) {
        const Vector2 next = points[(first + step) % count], afterNext = points[(first + step + 1) % count];
        const bool isShort = (pending - next).Length() < threshold;
        const auto crossing = isShort ? CalculateLinesCrossPoint(before, pending, next, afterNext) : std::nullopt;
        isMerged = crossing.has_value();
        if (isMerged) {
            // The crossing replaces both ends of the short edge. `before` stays, because the edge
            // leading here keeps its direction, and the next step measures from the new point.
            pending = *crossing;
            continue;
        }
        merged.push_back(pending);
        before = pending;
        pending = next;
    }
    // The last step looks at the point where the walk began. Unless it was merged there, the first
    // step has dealt with it already.
    if (isMerged) merged.push_back(pending);
    // Fewer than three points are no figure, so the input is kept.
    return merged.size() > 2 ? merged : points;
}

} // namespace Geometry
