/*
 * Finds where a point of the screen lies on a flat object. The camera's view gives a ray through
 * the point, and the ray is cut with the plane of the object's right and up axes.
 */
#include "engine/input/ScreenPoint.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

namespace Engine {

using Base::Dot;
using Base::Vector3;

std::optional<View> ViewOnScreen(const Camera* camera) {
    View view = ViewOf(camera);
    if (!camera || !camera->target) return view;
    if (!camera->Object().Get<TouchedThroughPicture>()) return std::nullopt;
    view.pixels = camera->part.ScaledBy(App().screen.Size());
    return view;
}

std::optional<PlanePoint> FindOnPlane(const SceneObject& object, const Ray& ray) {
    const Base::Matrix& world = object.WorldMatrix();
    const Vector3 origin = world.Position(), x = world.Direction(Vector3::Right), y = world.Direction(Vector3::Up);
    const Vector3 normal = Base::Cross(x, y);
    const float approach = Dot(normal, ray.direction);
    const float xx = Dot(x, x), xy = Dot(x, y), yy = Dot(y, y), area = xx * yy - xy * xy;
    // Compared with the normal's length, so the object's scale does not matter. `area` is 0 if an
    // axis is 0 or both are parallel, and would be a divisor below.
    if (std::abs(approach) <= 1e-6f * normal.Length() || !(area > 0)) return std::nullopt;
    const float distance = Dot(normal, origin - ray.origin) / approach;
    if (distance < 0) return std::nullopt;
    // Solves fromOrigin = x * local.x + y * local.y. The axes may have any length and angle.
    const Vector3 point = ray.At(distance), fromOrigin = point - origin;
    const float alongX = Dot(fromOrigin, x), alongY = Dot(fromOrigin, y);
    // With x = (2, 0, 0), y = (0, 1, 0) and fromOrigin = (4, 3, 0), this gives (8 / 4, 12 / 4) =
    // (2, 3).
    return PlanePoint{{(alongX * yy - alongY * xy) / area, (alongY * xx - alongX * xy) / area}, point};
}

std::optional<PlanePoint> FindOnPlane(const SceneObject& object, Base::Vector2 screenPoint, const Camera* camera) {
    return FindOnPlane(object, ViewOnScreen(camera).value_or(ViewOf(camera)).ScreenRay(screenPoint));
}

} // namespace Engine
