/*
 * Turns the start, movement and duration of a drag into a step to a neighbouring cell, or into
 * nothing. The rules based on length share the minimum and yield a step along the main axis, while
 * BorderCross compares cells and can yield a diagonal.
 */
#include "match3/screen/touch/SwipeDetector.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector2;

namespace {

CellOffset MainDirection(Vector2 delta) {
    if (std::abs(delta.x) > std::abs(delta.y)) return {delta.x > 0 ? 1 : -1, 0};
    // A tie counts as vertical: (1, 1) gives (0, 1).
    return {0, delta.y > 0 ? 1 : -1};
}

/// Returns the angle to the nearest axis, from 0 to 45 degrees.
float Slant(Vector2 delta) {
    const float x = std::abs(delta.x), y = std::abs(delta.y);
    return std::atan2(std::min(x, y), std::max(x, y)) * Base::RadiansToDegrees;
}

std::optional<CellOffset> CrossedBorder(Vector2 start, Vector2 end, float offset) {
    const Vector2 from(std::floor(start.x), std::floor(start.y)), to(std::floor(end.x), std::floor(end.y));
    // With an offset of 0.2, an end at x = 3.1 is still too close to the border, but 3.3 is
    // accepted.
    const auto isInside = [offset](float fraction) { return fraction > offset && fraction < 1 - offset; };
    if (from == to || !isInside(end.x - to.x) || !isInside(end.y - to.y)) return std::nullopt;
    // Limits long drags to one cell: from column 1 to column 4 gives 1.
    const auto step = [](float delta) { return static_cast<int>(std::clamp(delta, -1.0f, 1.0f)); };
    return CellOffset{step(to.x - from.x), step(to.y - from.y)};
}

} // namespace

std::optional<CellOffset> SwipeDetector::Detect(Vector2 start, Vector2 delta, double seconds) const {
    if (!enabled) return std::nullopt;
    if (rule == Rule::BorderCross) return CrossedBorder(start, start + delta, offset);
    const float length = std::sqrt(Dot(delta, delta));
    // At a velocity of 5, a drag of 0.1 seconds must be longer than 0.5 cells.
    if (length <= minDrag || (rule == Rule::DirectionalMinDrag && Slant(delta) >= maxAngle) ||
        (rule == Rule::Velocity && length <= static_cast<double>(velocity) * seconds))
        return std::nullopt;
    return MainDirection(delta);
}

} // namespace Puzzle::Match3
