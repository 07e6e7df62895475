#pragma once

#include "base/BezierSampler.h"
#include "engine/drawing/Mesh.h"
#include "minigames/repair/Dynamics.h"

namespace Minigames::Screws {

/// Lets a rope swell in waves that run along it.
class PhysicalChainWaves {
public:
    struct Settings {
        /// Of the waves: how far they come in a second, and how many lie on the rope, both in radians.
        float speed = 1, period = 1;
        /// How much thicker it gets at most, and how fast that comes and goes.
        float amplitude = 1, amplitudeRaisingSpeed = 1, amplitudeDowngradeSpeed = 1;
        bool affectFirstNode = false, affectLastNode = false;
        void Describe(Base::Fields& f);
    };
    bool TurnedOn = false;

    /// Once a frame. Answers whether the rope looks different.
    bool UpdateSelf(const Settings& settings, float deltaTime);
    /// How thick it is at one of so many places that lie evenly along it.
    float ThicknessAt(const Settings& settings, std::size_t place, std::size_t count) const;

private:
    float amplitude = 0, timer = 0;
    bool alreadyTurnedOff = true;
};

/// A cable, a hose or a thread that hangs between two things and swings after them. Links or bulbs can hang on it.
class PhysicalChain final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// While they run, it swells; it twitches when they begin and when they end. Clips switch `wavesTurnedOn`.
    void SetWavesTurnedOn(bool value);
    /// A push that runs from its end to its start.
    void MakeRunningImpule(Base::Vector3 impulse);

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { SetWavesTurnedOn(wavesTurnedOn); }

protected:
    void Created() override;
    void Update() override;
    void LateUpdate() override;

private:
    struct PhysicalChainItem {
        Base::Vector3 position, speed, precalculatedPosition;
        /// A push that is under way to it arrives after so many passes.
        Base::Vector3 deferredImpulse;
        int deferredPhysicTacts = 0;
    };
    /// Each pass keeps so much of the speed, goes so much of the way to where a point should be, and adds the weight.
    struct ChainItemPhysicalSettings {
        float inertia = 0.6f, drag = 0.5f;
        Base::Vector3 gravity{0, -0.0035f, 0};
        void Describe(Base::Fields& f) { FIELDS(f, inertia, drag, gravity); }
    };
    Base::Vector3 End() const { return to ? to->Position() : plug; }
    void Hold();
    void Pass();
    void PlaceNodes();

    Engine::Ref<Engine::SceneObject> from, to;
    /// Where in the world it ends when that is no thing.
    Base::Vector3 plug;
    /// What lies evenly along it from its start to its end, and turns with it. Without `from`, the first and the last
    /// of them are the things that it hangs between.
    std::vector<Engine::Ref<Engine::SceneObject>> controllingNodes;
    /// It leaves both ends in this direction.
    Base::Vector3 startFixedNodeOffset = Base::Vector3::Up, endFixedNodeOffset = Base::Vector3::Up;
    /// Points that swing, and pieces that are drawn.
    int intermediateChainItemsCount = 10, pieceCount = 35;
    int physicalIterations = 4;
    float physicsUpdatePeriod = 0.01666f;
    ChainItemPhysicalSettings physicalSettings;
    PhysicalChainWaves::Settings wavesSettings;
    Base::Vector3 startingImpulse, stopingImpulse;
    /// How many passes a push takes from point to point, and how many it leaves out.
    int impulsePropagation = 1, impulsePropagationOffset = 0;
    bool wavesTurnedOn = false;
    /// The height of what it may lie on; none: it hangs freely.
    std::optional<float> floor;
    float radius = 0.012f; // 0: only the nodes are seen
    Base::Color color;

    std::vector<PhysicalChainItem> chain;
    float restLength = 0; // between two points
    std::vector<Base::Vector3> chainPositions;
    std::optional<Base::BezierSampler> bezier, bezierOfNodes;
    AdaptiveDynamicsUpdater physicsTimer;
    PhysicalChainWaves physicalChainWaves;
};

} // namespace Minigames::Screws
