#pragma once

#include "base/Math.h"

#include <optional>

namespace Engine {

class Camera;
class SceneObject;
struct Ray;

/// Where a look into the world meets the plane on which an object is flat.
struct PlanePoint {
    Base::Vector2 local; // in the object's own space
    Base::Vector3 world;
};

/// None when the plane is seen from its edge, has no size or lies behind the viewer.
std::optional<PlanePoint> FindOnPlane(const SceneObject& object, const Ray& ray);

/// Along what is seen at this point of the screen. Without a camera the world's unit is a pixel.
std::optional<PlanePoint> FindOnPlane(const SceneObject& object, Base::Vector2 screenPoint, const Camera* camera);

} // namespace Engine
