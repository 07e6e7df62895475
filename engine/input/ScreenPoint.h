#pragma once

#include "engine/drawing/View.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Engine {

class Camera;
class SceneObject;

/// Lets touches reach what the camera on the same object sees, although that draws into a texture. The texture must be
/// shown on the whole screen.
class TouchedThroughPicture final : public Component {
public:
    bool colliders = true; // false: only canvases
};

/// Returns what a camera sees and where that is on the screen. Empty for a camera that draws into a texture, unless it
/// has a TouchedThroughPicture.
std::optional<View> ViewOnScreen(const Camera* camera);

/// Point at which a ray meets the plane of a flat object.
struct PlanePoint {
    Base::Vector2 local; // in the object's own space
    Base::Vector3 world;
};

/// Empty if the ray runs along the plane, the object has no size, or the plane is behind the viewer.
std::optional<PlanePoint> FindOnPlane(const SceneObject& object, const Ray& ray);

/// Like the other FindOnPlane(), for the ray from a camera through a point of the screen. Without a camera, one unit of
/// the world is one pixel.
std::optional<PlanePoint> FindOnPlane(const SceneObject& object, Base::Vector2 screenPoint, const Camera* camera);

} // namespace Engine
