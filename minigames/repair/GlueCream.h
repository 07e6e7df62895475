#pragma once

#include "base/Curve.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/scene/SceneObject.h"
#include "minigames/repair/Trajectory.h"

#include <optional>

namespace Minigames::Screws {

class MinigameGameplay;

/// Bead of glue that is laid along a seam. It is not equally thick everywhere, and runs down a little where it is
/// thick.
class GlueCream final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Fraction of the seam on which the bead lies, from 0 to 1.
    float Filled() const { return filled; }
    void ChangeFilled(float value);
    /// Returns how fast the bead grows at its current end, in fractions of the seam per second.
    float Speed() const { return glueMovementCurve.At(filled); }
    /// Returns the point at a fraction of the seam.
    Base::Vector3 GetInterpolated(float fraction) const { return trajectoryBezier->GetInterpolated(fraction); }

    /// Builds the form of the finished bead.
    void BuildFinished(Engine::Mesh& mesh) const;

    /// Direction in which the bead runs down, in its local space. Empty = downwards in the world, along the surface.
    std::optional<Base::Vector3> Gravity;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Created() override;
    void FixedUpdate() override;
    void Update() override;

private:
    void Rebuild();

    Engine::Ref<TrajectoryBezier> trajectoryBezier;
    /// Normal of the surface on which the bead lies.
    Base::Vector3 surfaceNormal = Base::Vector3::Up;
    /// Width and depth of the bead, as factors for its thickness.
    float width = 1, depth = 1;
    /// How far the bead runs down at most.
    float gravityAmplitude = 0.012f;
    float thickness = 1, glueDownSpeed = 0.03f;
    /// How far the edge of the bead goes in and out, and how often.
    float wavesAmplitude = 1, wavesLength = 1;
    int randomSeed = 123456;
    Base::Color color;
    Base::Curve glueMovementCurve = Base::Curve::Constant(0.35f);

    /// Cross-section of the bead. `wave` is a factor for its thickness. `swell` says how far the glue has spread here,
    /// from 0 to 1, and `sag` how far it has run down.
    struct Ring {
        Base::Vector3 middle, side, up;
        float wave = 1, swell = 0, sag = 0;
    };
    /// Returns the form of a ring when the bead is laid up to the ring `front`.
    Engine::MeshBuilder::Ring ShapeOf(int index, int front) const;
    int FrontRing() const;

    std::vector<Ring> rings;
    std::vector<Engine::MeshBuilder::Ring> tube; // as they are drawn
    float filled = 0;
    bool isSettled = true, hasChanged = false;
};

/// Thread of glue between the tool and the place where it has left the seam. The thread sags, gets thin and disappears.
class GlueTail final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Copies a template to the current end of the seam. Returns null if there is no such template.
    static GlueTail* Start(const std::string& original, const GlueCream& cream, const Engine::SceneObject& tool);
    /// The thread no longer follows the tool: its end stays where it is now.
    void Drop() { tool = nullptr; }
    /// Freezes the thread: it stays as it is now, and doesn't disappear.
    void StopFollowing() { isFollowing = false; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    float seconds = 0.9f, thickness = 0.008f;
    /// Thickness over the life of the thread: at its thinnest and at its thickest place.
    Base::Curve widthMin = Base::Curve::Constant(0), widthMax = Base::Curve({{0, 1, -1, -1}, {1, 0, -1, -1}});
    /// Change between both along the thread, from the seam to the tool.
    Base::Curve widthCurve = Base::Curve({{0, 1, 0, -1.4f}, {0.5f, 0.3f, 0, 0}, {1, 1, 1.4f, 0}});
    /// How far each part along the thread falls, and how fast.
    Base::Curve fallCurve = Base::Curve({{0, 0, 4, 4}, {0.5f, 1, 0, 0}, {1, 0, -4, -4}});
    float fallingSpeed = 1.25f;
    /// Added to `fallingSpeed` each second.
    float fallingAcceleration = 0;
    Base::Color color{1, 0.75f, 0.3f, 1};
    /// How far ahead of the glue the thread begins, as a fraction of the seam.
    float spawnPointOffset = 0;

    Engine::Ref<const Engine::SceneObject> tool; // null = the thread ends at `toolPosition`
    Base::Vector3 toolPosition;
    float age = 0;
    bool isFollowing = true;
};

/// Has the form of the finished bead from the beginning, to show the place for the glue or to take touches.
class GluePlacement final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Describe(Base::Fields& f) override { FIELDS(f, glueCream); }

protected:
    void Started() override;

private:
    Engine::Ref<GlueCream> glueCream;
};

/// Object that brings the tool to a point of the repaired object, and turns like this point on the way.
class AdditionalObject : public Engine::Component {
public:
    /// Turns this object like the target. It doesn't move.
    Engine::Routine Fly(const Engine::SceneObject& target, float seconds, Base::Curve curve);
    /// Ends when the tool has arrived at this object.
    virtual Engine::Routine TakeInstrument(MinigameGameplay& game);

    void Describe(Base::Fields& f) override { FIELDS(f, initialShift); }

protected:
    void Created() override { Object().SetLocalPosition(initialShift); }

private:
    Base::Vector3 initialShift;
};

/// Brings a new bead of glue to a seam, with the glue gun at its beginning.
class GlueAdditionalObject final : public AdditionalObject {
public:
    Engine::Routine TakeInstrument(MinigameGameplay& game) override;

    void Describe(Base::Fields& f) override {
        AdditionalObject::Describe(f);
        FIELDS(f, glueCreamsTemplates);
    }

private:
    GlueCream& MakeCream(int index);

    std::vector<std::string> glueCreamsTemplates;
};

} // namespace Minigames::Screws
