#pragma once

#include "base/Math.h"

#include <algorithm>
#include <span>

namespace QuonMinigames {

/// Sphere that can collide with others.
struct Ball {
    Base::Vector3 place;
    float radius = 0;
};

/// Calls `meet` for each two balls that touch: with their indices, the direction from the first to the second, and the
/// depth of their overlap. Only the first `moving` balls can move; the others are not compared with each other.
template <class Meet>
void ForThoseThatTouch(std::span<const Ball> balls, std::size_t moving, const Meet& meet) {
    for (std::size_t i = 0; i < std::min(moving, balls.size()); ++i)
        for (std::size_t j = i + 1; j < balls.size(); ++j) {
            const Base::Vector3 way = balls[j].place - balls[i].place;
            const float reach = balls[i].radius + balls[j].radius, apart = Base::Dot(way, way);
            if (apart >= reach * reach || apart <= 0) continue;
            const float length = std::sqrt(apart);
            meet(i, j, way / length, reach - length);
        }
}

} // namespace QuonMinigames
