/*
 * Places, scales and fades a shadow sprite by a height that each call derives from the flight time
 * alone, without stored state.
 */
#include "match3/view/animation/FlightShadow.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

void FlightShadow::Describe(Base::Fields& f) { FIELDS(f, shade, offset, distance, size, alpha, risesMs, aside); }

void FlightShadow::Move(DeltaTime flown, DeltaTime duration) const {
    if (!shade) return;
    const float time = flown.FloatSeconds(), total = std::max(duration.FloatSeconds(), 0.001f);
    // Capping the rise at half the flight lets short flights reach height 1 too: 600 ms with
    // risesMs 500 peaks at 300 ms.
    const float rising = std::min(static_cast<float>(risesMs) / 1000, total / 2);
    const float height = std::clamp(risesMs > 0 ? std::min(time, total - time) / rising : time / total, 0.0f, 1.0f);
    shade->Object().SetLocalPosition(offset * distance.At(height) + Base::Vector2(aside.At(time / total), 0));
    shade->Object().SetLocalScale(Base::Vector3::One * size.At(height));
    shade->color.a = alpha.At(height);
}

} // namespace Puzzle::Match3
