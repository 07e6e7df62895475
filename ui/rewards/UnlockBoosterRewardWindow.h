#pragma once

#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// The first boosters of a kind jump up in a ring and fly to the button of the next level.
class UnlockBoosterRewardWindow final : public BaseFrame {
public:
    /// `done` is called after the last one has landed. The player has them already.
    static void Open(UiManager& ui, RewardInfo booster, std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Routine Play(RewardInfo booster, std::function<void()> done);

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::SceneObject> ring;
    Engine::Ref<RewardView> rewardSample; // a template
    float boostersCollectRadius = 190;
    TweenConfig boosterScale{0.3f};                       // how each grows
    float boostersSpawnDelay = 0.3f, effectDelay = 0.05f; // between two; until one sparkles, and leaves
    TweenConfig fadeIn{0.3f, "OutQuad"}, fadeOut{0.4f, "OutQuad"};
    Base::Vector2 TargetOffset; // from the middle of the button to where they land
    std::string flight = "flights/UnlockedBooster", lastFlight = "flights/UnlockedBooster";
};

} // namespace Dodi
