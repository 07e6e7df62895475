#pragma once

#include "engine/time/Routine.h"
#include "features/battlepass/BattlePass.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;

/// One of the two rewards of a level.
class BattlePassRewardView final : public Engine::Component {
public:
    enum class State { Locked, Ready, Claimed };
    Base::Signal<> Claimed;

    void Show(const FeatureRewardPackConfig& pack, State state, RewardListTooltip* tooltip);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::Button> claimButton;
    Engine::Ref<Engine::SceneObject> glow, check, lock;
    Base::Connection click;
};

/// A level: for everybody on the left, the golden pass on the right.
class BattlePassLevelBlock final : public Engine::Component {
public:
    Engine::Ref<BattlePassRewardView> freeReward, premiumReward;

    void Show(const BattlePassController& pass, int level, RewardListTooltip* tooltip);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> number;
    Engine::Ref<Engine::SceneObject> completed, wayAbove, wayBelow;
};

/// Sells the golden pass in other windows.
class BattlePassActivatePremiumItem final : public Engine::Component {
public:
    Base::Signal<> OnActivateButtonPressed;

    /// Without moves it promises none.
    void SetData(const std::string& name, const std::string& description, int moves, const std::string& price);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> eventName, description, movesText, priceText;
    Engine::Ref<Engine::SceneObject> bonusMovesView;
    Engine::Ref<Engine::Button> activateButton;
    Base::Connection click;
};

class BattlePassScreen final : public BaseFrame {
public:
    std::function<void(int level, BattlePassController::Track)> OnClaim;
    std::function<void()> OnBuy;

    void Show(const BattlePassController& pass, std::function<std::string()> timeLeft, const std::string& price);
    /// Shows the way from what the player has seen last to where he is now, and to newcomers what is what. `save` is
    /// called when he has seen something.
    void Present(const BattlePassController& pass, std::function<void()> save);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { presenting.Stop(); }

private:
    void MakeBlocks(int count);
    Engine::Routine RunPresentation(const BattlePassController& pass, std::function<void()> save);
    /// Until the player touches it.
    Engine::Routine ShowTip(Engine::Ref<Engine::SceneObject> of, std::string term);

    Engine::Ref<Engine::Text> title, levelText, barText, bankText, priceText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> blocksRoot, premiumActive;
    Engine::Ref<BattlePassLevelBlock> blockSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<Engine::Button> buyButton, closeButton;
    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks;
    Engine::Ref<Engine::SceneObject> tip, tipBubble;
    Engine::Ref<Engine::Text> tipText;
    bool isTipRead = false;
    Engine::RoutineHandle presenting;
    Base::Connections clicks, claims;
};

} // namespace Dodi
