/*
 * Builds a closed line of points on the ground, lets a pencil trace it frame by frame, and tests
 * positions against the edge of an area. MakePoints() creates the points, and Init() stores them
 * with the pencil; the other methods of Contour use both without a check, so Init() must come
 * first. CanvasBounds is independent of this: it keeps a polygon, plus a form that selects special
 * cases for rectangles and ellipses.
 */
#include "minigames/painting/strings/Contour.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::StringPull {

using Base::Vector2;
using Base::Vector3;

namespace {

// The ground is the x-z plane, so the y of a 2D vector holds z, and the height is lost.
Vector2 ToXZ(Vector3 v) { return {v.x, v.z}; }
Vector3 FromXZ(Vector2 v) { return {v.x, 0, v.y}; }

} // namespace

void ContourAsset::SplineCorner::Describe(Base::Fields& f) {
    FIELDS(f, position, leftTangent, rightTangent);
    f("segments", segments, {.atLeast = 1});
}

void ContourAsset::Describe(Base::Fields& f) {
    FIELDS(f, fieldSize, contourLength, corners, randomShiftDistance);
    // MakePoints() divides by segmentCount, and fewer than 3 segments enclose no area.
    f("segmentCount", segmentCount, {.atLeast = 3})("startSegment", startSegment, {.atLeast = 0})(
        "startSegmentAmount", startSegmentAmount, {.atLeast = 0, .atMost = 1})("pencilSpeed", pencilSpeed,
                                                                               {.atLeast = 0.01});
}

std::vector<Vector3> ContourAsset::MakePoints(Base::Random& random) const {
    std::vector<Vector3> points;
    if (corners.empty()) {
        // The line of an ellipse is about Pi times the sum of its half axes. With a field of 28 x
        // 38 and a length of 80, the inset is (66 - 50.9) / 4 = 3.8, the half axes are 10.2 and
        // 15.2, and Pi * 25.5 = 80. A length above 103.7 would make the inset negative and the
        // ellipse larger than this field.
        const float inset = (fieldSize.x + fieldSize.y - 2 * contourLength / Base::Pi) / 4;
        const Vector2 half = fieldSize / 2 - Vector2(inset, inset);
        for (int i = 0; i <= segmentCount; ++i) {
            // The modulo gives the last point the same angle 0 as the first one, without a
            // rounding error.
            const float angle = 2 * Base::Pi * float(i % segmentCount) / float(segmentCount);
            points.emplace_back(half.x * std::sin(angle), 0, -half.y * std::cos(angle));
        }
    } else {
        // The beginning may be between two steps of the curve. Then all steps are moved by the same share.
        const float start = startSegmentAmount * float(corners[std::size_t(startSegment)].segments);
        // With 16 segments and an amount of 0.53, start is 8.48. All steps move by 0.48 of a step,
        // and the rotation below puts the first 8 points at the end, so the line begins at 8.48 /
        // 16 = 0.53 of the curve.
        const auto first = std::size_t(start);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const SplineCorner& from = corners[(std::size_t(startSegment) + i) % corners.size()];
            const SplineCorner& to = corners[(std::size_t(startSegment) + i + 1) % corners.size()];
            for (int step = 0; step < from.segments; ++step) {
                const float t = (float(step) + start - float(first)) / float(from.segments), s = 1 - t;
                // The tangents are used as positions of control points, not as offsets from their
                // corner.
                points.push_back(FromXZ(from.position * (s * s * s) + from.rightTangent * (3 * s * s * t) +
                                        to.leftTangent * (3 * s * t * t) + to.position * (t * t * t)));
            }
        }
        std::ranges::rotate(points, points.begin() + std::ptrdiff_t(std::min(first, points.size() - 1)));
        points.push_back(points.front());
    }
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vector3 direction = points[i] - points[i - 1];
        // Shifts the point sideways, at a right angle to the way from its predecessor, which has
        // already been shifted itself.
        points[i] += Vector3(direction.z, 0, -direction.x).Normalized() *
                     random.Float(-randomShiftDistance, randomShiftDistance);
    }
    return points;
}

// Measures the whole line, then walks along it once. For a length of 80 and 4 points, the
// distances are 0, 20, 40 and 60; with isClosed they are 0, 26.7 and 53.3, then the first point
// again. The line needs at least two points.
std::vector<Vector3> PointsAlong(const std::vector<Vector3>& line, int count, bool isClosed) {
    float length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += (line[i] - line[i - 1]).Length();
    std::vector<Vector3> points;
    std::size_t segment = 1;
    float segmentStart = 0; // length before the segment
    const int steps = isClosed ? count - 1 : count;
    for (int i = 0; i < count; ++i) {
        if (i == steps) { // back at the beginning
            points.push_back(line.front());
            break;
        }
        const float targetDistance = length * float(i) / float(steps);
        float segmentLength = (line[segment] - line[segment - 1]).Length();
        // Segments of length 0 are passed here too. The last segment is never left, so a rounding
        // error at the end can't read beyond the line; the clamp below catches it.
        while (segment + 1 < line.size() && segmentStart + segmentLength <= targetDistance) {
            segmentStart += segmentLength;
            ++segment;
            segmentLength = (line[segment] - line[segment - 1]).Length();
        }
        points.push_back(
            Base::Mix(line[segment - 1], line[segment],
                      segmentLength > 0 ? Base::Clamp01((targetDistance - segmentStart) / segmentLength) : 0));
    }
    return points;
}

void Contour::Init(const ContourAsset& asset, Engine::SceneObject& pen, Base::Random& random) {
    points = asset.MakePoints(random);
    pencilSpeed = asset.pencilSpeed;
    pencil = &pen;
    pencil->SetActive(false);
}

Vector3 Contour::GetPoint(float progress) const {
    // The last point closes the line, so 81 points have 80 segments, and a progress of 80.25 wraps
    // to a quarter of the first one. Negative progress is not allowed.
    const auto wholePart = static_cast<std::size_t>(progress), segment = wholePart % (points.size() - 1);
    return Base::Mix(points[segment], points[segment + 1], progress - float(wholePart));
}

float Contour::GetProgress(Vector3 position) const {
    float minDistance = std::numeric_limits<float>::max(), progress = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vector3 from = points[i], toNext = points[i + 1] - from;
        // Projects the position onto the segment and limits the result to its ends. At equal
        // distances, the earlier segment wins.
        const float along = std::clamp(Base::Dot(position - from, toNext.Normalized()), 0.0f, toNext.Length());
        const float distance = (from + toNext.Normalized() * along - position).Length();
        if (distance >= minDistance) continue;
        minDistance = distance;
        progress = float(i) + along;
    }
    return progress;
}

void Contour::Draw(float startDelay, std::function<void()> onStart, std::function<void()> onComplete) {
    StartRoutine(
        [this, startDelay, onStart = std::move(onStart), onComplete = std::move(onComplete)]() -> Engine::Routine {
            auto& line = Object().Get<Engine::Line>()->points;
            pencil->SetActive(true);
            pencil->SetLocalPosition(points.front());
            Engine::PopIn(*pencil, 0.2f);
            if (startDelay > 0) co_await Engine::Seconds(startDelay);
            if (onStart) onStart();
            line = {points.front()};
            float distance = 0;
            for (std::size_t i = 1; i < points.size();) {
                const float length = (points[i] - points[i - 1]).Length();
                // Distance is what the pencil has travelled beyond points[i - 1]. At 40 units per
                // second, a frame of 0.05 s adds 2 units, which passes two points of a line with
                // segments of 1. A segment of length 0 passes this test as well, so the division
                // below never has a zero divisor.
                if (distance >= length) {
                    distance -= length;
                    line.push_back(points[i++]);
                    continue;
                }
                const Vector3 tip = Base::Mix(points[i - 1], points[i], distance / length);
                pencil->SetLocalPosition(tip);
                line.push_back(tip);
                co_await Engine::NextFrame();
                // The tip was there for one frame. If it stayed, the line would collect an extra
                // point in each frame.
                line.pop_back();
                distance += Engine::App().clock.Delta() * pencilSpeed;
            }
            Engine::ScaleTo(*pencil, {}, 0.15f).SetEase(Engine::Ease::InSine);
            if (onComplete) onComplete();
        });
}

void Contour::DrawImmediately() {
    // Must come first: a routine that went on would remove the last point of the complete line
    // with its pop_back().
    StopRoutines();
    Object().Get<Engine::Line>()->points = points;
    pencil->SetActive(false);
}

CanvasBounds CanvasBounds::Rectangle(Vector2 size) {
    const Vector2 half = size / 2;
    CanvasBounds bounds({half, {-half.x, half.y}, -half, {half.x, -half.y}});
    bounds.form = Form::Rectangle;
    return bounds;
}

CanvasBounds CanvasBounds::Ellipse(Vector2 size, Vector2 center) {
    // Contains() and Cross() work with this polygon, whose corners lie on the ellipse, while
    // ClosestPoint() uses the exact half axes.
    constexpr int sides = 64;
    std::vector<Vector2> corners;
    for (int i = 0; i < sides; ++i) {
        const float angle = 2 * Base::Pi * float(i) / sides;
        corners.push_back(center + Vector2(std::cos(angle) * size.x, std::sin(angle) * size.y) / 2);
    }
    CanvasBounds bounds(std::move(corners));
    bounds.form = Form::Ellipse;
    bounds.center = center;
    bounds.semiAxes = size / 2;
    return bounds;
}

bool CanvasBounds::Contains(Vector3 position) const {
    const Vector2 p = ToXZ(position);
    bool isInside = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], b = corners[(i + 1) % corners.size()];
        // Counts the edges to the right of the point; an odd number means inside. In a 10 x 10
        // rectangle, (0, 0) has one and (-8, 0) has two. As just one end of an edge may be above
        // the point, a shared corner isn't counted twice, and horizontal edges, which would divide
        // by zero, drop out.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

Vector3 CanvasBounds::ClosestPoint(Vector3 position) const {
    if (form == Form::Rectangle && Contains(position)) return position;
    const Vector2 p = ToXZ(position);
    if (form == Form::Ellipse) { // on the line from the middle; for the middle itself, any point
        const Vector2 offset = p - center;
        // This is 1 on the edge. With half axes of 10 and 5, an offset of (0, 10) gives 2, and
        // dividing by it leads to (0, 5). Positions inside move outwards to the edge in the same
        // way.
        const float relativeDistance = Vector2(offset.x / semiAxes.x, offset.y / semiAxes.y).Length();
        return FromXZ(relativeDistance > 0 ? center + offset / relativeDistance : center + Vector2(semiAxes.x, 0));
    }
    Vector2 best = p;
    float minDistance = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], edge = corners[(i + 1) % corners.size()] - a;
        // The clamp keeps the projection on the edge. Neighbouring corners must differ, as the
        // squared length of the edge is the divisor.
        const Vector2 closest = a + edge * Base::Clamp01(Base::Dot(p - a, edge) / Base::Dot(edge, edge));
        const float distance = (closest - p).Length();
        if (distance >= minDistance) continue;
        minDistance = distance;
        best = closest;
    }
    return FromXZ(best);
}

std::optional<CanvasBounds::Crossing> CanvasBounds::Cross(Vector3 from, Vector3 towards) const {
    if (form == Form::Ellipse && Contains(from)) return std::nullopt;
    const Vector2 p = ToXZ(from), direction = (ToXZ(towards) - p).Normalized();
    std::optional<float> nearest;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], edge = corners[(i + 1) % corners.size()] - a;
        const float cross = direction.x * edge.y - direction.y * edge.x;
        if (cross == 0) continue;
        const Vector2 toCorner = a - p;
        // Solves p + direction * distance = a + edge * edgeFraction. In a 10 x 10 rectangle, from
        // (8, 0) towards the middle, the edge at x = 5 gives distance 3 and fraction 0.5. The
        // opposite edge gives 13 and loses.
        const float distance = (toCorner.x * edge.y - toCorner.y * edge.x) / cross;
        const float edgeFraction = (toCorner.x * direction.y - toCorner.y * direction.x) / cross;
        if (distance > 0 && edgeFraction >= 0 && edgeFraction <= 1 && (!nearest || distance < *nearest))
            nearest = distance;
    }
    if (!nearest) return std::nullopt;
    return Crossing{*nearest, FromXZ(p + direction * *nearest)};
}

} // namespace QuonMinigames::StringPull
