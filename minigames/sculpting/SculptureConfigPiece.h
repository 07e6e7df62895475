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

/// How far away a triangle is along a ray; none: that misses it.
std::optional<float> IsRayIntersectTriangle(const Engine::Ray& ray, const std::array<Base::Vector3, 3>& corners);

/// The figure in a stone: as the chisel leaves it, and how deep polishing takes it.
struct SculptureConfigPiece {
    struct Corner {
        Base::Vector3 rough, roughNormal, deep, deepNormal;
        /// How much gets there.
        float light = 1;
        /// Eyes and the like, at 0, are of another one.
        float stone = 1;
        /// The stage that polishes it; -1: nobody gets there, and it is smooth from the beginning.
        int group = -1;
        /// It counts for the progress of its group.
        bool isCounted = true;

        void Describe(Base::Fields& f) {
            FIELDS(f, rough, roughNormal, deep, deepNormal, light, stone, group, isCounted);
        }
    };
    std::vector<Corner> corners;
    std::vector<std::uint32_t> triangles;

    SculptureConfigPiece() = default;
    /// All even cuts. Each stage polishes the side that is seen when the table is turned by its angle.
    SculptureConfigPiece(const Figure& figure, const std::vector<float>& stageAngles);

    /// That one covers it until it is polished, and says who polishes what.
    void LieBelow(const SculptureConfigPiece& shell);
    /// Of all that lies there, but for what nobody gets to.
    void SetGroup(const Figure& region, int group);
    /// Where a ray first meets it.
    struct Place {
        Base::Vector3 point, normal;
    };
    std::optional<Place> Hit(const Engine::Ray& ray) const;

    void Describe(Base::Fields& f) { FIELDS(f, corners, triangles); }

private:
    void CutRoughly();
    void SmoothCuts();
};

} // namespace QuonMinigames::DigIt
