#pragma once

#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// The first boosters of a kind jump up in a ring and fly to the button of the next level.
class UnlockBoosterRewardWindow final : public BaseFrame {
public:
    /// `done` is called after the last one has landed. The player has them already.
    static void Open(UiManager& ui, RewardInfo booster, std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

private:
    Engine::Routine Play(RewardInfo booster, std::function<void()> done);

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::SceneObject> ring;
    Engine::Ref<RewardView> rewardSample; // a template
    float radius = 190;
    float interval = 0.3f, growth = 0.3f, rest = 0.25f; // seconds: between two, of each, before it leaves
    std::string flight = "flights/Reward";
};

} // namespace Dodi
