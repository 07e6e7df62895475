#include "match3/screen/touch/SwipeDetector.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector2;

namespace {

CellOffset MainDirection(Vector2 way) {
    if (std::abs(way.x) > std::abs(way.y)) return {way.x > 0 ? 1 : -1, 0};
    return {0, way.y > 0 ? 1 : -1};
}

/// Returns the angle to the nearest axis, from 0 to 45 degrees.
float Slant(Vector2 way) {
    const float x = std::abs(way.x), y = std::abs(way.y);
    return std::atan2(std::min(x, y), std::max(x, y)) * Base::RadiansToDegrees;
}

std::optional<CellOffset> CrossedBorder(Vector2 start, Vector2 now, float offset) {
    const Vector2 from(std::floor(start.x), std::floor(start.y)), to(std::floor(now.x), std::floor(now.y));
    const auto isInside = [offset](float share) { return share > offset && share < 1 - offset; };
    if (from == to || !isInside(now.x - to.x) || !isInside(now.y - to.y)) return std::nullopt;
    const auto step = [](float way) { return static_cast<int>(std::clamp(way, -1.0f, 1.0f)); };
    return CellOffset{step(to.x - from.x), step(to.y - from.y)};
}

} // namespace

std::optional<CellOffset> SwipeDetector::Detect(Vector2 start, Vector2 way, double seconds) const {
    if (!enabled) return std::nullopt;
    if (rule == Rule::BorderCross) return CrossedBorder(start, start + way, offset);
    const float length = std::sqrt(Dot(way, way));
    if (length <= minDrag || (rule == Rule::DirectionalMinDrag && Slant(way) >= maxAngle) ||
        (rule == Rule::Velocity && length <= static_cast<double>(velocity) * seconds))
        return std::nullopt;
    return MainDirection(way);
}

} // namespace Puzzle::Match3
