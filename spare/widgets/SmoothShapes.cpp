/*
 * Turns outlines into triangle meshes with round corners. Build() takes its mesh from
 * GenerateMesh(): each outline is simplified if wanted, its usable corners become arcs through
 * CornerOf() and ArcOf(), and PointOf() samples these arcs. AddFilled() then joins the holes to
 * the outer outline by cuts and splits the result into triangles. The stroke classes replace
 * GenerateMesh() and add their arcs as pairs of vertices, which MeshBuilder connects to a strip.
 * Direction matters: the signs of turn and padding assume a counter-clockwise polygon and
 * clockwise holes.
 */
#include "spare/widgets/SmoothShapes.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

namespace Geometry {

using Base::Vector2;

// --- meshes

MeshBuilder& MeshBuilder::SetAutoshape(MeshBuilderAutoshape shape) {
    autoshape = shape;
    verticesInStrip = 0;
    return *this;
}

MeshBuilder& MeshBuilder::AddVertex(Base::Vector3 vertex, Vector2 uv, Base::Color color) {
    Vertices.push_back(vertex);
    Uvs.push_back(uv);
    Colors.push_back(color);
    if (autoshape != MeshBuilderAutoshape::None && autoshape != MeshBuilderAutoshape::TriangleStrip)
        Engine::Log::Error(Base::Format("[Match3] {0} is not supported", static_cast<int>(autoshape)));
    if (autoshape != MeshBuilderAutoshape::TriangleStrip || ++verticesInStrip < 3) return *this;
    // The parity comes from all vertices in the builder, not from those of the strip, so a strip
    // must begin at an even index to face the usual way. Vertices 0 to 3 give the triangles 2, 1,
    // 0 and 1, 2, 3.
    const auto n = static_cast<std::uint32_t>(Vertices.size());
    // Every second triangle is turned round, so that all face the same way.
    if (n % 2 == 1) return AddTriangle(n - 1, n - 2, n - 3);
    return AddTriangle(n - 3, n - 2, n - 1);
}

MeshBuilder& MeshBuilder::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    Triangles.insert(Triangles.end(), {a, b, c});
    return *this;
}

std::shared_ptr<Engine::Mesh> MeshBuilder::Build() const {
    auto mesh = std::make_shared<Engine::Mesh>();
    Fill(*mesh);
    return mesh;
}

void MeshBuilder::Fill(Engine::Mesh& mesh) const {
    auto& corners = mesh.ChangeVertices();
    corners.clear();
    // Uvs and Colors are read with the index of the vertex, so code that fills the public lists
    // directly must keep all three equally long.
    for (std::size_t i = 0; i < Vertices.size(); ++i) corners.push_back({Vertices[i], {}, Uvs[i], Colors[i]});
    mesh.ChangeTriangles() = Triangles;
}

void MeshBuilder::Clear() {
    Vertices.clear();
    Triangles.clear();
    Uvs.clear();
    Colors.clear();
}

// --- triangulation

namespace {

/// Positive if c is to the left of the line from a to b.
double Side(Vector2 a, Vector2 b, Vector2 c) {
    return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
}

// Returns twice the signed area, summed from triangles at the origin, and positive if
// counter-clockwise. A square from (0, 0) to (2, 2) gives 8. Callers only use the sign.
double AreaOf(const Outline& points) {
    double area = 0;
    for (std::size_t i = 0; i < points.size(); ++i) area += Side({}, points[i], points[(i + 1) % points.size()]);
    return area;
}

// The corners a, b and c must be counter-clockwise. Points on the border count as inside.
bool IsInside(Vector2 point, Vector2 a, Vector2 b, Vector2 c) {
    return Side(a, b, point) >= 0 && Side(b, c, point) >= 0 && Side(c, a, point) >= 0;
}

/// Whether a corner opens towards a point. Of two corners at the same place, only one does.
bool IsOpenTo(const Outline& outline, std::size_t corner, Vector2 point) {
    const std::size_t count = outline.size();
    const Vector2 before = outline[(corner + count - 1) % count], cornerPoint = outline[corner],
                  next = outline[(corner + 1) % count];
    const bool first = Side(before, cornerPoint, point) >= 0, second = Side(cornerPoint, next, point) >= 0;
    // At a convex corner the point must be to the left of both edges; at a reflex corner one of
    // them is enough.
    return Side(before, cornerPoint, next) > 0 ? first && second : first || second;
}

/// Connects a hole with the outline by a cut to a corner that is visible from the hole.
void CutToHole(Outline& outline, const Outline& hole) {
    const auto start = std::ranges::max_element(hole, {}, &Vector2::x) - hole.begin();
    const Vector2 rightmost = hole[static_cast<std::size_t>(start)];
    // Finds the first edge to the right of the hole's rightmost point, and the end of that edge which is farther to the
    // right.
    std::size_t visibleCorner = outline.size();
    float nearestX = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        // Only edges that rise through the height of the point remain. In a counter-clockwise
        // outline these have the inside on their left, where the hole is. The lower end counts and
        // the upper one does not, so a corner at this height is not hit twice and the division
        // below never gets zero.
        if (a.y > rightmost.y || b.y <= rightmost.y) continue; // the edge faces the other way
        const float x = a.x + (rightmost.y - a.y) / (b.y - a.y) * (b.x - a.x);
        if (x < rightmost.x || x >= nearestX) continue;
        nearestX = x;
        visibleCorner = a.x > b.x ? i : (i + 1) % outline.size();
    }
    if (visibleCorner == outline.size()) return; // the hole is outside of the outline
    // Other corners may hide this one. Then the one closest to the line of sight is visible, or the nearest of those.
    const Vector2 hitPoint{nearestX, rightmost.y}, target = outline[visibleCorner];
    std::pair flattest{std::numeric_limits<float>::max(), 0.0f};
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 point = outline[i];
        const bool isHigher = target.y > rightmost.y;
        if (point == target || point.x < rightmost.x || point.x > target.x || !IsOpenTo(outline, i, rightmost) ||
            !IsInside(point, rightmost, isHigher ? hitPoint : target, isHigher ? target : hitPoint))
            continue;
        // Compared by slope first and then by x, so of several corners in one direction the
        // nearest wins.
        const std::pair slope{std::abs(point.y - rightmost.y) / std::max(point.x - rightmost.x, 1e-6f), point.x};
        if (slope < flattest) {
            flattest = slope;
            visibleCorner = i;
        }
    }
    // The cut runs from the visible corner to the rightmost point, once round the hole and back,
    // so both of its ends appear twice. A square with a triangular hole becomes 4 + 3 + 2 = 9
    // points.
    Outline cut(hole.begin() + start, hole.end());
    cut.insert(cut.end(), hole.begin(), hole.begin() + start + 1);
    cut.push_back(outline[visibleCorner]);
    outline.insert(outline.begin() + static_cast<std::ptrdiff_t>(visibleCorner) + 1, cut.begin(), cut.end());
}

/// Triangulates an outline with holes by cutting off one corner after the other.
void AddFilled(MeshBuilder& builder, Outline outline, std::vector<Outline> holes) {
    // Opposite directions keep the filled area on the left all along the joined outline.
    if (AreaOf(outline) < 0) std::ranges::reverse(outline);
    for (Outline& hole : holes)
        if (AreaOf(hole) > 0) std::ranges::reverse(hole);
    const auto rightmostX = [](const Outline& hole) { return std::ranges::max(hole, {}, &Vector2::x).x; };
    // Holes farther to the right are joined first, so that a later hole can be connected to a
    // corner of one that lies between it and the border.
    std::ranges::stable_sort(holes, std::greater(), rightmostX);
    for (const Outline& hole : holes) CutToHole(outline, hole);

    const auto first = static_cast<std::uint32_t>(builder.Vertices.size());
    for (const Vector2 point : outline) builder.AddVertex(point);
    std::vector<std::uint32_t> remaining(outline.size());
    for (std::uint32_t i = 0; i < remaining.size(); ++i) remaining[i] = i;
    const auto isEar = [&](std::size_t i) {
        const Vector2 a = outline[remaining[(i + remaining.size() - 1) % remaining.size()]], b = outline[remaining[i]],
                      c = outline[remaining[(i + 1) % remaining.size()]];
        // Corners at the same place as one of the triangle's are ignored. Cuts contain their ends
        // twice, and the copies would otherwise block the ears there.
        return Side(a, b, c) > 0 && std::ranges::none_of(remaining, [&](std::uint32_t other) {
                   const Vector2 p = outline[other];
                   return p != a && p != b && p != c && IsInside(p, a, b, c);
               });
    };
    while (remaining.size() >= 3) {
        std::size_t ear = 0;
        while (ear < remaining.size() && !isEar(ear)) ++ear;
        const bool isFound = ear < remaining.size();
        if (!isFound) ear = 0; // a corner without area, or an outline that crosses itself
        if (isFound)
            builder.AddTriangle(first + remaining[(ear + 1) % remaining.size()], first + remaining[ear],
                                first + remaining[(ear + remaining.size() - 1) % remaining.size()]);
        // One corner goes in each pass, with or without a triangle, so the loop ends. Nine points
        // give at most 7 triangles.
        remaining.erase(remaining.begin() + static_cast<std::ptrdiff_t>(ear));
    }
}

} // namespace

// --- polygons

void SmoothSettings::Describe(Base::Fields& f) {
    FIELDS(f, Padding, Margin, SmoothRadius, SmoothAreaRadius, ShapePreferedRadius, StrokeWidth);
    f("SmoothSegmentsLimit", SmoothSegmentsLimit, {.atLeast = 1, .atMost = 100});
    f("SmoothSegmentLength", SmoothSegmentLength, {.atLeast = 0.1});
    FIELDS(f, ReshaperEnabled, ReshaperThreshold);
}

void SmoothPolygonMeshBase::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    settings.Describe(f);
}

void SmoothPolygonMeshBase::SetSettings(SmoothSettings value) {
    value.SmoothSegmentsLimit = std::clamp(value.SmoothSegmentsLimit, 1, 100);
    value.SmoothSegmentLength = std::max(value.SmoothSegmentLength, 0.1f);
    value.ShapePreferedRadius = std::max(value.ShapePreferedRadius, 0.0f);
    // Compared after the limits were applied, so a value that is cut back to the current one
    // causes no redraw.
    if (settings == value) return;
    settings = value;
    Redraw();
}

void SmoothPolygonMeshBase::Add(std::vector<Outline>& list, Outline points, const char* error) {
    if (points.size() < 3) return Engine::Log::Error(error);
    list.push_back(std::move(points));
    Redraw();
}

std::optional<Vector2> SmoothPolygonMeshBase::CalculateLinesCrossPoint(Vector2 line1Start, Vector2 line1End,
                                                                       Vector2 line2Start, Vector2 line2End) {
    const auto cross = [](Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; };
    const Vector2 direction1 = line1End - line1Start, direction2 = line2End - line2Start;
    const float determinant = cross(direction1, direction2);
    if (determinant == 0) return {};
    return (direction1 * cross(line2Start, direction2) - direction2 * cross(line1Start, direction1)) / determinant;
}

// Walks round the outline once, with begin and end as the current edge. If the edge after it is
// too short, end moves to where the current edge and the one after the short edge would cross.
// With a threshold of 2, the points (0, 0), (9, 0), (10, 1), (10, 10), (0, 10) lose the short edge
// of 1.41, and (9, 0) and (10, 1) become (10, 0). The walk begins at a long edge, so that the
// first crossing has a reliable direction.
Outline SmoothPolygonMeshBase::ReshapePolygon(const Outline& points, float threshold) {
    const std::size_t count = points.size();
    std::size_t first = 0; // first edge that is long enough
    while (first + 1 < count && (points[first] - points[first + 1]).Length() <= threshold) ++first;
    if (first + 1 >= count) return points;
    Outline result;
    Vector2 begin = points[first], end = points[first + 1];
    bool isMerged = false;
    const std::size_t start = (first + 2) % count;
    std::size_t i = start;
    do {
        const Vector2 next = points[i], afterNext = points[(i + 1) % count];
        const auto merged =
            (end - next).Length() < threshold ? CalculateLinesCrossPoint(begin, end, next, afterNext) : std::nullopt;
        isMerged = merged.has_value();
        if (merged) {
            end = *merged;
        } else {
            result.push_back(end);
            begin = end;
            end = next;
        }
        i = (i + 1) % count;
    } while (i != start);
    // The loop adds a corner only when the next edge is kept, so a crossing from the last step is
    // still missing.
    if (isMerged) result.push_back(end);
    return result.size() > 2 ? result : points;
}

Outline SmoothPolygonMeshBase::Reshaped(const Outline& points) const {
    return settings.ReshaperEnabled ? ReshapePolygon(points, settings.ReshaperThreshold) : points;
}

std::optional<SmoothPolygonMeshBase::Corner> SmoothPolygonMeshBase::CornerOf(const Outline& points, std::size_t index,
                                                                             bool isHole) const {
    const std::size_t count = points.size();
    Corner corner{.point = points[index]};
    corner.toNext = (points[(index + 1) % count] - corner.point).Normalized();
    corner.toPrevious = (points[(index + count - 1) % count] - corner.point).Normalized();
    corner.bisector = (corner.toNext + corner.toPrevious).Normalized();
    const float cross = corner.toNext.x * corner.toPrevious.y - corner.toNext.y * corner.toPrevious.x;
    corner.turn = cross < 0 ? -1.0f : 1.0f;
    corner.halfAngle = std::acos(std::clamp(Base::Dot(corner.toNext, corner.toPrevious), -1.0f, 1.0f)) / 2;
    corner.sine = std::sin(corner.halfAngle);
    corner.cosine = std::cos(corner.halfAngle);
    // Holes run the other way round, so the negative sign makes the padding enlarge them too.
    corner.padding = isHole ? -settings.Padding : settings.Padding;
    // True where the corner sticks out of its own shape: at left turns of a polygon and right
    // turns of a hole.
    corner.isOutward = (cross < 0) == isHole;
    const bool hasEdges = corner.toNext != Vector2() && corner.toPrevious != Vector2();
    // The limits keep later divisions by the sine and cosine finite. They drop edges that fold
    // back on themselves and corners that are less than about 2.3 degrees from straight.
    return hasEdges && corner.sine > 1e-4f && corner.sine < 0.9998f ? std::optional(corner) : std::nullopt;
}

// Moves the corner along the bisector until its edges are shifted by the padding, then fits a
// circle that touches both shifted edges at from and to. Where the corner sticks out, the centre
// moves further in for margin and padding: with the default settings, a right angle gets a radius
// of 8 + 3 + 3 = 14. Other corners only use SmoothRadius.
SmoothPolygonMeshBase::Arc SmoothPolygonMeshBase::SmoothArc(const Corner& corner) const {
    float shift = -corner.padding / corner.sine, centerDistance = settings.SmoothRadius / corner.cosine;
    if (corner.isOutward) {
        shift = -corner.turn * settings.Padding / corner.sine;
        centerDistance += settings.Margin / corner.sine - corner.turn * shift;
    }
    const Vector2 padded = corner.point + corner.bisector * shift * corner.turn;
    const float distance = centerDistance * corner.cosine;
    return {padded + corner.toPrevious * distance, padded + corner.toNext * distance,
            padded + corner.bisector * centerDistance, centerDistance * corner.sine, padded};
}

SmoothPolygonMeshBase::Arc SmoothPolygonMeshBase::ConjugateArc(const Corner& corner, float padding) const {
    // Whatever the padding, the arc begins and ends at the distance SmoothAreaRadius from the corner, unless its radius
    // would be too small. `squaredStart` is the square of this distance, measured along the edge.
    const float squaredStart = settings.SmoothAreaRadius * settings.SmoothAreaRadius - padding * padding;
    const float preferred = settings.ShapePreferedRadius, turn = corner.turn;
    // With a SmoothAreaRadius of 15 and a padding of 9, the square is 225 - 81 = 144. A right
    // angle that turns left then gets a radius of 9 + 12 = 21. If the square is not positive, the
    // radius is not either, which selects the branch below.
    float distance = squaredStart > 0 ? std::sqrt(squaredStart) / corner.cosine : 0;
    float radius = squaredStart > 0 ? padding * turn + corner.sine * distance : squaredStart;
    Vector2 base = corner.point;
    if (radius <= preferred) {
        // Starts from the padded corner instead. Dividing the radius by the sine places the centre
        // so that the circle touches both padded edges.
        const float shift = turn * (-padding / corner.sine);
        base = corner.point + corner.bisector * shift;
        radius = shift < preferred ? std::abs(padding) : preferred;
        distance = radius / corner.sine;
    }
    const Vector2 center = base + corner.bisector * distance, toPrevious = corner.toPrevious, toNext = corner.toNext;
    return {center + Vector2(-toPrevious.y, toPrevious.x) * (turn * radius),
            center + Vector2(toNext.y, -toNext.x) * (turn * radius), center, radius, center};
}

// Fits a circle of SmoothRadius between the edges without padding, then changes only its radius.
// With a SmoothRadius of 8 and a Padding of 3, corners that stick out get 11 and the others 5. A
// result of zero or less makes GenerateRoundedPolygon() use singlePoint.
SmoothPolygonMeshBase::Arc SmoothPolygonRadialMesh::ArcOf(const Corner& corner) const {
    const float side = -corner.turn, radius = settings.SmoothRadius - corner.padding * side;
    const float centerDistance = settings.SmoothRadius / corner.sine;
    const Vector2 center = corner.point + corner.bisector * centerDistance, toPrevious = corner.toPrevious,
                  toNext = corner.toNext;
    return {center + Vector2(toPrevious.y, -toPrevious.x) * (side * radius),
            center + Vector2(-toNext.y, toNext.x) * (side * radius), center, radius,
            corner.point + corner.bisector * (centerDistance - radius)};
}

int SmoothPolygonMeshBase::StepsOf(float radius, const Corner& corner) const {
    // For a right angle with a radius of 14 and a segment length of 1 this is 22, which the
    // default limit cuts to 20. At least one step is needed, because PointOf() divides by the
    // number.
    const float steps = std::ceil(2 * corner.halfAngle * radius / settings.SmoothSegmentLength);
    return static_cast<int>(std::clamp(steps, 1.0f, float(settings.SmoothSegmentsLimit)));
}

Vector2 SmoothPolygonMeshBase::PointOf(const Arc& arc, float radius, int step, int steps) {
    // Divides the chord evenly and pushes the point out to the circle, so the angles between steps
    // are not quite equal. Another radius than that of the arc gives a point on a circle with the
    // same centre.
    const Vector2 onChord = Base::Mix(arc.from, arc.to, float(step) / float(steps));
    return arc.center + (onChord - arc.center).Normalized() * radius;
}

Outline SmoothPolygonMeshBase::GenerateRoundedPolygon(const Outline& points, bool isHole) const {
    const Outline reshaped = Reshaped(points);
    if (!IsRounded()) return reshaped;
    Outline rounded;
    for (std::size_t i = 0; i < reshaped.size(); ++i) {
        const auto corner = CornerOf(reshaped, i, isHole);
        if (!corner) continue;
        const Arc arc = ArcOf(*corner);
        if (arc.radius <= 0) {
            rounded.push_back(arc.singlePoint);
            continue;
        }
        const int steps = StepsOf(arc.radius, *corner);
        for (int step = 0; step <= steps; ++step) rounded.push_back(PointOf(arc, arc.radius, step, steps));
    }
    return rounded;
}

MeshBuilder SmoothPolygonMeshBase::GenerateMesh() const {
    MeshBuilder builder;
    if (polygons.empty()) return builder;
    std::vector<Outline> roundedHoles;
    // CutToHole() needs a rightmost point, so holes that lost their corners to rounding must not
    // reach it.
    for (const Outline& hole : holes)
        if (auto rounded = GenerateRoundedPolygon(hole, true); rounded.size() > 2)
            roundedHoles.push_back(std::move(rounded));
    AddFilled(builder, GenerateRoundedPolygon(polygons.front(), false), std::move(roundedHoles));
    return builder;
}

void SmoothPolygonMeshBase::Build(std::vector<Part>& parts) const {
    const MeshBuilder built = GenerateMesh();
    if (built.Vertices.size() > std::numeric_limits<std::uint16_t>::max()) return;
    Engine::Shape shape;
    for (const Base::Vector3 vertex : built.Vertices) shape.vertices.push_back({vertex, {}, color});
    shape.triangles.assign(built.Triangles.begin(), built.Triangles.end());
    parts.push_back({std::move(shape), nullptr});
}

// --- strips

MeshBuilder SmoothStrokeMesh::GenerateMesh() const {
    MeshBuilder builder;
    if (polygons.empty() || (!IsRounded() && settings.StrokeWidth <= 0)) return builder;
    GenerateStrokeMesh(builder, polygons.front(), false);
    for (const Outline& hole : holes) GenerateStrokeMesh(builder, hole, true);
    return builder;
}

void SmoothStrokeMesh::GenerateStrokeMesh(MeshBuilder& builder, const Outline& points, bool isHole) const {
    const Outline reshaped = Reshaped(points);
    builder.SetAutoshape(MeshBuilderAutoshape::TriangleStrip);
    const auto first = static_cast<std::uint32_t>(builder.Vertices.size());
    for (std::size_t i = 0; i < reshaped.size(); ++i)
        if (const auto corner = CornerOf(reshaped, i, isHole)) AddCorner(builder, *corner, isHole);
    const auto end = static_cast<std::uint32_t>(builder.Vertices.size());
    if (end == first) return;
    // Connects the last pair of vertices with the first one to close the ring. Without any usable
    // corner there is no such pair, hence the return above.
    builder.ApplyAutoshape().AddTriangle(end - 1, end - 2, first).AddTriangle(first, first + 1, end - 1);
}

void SmoothStrokeMesh::AddCorner(MeshBuilder& builder, const Corner& corner, bool isHole) const {
    const Arc arc = SmoothArc(corner);
    const float width = isHole ? -settings.StrokeWidth : settings.StrokeWidth;
    // The sign of the turn puts the second edge of the strip outside, whichever side the centre is
    // on. With a width of 8, a left turn with a radius of 14 gets 22, and a right turn with a
    // radius of 8 gets 0.
    float near = arc.radius, far = arc.radius + corner.turn * width;
    const int steps = StepsOf(std::max(near, far), corner);
    // Holes run clockwise, so the swap keeps the triangles facing the same way as those of the
    // polygon.
    if (isHole) std::swap(near, far);
    for (int step = 0; step <= steps; ++step)
        builder.AddVertex(PointOf(arc, near, step, steps)).AddVertex(PointOf(arc, far, step, steps));
}

void SmoothStrokeConjugateMesh::AddCorner(MeshBuilder& builder, const Corner& corner, bool) const {
    // Lays the strip half on each side of the padded outline: a padding of 3 and a width of 3 give
    // arcs for 1.5 and 4.5. The padding is already negative for holes, so they need no swap.
    const Arc arcs[] = {ConjugateArc(corner, corner.padding - settings.StrokeWidth / 2),
                        ConjugateArc(corner, corner.padding + settings.StrokeWidth / 2)};
    const int steps[] = {StepsOf(arcs[0].radius, corner), StepsOf(arcs[1].radius, corner)};
    const int maxSteps = std::max(steps[0], steps[1]);
    // Both sides must give the same number of vertices to form pairs. With 2 and 4 steps, the
    // shorter side uses its steps 0, 0, 1, 1, 2.
    for (int i = 0; i <= maxSteps; ++i)
        for (int side : {0, 1}) // the side with fewer steps repeats some points
            builder.AddVertex(PointOf(arcs[side], arcs[side].radius, i * steps[side] / maxSteps, steps[side]));
}

} // namespace Geometry
