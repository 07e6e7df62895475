#include "minigames/sculpting/SculptureConfigPiece.h"

#include "base/Parallel.h"
#include "base/Random.h"
#include "minigames/framework/rendering/Figure.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::DigIt {

using Base::Vector3;

std::optional<float> IsRayIntersectTriangle(const Engine::Ray& ray, const std::array<Vector3, 3>& corners) {
    const auto& [a, b, c] = corners;
    const Vector3 p = Base::Cross(ray.direction, c - a), from = ray.origin - a, q = Base::Cross(from, b - a);
    const float steep = Base::Dot(b - a, p);
    if (steep == 0) return std::nullopt;
    const float u = Base::Dot(from, p) / steep, v = Base::Dot(ray.direction, q) / steep;
    if (u < 0 || v < 0 || u + v > 1) return std::nullopt;
    return Base::Dot(c - a, q) / steep;
}

SculptureConfigPiece::SculptureConfigPiece(const Figure& figure, const std::vector<float>& stageAngles)
    : triangles(figure.Surface().Triangles()) {
    for (const auto& corner : figure.Surface().Corners())
        corners.push_back(
            {.deep = corner.position, .deepNormal = corner.normal, .light = corner.color.a, .stone = corner.color.r});
    CutRoughly();
    std::vector<Vector3> toCamera;
    for (const float angle : stageAngles)
        toCamera.push_back(Base::Quaternion::Euler({0, -angle, 0}) * -Vector3::Forward);
    for (Corner& corner : corners) {
        if (corner.deepNormal.y < -0.6f) continue; // the underside is out of reach
        float best = std::numeric_limits<float>::lowest();
        for (std::size_t stage = 0; stage < toCamera.size(); ++stage) {
            const float seen = Base::Dot(corner.deepNormal + corner.deep, toCamera[stage]);
            if (seen <= best) continue;
            best = seen;
            corner.group = static_cast<int>(stage);
        }
    }
}

void SculptureConfigPiece::CutRoughly() {
    // Puts flat cuts around the figure, and lifts each vertex to the nearest one.
    constexpr std::size_t cornersToACut = 60;
    constexpr float away = 0.03f, reach = 0.2f, least = 0.012f, most = 0.05f;
    Base::Random random(3);
    std::vector<Corner> cuts;
    for (std::size_t i = 0; i < corners.size() / cornersToACut; ++i) cuts.push_back(random.Pick(corners));
    const auto findCut = [&](std::size_t index) {
        Corner& corner = corners[index];
        float out = most;
        Vector3 normal = corner.deepNormal;
        for (const Corner& cut : cuts) {
            const float slant = Base::Dot(corner.deepNormal, cut.deepNormal);
            const Vector3 way = cut.deep + cut.deepNormal * away - corner.deep;
            if (slant < 0.4f || Base::Dot(way, way) > reach * reach) continue;
            const float gap = Base::Dot(way, cut.deepNormal) / slant;
            if (gap >= out) continue;
            out = std::max(gap, least);
            normal = cut.deepNormal;
        }
        corner.rough = corner.deep + corner.deepNormal * out;
        corner.roughNormal = (normal * 4 + corner.deepNormal).Normalized();
    };
    Base::InParallel(corners.size(), findCut, 0, 256);
    SmoothCuts();
}

void SculptureConfigPiece::SmoothCuts() {
    for (int pass = 0; pass < 3; ++pass) {
        std::vector<std::pair<Vector3, float>> around(corners.size());
        for (std::size_t i = 0; i < triangles.size(); ++i) {
            auto& [sum, count] = around[triangles[i]];
            sum += corners[triangles[i % 3 == 2 ? i - 2 : i + 1]].rough;
            ++count;
        }
        for (std::size_t i = 0; i < corners.size(); ++i)
            if (around[i].second > 0)
                corners[i].rough = Base::Mix(corners[i].rough, around[i].first / around[i].second, 0.6f);
    }
}

void SculptureConfigPiece::LieBelow(const SculptureConfigPiece& shell) {
    const auto cover = [&](std::size_t index) {
        Corner& corner = corners[index];
        constexpr float touching = 0.01f;
        const Engine::Ray out{corner.deep - corner.deepNormal * touching, corner.deepNormal};
        float nearest = std::numeric_limits<float>::max();
        const Corner* above = nullptr;
        for (std::size_t i = 0; i + 2 < shell.triangles.size(); i += 3) {
            const auto at = [&](std::size_t k) -> const Corner& { return shell.corners[shell.triangles[i + k]]; };
            const auto away = IsRayIntersectTriangle(out, {at(0).rough, at(1).rough, at(2).rough});
            if (!away || *away < 0 || *away >= nearest) continue;
            nearest = *away;
            above = &at(0);
        }
        if (!above) return; // the vertex is outside of the shell
        corner.rough = out.At(std::max(nearest, touching));
        corner.roughNormal = above->roughNormal;
        corner.group = above->group;
        corner.isCounted = above->isCounted;
    };
    Base::InParallel(corners.size(), cover, 0, 256);
}

void SculptureConfigPiece::SetGroup(const Figure& region, int group) {
    for (Corner& corner : corners)
        if (corner.group >= 0 && region.Distance(corner.deep) < 0) corner.group = group;
}

std::optional<SculptureConfigPiece::Place> SculptureConfigPiece::Hit(const Engine::Ray& ray) const {
    float nearest = std::numeric_limits<float>::max();
    Vector3 normal;
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Corner& first = corners[triangles[i]];
        const auto away = IsRayIntersectTriangle(
            ray, {first.deep, corners[triangles[i + 1]].deep, corners[triangles[i + 2]].deep});
        if (!away || *away < 0 || *away >= nearest) continue;
        nearest = *away;
        normal = first.deepNormal;
    }
    if (nearest == std::numeric_limits<float>::max()) return std::nullopt;
    return Place{ray.At(nearest), normal};
}

} // namespace QuonMinigames::DigIt
