/*
 * Brings a camera to a place in one step or over time, with one curve for position and field of
 * view and another for the rotation. Start values are taken from the camera when the flight
 * begins, so a flight that interrupts another goes on from where the camera is.
 */
#include "minigames/framework/CameraWay.h"

#include "engine/drawing/Camera.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames {

void CameraWay::Jump(Engine::Camera& camera, const CameraPlace& place) {
    flight.Kill();
    camera.Object().SetLocalPosition(place.position);
    camera.Object().SetLocalRotation(place.Rotation());
    if (place.fieldOfView > 0) camera.fieldOfView = place.fieldOfView;
}

void CameraWay::Fly(Engine::Camera& camera, const CameraPlace& place, const Base::Curve& way,
                    const Base::Curve& turning, bool mayOvershoot) {
    if (!way) return Jump(camera, place);
    flight.Kill();
    const Base::Vector3 from = camera.Object().LocalPosition();
    const Base::Quaternion turned = camera.Object().LocalRotation();
    const float angle = camera.fieldOfView;
    const auto show = [=, turning = turning ? turning : way](Engine::Camera& moved, float time) {
        const bool isUnderway = mayOvershoot && time < way.Duration();
        // Only before the end of `way` may the share leave the range from 0 to 1. A last value of
        // 1.05 is cut to 1, so the camera comes to rest at the place itself.
        const float share = isUnderway ? way.At(time) : Base::Clamp01(way.At(time));
        moved.Object().SetLocalPosition(Base::Mix(from, place.position, share));
        if (place.fieldOfView > 0) moved.fieldOfView = Base::Mix(angle, place.fieldOfView, Base::Clamp01(share));
        moved.Object().SetLocalRotation(Base::Slerp(turned, place.Rotation(), Base::Clamp01(turning.At(time))));
    };
    // The longer curve decides: 2 seconds of movement and 3 of turning make a flight of 3 seconds.
    const float seconds = std::max(way.Duration(), turning.Duration());
    flight = Engine::Animate(
        camera, [](const Engine::Camera&) { return 0.0f; }, show, seconds, seconds);
    // Keeps the value passed to `show` equal to the seconds since the start.
    flight.SetEase(Engine::Ease::Linear);
}

} // namespace QuonMinigames
