/*
 * Turns a finished figure into one that can be polished, by giving each vertex a rough place above
 * its final one and a stage that works on it. The constructor copies the final surface, cuts and
 * smooths a rough one around it, and then picks the stages. AdoptSurface() can afterwards replace
 * the rough places and stages with those of a modelled shell. The final surface stays fixed
 * throughout, and Hit() and SetGroup() measure against it.
 */
#include "minigames/sculpting/SculptureConfigPiece.h"

#include "base/Parallel.h"
#include "base/Random.h"
#include "minigames/framework/rendering/Figure.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::DigIt {

using Base::Vector3;

// Möller–Trumbore test: `u` and `v` are the shares of `b` and `c` in the point that is hit. Both
// sides of the triangle count. Example: corners (0,0,0), (1,0,0), (0,1,0) and a ray from
// (0.25,0.25,-1) along (0,0,1) give the determinant -1, u = v = 0.25 and the distance 1.
std::optional<float> IsRayIntersectTriangle(const Engine::Ray& ray, const std::array<Vector3, 3>& corners) {
    const auto& [a, b, c] = corners;
    const Vector3 p = Base::Cross(ray.direction, c - a), from = ray.origin - a, q = Base::Cross(from, b - a);
    const float determinant = Base::Dot(b - a, p);
    // The ray is parallel to the triangle, or the triangle has no area; the divisions below would
    // fail.
    if (determinant == 0) return std::nullopt;
    const float u = Base::Dot(from, p) / determinant, v = Base::Dot(ray.direction, q) / determinant;
    if (u < 0 || v < 0 || u + v > 1) return std::nullopt;
    return Base::Dot(c - a, q) / determinant;
}

SculptureConfigPiece::SculptureConfigPiece(const Figure& figure, const std::vector<float>& stageAngles)
    : triangles(figure.Surface().Triangles()) {
    for (const auto& corner : figure.Surface().Vertices())
        corners.push_back(
            {.deep = corner.position, .deepNormal = corner.normal, .light = corner.color.a, .stone = corner.color.r});
    CutRoughly();
    std::vector<Vector3> toCamera;
    // Turns the direction to the camera back by the angle of the table, instead of turning every
    // vertex forward.
    for (const float angle : stageAngles)
        toCamera.push_back(Base::Quaternion::Euler({0, -angle, 0}) * -Vector3::Forward);
    for (Corner& corner : corners) {
        if (corner.deepNormal.y < -0.6f) continue; // the underside is out of reach
        float best = std::numeric_limits<float>::lowest();
        for (std::size_t stage = 0; stage < toCamera.size(); ++stage) {
            // The position counts besides the normal, so a vertex in a fold tends to go to the
            // stage on whose side it lies. On a tie, the earlier stage keeps it.
            const float visibility = Base::Dot(corner.deepNormal + corner.deep, toCamera[stage]);
            if (visibility <= best) continue;
            best = visibility;
            corner.group = static_cast<int>(stage);
        }
    }
}

void SculptureConfigPiece::CutRoughly() {
    // Puts flat cuts around the figure, and lifts each vertex to the nearest one.
    constexpr std::size_t cornersPerCut = 60;
    constexpr float cutHeight = 0.03f, maxDistance = 0.2f, minLift = 0.012f, maxLift = 0.05f;
    Base::Random random(3);
    std::vector<Corner> cuts;
    // 6000 vertices give 100 cuts. With fewer than 60 there is none, and every vertex is lifted by
    // `maxLift`.
    for (std::size_t i = 0; i < corners.size() / cornersPerCut; ++i) cuts.push_back(random.Pick(corners));
    const auto findCut = [&](std::size_t index) {
        Corner& corner = corners[index];
        float lift = maxLift;
        Vector3 normal = corner.deepNormal;
        for (const Corner& cut : cuts) {
            const float slant = Base::Dot(corner.deepNormal, cut.deepNormal);
            const Vector3 toCut = cut.deep + cut.deepNormal * cutHeight - corner.deep;
            // The limit for the slant also keeps the division below away from zero and from cuts
            // that face the other way.
            if (slant < 0.4f || Base::Dot(toCut, toCut) > maxDistance * maxDistance) continue;
            // Distance along the vertex's normal to the plane of the cut. Example with equal
            // normals: a vertex level with the cut's own gets 0.03, one that is 0.01 higher gets
            // 0.02, and one that is 0.04 higher gets -0.01, which is raised to 0.012.
            const float height = Base::Dot(toCut, cut.deepNormal) / slant;
            if (height >= lift) continue;
            lift = std::max(height, minLift);
            normal = cut.deepNormal;
        }
        corner.rough = corner.deep + corner.deepNormal * lift;
        // The cut's normal dominates, so that the facet looks flat. SmoothCuts() moves only the
        // places and leaves this normal alone.
        corner.roughNormal = (normal * 4 + corner.deepNormal).Normalized();
    };
    Base::InParallel(corners.size(), findCut, 0, 256);
    SmoothCuts();
}

void SculptureConfigPiece::SmoothCuts() {
    for (int pass = 0; pass < 3; ++pass) {
        // Sums are gathered before any vertex moves, so the result of a pass doesn't depend on the
        // order of the vertices.
        std::vector<std::pair<Vector3, float>> neighbours(corners.size());
        for (std::size_t i = 0; i < triangles.size(); ++i) {
            const std::size_t next = i % 3 == 2 ? i - 2 : i + 1; // next corner of the same triangle
            auto& [sum, count] = neighbours[triangles[i]];
            sum += corners[triangles[next]].rough;
            ++count;
        }
        // Moves each vertex 60% of the way to the average of its neighbours. A vertex without
        // triangles has none and stays put, which also avoids a division by zero.
        for (std::size_t i = 0; i < corners.size(); ++i)
            if (neighbours[i].second > 0)
                corners[i].rough = Base::Mix(corners[i].rough, neighbours[i].first / neighbours[i].second, 0.6f);
    }
}

void SculptureConfigPiece::AdoptSurface(const SculptureConfigPiece& shell) {
    const auto cover = [&](std::size_t index) {
        Corner& corner = corners[index];
        constexpr float margin = 0.01f;
        // Starts slightly below the vertex, so that a shell lying exactly on the figure is still
        // hit.
        const Engine::Ray outward{corner.deep - corner.deepNormal * margin, corner.deepNormal};
        float nearest = std::numeric_limits<float>::max();
        const Corner* above = nullptr;
        for (std::size_t i = 0; i + 2 < shell.triangles.size(); i += 3) {
            const auto shellCorner = [&](std::size_t k) -> const Corner& {
                return shell.corners[shell.triangles[i + k]];
            };
            const auto distance =
                IsRayIntersectTriangle(outward, {shellCorner(0).rough, shellCorner(1).rough, shellCorner(2).rough});
            if (!distance || *distance < 0 || *distance >= nearest) continue;
            nearest = *distance;
            above = &shellCorner(0);
        }
        // Such a vertex keeps the rough place and the stage that the constructor gave it.
        if (!above) return; // the vertex is outside of the shell
        // `margin` along the ray is the vertex itself, so the rough place never sinks below the
        // polished one. Example: a hit at 0.03 lies 0.02 above the vertex, while one at 0.004 is
        // moved up to it.
        corner.rough = outward.At(std::max(nearest, margin));
        corner.roughNormal = above->roughNormal;
        corner.group = above->group;
        corner.isCounted = above->isCounted;
    };
    Base::InParallel(corners.size(), cover, 0, 256);
}

void SculptureConfigPiece::SetGroup(const Figure& region, int group) {
    // The polished place decides, not the rough one; a negative distance means inside the region.
    for (Corner& corner : corners)
        if (corner.group >= 0 && region.Distance(corner.deep) < 0) corner.group = group;
}

// Tests every triangle and keeps the nearest hit that isn't behind the origin. The normal is that
// of the triangle's first corner, not a blend of all three.
std::optional<SculptureConfigPiece::SurfacePoint> SculptureConfigPiece::Hit(const Engine::Ray& ray) const {
    float nearest = std::numeric_limits<float>::max();
    Vector3 normal;
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Corner& first = corners[triangles[i]];
        const auto distance =
            IsRayIntersectTriangle(ray, {first.deep, corners[triangles[i + 1]].deep, corners[triangles[i + 2]].deep});
        if (!distance || *distance < 0 || *distance >= nearest) continue;
        nearest = *distance;
        normal = first.deepNormal;
    }
    if (nearest == std::numeric_limits<float>::max()) return std::nullopt;
    return SurfacePoint{ray.At(nearest), normal};
}

} // namespace QuonMinigames::DigIt
