#pragma once

#include "base/Math.h"

#include <algorithm>
#include <span>

namespace QuonMinigames {

/// A body as others bump into it.
struct Ball {
    Base::Vector3 place;
    float radius = 0;
};

/// Calls for each two balls that touch, with their numbers, the direction from the first one to the second one, and how
/// deep they are in each other. Those behind the first `moving` ones stand still, so they don't ask about each other.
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
