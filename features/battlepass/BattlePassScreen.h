#pragma once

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

class BattlePassScreen final : public BaseFrame {
public:
    std::function<void(int level, BattlePassController::Track)> OnClaim;
    std::function<void()> OnBuy;

    void Show(const BattlePassController& pass, std::function<std::string()> timeLeft, const std::string& price);
    void ScrollToActualLevel(const BattlePassController& pass);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void MakeBlocks(int count);

    Engine::Ref<Engine::Text> title, levelText, barText, bankText, priceText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> blocksRoot, premiumActive;
    Engine::Ref<BattlePassLevelBlock> blockSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<Engine::Button> buyButton, closeButton;
    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks;
    Base::Connections clicks, claims;
};

} // namespace Dodi
