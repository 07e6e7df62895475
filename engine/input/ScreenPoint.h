#pragma once

#include "engine/drawing/View.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Engine {

class Camera;
class SceneObject;

/// On a camera that draws into a picture which fills the screen: fingers reach what it sees.
class TouchedThroughPicture final : public Component {
public:
    bool colliders = true; // not only canvases
};

/// What a camera sees, as it lies on the screen. None when it draws for another purpose.
std::optional<View> ViewOnScreen(const Camera* camera);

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
