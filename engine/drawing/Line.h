#pragma once

#include "base/Curve.h"
#include "base/Gradient.h"
#include "engine/drawing/Renderer.h"

#include <optional>
#include <vector>

namespace Engine {

class Texture;
struct Shape;

/// Base of lines and trails: a band through points, with width and colour along its length.
class Band : public Renderer {
public:
    /// Along the length, from 0 to 1.
    Base::Curve width = Base::Curve::Constant(1);
    Base::Gradient colors;
    float widthScale = 1;
    std::shared_ptr<Texture> texture;

    void Describe(Base::Fields& f) override;

protected:
    void DrawThrough(Painter& painter, const std::vector<Base::Vector3>& worldPoints, bool closed) const;
};

/// Line through given points.
class Line final : public Band {
public:
    /// In the object's own space, or in the world if `inWorld` is set.
    std::vector<Base::Vector3> points;
    bool inWorld = false;
    /// Joins the last point with the first.
    bool closed = false;

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;
};

/// Band along the path of its object in the last seconds. Width and colours begin at the newest end.
class Trail final : public Band {
public:
    /// Seconds that each point of the path is visible.
    float seconds = 1;
    /// Smallest distance between two points.
    float smallestStep = 0.1f;
    /// If false, the trail gets no new points. The old ones still disappear.
    bool emitting = true;

    void Clear() {
        points.clear();
        lastPosition.reset();
    }
    std::size_t PointCount() const { return points.size(); }

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Clear(); }
    void LateUpdate() override;

private:
    struct Point {
        Base::Vector3 position;
        double madeAt;
    };
    std::vector<Point> points; // oldest first
    // Position of the newest point, also after that has disappeared: an object that stands still gets no new ones.
    std::optional<Base::Vector3> lastPosition;
};

} // namespace Engine
