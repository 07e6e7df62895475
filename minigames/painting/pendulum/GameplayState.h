#pragma once

#include "engine/motion/Tween.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/painting/pendulum/PendulumController.h"
#include "minigames/painting/pendulum/Statistics.h"

#include <array>

namespace QuonMinigames::Pendulum {

using PaintingMinigames::PaintingState;

/// Config of the step with the pendulum.
class GameplayGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::vector<BucketPreset> buckets;
    PendulumAsset pendulumAsset;
    /// Whether the pendulum stops when the player chooses another bucket.
    bool shouldStopWhenSwitchPreset = false;
    /// Sounds of a bucket that pours, drips, or does both.
    std::string solidSound = "minigames/painting/Pour", blotsSound = "minigames/painting/Drip",
                solidAndBlotsSound = "minigames/painting/PourAndDrip";
    /// Icons of the back button: in this step, where it stops the bucket, and in the steps after it.
    std::string stopIcon = "minigames/painting/Stop", refreshIcon = "minigames/Undo";

    PaintingState& AddTo(Engine::SceneObject& object) const override;
    Base::Result<> CheckAfter(Steps) const override {
        return buckets.empty() ? Base::Error{"a pendulum needs a bucket", ""} : Base::Result<>();
    }
    void Describe(Base::Fields& f) override;
};

/// Step in which the player pulls the bucket aside and releases it: it swings over the canvases, and paint flows out of
/// it.
class GameplayState final : public PaintingState {
public:
    std::string StateName() const override { return "swing"; }
    /// While this is on, the paint doesn't run out. Afterwards there is as much as before.
    void SetInfinitePaint(bool value);

protected:
    void OnEntered() override;
    void OnWorking() override;
    void UpdateSelf() override;
    void OnPanelEvent(const MainPanelEvent& event) override;
    void OnClose() override;

private:
    const GameplayGameStateConfig& Settings() const { return Config<GameplayGameStateConfig>(); }
    void OnSelectPreset(int index);
    void LaunchPaint(Base::Vector2 initialSpeed);
    void StopPendulum(bool resetBucketPosition);
    void OnTouch(const MainPanelEvent& event);
    void UpdateTutorial(float seconds);
    /// For the tutorial: lets the pendulum swing without the player.
    void Demonstrate();
    void GoToFinalState();

    Engine::Ref<PendulumController> pendulum;
    Engine::Tween arrival; // of the bucket
    std::shared_ptr<IngameStatisticsDrawingCounter> counter;
    float remainingPaint = 0;
    float drawingTime = 0;           // seconds of painting since the back button was pressed last
    std::optional<float> savedPaint; // paint that was left before it became infinite
    bool canCatchBucket = false, hasDrawnSomething = false;
    /// Movements of the finger in the last frames. Their average is the speed with which the bucket is released.
    std::array<Base::Vector2, 5> lastInputs{};
    Base::Vector2 lastDelta;
    std::string paintSound;
};

} // namespace QuonMinigames::Pendulum
