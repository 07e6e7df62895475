#pragma once

#include "minigames/pottery/TurningObjectParameters.h"

#include <chrono>

namespace Engine {
class Mesh;
}

namespace QuonMinigames::Potter {

/// Makes a body of a profile that turns about the upright axis: a vessel with an outer and an inner wall, a rounded rim
/// and a floor, or a solid piece of wood. Once around, u goes from 0 to 1. The v of the outer wall ends at 0.7, that of
/// the rim at 0.8; from there it grows down the inner wall to 0.95 and over the floor to 1. Where the inner wall is
/// painted, too, it falls from 0.7 to 0.05 there, and to 0.
///
/// The colour of a corner tells its surface: red how rough it is, green how much light gets there, blue how far up it
/// lies.
class CylinderConstructorVariant {
public:
    static constexpr float UVYTopPointOfOuterCylinder = 0.7f, UVYTopPointOfInnerCylinder = 0.8f;

    CylinderConstructorVariant(const MinigameGameplaySettings& settings, MeshType meshType)
        : settings(settings), meshType(meshType) {}

    /// How far a wall stands out to each side. That of raw clay is thick, and gets thin where hands smooth it.
    static float WallAt(float potWallWidth, float unevenness) { return potWallWidth * (1 + 2 * unevenness); }

    /// So far the v goes on over a rim that is painted with its wall.
    static float UVYHeightOfRoundedSides(float wall, float height) {
        return wall / height * UVYTopPointOfOuterCylinder;
    }

    /// The v at the foot of the outer wall.
    float Yuv = 0;
    /// Only the outer wall and the rim: for outlines.
    bool shadowMesh = false;
    /// The log says how long it took.
    bool needLogOutput = false;

    /// Into a mesh, which keeps its triangles when it already has this kind of body.
    void Generate(const TurningObjectParameters& shape, Engine::Mesh& mesh) const;

private:
    struct Ring {
        float radius, y, v, roughness, light;
        Base::Vector2 out{1, 0}; // of its surface: away from the axis, and up
    };
    /// The way along the surface, cut where it has an edge.
    std::vector<std::vector<Ring>> Cut(const TurningObjectParameters& shape) const;

    const MinigameGameplaySettings& settings;
    const MeshType meshType;
};

/// For the log: how long it took to make a body that was begun then.
void LogCylinder(std::chrono::steady_clock::time_point start);

} // namespace QuonMinigames::Potter
