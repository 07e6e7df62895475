#include "match3/view/animation/FlightShadow.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

void FlightShadow::Describe(Base::Fields& f) { FIELDS(f, shade, offset, distance, size, alpha, risesMs, aside); }

void FlightShadow::Move(DeltaTime flown, DeltaTime whole) const {
    if (!shade) return;
    const float now = flown.FloatSeconds(), all = std::max(whole.FloatSeconds(), 0.001f);
    const float rising = std::min(static_cast<float>(risesMs) / 1000, all / 2);
    const float at = std::clamp(risesMs > 0 ? std::min(now, all - now) / rising : now / all, 0.0f, 1.0f);
    shade->Object().SetLocalPosition(offset * distance.At(at) + Base::Vector2(aside.At(now / all), 0));
    shade->Object().SetLocalScale(Base::Vector3::One * size.At(at));
    shade->color.a = alpha.At(at);
}

} // namespace Puzzle::Match3
