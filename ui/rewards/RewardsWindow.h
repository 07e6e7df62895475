#pragma once

#include "engine/text/Text.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"

namespace Engine {
class Button;
class CanvasGroup;
class Sequence;
} // namespace Engine

namespace Dodi {

class Currencies;
class ScreenTitleLocalize;

/// What the player has just been paid, without notice to the counters: they follow when he sees it arrive.
struct PaidRewards {
    std::string titleTerm;
    std::vector<RewardInfo> rewards;
    /// The sprite of a chest or a box that he opens first. It may have a second one, with "Open" behind the name.
    std::string chest;
    /// Others follow, and the counters wait for them.
    bool hasMore = false;
    /// So many touches open the chest.
    int touchesToOpen = 1;
    std::string text = {}; // more about it
};

/// Shows what the player has got, and lets it fly to where he will find it.
class RewardsWindow final : public BaseFrame {
public:
    /// Over everything else. `done` is called after the last one has landed, or at once when there is nothing to see.
    static void Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done = {});
    /// In a whole game.
    static void Open(auto& game, PaidRewards rewards, std::function<void()> done = {}) {
        Open(game.ui, game.currencies, std::move(rewards), std::move(done));
    }

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { ++touches; };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Routine Play(PaidRewards paid, int coinsBefore, std::function<void()> done);
    Engine::Routine OpenChest(const PaidRewards& paid);
    Engine::Routine ShowRewards();
    Engine::Routine FlyHome(int coinsBefore);
    Engine::Routine Ask(Engine::SceneObject& label, int count = 1);
    void LayOut(std::span<const RewardInfo> rewards);
    RewardTarget* TargetOf(const RewardInfo& reward, int coinsBefore) const;
    void Fly(Engine::Sequence& flight, float at, RewardView& view, Engine::Ref<RewardTarget> target) const;
    void PourOut(Engine::Sequence& flight, float at, RewardView& view, Engine::Ref<RewardTarget> target) const;

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<Engine::Text> description;
    Engine::Ref<Engine::SceneObject> pressToOpen, pressToTake, rays, rewardsRoot;
    Engine::Ref<Engine::Image> chest;
    Engine::Ref<Engine::Button> touchButton;
    Engine::Ref<RewardView> rewardSample; // a template
    Engine::Ref<RewardTarget> coins;      // comes where the screen below has no place for them
    std::vector<Engine::Ref<RewardView>> views;
    int touches = 0;
    Base::Connections clicks;
};

} // namespace Dodi
