#pragma once

#include "engine/motion/Tween.h"
#include "features/battlepass/BattlePass.h"
#include "features/common/RewardFlyQueue.h"

#include <span>

namespace Engine {
class Button;
class CanvasGroup;
class Material;
class Text;
} // namespace Engine

/// What stands on the way of a pass: its levels, each with two rewards, and at the end the bank.
namespace Dodi {

class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;

/// One of the two rewards of a level.
class BattlePassRewardView final : public Engine::Component {
public:
    enum class State { Waiting, Locked, Ready, Claimed }; // locked is what only owners of the golden pass get
    Base::Signal<> Claimed, Touched;

    /// The hint says what keeps the player from taking it.
    void Show(const FeatureRewardPackConfig& pack, State newState, std::string newHint, RewardListTooltip* tooltip);
    /// It brings something that is no reward, such as room for more lives.
    void ShowExtra(const std::string& sprite, const std::string& text) const;
    State GetState() const { return state; }
    const std::string& Hint() const { return hint; }
    /// Nothing when it is no chest.
    std::span<const RewardInfo> InChest() const { return inChest; }
    Engine::SceneObject& ClaimButton() const;

    /// The button to take it is new, if there is one.
    Engine::Tween PopUp() const;
    /// The player has got the golden pass.
    void BreakLock();
    static constexpr float UntilLockBreaks = 0.15f; // seconds
    /// What he takes rises out of it.
    void LetRise(std::span<const RewardInfo> rewards) const;
    bool IsRising() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void DressNumber() const;
    /// In the middle, or above the button.
    void PlacePrize() const;

    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::Button> claimButton, touchButton;
    Engine::Ref<Engine::SceneObject> glow, check, lock;
    Engine::Ref<BattlePassRewardViewFlyQueue> flyQueue;
    PunchConfig claimPunch{{0.1f, 0.1f, 0.1f}, 0.1f, 2, 0.5f};
    Engine::Ref<Engine::SceneObject> extra; // has an image and a text
    bool isPremiumView = false;
    Engine::Sequence breaking; // of the lock, though the list soon shows that he has the pass
    float claimedRewardAlpha = 0.5f, scaleTime = 0.35f;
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

    /// As it is when the player has reached so many levels. The first one has no number unless they count from 1.
    void Show(const BattlePassController& pass, int level, int reached, bool countsFromOne, RewardListTooltip* tooltip);

    /// The marker of where the player is: 1 is at rest, 0 beside the list.
    void PlaceMarker(float share) const;
    /// It leaves: he has what this level wanted.
    Engine::Tween AnimateLevelCompletion(float seconds);
    /// And comes: this is the next one.
    Engine::Tween AnimateNewCurrentLevel(float seconds);
    /// The way to it is done.
    Engine::Tween AnimateFillBlockProgress(float seconds);

    void Describe(Base::Fields& f) override;

private:
    void SetCompleted(bool isCompleted);
    Engine::Tween MoveMarker(float from, float to, const std::string& sound, float seconds);

    Engine::Ref<Engine::Text> number;
    std::shared_ptr<Engine::Material> completedLevelNumberMaterial, usualNumberMaterial; // the second one is its own
    Engine::Ref<Engine::SceneObject> completed, beginning;
    Engine::Ref<PaddingProgressBar> progressBar; // from the level before
    Engine::Ref<Engine::SceneObject> marker, currentLevelSelectorTop, currentLevelSelectorBottom;
    Engine::Ref<Engine::CanvasGroup> levelGlow;
    Base::Curve linesAnimationEase = EaseCurve("InSine"); // of the marker
    std::string selectorAppearingKey = "PassSelectorAppears", selectorHiddingKey = "PassSelectorHides",
                barFillingKey = "PassBarFills";
};

/// Keys that are won after the last level turn into coins here.
class BattlePassScreenBank final : public Engine::Component {
public:
    Base::Signal<> Touched;

    void Show(const BattlePassController& pass, int gold, bool isOpen) const;
    bool IsLocked() const;
    /// Where coins fly to.
    Engine::SceneObject& CoinsTarget() const { return *coinsTarget; }

    Engine::Tween AnimateProgress(int fromBalance, int toBalance, int limit);
    /// All levels are done.
    void AnimateBankUnlock() const;
    void AnimateCoinCollected() const;
    void PlayLockAnimation();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> bankNotAvailableState, bankAvailableState, bankLocker, coinsTarget;
    Engine::Ref<Engine::Text> description, progressValue;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::Button> clickHandler;
    std::string unlockBankVfx = "ui/Confetti", coinCollectedVfx = "ui/Sparks";
    float progressBarFillDuration = 0.5f;
    Engine::Tween shaking;
    Base::Connection click;
};

} // namespace Dodi
