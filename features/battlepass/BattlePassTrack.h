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

// The rows on the screen of a pass: levels, each with two rewards, and the bank at the end.
namespace Dodi {

class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;

/// One of the two rewards of a level.
class BattlePassRewardView final : public Engine::Component {
public:
    enum class State { Waiting, Locked, Ready, Claimed }; // Locked: only for owners of the golden pass
    Base::Signal<> Claimed, Touched;

    /// `newHint`: key of the text that says why the reward cannot be claimed.
    void Show(const FeatureRewardPackConfig& pack, State newState, std::string newHint, RewardListTooltip* tooltip);
    /// Shows an extra of the golden pass that is no reward, such as more lives.
    void ShowExtra(const std::string& sprite, const std::string& text) const;
    State GetState() const { return state; }
    const std::string& Hint() const { return hint; }
    /// Content of the chest; empty if the reward is no chest.
    std::span<const RewardInfo> ChestRewards() const { return chestRewards; }
    Engine::SceneObject& ClaimButton() const;

    /// Animates the claim button, if it is visible.
    Engine::Tween PopUp() const;
    /// Plays the breaking of the lock, after the purchase of the golden pass.
    void BreakLock();
    static constexpr float LockBreakDelay = 0.15f; // seconds
    /// Shows how the claimed rewards rise.
    void PlayRewardsRise(std::span<const RewardInfo> rewards) const;
    bool IsRising() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void UpdateNumberFont() const;
    /// Moves the prize to the middle, or above the claim button.
    void PlacePrize() const;

    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::Button> claimButton, touchButton;
    Engine::Ref<Engine::SceneObject> glow, check, lock;
    Engine::Ref<BattlePassRewardViewFlyQueue> flyQueue;
    PunchConfig claimPunch{{0.1f, 0.1f, 0.1f}, 0.1f, 2, 0.5f};
    Engine::Ref<Engine::SceneObject> extra; // object with an image and a text; may be null
    bool isPremiumView = false;
    Engine::Sequence breaking; // of the lock, which stays visible until the end
    float claimedRewardAlpha = 0.5f, scaleTime = 0.35f;
    State state = State::Waiting;
    std::string hint; // key of a text
    std::vector<RewardInfo> chestRewards;
    Base::Connections clicks;
};

/// Row of a level: the free reward on the left, that of the golden pass on the right.
class BattlePassLevelBlock final : public Engine::Component {
public:
    Engine::Ref<BattlePassRewardView> freeReward, premiumReward;
    Engine::Ref<Engine::Button> levelButton;

    /// Shows the row for a player who has completed so many levels. The first level has no number, unless
    /// `countsFromOne` is set.
    void Show(const BattlePassController& pass, int level, int completedLevels, bool countsFromOne,
              RewardListTooltip* tooltip);

    /// Moves the marker of the current level: 1 = in its place, 0 = outside the list.
    void PlaceMarker(float fraction) const;
    /// Moves the marker away, because the level is completed.
    Engine::Tween AnimateLevelCompletion(float seconds);
    /// Moves the marker here, because this is the current level now.
    Engine::Tween AnimateNewCurrentLevel(float seconds);
    /// Fills the way from the previous level.
    Engine::Tween AnimateFillBlockProgress(float seconds);

    void Describe(Base::Fields& f) override;

private:
    void SetCompleted(bool isCompleted);
    Engine::Tween MoveMarker(float from, float to, const std::string& sound, float seconds);

    Engine::Ref<Engine::Text> number;
    std::shared_ptr<Engine::Material> completedLevelNumberMaterial, usualNumberMaterial; // 2nd: the template's
    Engine::Ref<Engine::SceneObject> completed, beginning;
    Engine::Ref<PaddingProgressBar> progressBar; // from the previous level
    Engine::Ref<Engine::SceneObject> marker, currentLevelSelectorTop, currentLevelSelectorBottom;
    Engine::Ref<Engine::CanvasGroup> levelGlow;
    Base::Curve linesAnimationEase = EaseCurve("InSine"); // of the marker
    std::string selectorAppearingKey = "PassSelectorAppears", selectorHiddingKey = "PassSelectorHides",
                barFillingKey = "PassBarFills";
};

/// Bank of a pass: keys that are won after the last level become coins here.
class BattlePassScreenBank final : public Engine::Component {
public:
    Base::Signal<> Touched;

    /// `gold`: coins in the bank. `isOpen`: all levels are completed, so that keys fill the bank.
    void Show(const BattlePassController& pass, int gold, bool isOpen) const;
    bool IsLocked() const;
    /// Target of flying coins.
    Engine::SceneObject& CoinsTarget() const { return *coinsTarget; }

    Engine::Tween AnimateProgress(int fromBalance, int toBalance, int limit);
    /// Plays the unlocking of the bank, when all levels are completed.
    void AnimateBankUnlock() const;
    void AnimateCoinCollected() const;
    /// Shakes the lock, when the player has touched the locked bank.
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
