#pragma once

#include "engine/drawing/Line.h"
#include "minigames/framework/Rotor.h"
#include "minigames/painting/pendulum/Bucket.h"
#include "minigames/painting/pendulum/PendulumMotion.h"

namespace QuonMinigames::PaintingMinigames {
struct MinigameGameplaySettings;
}

namespace QuonMinigames::Pendulum {

/// Settings of a pendulum: how it hangs, and how it reacts to the player.
struct PendulumAsset {
    PendulumMotion motion;
    float heightAboveFloor = 10;
    /// Units of the scene for one unit of input. MinigameGameplaySettings::sencitivity says how many units of input a
    /// drag has.
    float inputSensetivity = 0.001f;
    /// Force that turns a straight swing into loops.
    float autoPrecessionForce = 4;
    float timeMultiplier = 1;
    void Describe(Base::Fields& f);
};

/// Pendulum with several buckets, one of which is visible. It is calculated in fixed steps.
class PendulumController final : public Engine::Component {
public:
    static constexpr float ManualFixedDeltaTime = 0.02f;

    void Init(const PendulumAsset& asset, const std::vector<BucketPreset>& presets,
              const PaintingMinigames::MinigameGameplaySettings& settings, const std::vector<Canvas*>& canvases);

    void SwitchBucket(int activeBucket);
    Bucket& CurrentBucket() const { return *current; }
    const PendulumMotion& Motion() const { return motion; }

    /// Move() is for the resting bucket, AddVelocity() pushes the swinging one, and StartPainting() releases it. All
    /// take units of input (see PendulumAsset::inputSensetivity), StartPainting() per step.
    void Move(Base::Vector2 delta);
    void AddVelocity(Base::Vector2 delta);
    void StartPainting(Base::Vector2 initialSpeed);
    /// Sets the fraction of the speed that is left after each step.
    void SetInertia(float value) { inertia = value; }
    /// Removes falling paint. The bucket stays where it is, or goes back to the middle; with `resetDyeLevel` it is full
    /// again.
    void ResetPendulum(bool resetBucketPosition, bool resetDyeLevel = false);

    /// Set by the owner: whether the pendulum swings, and whether paint flows out meanwhile.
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
