#pragma once

#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "features/common/RewardFlyQueue.h"
#include "features/merge/MergeAlbumPanel.h"

#include <map>
#include <span>

namespace Engine {
class Animator;
} // namespace Engine

namespace Dodi {

class PrizeView;
class RewardListTooltip;
class UnlockIcon;
class TextTooltip;
class Tips;
struct Tip;
class VibrationSequenceConfig;

/// Row of one stage: its rewards, and its part of the progress bar.
class MergeEventScreenRewardItem final : public Engine::Component {
public:
    Base::Signal<> Claimed;
    /// Raised with an explanation, when the player touches a stage that cannot be claimed.
    Base::Signal<const std::string&> Explained;

    /// Shows a stage. `points`: quest points that the bar shows at the moment. `barEnd`: end of the bar, in rows from
    /// the bottom.
    void Show(const EventInstance& event, int stage, float points, float barEnd, RewardListTooltip* tooltip);
    /// Plays the unlocking of the stage, when the bar reaches it.
    void PlayUnlock();
    /// Shows how the claimed rewards rise above the stage and fade.
    void PlayClaimed(std::span<const RewardInfo> rewards) const;
    bool IsRising() const { return flight->IsRising(); }
    /// Turns the animation of pressed buttons on or off.
    void SetPressAnimation(bool isOn) const;
    Base::Vector3 CardPosition() const { return card->Position(); }
    Engine::SceneObject& ClaimButton() const;
    Engine::SceneObject& Row() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Claims the rewards, or explains why that is not possible.
    void OnRowClicked();
    void ShowPrizes(const EventRewardsStage& stage, RewardListTooltip* tooltip) const;

    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::SceneObject> rewardItemsContainer, furtherRewards; // furtherRewards: all but the first one
    Engine::Ref<Engine::Button> claimButton, row;
    Engine::Ref<Engine::Image> way; // this row's part of the progress bar
    Engine::Ref<Engine::SceneObject> card, glow, check;
    Engine::Ref<Engine::SceneObject> lockedCardFX, unlockedCardFX; // before the card can be claimed; while it can be
    Engine::Ref<Engine::SceneObject> progressBarSerif; // mark with the number of points, until the stage is reached
    Engine::Ref<MergeRewardViewFlyQueue> flight;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::CanvasGroup> content; // the rewards
    Engine::Ref<Engine::Animator> rewardAnimator;
    Engine::Ref<Engine::Text> pointsNumber;
    Base::Color cardBackground{1, 0.9f, 0.62f};
    float collectedItemAlpha = 0.6f;
    std::string claimAudio = "ui_meta_widget_tap", lockedAudio = "CascadeEventLockClick";
    std::shared_ptr<VibrationSequenceConfig> treasureAnnouncerVibrationSequence; // when the stage is unlocked
    int shownStage = -1;
};

/// Screen with the rewards for quest points. The album of the event is at the bottom, and opens over the list of
/// stages.
class MergeEventScreen final : public BaseFrame {
public:
    std::function<void(int stage)> OnClaim;

    void Show(EventInstance& newEvent);
    /// Shows that the player has claimed a stage. `hasNewCard`: a card flies to the album. `done` is called when the
    /// player has seen all of it.
    void PlayClaim(int stage, std::span<const RewardInfo> rewards, bool hasNewCard, std::function<void()> done);
    /// Moves the bar a tenth further, up to a fixed number of points, and then back to 0. The player's points don't
    /// change.
    void AddProgress_ByCheats();

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void Update() override;

private:
    /// Text of a tip, and how its bubble appears.
    struct TutorialsData {
        std::string dialogueKey, dialogueSound;
        std::optional<Base::Vector2> bubbleHolder; // in fractions of the screen; none = beside the highlighted part
        bool animateDialogueMovement = true;       // the bubble glides to its place
        std::optional<float> fadeDuration;         // as in TutorialLook

        Tip TipFor(const Engine::SceneObject& part) const;
        void Describe(Base::Fields& f);
    };

    void ShowStages(float points);
    /// Creates views only for the stages in sight, because there may be thousands.
    void MakeStagesInSight();
    MergeEventScreenRewardItem& MakeStage(int stage);
    MergeEventScreenRewardItem* FindStage(int stage) const;
    void FillBar();
    Engine::Routine FillUpTo(float points, float seconds);
    /// Returns where the bar ends, in rows from the bottom. Each stage is reached in the middle of its row.
    float BarEndAt(float points) const;
    /// Scrolls the end of the bar to the middle of the list. `snapsWithin`: see ListPositionAt().
    void FollowBar(float snapsWithin);
    /// Returns the scroll position at which `stage` rows are below the middle of the list. Positions closer to an end
    /// than `snapsWithin` (as a fraction of the whole way) snap to that end.
    float ListPositionAt(float stage, float snapsWithin = 0) const;

    Engine::Routine PresentCard(MergeCollectionCard& card, int stage, std::function<void()> done);
    Engine::Routine ShowTutorial();
    /// Returns the stage whose card the tutorial points at: the last one to claim, else the uppermost one in sight. -1
    /// = none.
    int CardToPointAt() const;
    /// Shows a tip. Calls `onSpotTouched` if the player touches what the tip points at.
    Engine::Routine ShowTip(Tip tip, std::function<void()> onSpotTouched);

    EventInstance* event = nullptr; // while the screen is shown
    float shownPoints = 0;
    MergeAlbumPanel album;
    bool canClaimCard = true, showsCollectionHint = false;
    bool isStagePressed = false;         // since the tutorial has pointed at one
    float scrollVelocityThreshold = 100; // while the list moves faster, stages show no press animation
    /// Filling of the bar, in seconds: a delay, the usual duration, and that for at least
    /// `maxPointsThresholdForDuration` new points.
    float animationDelay = 1.5f, progressDurationForPoints = 4, progressDurationForMaxPoints = 8;
    float maxPointsThresholdForDuration = 2000;
    TutorialsData firstCardTutorial{.dialogueKey = "merge.eventscreen.tutorial.card"},
        rewardsHighlightTutorial{.dialogueKey = "merge.eventscreen.tutorial.rewards"},
        quitHighlightTutorial{.dialogueKey = "merge.eventscreen.tutorial.quit"};
    std::map<int, Engine::Ref<MergeEventScreenRewardItem>> stages;
    /// Texts for the first card of a collection, after another one was completed. Key: id of the collection.
    std::map<std::string, std::string> collectionHints;
    Engine::OwnRoutine filling;
    Base::Connections clicks;
    Engine::Ref<Engine::Text> title, pointsText;
    Engine::Ref<Engine::Image> pointsIcon, shade; // shade: covers the picture behind the album
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> stagesRoot;
    Engine::Ref<Engine::SceneObject> scrollBlocker;      // covers the list while the bar fills or the album opens
    Engine::Ref<MergeEventScreenRewardItem> stageSample; // template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> explanation;
    Engine::Ref<Tips> tutorial;
};

} // namespace Dodi
