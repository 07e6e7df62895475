#pragma once

#include "engine/time/Routine.h"
#include "features/battlepass/BattlePass.h"
#include "ui/frames/BaseFrame.h"

#include <span>

namespace Engine {
class Button;
class CanvasGroup;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;
class TextTooltip;
class Tips;
class VibrationSequenceConfig;

/// One of the two rewards of a level.
class BattlePassRewardView final : public Engine::Component {
public:
    enum class State { Waiting, Locked, Ready, Claimed }; // locked is what only owners of the golden pass get
    Base::Signal<> Claimed, Touched;

    /// The hint says what keeps the player from taking it.
    void Show(const FeatureRewardPackConfig& pack, State newState, std::string newHint, RewardListTooltip* tooltip);
    State GetState() const { return state; }
    const std::string& Hint() const { return hint; }
    /// Nothing when it is no chest.
    std::span<const RewardInfo> InChest() const { return inChest; }

    /// The button to take it is new.
    void PopUp() const;
    /// The player has got the golden pass.
    void BreakLock() const;
    /// What he takes rises out of it.
    void LetRise(std::span<const RewardInfo> rewards) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::Button> claimButton, touchButton;
    Engine::Ref<Engine::SceneObject> glow, check, lock, flight;
    Engine::Ref<Engine::CanvasGroup> prizeGroup;
    float claimedRewardAlpha = 0.5f;
    State state = State::Waiting;
    std::string hint; // a term
    std::vector<RewardInfo> inChest;
    Base::Connections clicks;
};

/// A level: for everybody on the left, the golden pass on the right.
class BattlePassLevelBlock final : public Engine::Component {
public:
    Engine::Ref<BattlePassRewardView> freeReward, premiumReward;
    Engine::Ref<Engine::Button> levelButton;
    Engine::Ref<Engine::SceneObject> current; // the marker of where the player is

    /// As it is when the player has reached so many levels. The first one has no number unless they count from 1.
    void Show(const BattlePassController& pass, int level, int reached, bool countsFromOne, RewardListTooltip* tooltip);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> number;
    Engine::Ref<Engine::SceneObject> completed, beginning, wayAbove, wayBelow;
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
    using Track = BattlePassController::Track;
    std::function<void(int level, Track track)> OnClaim;
    std::function<void()> OnBuy;

    void Show(const BattlePassController& pass, std::function<std::string()> timeLeft, const std::string& price);
    /// Shows the way from what the player has seen last to where he is now, and to newcomers what is what. `save` is
    /// called when he has seen something.
    void Present(const BattlePassController& pass, std::function<void()> save);
    /// He has just bought the golden pass: its locks break.
    void AnimatePremiumUnlocked();
    /// What he has just taken.
    void LetRise(int level, Track track, std::span<const RewardInfo> rewards);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { presenting.Stop(); }

private:
    struct Gain { // in a level, or in the bank
        int level, from, to, goal;
    };

    void MakeBlocks(int count);
    void ShowLevels(const BattlePassController& pass, int reached);
    void ShowGoal(int level, int levelCount);
    void ShowKeys(float keys, int goal);
    void ShowBank(const BattlePassController& pass, int gold);
    void Touched(const BattlePassRewardView& reward);
    void Say(const std::string& term, const Engine::SceneObject& about);
    Engine::Routine RunPresentation(const BattlePassController& pass, std::function<void()> save);
    Engine::Routine PlayGains(const BattlePassController& pass, std::vector<Gain> gains);
    Engine::Routine PlayBankGains(const BattlePassController& pass, int keysBefore);
    Engine::Routine ShowTips(const BattlePassController& pass, std::function<void()> save);
    BattlePassRewardView& ViewOf(int level, Track track) const;

    Engine::Ref<Engine::Text> title, levelText, barText, bankText, priceText, goldText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> blocksRoot, premiumActive, levelGoal, goldGoal, bankLock;
    Engine::Ref<Engine::SceneObject> inputLocker;  // over all, while the player is shown what has happened
    Engine::Ref<BattlePassLevelBlock> blockSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> hint;
    Engine::Ref<Engine::Button> buyButton, bankButton;
    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks;
    Engine::Ref<Tips> tutorial;
    std::shared_ptr<VibrationSequenceConfig> tutorialScrollVibrationSequence, tutorPopupVibrationSequence,
        claimRewardVibrationSequence;
    bool countsFromOne = false;
    Engine::RoutineHandle presenting;
    Base::Connections clicks, claims;
};

} // namespace Dodi
