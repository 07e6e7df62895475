#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {

/// A flat area in the world that takes touches. Nothing simulates it.
class Collider2D : public Component {
public:
    /// From the object's position, in its own space.
    Base::Vector2 offset;

    /// A point of the object's own space.
    virtual bool Contains(Base::Vector2 point) const = 0;
    /// What it fills of the object's own space.
    virtual Base::Rect LocalBounds() const = 0;
    /// The upright box around it in the world, seen from the front.
    Base::Rect Bounds() const;

    /// What the cameras see at a point of the screen, smaller z first.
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
    /// Its corners in order; where it crosses itself it has holes.
    std::vector<Base::Vector2> corners;

    bool Contains(Base::Vector2 point) const override;
    Base::Rect LocalBounds() const override;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
