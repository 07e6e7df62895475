#include "minigames/pottery/BackgroundAnimation.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Quaternion;
using Base::Vector3;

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
        const float share = Base::Clamp01(turnCurve.At(progress));
        Object().SetRotation(Base::Slerp(startRot, endRot, share));
        Object().SetPosition(Base::Mix(startPos, targetPos, share));
        co_await Engine::NextFrame();
    }
    Object().SetRotation(endRot);
}

void BackgroundAnimation::ShowCorner(const Engine::Camera& camera) {
    StopRoutines();
    const auto* picture = Object().Get<Engine::SpriteRenderer>();
    if (!picture || !picture->sprite || cornerPos.x == 0) return;
    const Engine::View view = camera.GetView();
    const float seen = view.halfHeight * view.DepthOf(targetPos) * view.aspect;
    const float room = picture->sprite->Size().x * Object().Scale().x / 2 - seen;
    const float share = Base::Clamp01(room / std::abs(cornerPos.x));
    const Quaternion home = Quaternion::Euler(targetRot);
    Object().SetRotation(home * Quaternion::About(Vector3::Up, cornerAngle * share));
    Object().SetPosition(targetPos + home * (cornerPos * share));
}

} // namespace QuonMinigames::Potter
