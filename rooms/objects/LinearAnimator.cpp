/*
 * Runs a loop of pauses and movements: Wait() starts a random delay, then Setup() picks a route
 * and a sprite and starts the movement, whose end calls Wait() again. The delay and the movement
 * are both kept in `moving`, so killing that one tween breaks the loop at either stage.
 */
#include "rooms/objects/LinearAnimator.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;

void LinearAnimator::Describe(Base::Fields& f) {
    FIELDS(f, sprites, routes, minVelocity, maxVelocity, minScale, maxScale, minDelay, maxDelay);
    f("spriteRenderer", spriteRenderer, {.child = "."});
}

void LinearAnimator::Wait() {
    if (!sprites.empty() && !routes.empty())
        moving = Engine::CallAfter(App().random.Float(minDelay, maxDelay), *this, [this] { Setup(); });
}

void LinearAnimator::Setup() {
    constexpr float DistanceToFinish = 10; // the movement ends this far before the finish
    const Route route = App().random.Pick(routes);
    // A route that lacks an end is not replaced at once; the next pick comes after another delay.
    if (!route.start || !route.finish) return Wait();
    if (spriteRenderer) spriteRenderer->sprite = App().random.Pick(sprites);
    const Base::Vector3 delta = route.finish->Position() - route.start->Position();
    Object().SetPosition(route.start->Position());
    Object().SetEuler({0, 0, std::atan2(delta.y, delta.x) * Base::RadiansToDegrees});
    Object().SetLocalScale(Base::Vector3::One * App().random.Float(minScale, maxScale));
    const float length = delta.XY().Length(),
                fraction = std::max(0.0f, 1 - DistanceToFinish / std::max(length, 0.001f));
    // A length of 100 gives the fraction 0.9, so at velocity 2 the 90 units take 45 seconds. A
    // length of 10 or less gives 0, and the object stays at the start.
    const float seconds = fraction * length / std::max(0.001f, App().random.Float(minVelocity, maxVelocity));
    moving =
        Engine::MoveTo(Object(), route.start->Position() + delta * fraction, seconds).SetEase(Engine::Ease::Linear);
    moving.OnComplete([this] { Wait(); });
}

} // namespace Dodi
