#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"

namespace Engine {
class Button;
class CanvasGroup;
} // namespace Engine

namespace Dodi {

class MainManager;
class MetaScreen;
class ScreenTitleLocalize;

/// What the player has just been paid, without notice to the counters: they follow when he sees it arrive.
struct PaidRewards {
    std::string titleTerm;
    std::vector<RewardInfo> rewards;
    /// The sprite of a chest or a box that he opens first, which has a second one with "Open" behind the name.
    std::string chest;
    /// Others follow, and the counters wait for them.
    bool hasMore = false;
};

/// Shows what the player has got, and lets it fly to where he will find it.
class RewardsWindow final : public BaseFrame {
public:
    /// Over everything else. `done` is called after the last one has landed, or at once when there is nothing to see.
    static void Open(MainManager& game, PaidRewards rewards, std::function<void()> done = {});

    /// Whatever is under way is over with it.
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { isTouched = true; };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(MainManager& game, PaidRewards paid, std::function<void()> done);
    Engine::Routine OpenChest(std::string picture);
    void LayOut(std::span<const RewardInfo> rewards);
    Engine::Tween FlyHome(RewardView& view, Engine::Ref<MetaScreen> screen, float delay) const;

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<Engine::SceneObject> hint, rays, rewardsRoot;
    Engine::Ref<Engine::Image> chest;
    Engine::Ref<Engine::Button> touchButton;
    Engine::Ref<RewardView> rewardSample; // a template
    std::vector<Engine::Ref<RewardView>> views;
    bool isTouched = false;
    Base::Connections clicks;
};

} // namespace Dodi
