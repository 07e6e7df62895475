#pragma once

#include "engine/drawing/Line.h"
#include "minigames/framework/Rotor.h"
#include "minigames/painting/pendulum/Bucket.h"
#include "minigames/painting/pendulum/PendulumMotion.h"

namespace QuonMinigames::PaintingMinigames {
struct MinigameGameplaySettings;
}

namespace QuonMinigames::Pendulum {

/// How the pendulum hangs, and how it takes what the player does.
struct PendulumAsset {
    PendulumMotion motion;
    float heightAboveFloor = 10;
    /// From touches to units.
    float inputSensetivity = 0.001f;
    /// Opens a straight swing into loops.
    float autoPrecessionForce = 4;
    float timeMultiplier = 1;
    void Describe(Base::Fields& f);
};

/// The pendulum with its buckets, one of which is to be seen. It swings in steps of its own.
class PendulumController final : public Engine::Component {
public:
    static constexpr float ManualFixedDeltaTime = 0.02f;

    void Init(const PendulumAsset& asset, const std::vector<BucketPreset>& presets,
              const PaintingMinigames::MinigameGameplaySettings& settings, const std::vector<Canvas*>& canvases);

    void SwitchBucket(int activeBucket);
    Bucket& CurrentBucket() const { return *current; }
    const PendulumMotion& Motion() const { return motion; }

    /// Takes the resting bucket along, pushes the swinging one, and lets it go.
    void Move(Base::Vector2 delta);
    void AddVelocity(Base::Vector2 delta);
    void StartPainting(Base::Vector2 initialSpeed);
    /// The share of its speed that each step leaves.
    void SetInertia(float value) { inertia = value; }
    /// It rests where it is, or where it hangs by itself.
    void ResetPendulum(bool resetBucketPosition, bool resetDyeLevel = false);

    /// Set by the step that has it.
    bool IsMoving = false, IsDrawing = false;

protected:
    void Update() override;

private:
    void ManualFixedStep();
    void AutoPrecession();
    void ApplyCalculatedPosition();

    PendulumAsset asset;
    PendulumMotion motion;
    Base::Curve sensByBucketSpeed;
    float gravity = 0, inertia = 1, particlesGravity = 0, elapsedTime = 0;
    InputDragNoiseFilter drag{0.1f};
    std::vector<Engine::Ref<Bucket>> buckets;
    Engine::Ref<Bucket> current;
    Engine::Ref<Engine::Line> rope;
};

} // namespace QuonMinigames::Pendulum
