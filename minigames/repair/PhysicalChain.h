#pragma once

#include "base/BezierSampler.h"
#include "engine/drawing/Mesh.h"
#include "minigames/repair/Dynamics.h"

namespace Minigames::Screws {

/// Waves that run along a rope and make it thicker.
class PhysicalChainWaves {
public:
    struct Settings {
        /// Speed of the waves per second, and length of the rope, both in radians of a wave.
        float speed = 1, period = 1;
        /// How much thicker the rope gets, and how fast this begins and ends.
        float amplitude = 1, amplitudeRaisingSpeed = 1, amplitudeDowngradeSpeed = 1;
        bool affectFirstNode = false, affectLastNode = false;
        void Describe(Base::Fields& f);
    };
    bool TurnedOn = false;

    /// Must be called once a frame. Returns whether the rope looks different.
    bool UpdateSelf(const Settings& settings, float deltaTime);
    /// Returns the factor for the thickness at one of `count` places, which lie evenly along the rope.
    float ThicknessAt(const Settings& settings, std::size_t index, std::size_t count) const;

private:
    float amplitude = 0, timer = 0;
    bool alreadyTurnedOff = true;
};

/// Cable, hose or thread that hangs between two objects and swings after them. Other objects can hang on it, such as
/// links or bulbs.
class PhysicalChain final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Turns waves on or off, which make the rope thicker. Each time the rope gets a push. Clips animate
    /// `wavesTurnedOn` instead.
    void SetWavesTurnedOn(bool value);
    /// Gives the rope a push that runs from its end to its start.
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
        /// Push that reaches this point after so many passes.
        Base::Vector3 deferredImpulse;
        int deferredPhysicTacts = 0;
    };
    /// For each pass: part of the speed that remains, part of its distance to where it should be that a point covers,
    /// and its weight.
    struct ChainItemPhysicalSettings {
        float inertia = 0.6f, drag = 0.5f;
        Base::Vector3 gravity{0, -0.0035f, 0};
        void Describe(Base::Fields& f) { FIELDS(f, inertia, drag, gravity); }
    };
    Base::Vector3 End() const { return to ? to->Position() : plug; }
    void AttachEnds();
    void RunPass();
    void PlaceNodes();

    Engine::Ref<Engine::SceneObject> from, to;
    /// End of the rope in the world, if `to` is null.
    Base::Vector3 plug;
    /// Objects that lie evenly along the rope and turn with it. If `from` is null, the rope hangs between the first and
    /// the last one.
    std::vector<Engine::Ref<Engine::SceneObject>> controllingNodes;
    /// How the rope leaves both ends: from each end to the point next to it.
    Base::Vector3 startFixedNodeOffset = Base::Vector3::Up, endFixedNodeOffset = Base::Vector3::Up;
    /// Number of points between both ends, all of which swing except the first and the last; number of pieces that are
    /// drawn.
    int intermediateChainItemsCount = 10, pieceCount = 35;
    int physicalIterations = 4;
    float physicsUpdatePeriod = 0.01666f;
    ChainItemPhysicalSettings physicalSettings;
    PhysicalChainWaves::Settings wavesSettings;
    Base::Vector3 startingImpulse, stopingImpulse;
    /// Number of passes that a push takes from one point to the next, and number of passes by which it reaches each
    /// point earlier.
    int impulsePropagation = 1, impulsePropagationOffset = 0;
    bool wavesTurnedOn = false;
    /// Height of a surface on which the rope can lie; empty = it hangs freely.
    std::optional<float> floor;
    float radius = 0.012f; // 0 = only the nodes are visible
    Base::Color color;

    std::vector<PhysicalChainItem> chain;
    float restLength = 0; // between two points
    std::vector<Base::Vector3> chainPositions;
    std::optional<Base::BezierSampler> bezier, bezierOfNodes;
    AdaptiveDynamicsUpdater physicsTimer;
    PhysicalChainWaves physicalChainWaves;
};

} // namespace Minigames::Screws
