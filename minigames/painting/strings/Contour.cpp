#include "minigames/painting/strings/Contour.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::StringPull {

using Base::Vector2;
using Base::Vector3;

namespace {

Vector2 Ground(Vector3 v) { return {v.x, v.z}; }
Vector3 Lay(Vector2 v) { return {v.x, 0, v.y}; }

} // namespace

void ContourAsset::SplineCorner::Describe(Base::Fields& f) {
    FIELDS(f, position, leftTangent, rightTangent);
    f("segments", segments, {.atLeast = 1});
}

void ContourAsset::Describe(Base::Fields& f) {
    FIELDS(f, fieldSize, contourLength, corners, randomShiftDistance);
    f("segmentCount", segmentCount, {.atLeast = 3})("startSegment", startSegment, {.atLeast = 0})(
        "startSegmentAmount", startSegmentAmount, {.atLeast = 0, .atMost = 1})("pencilSpeed", pencilSpeed,
                                                                               {.atLeast = 0.01});
}

std::vector<Vector3> ContourAsset::MakePoints(Base::Random& random) const {
    std::vector<Vector3> points;
    if (corners.empty()) {
        const float less = (fieldSize.x + fieldSize.y - 2 * contourLength / Base::Pi) / 4;
        const Vector2 half = fieldSize / 2 - Vector2(less, less);
        for (int i = 0; i <= segmentCount; ++i) {
            const float angle = 2 * Base::Pi * float(i % segmentCount) / float(segmentCount);
            points.emplace_back(half.x * std::sin(angle), 0, -half.y * std::cos(angle));
        }
    } else {
        // The beginning may be between two steps of the curve. Then all steps are moved by the same share.
        const float start = startSegmentAmount * float(corners[std::size_t(startSegment)].segments);
        const auto first = std::size_t(start);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const SplineCorner& from = corners[(std::size_t(startSegment) + i) % corners.size()];
            const SplineCorner& to = corners[(std::size_t(startSegment) + i + 1) % corners.size()];
            for (int step = 0; step < from.segments; ++step) {
                const float t = (float(step) + start - float(first)) / float(from.segments), s = 1 - t;
                points.push_back(Lay(from.position * (s * s * s) + from.rightTangent * (3 * s * s * t) +
                                     to.leftTangent * (3 * s * t * t) + to.position * (t * t * t)));
            }
        }
        std::ranges::rotate(points, points.begin() + std::ptrdiff_t(std::min(first, points.size() - 1)));
        points.push_back(points.front());
    }
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vector3 way = points[i] - points[i - 1];
        points[i] += Vector3(way.z, 0, -way.x).Normalized() * random.Real(-randomShiftDistance, randomShiftDistance);
    }
    return points;
}

std::vector<Vector3> PointsAlong(const std::vector<Vector3>& line, int count, bool isClosed) {
    float length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += (line[i] - line[i - 1]).Length();
    std::vector<Vector3> points;
    std::size_t segment = 1;
    float passed = 0; // length before the segment
    const int steps = isClosed ? count - 1 : count;
    for (int i = 0; i < count; ++i) {
        if (i == steps) { // back at the beginning
            points.push_back(line.front());
            break;
        }
        const float wanted = length * float(i) / float(steps);
        float own = (line[segment] - line[segment - 1]).Length();
        while (segment + 1 < line.size() && passed + own <= wanted) {
            passed += own;
            ++segment;
            own = (line[segment] - line[segment - 1]).Length();
        }
        points.push_back(
            Base::Mix(line[segment - 1], line[segment], own > 0 ? Base::Clamp01((wanted - passed) / own) : 0));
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
    const auto whole = static_cast<std::size_t>(progress), segment = whole % (points.size() - 1);
    return Base::Mix(points[segment], points[segment + 1], progress - float(whole));
}

float Contour::GetProgress(Vector3 position) const {
    float least = std::numeric_limits<float>::max(), progress = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vector3 from = points[i], way = points[i + 1] - from;
        const float along = std::clamp(Base::Dot(position - from, way.Normalized()), 0.0f, way.Length());
        const float distance = (from + way.Normalized() * along - position).Length();
        if (distance >= least) continue;
        least = distance;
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
            if (startDelay > 0) co_await Engine::Seconds(startDelay);
            if (onStart) onStart();
            line = {points.front()};
            float way = 0;
            for (std::size_t i = 1; i < points.size();) {
                const float length = (points[i] - points[i - 1]).Length();
                if (way >= length) {
                    way -= length;
                    line.push_back(points[i++]);
                    continue;
                }
                const Vector3 tip = Base::Mix(points[i - 1], points[i], way / length);
                pencil->SetLocalPosition(tip);
                line.push_back(tip);
                co_await Engine::NextFrame();
                line.pop_back();
                way += Engine::App().clock.Delta() * pencilSpeed;
            }
            pencil->SetActive(false);
            if (onComplete) onComplete();
        });
}

void Contour::DrawImmediately() {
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
    const Vector2 p = Ground(position);
    bool isInside = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], b = corners[(i + 1) % corners.size()];
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

Vector3 CanvasBounds::ClosestPoint(Vector3 position) const {
    if (form == Form::Rectangle && Contains(position)) return position;
    const Vector2 p = Ground(position);
    if (form == Form::Ellipse) { // on the line from the middle; for the middle itself, any point
        const Vector2 way = p - center;
        const float share = Vector2(way.x / semiAxes.x, way.y / semiAxes.y).Length();
        return Lay(share > 0 ? center + way / share : center + Vector2(semiAxes.x, 0));
    }
    Vector2 best = p;
    float least = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], way = corners[(i + 1) % corners.size()] - a;
        const Vector2 near = a + way * Base::Clamp01(Base::Dot(p - a, way) / Base::Dot(way, way));
        const float distance = (near - p).Length();
        if (distance >= least) continue;
        least = distance;
        best = near;
    }
    return Lay(best);
}

std::optional<CanvasBounds::Crossing> CanvasBounds::Cross(Vector3 from, Vector3 towards) const {
    if (form == Form::Ellipse && Contains(from)) return std::nullopt;
    const Vector2 p = Ground(from), way = (Ground(towards) - p).Normalized();
    std::optional<float> nearest;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 a = corners[i], edge = corners[(i + 1) % corners.size()] - a;
        const float turn = way.x * edge.y - way.y * edge.x;
        if (turn == 0) continue;
        const Vector2 there = a - p;
        const float distance = (there.x * edge.y - there.y * edge.x) / turn;
        const float share = (there.x * way.y - there.y * way.x) / turn;
        if (distance > 0 && share >= 0 && share <= 1 && (!nearest || distance < *nearest)) nearest = distance;
    }
    if (!nearest) return std::nullopt;
    return Crossing{*nearest, Lay(p + way * *nearest)};
}

} // namespace QuonMinigames::StringPull
