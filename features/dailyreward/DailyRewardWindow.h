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

/// A day of the calendar, with its presents.
class DailyRewardDaySlot final : public Engine::Component {
public:
    enum class State { Next, ReadyToAchieve, Achieved };

    void Show(int number, std::span<const RewardInfo> rewards, State state);
    void SetState(State state) const;
    /// The stamp comes down on it, and the presents rise out of it.
    Engine::Sequence MarkClaimed();
    Engine::Button& Button() const { return *button; }
    /// Where the star leaves: the tick.
    Base::Vector3 FlightStartPosition() const { return stamp->Position(); }

    void Describe(Base::Fields& f) override;

private:
    /// Of the presents that rise out of the day: seconds for each part, and how far.
    struct AnimationConfig {
        float rewardsShowUpDelay = 0.1f, rewardsShowUpDuration = 0.3f, rewardsFlyUpDuration = 0.5f;
        Base::Curve rewardShowUpScaleEase = EaseCurve("OutBack");
        Base::Curve rewardFlyUpMoveEase = EaseCurve("OutQuad"), rewardFlyUpFadeEase = EaseCurve("InQuad");
        float rewardScale = 0.75f, flightStartOffset = 40, flightTargetOffset = 260;
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Text> dayText;
    Engine::Ref<Engine::Button> button; // while it is his turn
    Engine::Ref<Engine::SceneObject> nextState, readyToAchieveState, achievedState, stamp;
    Engine::Ref<Engine::CanvasGroup> rewardsRoot;
    Engine::Ref<RewardView> rewardSample, flyingSample; // templates
    float achievedRewardsAlpha = 0.7f;
    AnimationConfig animationConfig;
    std::string claimRewardSoundKey = "DailyRewardClaim";
    std::string fxItemFly; // when the presents begin to rise
    std::vector<Engine::Ref<RewardView>> rewards;
};

/// A chest beside the long way.
class DailyRewardProgressBarSlot final : public Engine::Component {
public:
    Base::Signal<> Clicked; // it is still closed

    void Show(const ProgressRewardData& chest, bool isCompleted);
    /// Nothing answers a touch any more.
    void Rest() { click = {}; }
    /// The player has come so far.
    void Activate();
    Engine::SceneObject& Picture() const;

    void Describe(Base::Fields& f) override;

private:
    void SetCompleted(bool isCompleted);
    void ShowPicture(bool isOpen) const;

    Engine::Ref<Engine::Image> picture;
    std::shared_ptr<RewardViewConfig> rewardViewConfig; // which chests move
    Engine::Ref<SkeletalChestRewardItemControl> chest;  // in place of the picture
    Engine::Ref<Engine::Text> dayNumberLabel;
    Engine::Ref<Engine::SceneObject> check;
    Engine::Ref<Engine::Button> button;
    std::string slotActivationSoundKey = "DailyRewardChest";
    std::shared_ptr<VibrationSequenceConfig> clickVibrationSequence;
    std::string view;
    Base::Connection click;
};

/// The calendar of presents, and above it the way to the chests. A touch takes the present of the day.
class DailyRewardWindow final : public BaseFrame {
public:
    /// Pays.
    std::function<void()> OnTake;
    /// He has seen it. The window stays below what follows, dark and without its presents. If there is a chest on
    /// the way, it comes from there; else null.
    std::function<void(Engine::SceneObject* chest)> OnTaken;

    /// Both count from 0: the day in the calendar that is offered, and the step on the way that comes with it.
    void Show(const DayRewardsCollection& calendar, const ProgressRewardsCollection& progress, int day, int step);
    /// How much of the bar is full after so many days: each chest is reached on its own, wherever it stands.
    float FillAfter(int days) const;
    /// Explains the present of the day and the way to the chests. A touch ends that, and takes nothing yet.
    void ShowTutorial(std::function<void()> closed);

    /// Home is bright again, where the presents land.
    void HideWithFade();

    /// The present is not to be missed.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    /// What comes and goes before the player's eyes: seconds before each, and how.
    struct Timings {
        float delayBeforProgressBar = 0, delayBeforDays = 0, delayBeforClaimButton = 0, delayBeforHideDays = 0.2f;
        // Of the last things on it: the ways to close it, the bar, and what follows. The short ones without a chest.
        float closeAndSubmitHideDuration = 0.3f, delayBeforProgressBarHide = 0.75f, hideCompleteDelay = 0.3f;
        float closeAndSubmitHideDurationShort = 0.3f, delayBeforProgressBarHideShort = 0.75f;
        float hideCompleteDelayShort = 0.3f;
        TweenConfig appear{0.3f}, hide{0.25f, "InBack"}, fill{0.5f, "OutQuad"};
        PunchConfig bounce{{0.06f, 0.25f, 0}, 0.35f, 4}; // of the bar that grows
        void Describe(Base::Fields& f);
    };

    void PlayAppearance();
    void Take();
    Engine::Sequence HideDays();
    Engine::Sequence FillProgress();
    void Leave();
    /// That of this step; null when there is none.
    DailyRewardProgressBarSlot* Chest() const;
    void ShowChestTooltip(std::size_t slot) const;

    std::vector<Engine::Ref<DailyRewardDaySlot>> daySlots;
    std::vector<Engine::Ref<DailyRewardProgressBarSlot>> targets;
    std::vector<Engine::Ref<Engine::Button>> claimButtons;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> progressFlyEffect, fillRightCorner, claimButton;
    /// The ends of the bar and where its way begins, beside the chests.
    Engine::Ref<Engine::SceneObject> leftFillContainerCorner, rightFillContainerCorner, fillStartPoint;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<Tips> tutorial;
    Engine::Ref<RewardView> rewardSample;   // a template
    Engine::Ref<Engine::CanvasGroup> fade;  // all that is dark
    Engine::Ref<Engine::CanvasGroup> board; // below the days, with its header
    std::shared_ptr<VibrationSequenceConfig> showVibrationSequence, claimVibrationSequence;
    Timings timings;
    std::string fillSoundKey = "DailyRewardBarFill";

    const ProgressRewardsCollection* progress = nullptr;
    int day = 0, step = 0;
    bool isTaken = true, hasCome = false;
    Base::Connections clicks, chestClicks;
};

} // namespace Dodi
