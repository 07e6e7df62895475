#pragma once

#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// Shows the first boosters of a kind: they pop up in a ring, and fly to the button that starts the next level.
class UnlockBoosterRewardWindow final : public BaseFrame {
public:
    /// `done` is called after the last booster has landed. The player must have got the boosters before.
    static void Open(UiManager& ui, RewardInfo booster, std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Routine Play(RewardInfo booster, std::function<void()> done);

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::SceneObject> ring;
    Engine::Ref<RewardView> rewardSample; // a template
    float boostersCollectRadius = 190;
    TweenConfig boosterScale{0.3f};                       // how each appears
    float boostersSpawnDelay = 0.3f, effectDelay = 0.05f; // seconds: between two; from appearance to flight
    TweenConfig fadeIn{0.3f, "OutQuad"}, fadeOut{0.4f, "OutQuad"};
    Base::Vector2 TargetOffset; // from the middle of the button to where they land
    std::string flight = "flights/UnlockedBooster", lastFlight = "flights/UnlockedBooster";
};

} // namespace Dodi
