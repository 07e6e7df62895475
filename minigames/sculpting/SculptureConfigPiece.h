#pragma once

#include "base/Fields.h"
#include "engine/drawing/View.h"

#include <array>
#include <optional>
#include <vector>

namespace QuonMinigames {
class Figure;
}

namespace QuonMinigames::DigIt {

/// Returns the distance of a triangle along a ray, below 0 if it is behind the origin. None if the ray misses it.
std::optional<float> IsRayIntersectTriangle(const Engine::Ray& ray, const std::array<Base::Vector3, 3>& corners);

/// Mesh of the figure in a stone. Each vertex has a rough place, as the chisel leaves it, and a polished one (`deep`).
struct SculptureConfigPiece {
    struct Corner {
        Base::Vector3 rough, roughNormal, deep, deepNormal;
        /// Light that reaches the vertex, from 0 to 1.
        float light = 1;
        /// 1 = the stone of the sculpture, 0 = another one, as for eyes.
        float stone = 1;
        /// Stage that polishes the vertex; -1 = out of reach, and smooth from the beginning.
        int group = -1;
        /// True: the vertex counts for the progress of its stage.
        bool isCounted = true;

        void Describe(Base::Fields& f) {
            FIELDS(f, rough, roughNormal, deep, deepNormal, light, stone, group, isCounted);
        }
    };
    std::vector<Corner> corners;
    std::vector<std::uint32_t> triangles;

    SculptureConfigPiece() = default;
    /// Makes a rough figure with flat cuts. Each stage polishes the side that faces the player when the table has its
    /// angle.
    SculptureConfigPiece(const Figure& figure, const std::vector<float>& stageAngles);

    /// Takes over the rough surface from `shell`, and the stages that polish it.
    void AdoptSurface(const SculptureConfigPiece& shell);
    /// Assigns the vertices within `region` to a stage, except those that are out of reach.
    void SetGroup(const Figure& region, int group);
    /// First point where a ray meets the polished figure.
    struct SurfacePoint {
        Base::Vector3 point, normal;
    };
    std::optional<SurfacePoint> Hit(const Engine::Ray& ray) const;

    void Describe(Base::Fields& f) { FIELDS(f, corners, triangles); }

private:
    void CutRoughly();
    void SmoothCuts();
};

} // namespace QuonMinigames::DigIt
