/*
 * Converts points between the world, the viewport and the screen, and makes the matrix for the
 * graphics chip. The screen functions only add the pixel rectangle to the viewport ones. Depth is
 * kept as z throughout, so that a point can be converted back.
 */
#include "engine/drawing/View.h"

#include <algorithm>

namespace Engine {

using Base::DivideOrZero;
using Base::Matrix;
using Base::Vector2;
using Base::Vector3;

View View::Overlay(Vector2 screenSize) {
    View view;
    // With the camera at the centre of the screen, the world's origin falls on the lower left
    // corner: for a width of 1920, x = 0 is 960 left of the middle, which is viewport 0.
    view.position = screenSize / 2;
    view.halfHeight = screenSize.y / 2;
    view.aspect = DivideOrZero(screenSize.x, screenSize.y);
    view.near = -100000;
    view.far = 100000;
    view.pixels = {0, 0, screenSize.x, screenSize.y};
    return view;
}

float View::DepthOf(Vector3 point) const { return Base::Dot(rotation * Vector3::Forward, point - position); }

Vector3 View::WorldToViewport(Vector3 point) const {
    const Vector3 seen = rotation.Inverse() * (point - position);
    // In perspective the visible height grows with depth: a halfHeight of 0.5 gives 5 at depth 10.
    // At depth 0 it is 0, and DivideOrZero() then yields the middle, 0.5.
    const float half = orthographic ? halfHeight : halfHeight * seen.z;
    return {DivideOrZero(seen.x, 2 * half * aspect) + 0.5f, DivideOrZero(seen.y, 2 * half) + 0.5f, seen.z};
}

Vector3 View::ViewportToWorld(Vector3 point) const {
    const float height = 2 * (orthographic ? halfHeight : halfHeight * point.z);
    return position + rotation * Vector3((point.x - 0.5f) * height * aspect, (point.y - 0.5f) * height, point.z);
}

Vector3 View::WorldToScreen(Vector3 point) const {
    const Vector3 v = WorldToViewport(point);
    return {pixels.x + v.x * pixels.width, pixels.y + v.y * pixels.height, v.z};
}

Vector3 View::ScreenToWorld(Vector3 point) const {
    return ViewportToWorld(
        {DivideOrZero(point.x - pixels.x, pixels.width), DivideOrZero(point.y - pixels.y, pixels.height), point.z});
}

Ray View::ScreenRay(Vector2 point) const {
    const Vector3 origin = ScreenToWorld({point, near});
    if (orthographic) return {origin, rotation * Vector3::Forward};
    // Aims through the point at depth 1, not at `near`, since at a near plane of 0 the origin is
    // the camera's position and gives no direction.
    return {origin, (ScreenToWorld({point, 1}) - position).Normalized()};
}

void View::ClipMatrix(float (&m)[16]) const {
    const Vector3 right = rotation * Vector3::Right, up = rotation * Vector3::Up, ahead = rotation * Vector3::Forward;
    const float sx = DivideOrZero(1, halfHeight * aspect), sy = DivideOrZero(1, halfHeight);
    // The depth goes from -1 at the near plane to 1 at the far one.
    const float range = far - near;
    // In perspective the chip divides by the depth, which row 3 supplies. With near 1 and far 3,
    // the scale is 2 and the offset -3: depth 1 gives -1 / 1 = -1, and depth 3 gives 3 / 3 = 1.
    const float depth = orthographic ? DivideOrZero(2, range) : DivideOrZero(far + near, range);
    const float depthOffset = -(orthographic ? DivideOrZero(far + near, range) : DivideOrZero(2 * far * near, range));
    const auto row = [&](int index, Vector3 axis, float scale, float offset) {
        m[index] = axis.x * scale;
        m[index + 4] = axis.y * scale;
        m[index + 8] = axis.z * scale;
        // Includes the move by the camera's position, so the matrix takes world points directly.
        m[index + 12] = offset - Base::Dot(axis, position) * scale;
    };
    row(0, right, sx, 0);
    row(1, up, sy, 0);
    row(2, ahead, depth, depthOffset);
    if (orthographic)
        row(3, {}, 0, 1);
    else
        row(3, ahead, 1, 0);
}

} // namespace Engine
