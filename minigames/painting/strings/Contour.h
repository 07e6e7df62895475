#pragma once

#include "base/Random.h"
#include "engine/drawing/Line.h"
#include "engine/drawing/View.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace QuonMinigames::StringPull {

/// The line along which the string is laid: an ellipse, or a curve through corners.
struct ContourAsset {
    struct SplineCorner {
        Base::Vector2 position, leftTangent, rightTangent; // the pulls before and behind it, as points
        int segments = 16;
        void Describe(Base::Fields& f);
    };

    /// The ellipse that fits into this field, made smaller until it is so long.
    Base::Vector2 fieldSize{28, 38};
    float contourLength = 80;
    int segmentCount = 80;
    /// With corners there is no ellipse.
    std::vector<SplineCorner> corners;
    int startSegment = 0;
    float startSegmentAmount = 0;
    /// So far its points lie beside it: a hand has drawn it.
    float randomShiftDistance = 0.5f;
    float pencilSpeed = 40; // units a second

    /// On the ground, closed.
    std::vector<Base::Vector3> MakePoints(Base::Random& random) const;
    void Describe(Base::Fields& f);
};

/// So many points in even steps along a closed line. Closed themselves, they end where they have begun.
std::vector<Base::Vector3> PointsAlong(const std::vector<Base::Vector3>& line, int count, bool isClosed = false);

/// A contour that a pencil draws.
class Contour final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Line>;

    void Init(const ContourAsset& asset, Engine::SceneObject& pen, Base::Random& random);
    const std::vector<Base::Vector3>& Points() const { return points; }
    /// The whole part of the progress is the number of a segment, the rest the share of it.
    Base::Vector3 GetPoint(float progress) const;
    /// The segment that comes nearest to a place, and how far from its beginning that is, in units.
    float GetProgress(Base::Vector3 position) const;

    void Draw(float startDelay, std::function<void()> onStart, std::function<void()> onComplete);
    /// The rest of it at once; nobody is told.
    void DrawImmediately();

private:
    std::vector<Base::Vector3> points;
    Engine::Ref<Engine::SceneObject> pencil;
    float pencilSpeed = 0;
};

/// The part of the ground on which the string can lie.
class CanvasBounds {
public:
    explicit CanvasBounds(std::vector<Base::Vector2> corners) : corners(std::move(corners)) {}
    static CanvasBounds Rectangle(Base::Vector2 size);
    static CanvasBounds Ellipse(Base::Vector2 size, Base::Vector2 center = {});

    bool Contains(Base::Vector3 position) const;
    /// On its edge, for an ellipse on the way to its middle; what is in a rectangle stays where it is.
    Base::Vector3 ClosestPoint(Base::Vector3 position) const;
    struct Crossing {
        float distance;
        Base::Vector3 position;
    };
    /// Where the edge is on the way to another point. Nobody comes out of an ellipse.
    std::optional<Crossing> Cross(Base::Vector3 from, Base::Vector3 towards) const;

private:
    enum class Form : std::uint8_t { Polyline, Rectangle, Ellipse };

    std::vector<Base::Vector2> corners;
    Form form = Form::Polyline;
    Base::Vector2 center, semiAxes; // of an ellipse
};

} // namespace QuonMinigames::StringPull
