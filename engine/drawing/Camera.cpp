/*
 * Turns a camera's settings and the place of its object into a View, worked out anew at each call,
 * so that changes of the object, target or screen count at once.
 */
#include "engine/drawing/Camera.h"

#include "engine/app/Application.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

Vector2 Camera::TargetSize() const { return target ? target->Size() : App().screen.Size(); }

Base::Rect Camera::PixelRect() const { return part.ScaledBy(TargetSize()); }

float Camera::Aspect() const {
    // 0 means that no aspect was set, so SetAspect(0) makes it follow `part` again.
    if (aspect > 0) return aspect;
    const Base::Rect pixels = PixelRect();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

View Camera::GetView() const {
    View view;
    view.position = Object().Position();
    view.rotation = Object().Rotation();
    view.orthographic = orthographic;
    // In perspective this is half the visible height at distance 1: 60 degrees give tan(30°),
    // about 0.58.
    view.halfHeight = orthographic ? orthographicSize : std::tan(fieldOfView * Base::DegreesToRadians / 2);
    view.aspect = Aspect();
    // Perspective needs a distance above 0, but the default `near` is -1000.
    view.near = orthographic ? near : std::max(near, 0.01f);
    view.far = far;
    view.pixels = PixelRect();
    return view;
}

void Camera::Describe(Base::Fields& f) {
    FIELDS(f, orthographic, orthographicSize, fieldOfView, near, far, depth, isOverCanvases, layers, clear, background,
           part);
}

View ViewOf(const Camera* camera) { return camera ? camera->GetView() : View::Overlay(App().screen.Size()); }

} // namespace Engine
