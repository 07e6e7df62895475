#pragma once

#include "base/Curve.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/scene/SceneObject.h"
#include "minigames/repair/Trajectory.h"

#include <optional>

namespace Minigames::Screws {

class MinigameGameplay;

/// A bead of glue that is laid along a seam, thick here and thin there, and runs down a little after it.
class GlueCream final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    float Filled() const { return filled; }
    void ChangeFilled(float value);
    /// How fast it is laid here, in shares of the seam a second.
    float Speed() const { return glueMovementCurve.At(filled); }
    /// The point of the seam that lies so far along it.
    Base::Vector3 GetInterpolated(float share) const { return trajectoryBezier->GetInterpolated(share); }

    /// Its form when all of it is laid.
    void BuildWhole(Engine::Mesh& mesh) const;

    /// Which way it runs where it is thick, as the bead lies; none: down in the world, on the surface.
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
    /// Out of the surface that it lies on.
    Base::Vector3 surfaceNormal = Base::Vector3::Up;
    /// How wide and how deep the bead is, compared with its thickness.
    float width = 1, depth = 1;
    /// It runs where it is thick, so far at most.
    float gravityAmplitude = 0.012f;
    float thickness = 1, glueDownSpeed = 0.03f;
    /// How much its edge goes in and out, and how often.
    float wavesAmplitude = 1, wavesLength = 1;
    int randomSeed = 123456;
    Base::Color color;
    Base::Curve glueMovementCurve = Base::Curve::Constant(0.35f);

    struct Ring {
        Base::Vector3 middle, side, up;
        float wave = 1, swell = 0, sag = 0;
    };
    /// How a ring looks when it is laid up to that other one.
    Engine::MeshBuilder::Ring Shown(int index, int front) const;
    int Front() const;

    std::vector<Ring> rings;
    std::vector<Engine::MeshBuilder::Ring> tube; // as they are drawn
    float filled = 0;
    bool isSettled = true, hasChanged = false;
};

/// A thread of glue between the tool and the spot where it left the seam. It sags, gets thin and is gone.
class GlueTail final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// A copy of the template on the seam, at its present end.
    static GlueTail* Start(const std::string& original, const GlueCream& cream, const Engine::SceneObject& tool);
    /// It lies where it is now, and goes on from there.
    void Drop() { followed = nullptr; }
    /// It stays for good as it is now.
    void StopFollowing() { isFollowing = false; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    float seconds = 0.9f, thickness = 0.008f;
    /// How thick it is over its life: where it is thinnest, and where it is thickest.
    Base::Curve widthMin = Base::Curve::Constant(0), widthMax = Base::Curve({{0, 1, -1, -1}, {1, 0, -1, -1}});
    /// From the one to the other, along its way from the seam to the tool.
    Base::Curve widthCurve = Base::Curve({{0, 1, 0, -1.4f}, {0.5f, 0.3f, 0, 0}, {1, 1, 1.4f, 0}});
    /// Which of its parts fall, and how fast.
    Base::Curve fallCurve = Base::Curve({{0, 0, 4, 4}, {0.5f, 1, 0, 0}, {1, 0, -4, -4}});
    float fallingSpeed = 0.5f;
    /// They get faster and faster: so much is added in a second.
    float fallingAcceleration = 0;
    Base::Color color{1, 0.75f, 0.3f, 1};
    /// It hangs so far ahead of the glue, in shares of the seam.
    float spawnPointOffset = 0;

    Engine::Ref<const Engine::SceneObject> followed;
    Base::Vector3 end;
    float age = 0;
    bool isFollowing = true;
};

/// Has the form of a whole bead from the beginning, for the eye or for touches.
class GluePlacement final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Describe(Base::Fields& f) override { FIELDS(f, glueCream); }

protected:
    void Started() override;

private:
    Engine::Ref<GlueCream> glueCream;
};

/// Comes to a point of the thing with the tool in it, and turns to the point on the way.
class AdditionalObject : public Engine::Component {
public:
    Engine::Routine Fly(const Engine::SceneObject& target, float seconds, Base::Curve curve);
    /// Until the tool rests in it.
    virtual Engine::Routine TakeInstrument(MinigameGameplay& game);

    void Describe(Base::Fields& f) override { FIELDS(f, initialShift); }

protected:
    void Created() override { Object().SetLocalPosition(initialShift); }

private:
    Base::Vector3 initialShift;
};

/// Brings the next bead to a seam, with the gun at its beginning.
class GlueAdditionalObject final : public AdditionalObject {
public:
    Engine::Routine TakeInstrument(MinigameGameplay& game) override;

    void Describe(Base::Fields& f) override { AdditionalObject::Describe(f), FIELDS(f, glueCreamsTemplates); }

private:
    GlueCream& MakeCream(int index);

    std::vector<std::string> glueCreamsTemplates;
};

} // namespace Minigames::Screws
