#pragma once

#include "minigames/pottery/TurningObjectParameters.h"

#include <chrono>

namespace Engine {
class Mesh;
}

namespace QuonMinigames::Potter {

/// Builds the mesh of a piece from its profile: a vessel with an outer and an inner wall, a rounded rim and a floor, or
/// a solid piece of wood. Texture coordinates: u goes once around, from 0 to 1; v is `Yuv` at the foot of the outer
/// wall, 0.7 at its top, 0.8 behind the rim, 0.95 at the foot of the inner wall and 1 in the middle of the floor. With
/// `drawingOnInnerSurfacePottery`, v falls along the inner wall from 0.7 to 0.05, and to 0 on the floor. Vertex
/// colours: red = roughness, green = light that gets there, blue = fraction of the height.
class CylinderConstructorVariant {
public:
    static constexpr float UVYTopPointOfOuterCylinder = 0.7f, UVYTopPointOfInnerCylinder = 0.8f;

    CylinderConstructorVariant(const MinigameGameplaySettings& settings, MeshType meshType)
        : settings(settings), meshType(meshType) {}

    /// Returns half the thickness of the wall. Raw clay has a thick wall, which gets thinner where hands smooth it.
    static float HalfWallThickness(float potWallWidth, float unevenness) { return potWallWidth * (1 + 2 * unevenness); }

    /// Returns how far v rises from the outer wall to the top of the rim, for paint that continues over the rim.
    static float UVYHeightOfRoundedSides(float wall, float height) {
        return wall / height * UVYTopPointOfOuterCylinder;
    }

    /// Texture coordinate v at the foot of the outer wall.
    float Yuv = 0;
    /// True: builds only the outer wall and the rim, as for outlines.
    bool shadowMesh = false;
    /// True: logs how long Generate() takes.
    bool needLogOutput = false;

    /// Replaces the content of `mesh`. If it already has a body of the same kind, only its vertices change.
    void Generate(const TurningObjectParameters& shape, Engine::Mesh& mesh) const;

private:
    struct Ring {
        float radius, y, v, roughness, light;
        Base::Vector2 out{1, 0}; // normal: x away from the axis, y up
    };
    /// Returns the rings along the surface, in parts that sharp edges separate.
    std::vector<std::vector<Ring>> BuildProfile(const TurningObjectParameters& shape) const;

    const MinigameGameplaySettings& settings;
    const MeshType meshType;
};

/// Logs the time since `start` as the duration of building a mesh.
void LogCylinder(std::chrono::steady_clock::time_point start);

} // namespace QuonMinigames::Potter
