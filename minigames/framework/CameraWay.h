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
class CameraWay {
public:
    void Jump(Engine::Camera& camera, const CameraPlace& place);
    /// `way` is the share of the way over time, in seconds; `turning` is the same for the rotation, which follows `way`
    /// if it is empty. With `mayOvershoot` the camera can fly beyond the place and back. Without `way` it jumps.
    void Fly(Engine::Camera& camera, const CameraPlace& place, const Base::Curve& way, const Base::Curve& turning,
             bool mayOvershoot = false);

private:
    Engine::Tween flight;
};

} // namespace QuonMinigames
