#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "base/Math.h"
#include "engine/motion/Tween.h"

namespace Engine {
class Camera;
}

namespace QuonMinigames {

/// Position, direction and field of view of a camera.
struct CameraPlace {
    Base::Vector3 position;
    float pitch = 11, yaw = 0; // degrees
    /// Degrees; 0 keeps the field of view that the camera has.
    float fieldOfView = 0;
    Base::Quaternion Rotation() const { return Base::Quaternion::Euler({pitch, yaw, 0}); }
    void Describe(Base::Fields& f) { FIELDS(f, position, pitch, yaw, fieldOfView); }
};

/// Moves a camera to a place, at once or in a flight. A new movement replaces the current one.
class CameraFlight {
public:
    void Jump(Engine::Camera& camera, const CameraPlace& place);
    /// Both curves give the progress of the flight, from 0 to 1, over seconds: `moveCurve` of the movement, `turnCurve`
    /// of the rotation. If `turnCurve` is empty, `moveCurve` is for both; if `moveCurve` is empty, the camera jumps.
    /// With `mayOvershoot` the camera can fly beyond the place and back.
    void Fly(Engine::Camera& camera, const CameraPlace& place, const Base::Curve& moveCurve,
             const Base::Curve& turnCurve, bool mayOvershoot = false);

private:
    Engine::Tween flight;
};

} // namespace QuonMinigames
