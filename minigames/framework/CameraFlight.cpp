/*
 * Puts a camera at a place, either at once or with a tween that runs through the time of two
 * curves. The curves alone shape the movement. Both ways end the running tween first, so that no
 * older flight goes on writing to the camera.
 */
#include "minigames/framework/CameraFlight.h"

#include "engine/drawing/Camera.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames {

void CameraFlight::Jump(Engine::Camera& camera, const CameraPlace& place) {
    flight.Kill();
    camera.Object().SetLocalPosition(place.position);
    camera.Object().SetLocalRotation(place.Rotation());
    if (place.fieldOfView > 0) camera.fieldOfView = place.fieldOfView;
}

void CameraFlight::Fly(Engine::Camera& camera, const CameraPlace& place, const Base::Curve& moveCurve,
                       const Base::Curve& turnCurve, bool mayOvershoot) {
    if (!moveCurve) return Jump(camera, place);
    flight.Kill();
    const Base::Vector3 startPosition = camera.Object().LocalPosition();
    const Base::Quaternion startRotation = camera.Object().LocalRotation();
    const float startFieldOfView = camera.fieldOfView;
    // Runs after Fly() has returned, so it holds copies of the place, the curves and the start
    // values.
    const auto apply = [=, turnCurve = turnCurve ? turnCurve : moveCurve](Engine::Camera& movingCamera, float time) {
        // Overshooting ends with the curve: a value of 1.1 on the way puts the camera a tenth of
        // the way beyond the place, but at the end it counts as 1. Rotation and field of view
        // never overshoot.
        const bool isUnderway = mayOvershoot && time < moveCurve.Duration();
        const float progress = isUnderway ? moveCurve.At(time) : Base::Clamp01(moveCurve.At(time));
        movingCamera.Object().SetLocalPosition(Base::Mix(startPosition, place.position, progress));
        if (place.fieldOfView > 0)
            movingCamera.fieldOfView = Base::Mix(startFieldOfView, place.fieldOfView, Base::Clamp01(progress));
        movingCamera.Object().SetLocalRotation(
            Base::Slerp(startRotation, place.Rotation(), Base::Clamp01(turnCurve.At(time))));
    };
    const float seconds = std::max(moveCurve.Duration(), turnCurve.Duration());
    // The animated value is the elapsed time itself: it runs from 0 to `seconds` in just as many
    // seconds. It needs linear easing, since any other would distort the curves.
    flight = Engine::Animate(
        camera, [](const Engine::Camera&) { return 0.0f; }, apply, seconds, seconds);
    flight.SetEase(Engine::Ease::Linear);
}

} // namespace QuonMinigames
