#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"
#include "widgets/Vibrations.h"

namespace Engine {
class Button;
class CanvasGroup;
} // namespace Engine

namespace Dodi {

class PaddingProgressBar;
class RewardListTooltip;
class RewardViewConfig;
class SkeletalChestRewardItemControl;
class Tips;
struct DayRewardsCollection;
struct ProgressRewardData;
struct ProgressRewardsCollection;

/// One day of the calendar, with its rewards.
class DailyRewardDaySlot final : public Engine::Component {
public:
    enum class State { Next, ReadyToAchieve, Achieved };

    void Show(int number, std::span<const RewardInfo> rewards, State state);
    void SetState(State state) const;
    /// Stamps the day as taken. Its rewards rise and fade out in front of all other children of `flightRoot`.
    Engine::Sequence MarkClaimed(Engine::SceneObject& flightRoot);
    Engine::Button& Button() const { return *button; }
    /// Start of the star that flies to the progress bar.
    Base::Vector3 FlightStartPosition() const { return stamp->Position(); }

    void Describe(Base::Fields& f) override;

private:
    /// Animation of the rising rewards: durations in seconds, and distances.
    struct AnimationConfig {
        float rewardsShowUpDelay = 0.1f, rewardsShowUpDuration = 0.3f, rewardsFlyUpDuration = 0.5f;
        Base::Curve rewardShowUpScaleEase = EaseCurve("OutBack");
        Base::Curve rewardFlyUpMoveEase = EaseCurve("OutQuad"), rewardFlyUpFadeEase = EaseCurve("InQuad");
        float rewardScale = 0.75f, flightStartOffset = 40, flightTargetOffset = 260;
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Text> dayText;
    /// Can be pressed on the current day only.
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> nextState, readyToAchieveState, achievedState, stamp;
    Engine::Ref<Engine::CanvasGroup> rewardsRoot;
    Engine::Ref<RewardView> rewardSample, flyingSample; // templates
    float achievedRewardsAlpha = 0.7f;
    AnimationConfig animationConfig;
    std::string claimRewardSoundKey = "DailyRewardClaim";
    std::string fxItemFly; // effect at the start of the animation
    std::vector<Engine::Ref<RewardView>> rewards;
};

/// Chest on the progress bar.
class DailyRewardProgressBarSlot final : public Engine::Component {
public:
    Base::Signal<> Clicked; // raised while the chest is closed

    void Show(const ProgressRewardData& chest, bool isCompleted);
    /// Ignores touches from now on.
    void Rest() { click = {}; }
    /// Opens the chest: the player has reached it.
    void Activate();
    Engine::SceneObject& Picture() const;

    void Describe(Base::Fields& f) override;

private:
    void SetCompleted(bool isCompleted);
    void ShowPicture(bool isOpen) const;

    Engine::Ref<Engine::Image> picture;
    std::shared_ptr<RewardViewConfig> rewardViewConfig; // says which chests are animated
    Engine::Ref<SkeletalChestRewardItemControl> chest;  // replaces `picture` if the chest is animated
    Engine::Ref<Engine::Text> dayNumberLabel;
    Engine::Ref<Engine::SceneObject> check;
    Engine::Ref<Engine::Button> button;
    std::string slotActivationSoundKey = "DailyRewardChest";
    std::shared_ptr<VibrationSequenceConfig> clickVibrationSequence;
    std::string view;
    Base::Connection click;
};

/// Window with the calendar, and with the progress bar to the chests above it. A touch takes the rewards of the day.
class DailyRewardWindow final : public BaseFrame {
public:
    /// Pays the rewards.
    std::function<void()> OnTake;
    /// Called after the animation of the taken rewards. The window stays open below what follows: dimmed, and without
    /// the days. `chest` is the place of the chest that the player has reached, or null.
    std::function<void(Engine::SceneObject* chest)> OnTakeAnimationEnded;

    /// `day` is the index in the calendar, and `step` the index on the progress bar.
    void Show(const DayRewardsCollection& calendar, const ProgressRewardsCollection& progress, int day, int step);
    /// Returns the fill of the progress bar after so many days, from 0 to 1. Depends on the places of the chests, which
    /// may have different distances.
    float FillAfter(int days) const;
    /// Explains the rewards of the day and the chests. A touch ends the tutorial without taking anything.
    void ShowTutorial(std::function<void()> closed);

    /// Fades out the dimming, so that the home screen is visible when the rewards land there.
    void HideWithFade();

    /// The back button does not close this window: the player can't miss the rewards.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    /// Animations of the window: delays in seconds before each part, durations and easings.
    struct Timings {
        float delayBeforProgressBar = 0, delayBeforDays = 0, delayBeforClaimButton = 0, delayBeforHideDays = 0.2f;
        // Disappearing of the buttons and the bar, and the pause after it. The values with Short are for a day without
        // a chest.
        float closeAndSubmitHideDuration = 0.3f, delayBeforProgressBarHide = 0.75f, hideCompleteDelay = 0.3f;
        float closeAndSubmitHideDurationShort = 0.3f, delayBeforProgressBarHideShort = 0.75f;
        float hideCompleteDelayShort = 0.3f;
        TweenConfig appear{0.3f}, hide{0.25f, "InBack"}, fill{0.5f, "OutQuad"};
        PunchConfig bounce{{0.06f, 0.25f, 0}, 0.35f, 4}; // of the growing bar
        void Describe(Base::Fields& f);
    };

    void PlayAppearance();
    void Take();
    Engine::Sequence HideDays();
    Engine::Sequence FillProgress();
    void Leave();
    /// Returns the slot of the current day, or null.
    DailyRewardDaySlot* Today() const;
    /// Returns the slot of the chest that the player reaches with this step, or null.
    DailyRewardProgressBarSlot* ReachedChest() const;
    void ShowChestTooltip(std::size_t slot) const;

    std::vector<Engine::Ref<DailyRewardDaySlot>> daySlots;
    std::vector<Engine::Ref<DailyRewardProgressBarSlot>> targets;
    std::vector<Engine::Ref<Engine::Button>> claimButtons;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> progressFlyEffect, fillRightCorner, claimButton;
    /// Ends of the bar, and the point at which its fill starts.
    Engine::Ref<Engine::SceneObject> leftFillContainerCorner, rightFillContainerCorner, fillStartPoint;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<Tips> tutorial;
    Engine::Ref<RewardView> rewardSample;   // template of a reward in the tooltip
    Engine::Ref<Engine::CanvasGroup> fade;  // everything that is dimmed
    Engine::Ref<Engine::CanvasGroup> board; // background of the days, with its header
    std::shared_ptr<VibrationSequenceConfig> showVibrationSequence, claimVibrationSequence;
    Timings timings;
    std::string fillSoundKey = "DailyRewardBarFill";

    const ProgressRewardsCollection* progress = nullptr;
    int day = 0, step = 0;
    bool isTaken = true, hasAppeared = false;
    Base::Connections clicks, chestClicks;
};

} // namespace Dodi
