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

/// Calls `onContact` for each two balls that touch: with their indices, the direction from the first to the second, and
/// the depth of their overlap. Only the first `movingCount` balls can move; the others are not compared with each
/// other.
template <class OnContact>
void ForEachCollision(std::span<const Ball> balls, std::size_t movingCount, const OnContact& onContact) {
    for (std::size_t i = 0; i < std::min(movingCount, balls.size()); ++i)
        for (std::size_t j = i + 1; j < balls.size(); ++j) {
            const Base::Vector3 offset = balls[j].place - balls[i].place;
            const float minDistance = balls[i].radius + balls[j].radius, squaredDistance = Base::Dot(offset, offset);
            if (squaredDistance >= minDistance * minDistance || squaredDistance <= 0) continue;
            const float distance = std::sqrt(squaredDistance);
            onContact(i, j, offset / distance, minDistance - distance);
        }
}

} // namespace QuonMinigames
