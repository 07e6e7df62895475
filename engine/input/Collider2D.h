#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {

/// Flat area in the world that takes touches. It has no physics.
class Collider2D : public Component {
public:
    /// From the object's position, in the object's own space.
    Base::Vector2 offset;

    /// True if a point of the object's own space is inside.
    virtual bool Contains(Base::Vector2 point) const = 0;
    /// Bounding box in the object's own space.
    virtual Base::Rect LocalBounds() const = 0;
    /// Bounding box in the world, without the z axis.
    Base::Rect Bounds() const;

    /// Appends the colliders that the cameras see at a point of the screen. Those of the camera that draws last come
    /// first, then those with a smaller z.
    static void FindHits(Base::Vector2 screenPoint, std::vector<Hit>& hits);

    void Describe(Base::Fields& f) override { FIELDS(f, offset); }
};

class BoxCollider2D final : public Collider2D {
public:
    Base::Vector2 size{1, 1};

    bool Contains(Base::Vector2 point) const override { return LocalBounds().Contains(point); }
    Base::Rect LocalBounds() const override { return {offset.x - size.x / 2, offset.y - size.y / 2, size.x, size.y}; }

    void Describe(Base::Fields& f) override;
};

class PolygonCollider2D final : public Collider2D {
public:
    /// Corners in order, relative to `offset`. Where the outline crosses itself, there are holes.
    std::vector<Base::Vector2> corners;

    bool Contains(Base::Vector2 point) const override;
    Base::Rect LocalBounds() const override;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
