#pragma once

#include "base/Math.h"

namespace Engine {

struct Ray {
    Base::Vector3 origin, direction;

    Base::Vector3 At(float distance) const { return origin + direction * distance; }
};

/// What a camera sees: from where, in which direction, and on which part of the screen. Screen points are pixels from
/// the lower left corner, viewport points go from 0 to 1. The z of both is the depth, the distance in front of the
/// camera.
struct View {
    Base::Vector3 position;
    Base::Quaternion rotation;
    bool orthographic = true;
    float halfHeight = 5; // half the visible height: in units if orthographic, otherwise for each unit of depth
    float aspect = 1;     // width / height
    float near = -1000, far = 1000;
    Base::Rect pixels;

    /// Returns the view for what is drawn over everything: one unit is one pixel, and the origin is the lower left
    /// corner.
    static View Overlay(Base::Vector2 screenSize);

    Base::Vector3 WorldToViewport(Base::Vector3 point) const;
    Base::Vector3 ViewportToWorld(Base::Vector3 point) const;
    Base::Vector3 WorldToScreen(Base::Vector3 point) const;
    Base::Vector3 ScreenToWorld(Base::Vector3 point) const;
    /// The ray starts at the near plane.
    Ray ScreenRay(Base::Vector2 point) const;
    float DepthOf(Base::Vector3 point) const;

    /// Writes the matrix from the world to the clip space of the graphics chip, column by column.
    void ClipMatrix(float (&m)[16]) const;
};

} // namespace Engine
