#pragma once

#include "minigames/painting/PaintingController.h"
#include "minigames/painting/pendulum/PendulumController.h"
#include "minigames/painting/pendulum/Statistics.h"

#include <array>

namespace QuonMinigames::Pendulum {

using PaintingMinigames::PaintingState;

class GameplayGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::vector<BucketPreset> buckets;
    PendulumAsset pendulumAsset;
    /// Another bucket begins at rest.
    bool shouldStopWhenSwitchPreset = false;
    /// What is heard of a bucket that pours, drips, or does both.
    std::string solidSound = "minigames/painting/Pour", blotsSound = "minigames/painting/Drip",
                solidAndBlotsSound = "minigames/painting/PourAndDrip";
    /// What the button that leads back shows while the bucket can be stopped with it, and afterwards.
    std::string stopIcon = "minigames/painting/Stop", refreshIcon = "minigames/Undo";

    PaintingState& AddTo(Engine::SceneObject& place) const override;
    Base::Result<> CheckAfter(Steps) const override {
        return buckets.empty() ? Base::Error{"a pendulum needs a bucket", ""} : Base::Result<>();
    }
    void Describe(Base::Fields& f) override;
};

/// The player draws a bucket aside and lets go: it swings over the canvases, and paint flows out of it.
class GameplayState final : public PaintingState {
public:
    std::string StateName() const override { return "swing"; }
    /// Until it is switched off: then there is as much as before.
    void SetInfinitePaint(bool value);

protected:
    void OnEntered() override;
    void OnWorking() override;
    void UpdateSelf() override;
    void OnPlayed(const MainPanelEvent& event) override;
    void OnClose() override;

private:
    const GameplayGameStateConfig& Settings() const { return Config<GameplayGameStateConfig>(); }
    void OnSelectPreset(int index);
    void LaunchPaint(Base::Vector2 initialSpeed);
    void StopPendulum(bool resetBucketPosition);
    void OnTouch(const MainPanelEvent& event);
    void Teach(float seconds);
    /// It begins without the player.
    void Demonstrate();
    void GoToFinalState();

    Engine::Ref<PendulumController> pendulum;
    std::shared_ptr<IngameStatisticsDrawingCounter> counter;
    float remainingPaint = 0;
    float drawingTime = 0;           // seconds of a bucket that swings and paints, since it was led back to the middle
    std::optional<float> savedPaint; // while it is infinite
    bool canCatchBucket = false, hasDrawnSomething = false;
    /// How the finger moved in the last frames: that is how fast the bucket leaves it.
    std::array<Base::Vector2, 5> lastInputs{};
    Base::Vector2 lastDelta;
    std::string paintSound;
};

} // namespace QuonMinigames::Pendulum
