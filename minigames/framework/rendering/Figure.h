#pragma once

#include "base/BackgroundResult.h"
#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "engine/drawing/Mesh.h"

#include <vector>

namespace QuonMinigames {

/// Simple body. Several of them form a Figure.
struct Mass {
    /// What `size` says depends on the form. Ball: the three half axes. Bone, from `position` to `end`: the radii x and
    /// y of its ends. Ring, which lies flat, and Drum, which stands upright: radius x and half height y.
    enum class Form : std::uint8_t { Ball, Bone, Ring, Drum };
    friend ENUM_NAMES(Form, Ball, Bone, Ring, Drum);

    Form form = Form::Ball;
    Base::Vector3 position, end, size{0.1f, 0.1f, 0.1f}, rotation;
    /// How softly the body flows into those before it in the list.
    float blend = 0.05f;
    /// There is a second one, mirrored at x = 0.
    bool isMirrored = false;
    /// The body is cut out of those before it.
    bool isCut = false;
    /// Colour of the surface. In sculptures, black parts are made of a second stone.
    Base::Color color;

    void Describe(Base::Fields& f);
};

/// Body that consists of several masses, which flow into each other as in clay.
class Figure final : public Engine::Config {
public:
    std::vector<Mass> masses;
    /// Size of the cells from which the surface is calculated. Smaller cells show more details.
    float fineness = 0.03f;

    /// Returns the distance of a point from the surface; negative inside the figure.
    float Distance(Base::Vector3 point) const;
    Base::Vector3 Normal(Base::Vector3 point) const;

    /// Returns the surface, and waits for it if necessary. The colours are those of the masses; their alpha says how
    /// much light gets there.
    const Engine::Mesh& Surface() const;
    /// Begins to calculate the surface in another thread. Surface() then needn't wait, or not so long.
    void BeginSurface() const;
    /// Frees the surface. It is calculated again for the next call of Surface().
    void ForgetSurface() const { surface = {}; }
    /// Returns a copy of the surface whose colours are already darkened where little light gets.
    std::shared_ptr<Engine::Mesh> ShadedCopy() const;

    void Describe(Base::Fields& f) override { FIELDS(f, masses, fineness); }
    void Loaded() override;

private:
    struct PlacedMass {
        const Mass* mass;
        Base::Vector3 middle;
        float reach; // radius of a sphere around `middle` that contains the mass
        Base::Quaternion inverseRotation;
        /// The mass is skipped for points that are far away. For that, its distance is estimated as that of the sphere
        /// times this factor. Below 1 for balls with different axes, whose calculated distance may be too small.
        float minDistanceFactor = 1;
    };
    struct Sample {
        float distance;
        Base::Color color;
    };
    Sample At(Base::Vector3 point) const;
    float LightAt(Base::Vector3 point, Base::Vector3 normal) const;
    /// Returns a box around all masses, with room for the places where they flow into each other.
    Engine::Mesh::Bounds Bounds() const;
    /// Moves a point near the surface onto it, and returns it as a corner of the mesh.
    Engine::Mesh::Vertex CornerNear(Base::Vector3 point) const;
    Engine::Mesh MakeSurface() const;

    std::vector<PlacedMass> placedMasses;
    /// The last member: its destructor waits for the thread that uses the others.
    mutable Base::BackgroundResult<Engine::Mesh> surface;
};

} // namespace QuonMinigames
