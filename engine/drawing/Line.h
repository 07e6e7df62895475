#pragma once

#include "base/Curve.h"
#include "base/Gradient.h"
#include "engine/drawing/Renderer.h"

#include <optional>
#include <vector>

namespace Engine {

class Texture;
struct Shape;

/// What lines and trails have in common: a band through points, with width and colour along its length.
class Band : public Renderer {
public:
    /// Over the length, from 0 to 1.
    Base::Curve width = Base::Curve::Constant(1);
    Base::Gradient colors;
    float widthScale = 1;
    std::shared_ptr<Texture> texture;

    void Describe(Base::Fields& f) override;

protected:
    void DrawThrough(Painter& painter, const std::vector<Base::Vector3>& worldPoints, bool closed) const;
};

/// A line through given points.
class Line final : public Band {
public:
    /// In the object's own space, or else in the world.
    std::vector<Base::Vector3> points;
    bool inWorld = false;
    /// Goes on from the last point to the first.
    bool closed = false;

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;
};

/// The way that its object has come in the last moments. The newest end is the start of width and colours.
class Trail final : public Band {
public:
    /// How long a point of the way stays.
    float seconds = 1;
    /// Points do not lie closer together than this.
    float smallestStep = 0.1f;
    /// Whether it grows; what is there fades all the same.
    bool emitting = true;

    void Clear() {
        points.clear();
        last.reset();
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
    std::vector<Point> points;         // oldest first
    std::optional<Base::Vector3> last; // where the newest was made, also when it has faded: who stands leaves no more
};

} // namespace Engine
