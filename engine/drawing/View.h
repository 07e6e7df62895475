#pragma once

#include "base/Math.h"

namespace Engine {

struct Ray {
    Base::Vector3 origin, direction;

    Base::Vector3 At(float distance) const { return origin + direction * distance; }
};

/// From where, how and onto which part of the screen the world is seen. Screen points are pixels from the lower left
/// corner, viewport points go from 0 to 1; the z of both is the depth: the distance in front of the view.
struct View {
    Base::Vector3 position;
    Base::Quaternion rotation;
    bool orthographic = true;
    float halfHeight = 5; // that is seen: orthographic in units, else per unit of depth
    float aspect = 1;     // width / height
    float near = -1000, far = 1000;
    Base::Rect pixels;

    /// The view of what is drawn over everything: a unit is a pixel, and the origin is the lower left corner.
    static View Overlay(Base::Vector2 screenSize);

    Base::Vector3 WorldToViewport(Base::Vector3 point) const;
    Base::Vector3 ViewportToWorld(Base::Vector3 point) const;
    Base::Vector3 WorldToScreen(Base::Vector3 point) const;
    Base::Vector3 ScreenToWorld(Base::Vector3 point) const;
    /// Starts at the near plane.
    Ray ScreenRay(Base::Vector2 point) const;
    float DepthOf(Base::Vector3 point) const;

    /// From the world to what the graphics chip clips by, column by column.
    void ClipMatrix(float (&m)[16]) const;
};

} // namespace Engine
