#pragma once

#include "base/Beside.h"
#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/View.h"

#include <optional>
#include <vector>

namespace QuonMinigames {

/// A simple body that a figure is put together of.
struct Mass {
    /// A ball with three half axes; a bone from here to `end`, as thick at both ends as `size` says; a ring that lies
    /// flat, and an upright drum, both with a radius and half a height.
    enum class Form : std::uint8_t { Ball, Bone, Ring, Drum };
    friend ENUM_NAMES(Form, Ball, Bone, Ring, Drum);

    Form form = Form::Ball;
    Base::Vector3 position, end, size{0.1f, 0.1f, 0.1f}, rotation;
    /// How softly it flows into what was there before.
    float blend = 0.05f;
    /// There is the same on the other side.
    bool isMirrored = false;
    /// It is cut out.
    bool isCut = false;
    /// In a figure of stone, black parts are of another one.
    Base::Color color;

    void Describe(Base::Fields& f);
};

/// A body of masses that flow into each other, as sculptors build one of clay.
class Figure final : public Engine::Config {
public:
    std::vector<Mass> masses;
    /// The side of the cells in which its surface is looked for.
    float fineness = 0.03f;

    /// How far a point is from the surface; below 0 it is inside.
    float Distance(Base::Vector3 point) const;
    Base::Vector3 Normal(Base::Vector3 point) const;
    /// The first point of a ray on the surface.
    std::optional<Base::Vector3> Hit(const Engine::Ray& ray) const;

    /// Its surface. The colours are those of the masses; their alpha tells how much light gets there.
    const Engine::Mesh& Surface() const;
    /// Whoever will want it begins early.
    void FindSurface() const;
    /// Nobody has it any more. It is found again for the next one.
    void ForgetSurface() const { surface = {}; }
    /// The surface as a thing of its own, to be shown as it is.
    std::shared_ptr<Engine::Mesh> Painted() const;

    void Describe(Base::Fields& f) override { FIELDS(f, masses, fineness); }
    void Loaded() override;

private:
    struct Placed {
        const Mass* mass;
        Base::Vector3 middle;
        float reach; // around the middle
        Base::Quaternion back;
        /// The share of the way to that reach that it is at least away: balls with unlike axes seem nearer than they
        /// are.
        float sure = 1;
    };
    struct Sample {
        float distance;
        Base::Color color;
    };
    Sample At(Base::Vector3 point) const;
    float LightAt(Base::Vector3 point, Base::Vector3 normal) const;
    /// The box that it is in, with room for what flows into each other.
    Engine::Mesh::Bounds Bounds() const;
    /// The point of its surface nearest to one beside it.
    Engine::Mesh::Corner CornerNear(Base::Vector3 point) const;
    Engine::Mesh MakeSurface() const;

    std::vector<Placed> placed;
    mutable Base::Beside<Engine::Mesh> surface; // last: it is made of all else
};

} // namespace QuonMinigames
