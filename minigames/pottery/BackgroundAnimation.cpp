/*
 * Moves the picture of the room between poses and swings hanging decoration. Turn() starts a
 * routine that blends from the current pose to the target, one step per frame; ShowCorner() sets
 * its pose at once. Both stop a running routine first, as two would write the same transform. The
 * decoration is a damped pendulum: pushes only change `speed`, and FixedUpdate() turns it into an
 * angle.
 */
#include "minigames/pottery/BackgroundAnimation.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace QuonMinigames::Potter {

using Base::Quaternion;
using Base::Vector3;

/// Interpolates linearly between two rotations, and normalises the result.
static Quaternion Blend(Quaternion from, Quaternion to, float fraction) {
    // A quaternion and its negative are the same rotation, so a negative dot product flips `to`
    // for the shorter way. Halfway from w = 1 to w = -1, the sum would otherwise be 0, which has
    // no direction.
    const float dot = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w, a = 1 - fraction,
                b = dot < 0 ? -fraction : fraction;
    return Quaternion{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b}
        .Normalized();
}

void BackgroundAnimation::Turn() {
    StopRoutines();
    StartRoutine(Turning());
}

Engine::Routine BackgroundAnimation::Turning() {
    const Quaternion startRot = Object().Rotation(), endRot = Quaternion::Euler(targetRot);
    const Vector3 startPos = Object().Position();
    float elapsed = 0, progress = 0;
    while (progress < 1) {
        progress = turnTime > 0 ? elapsed / turnTime : 1;
        elapsed += Engine::App().clock.Delta();
        const float fraction = Base::Clamp01(turnCurve.At(progress));
        Object().SetRotation(Blend(startRot, endRot, fraction));
        Object().SetPosition(Base::Mix(startPos, targetPos, fraction));
        co_await Engine::NextFrame();
    }
    Object().SetRotation(endRot);
}

void BackgroundAnimation::ShowCorner(const Engine::Camera& camera) {
    StopRoutines();
    const auto* background = Object().Get<Engine::SpriteRenderer>();
    if (!background || !background->sprite || cornerPos.x == 0) return;
    const Engine::View view = camera.GetView();
    const float visibleHalfWidth = view.halfHeight * view.DepthOf(targetPos) * view.aspect;
    // Width to spare on each side. With 2 units to spare and a `cornerPos.x` of 4, half the offset
    // and half the angle are used; a picture that is too narrow gives 0.
    const float margin = background->sprite->Size().x * Object().Scale().x / 2 - visibleHalfWidth;
    const float fraction = Base::Clamp01(margin / std::abs(cornerPos.x));
    const Quaternion rotation = Quaternion::Euler(targetRot);
    Object().SetRotation(rotation * Quaternion::About(Vector3::Up, cornerAngle * fraction));
    Object().SetPosition(targetPos + rotation * (cornerPos * fraction));
}

void BackgroundMovableDecor::ApplyForce(Vector3 force) {
    speed += Base::Dot(force, Object().LocalToWorldDirection(Vector3::Right));
}

void BackgroundMovableDecor::Touch(const Engine::Ray& ray) {
    const auto& sprite = Object().Get<Engine::SpriteRenderer>()->sprite;
    const Vector3 from = Object().WorldToLocal(ray.origin), direction = Object().WorldToLocal(ray.At(1)) - from;
    if (!sprite || direction.z == 0) return;
    // The sprite lies in the local plane z = 0, so the ray is followed to there.
    const Vector3 hit = from - direction * (from.z / direction.z);
    const Base::Vector2 size = sprite->Size(), corner(-sprite->pivot.x * size.x, -sprite->pivot.y * size.y);
    if (!Base::Rect{corner.x, corner.y, size.x, size.y}.Contains(hit.XY())) return;
    constexpr float force = 130;
    ApplyForce(Object().LocalToWorldDirection(Vector3::Right) * (hit.x < 0 ? force : -force));
}

void BackgroundMovableDecor::FixedUpdate() {
    if (angle == 0 && speed == 0) return;
    const float seconds = Engine::App().clock.FixedDelta();
    constexpr float friction = 0.9f, restThreshold = 0.05f;
    // From rest at 10 degrees, a step of 0.02 s gives a speed of -11 and then an angle of 9.78.
    speed -= (angle * gravity + speed * friction) * seconds;
    angle += speed * seconds;
    // Both must be small: the speed is also 0 at the ends of a swing, and the angle in the middle.
    if (std::abs(angle) < restThreshold && std::abs(speed) < restThreshold) angle = speed = 0;
    Object().SetLocalEuler({0, 0, angle});
}

} // namespace QuonMinigames::Potter
