/*
 * Moves a camera away from its resting place by the sum of the running shakes, and eases its field
 * of view towards a wanted value. Shake() queues an entry; Update() advances the entries each
 * frame, places the camera and drops those that are over. SetZooming() stores a goal that
 * FixedUpdate() approaches. CameraState turns the settings of a camera into plain values, which
 * can be mixed and then applied to another camera.
 */
#include "minigames/repair/CameraShaker.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Minigames::Screws {

void CameraShaker::ShakeConfig::Describe(Base::Fields& f) {
    FIELDS(f, shakeType, speed, amplitude, moveXCurve, moveYCurve);
}

void CameraShaker::Describe(Base::Fields& f) { FIELDS(f, allShakes, fovChangingLerp); }

void CameraShaker::Shake(ShakeType type) {
    activeShakes.push_back({type, 0});
    const auto config = std::ranges::find(allShakes, type, &ShakeConfig::shakeType);
    // A type without a config pushes nothing here, and its entry is dropped in the next Update().
    if (pendulum && config != allShakes.end()) pendulum->AddImpulse(Base::Vector3::Right * (config->amplitude * 0.2f));
}

void CameraShaker::SetZooming(float additionalFov, bool forced) {
    zooming = additionalFov;
    if (forced) Object().Get<Engine::Camera>()->fieldOfView = defaultFov + zooming;
}

void CameraShaker::Created() {
    restPosition = Object().LocalPosition();
    defaultFov = Object().Get<Engine::Camera>()->fieldOfView;
}

void CameraShaker::Update() {
    const float seconds = Engine::App().clock.Delta();
    Base::Vector3 offset;
    std::erase_if(activeShakes, [&](ActiveShake& shake) {
        shake.time += seconds;
        const auto config = std::ranges::find(allShakes, shake.type, &ShakeConfig::shakeType);
        if (config == allShakes.end()) return true;
        // With a speed of 2, a curve of 1 second is over after half a second.
        const float time = shake.time * config->speed;
        const auto value = [&](const Base::Curve& curve) {
            return time < curve.Duration() ? curve.At(time) * config->amplitude : 0;
        };
        offset += {value(config->moveXCurve), value(config->moveYCurve), 0};
        // The longer curve decides; the shorter one adds 0 once it is over.
        return time >= std::max(config->moveXCurve.Duration(), config->moveYCurve.Duration());
    });
    // Set from the resting place each time, so offsets don't pile up and the camera is back there
    // when no shake is left.
    Object().SetLocalPosition(restPosition + Object().LocalRotation() * offset);
}

void CameraShaker::FixedUpdate() {
    float& fov = Object().Get<Engine::Camera>()->fieldOfView;
    // At 0.2, a remaining change of 10 degrees shrinks to 8, then to 6.4.
    fov += (defaultFov + zooming - fov) * Base::Clamp01(fovChangingLerp);
}

// --- CameraState

void CameraState::Created() {
    if (auto* camera = Object().GetBelow<Engine::Camera>(Engine::Inactive::Too))
        camera->SetEnabled(false);
    else
        Engine::Log::Error("CameraState can not find own Camera");
}

CameraState::StateParams CameraState::Params() const {
    StateParams params{.Position = Object().Position(), .Rotation = Object().Rotation()};
    // Without a camera, the defaults 90 and 1 stay.
    if (const auto* camera = Object().GetBelow<Engine::Camera>(Engine::Inactive::Too)) {
        params.Fov = camera->fieldOfView;
        params.OrthographicSize = camera->orthographicSize;
    }
    return params;
}

CameraState::StateParams CameraState::StateParams::LerpTo(const StateParams& to, float coefficient) const {
    const float fraction = Base::Clamp01(coefficient);
    // A coefficient of 1.2 gives the position of `to`, but Slerp gets the full 1.2.
    return {Base::Mix(Position, to.Position, fraction), Base::Slerp(Rotation, to.Rotation, coefficient),
            Base::Mix(Fov, to.Fov, fraction), Base::Mix(OrthographicSize, to.OrthographicSize, fraction)};
}

void CameraState::StateParams::Apply(Engine::SceneObject& cameraRoot, Engine::Camera& camera) const {
    cameraRoot.SetPosition(Position);
    cameraRoot.SetRotation(Rotation);
    camera.fieldOfView = Fov;
    camera.orthographicSize = OrthographicSize;
}

} // namespace Minigames::Screws
