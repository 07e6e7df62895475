#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "base/Math.h"
#include "engine/motion/Tween.h"

namespace Engine {
class Camera;
}

namespace QuonMinigames {

/// Where a camera stands, and where it looks.
struct CameraPlace {
    Base::Vector3 position;
    float pitch = 11, yaw = 0;
    /// Degrees; 0 leaves the camera its own.
    float fieldOfView = 0;
    Base::Quaternion Rotation() const { return Base::Quaternion::Euler({pitch, yaw, 0}); }
    void Describe(Base::Fields& f) { FIELDS(f, position, pitch, yaw, fieldOfView); }
};

/// The flight of a camera. The next one takes its place.
class CameraWay {
public:
    void Jump(Engine::Camera& camera, const CameraPlace& place);
    /// By the share of the way over seconds; it turns with it, unless `turning` says something else. It may fly beyond
    /// its place, and back. Without a curve it jumps.
    void Fly(Engine::Camera& camera, const CameraPlace& place, const Base::Curve& way, const Base::Curve& turning,
             bool mayOvershoot = false);

private:
    Engine::Tween flight;
};

} // namespace QuonMinigames
