/*
 * Builds the meshes of figures with rounded corners. CornersOf() describes the corners that bend
 * enough, Round() of the subclass makes an arc of each, and PointsOf() divides the arc into
 * points. SmoothShape::Build() triangulates the rounded outline with its holes. The stroke classes
 * instead give BuildStroke() a function that returns the inner and outer points for a corner, and
 * it connects them to closed strips. Padding and widths enter while the arcs are computed, so
 * `outline` and `holes` are not changed.
 */
#include "sdk/shapes/SmoothShapes.h"

#include <algorithm>

namespace Geometry {

using Base::Vector2;

namespace {

// A quarter turn counter-clockwise: (1, 0) becomes (0, 1).
Vector2 Left(Vector2 direction) { return {-direction.y, direction.x}; }

Engine::Vertex VertexAt(Vector2 point, Base::Color color) { return {Base::Vector3(point), {}, color}; }

} // namespace

// --- SmoothShape

std::vector<Corner> SmoothShape::CornersOf(const Outline& given, bool isHole) const {
    constexpr float straight = 0.9998f, sharpest = 0.0001f; // the sine of half the angle
    const Outline points = ReshaperThreshold > 0 ? MergeShortEdges(given, ReshaperThreshold) : given;
    std::vector<Corner> corners;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector2 toNext = (points[(i + 1) % points.size()] - points[i]).Normalized();
        const Vector2 toPrevious = (points[(i + points.size() - 1) % points.size()] - points[i]).Normalized();
        // Above 0 for a left turn. At the corner (0, 0) of a counter-clockwise square, with (1, 0)
        // next and (0, 1) before, it is 1 and halfAngle is 45 degrees.
        const float turn = toNext.x * toPrevious.y - toNext.y * toPrevious.x;
        // Rounding can bring the product slightly above 1, for which acos gives NaN.
        const float halfAngle = std::acos(std::clamp(Dot(toNext, toPrevious), -1.f, 1.f)) / 2;
        // A corner that bends by less than about 2.3 degrees is dropped: its two directions nearly
        // cancel out, which leaves no reliable bisector. A needle-sharp one is dropped because
        // Round() divides by the sine.
        if (std::sin(halfAngle) >= straight || std::sin(halfAngle) < sharpest) continue;
        corners.push_back({points[i], toNext, toPrevious, (toNext + toPrevious).Normalized(), turn < 0 ? -1.f : 1.f,
                           halfAngle, isHole});
    }
    return corners;
}

// Divides the length of the arc by that of a segment. Radius 8 at a right angle is 2 * 0.785 * 8 =
// 12.6 long, which makes 13 steps of length 1. At least one step remains, and at most 100 whatever
// the limit says.
int SmoothShape::StepsOf(float radius, float halfAngle) const {
    const float steps = std::ceil(2 * halfAngle * radius / std::max(SmoothSegmentLength, 0.1f));
    return std::clamp(static_cast<int>(steps), 1, std::clamp(SmoothSegmentsLimit, 1, 100));
}

// Walks along the chord and moves the point out to `radius` on the ray from the centre, so equal
// shares are not quite equal angles. The radius may differ from the arc's own, which lets a stroke
// place both its edges on the same rays.
Vector2 SmoothShape::PointOn(const Arc& arc, float share, float radius) {
    return arc.center + (Mix(arc.from, arc.to, share) - arc.center).Normalized() * radius;
}

Outline SmoothShape::PointsOf(const Arc& arc) const {
    // Round() gives such an arc for a corner that stays sharp; it becomes a single point.
    if (arc.radius <= 0) return {arc.center};
    Outline points;
    const int steps = StepsOf(arc.radius, arc.halfAngle);
    for (int i = 0; i <= steps; ++i)
        points.push_back(PointOn(arc, static_cast<float>(i) / static_cast<float>(steps), arc.radius));
    return points;
}

void SmoothShape::Build(std::vector<Part>& parts) const {
    const auto rounded = [&](const Outline& points, bool isHole) {
        // The other branch merges short edges in CornersOf(), so this one has to do it here.
        if (IsSharp()) return ReshaperThreshold > 0 ? MergeShortEdges(points, ReshaperThreshold) : points;
        Outline result;
        for (const Corner& corner : CornersOf(points, isHole))
            for (const Vector2 point : PointsOf(Round(corner))) result.push_back(point);
        return result;
    };
    std::vector<Outline> cut;
    for (const Outline& hole : holes) cut.push_back(rounded(hole, true));
    Triangles filling = Triangulate(rounded(outline, false), std::move(cut));
    // Triangulate() returns no corners when fewer than three points are left, and then no part is
    // added.
    if (filling.corners.empty()) return;
    Part& part = parts.emplace_back();
    for (const Vector2 point : filling.points) part.shape.vertices.push_back(VertexAt(point, color));
    part.shape.triangles = std::move(filling.corners);
}

// Makes one closed strip for the outline and one for each hole. `bandOf` must return as many inner
// as outer points, because they are stored in pairs: inner at even places, outer at odd ones.
template <class BandOf>
void SmoothShape::BuildStroke(std::vector<Part>& parts, BandOf&& bandOf) const {
    if (outline.size() < 3) return;
    Engine::Shape shape;
    const auto add = [&](const Outline& points, bool isHole) {
        const std::size_t first = shape.vertices.size();
        for (const Corner& corner : CornersOf(points, isHole)) {
            const Band band = bandOf(corner);
            for (std::size_t i = 0; i < band.inner.size(); ++i) {
                shape.vertices.push_back(VertexAt(band.inner[i], color));
                shape.vertices.push_back(VertexAt(band.outer[i], color));
            }
        }
        const std::size_t count = shape.vertices.size() - first;
        // Two triangles join each pair to the next, and the remainder leads from the last pair to
        // the first. With 8 vertices, i = 6 gives 6 7 0 and 0 7 1. `first` is added after the
        // remainder, so that a strip closes on itself and not on the one before.
        for (std::size_t i = 0; i < count; i += 2)
            for (const std::size_t corner : {0, 1, 2, 2, 1, 3})
                shape.triangles.push_back(static_cast<std::uint16_t>(first + (i + corner) % count));
    };
    add(outline, false);
    for (const Outline& hole : holes) add(hole, true);
    if (!shape.triangles.empty()) parts.push_back({std::move(shape), {}, {}});
}

void SmoothShape::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    f("outline", outline)("holes", holes)("Padding", Padding)("SmoothSegmentsLimit", SmoothSegmentsLimit);
    f("SmoothSegmentLength", SmoothSegmentLength)("ReshaperThreshold", ReshaperThreshold);
}

// --- how corners are rounded

Arc SmoothPolygonMesh::Round(const Corner& corner) const {
    const float sine = std::sin(corner.halfAngle), cosine = std::cos(corner.halfAngle);
    const float padding = corner.isHole ? -Padding : Padding;
    // Moving both edges by the padding moves their corner by padding / sine along the bisector: 3
    // at a right angle makes 4.24.
    float shift = -padding / sine, reach = SmoothRadius / cosine;
    if (corner.IsOutward()) {
        // Only here do margin and padding enlarge the arc: its radius becomes SmoothRadius *
        // tan(halfAngle) + Margin + Padding. With the default values a right angle gets 8 + 3 + 3
        // = 14, and one that is not outward keeps 8.
        shift = -corner.turn * Padding / sine;
        reach += Margin / sine - corner.turn * shift;
    }
    const Vector2 padded = corner.point + corner.bisector * (shift * corner.turn);
    // Negative settings can use up the whole radius; the padded corner then stays sharp.
    if (reach <= 0) return {padded, padded, padded, 0, corner.halfAngle};
    return {padded + corner.bisector * reach, padded + corner.toPrevious * (reach * cosine),
            padded + corner.toNext * (reach * cosine), reach * sine, corner.halfAngle};
}

Arc SmoothPolygonRadialMesh::Round(const Corner& corner) const {
    const float side = -corner.turn, padding = corner.isHole ? -Padding : Padding;
    // `reach` leads to the centre of the circle that touches both edges without padding. With the
    // default values, the arc of an outline has radius 8 + 3 = 11 at a left turn and 8 - 3 = 5 at
    // a right one, around that same centre.
    const float radius = SmoothRadius - padding * side, reach = SmoothRadius / std::sin(corner.halfAngle);
    // A radius of 0 or less makes PointsOf() return the centre alone, which is moved further along
    // the bisector by the missing amount.
    const Vector2 center = corner.point + corner.bisector * (radius > 0 ? reach : reach - radius);
    return {center, center - Left(corner.toPrevious) * (side * radius), center + Left(corner.toNext) * (side * radius),
            radius, corner.halfAngle};
}

Arc SmoothPolygonConjugateMesh::Round(const Corner& corner, float padding) const {
    const float sine = std::sin(corner.halfAngle), cosine = std::cos(corner.halfAngle);
    const float preferred = std::max(ShapePreferedRadius, 0.f);
    // The ends of the arc lie SmoothAreaRadius away from the corner and `padding` away from its
    // edges, so this is the square of their distance along the edge. With 15 and 3 it is 216, and
    // the arc ends 14.7 along the edge; a right angle turning left gets the radius 3 + 14.7 =
    // 17.7.
    const float room = SmoothAreaRadius * SmoothAreaRadius - padding * padding;
    float reach = room > 0 ? std::sqrt(room) / cosine : 0;
    float radius = room > 0 ? padding * corner.turn + sine * reach : room;
    Vector2 base = corner.point;
    // The arc would be too tight, or the padding leaves no room for it. So it is fitted into the
    // padded corner instead: with the centre at radius / sine from there, it touches both padded
    // edges.
    if (radius <= preferred) {
        const float shift = -corner.turn * padding / sine;
        base += corner.bisector * shift;
        radius = shift < preferred ? std::abs(padding) : preferred;
        reach = radius / sine;
    }
    const Vector2 center = base + corner.bisector * reach;
    return {center, center + Left(corner.toPrevious) * (corner.turn * radius),
            center - Left(corner.toNext) * (corner.turn * radius), radius, corner.halfAngle};
}

void SmoothPolygonMesh::Describe(Base::Fields& f) {
    SmoothShape::Describe(f);
    f("Margin", Margin)("SmoothRadius", SmoothRadius);
}

void SmoothPolygonRadialMesh::Describe(Base::Fields& f) {
    SmoothShape::Describe(f);
    f("SmoothRadius", SmoothRadius);
}

void SmoothPolygonConjugateMesh::Describe(Base::Fields& f) {
    SmoothShape::Describe(f);
    f("SmoothAreaRadius", SmoothAreaRadius)("ShapePreferedRadius", ShapePreferedRadius);
}

// --- strokes

void SmoothStrokeMesh::Build(std::vector<Part>& parts) const {
    BuildStroke(parts, [this](const Corner& corner) {
        const Arc arc = Round(corner);
        // At a left turn of the outline the centre lies inside, so the outer edge has the larger
        // radius; at a right turn it has the smaller one. Holes run the other way round, so the
        // sign changes and the two edges swap below. This keeps `inner` on the left of the way,
        // and the triangles of all strips wind alike.
        const float other = arc.radius + (corner.isHole ? -corner.turn : corner.turn) * StrokeWidth;
        // The longer edge sets the number of steps, and both edges use it.
        const int steps = StepsOf(std::max(arc.radius, other), corner.halfAngle);
        Band band;
        for (int i = 0; i <= steps; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(steps);
            band.inner.push_back(PointOn(arc, share, corner.isHole ? other : arc.radius));
            band.outer.push_back(PointOn(arc, share, corner.isHole ? arc.radius : other));
        }
        return band;
    });
}

void SmoothStrokeConjugateMesh::Build(std::vector<Part>& parts) const {
    BuildStroke(parts, [this](const Corner& corner) {
        const float padding = corner.isHole ? -Padding : Padding;
        // Each edge is an arc of its own, half the width to either side of the padding: 1.5 and
        // 4.5 with the default values. Their radii differ, and so can their numbers of points.
        Band band{PointsOf(Round(corner, padding - StrokeWidth / 2)),
                  PointsOf(Round(corner, padding + StrokeWidth / 2))};
        // The side with fewer points repeats some.
        const auto stretch = [](Outline& points, std::size_t count) {
            Outline stretched;
            for (std::size_t i = 0; i < count; ++i)
                stretched.push_back(points[count > 1 ? i * (points.size() - 1) / (count - 1) : 0]);
            points = std::move(stretched);
        };
        const std::size_t count = std::max(band.inner.size(), band.outer.size());
        stretch(band.inner, count);
        stretch(band.outer, count);
        return band;
    });
}

void SmoothStrokeMesh::Describe(Base::Fields& f) {
    SmoothPolygonMesh::Describe(f);
    f("StrokeWidth", StrokeWidth);
}

void SmoothStrokeConjugateMesh::Describe(Base::Fields& f) {
    SmoothPolygonConjugateMesh::Describe(f);
    f("StrokeWidth", StrokeWidth);
}

} // namespace Geometry
