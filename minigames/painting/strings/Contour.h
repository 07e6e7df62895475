#pragma once

#include "base/Random.h"
#include "engine/drawing/Line.h"
#include "engine/drawing/View.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace QuonMinigames::StringPull {

/// Line along which the string is laid: an ellipse, or a curve through corners.
struct ContourAsset {
    struct SplineCorner {
        Base::Vector2 position, leftTangent, rightTangent; // control points of the curve before and behind it
        int segments = 16;
        void Describe(Base::Fields& f);
    };

    /// The ellipse fits into `fieldSize`, made smaller until its line is about `contourLength` long.
    Base::Vector2 fieldSize{28, 38};
    float contourLength = 80;
    int segmentCount = 80;
    /// If there are corners, they replace the ellipse.
    std::vector<SplineCorner> corners;
    /// Corner at which the curve begins, and how far it begins from there towards the next corner, from 0 to 1.
    int startSegment = 0;
    float startSegmentAmount = 0;
    /// Limit for a random shift of the points, which lets the line look as if drawn by hand.
    float randomShiftDistance = 0.5f;
    float pencilSpeed = 40; // units per second

    /// Returns the points of the closed line on the ground.
    std::vector<Base::Vector3> MakePoints(Base::Random& random) const;
    void Describe(Base::Fields& f);
};

/// Returns `count` points at even distances along a closed line. With `isClosed` the last one is the first one again.
std::vector<Base::Vector3> PointsAlong(const std::vector<Base::Vector3>& line, int count, bool isClosed = false);

/// Shows the contour while a pencil draws it.
class Contour final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Line>;

    void Init(const ContourAsset& asset, Engine::SceneObject& pen, Base::Random& random);
    const std::vector<Base::Vector3>& Points() const { return points; }
    /// Returns a point on the line. The whole part of `progress` is the index of a segment, its fraction the position
    /// within this segment: 2.5 = the middle of the third one.
    Base::Vector3 GetPoint(float progress) const;
    /// Returns the index of the segment that is nearest to a position, plus the distance from its beginning. This
    /// distance is in units, not a fraction of the segment as for GetPoint().
    float GetProgress(Base::Vector3 position) const;

    void Draw(float startDelay, std::function<void()> onStart, std::function<void()> onComplete);
    /// Shows the whole line at once. The callbacks of Draw() are not called any more.
    void DrawImmediately();

private:
    std::vector<Base::Vector3> points;
    Engine::Ref<Engine::SceneObject> pencil;
    float pencilSpeed = 0;
};

/// Area of the ground on which the string can lie.
class CanvasBounds {
public:
    explicit CanvasBounds(std::vector<Base::Vector2> corners) : corners(std::move(corners)) {}
    static CanvasBounds Rectangle(Base::Vector2 size);
    static CanvasBounds Ellipse(Base::Vector2 size, Base::Vector2 center = {});

    bool Contains(Base::Vector3 position) const;
    /// Returns the nearest point on the edge; for an ellipse, the one on the line through its middle. A position in a
    /// rectangle is returned as it is.
    Base::Vector3 ClosestPoint(Base::Vector3 position) const;
    struct Crossing {
        float distance;
        Base::Vector3 position;
    };
    /// Returns the first point of the edge in the direction from one point to another, even if it lies beyond the
    /// second one. Returns nothing if the first point is in an ellipse.
    std::optional<Crossing> Cross(Base::Vector3 from, Base::Vector3 towards) const;

private:
    enum class Form : std::uint8_t { Polyline, Rectangle, Ellipse };

    std::vector<Base::Vector2> corners;
    Form form = Form::Polyline;
    Base::Vector2 center, semiAxes; // of an ellipse
};

} // namespace QuonMinigames::StringPull
