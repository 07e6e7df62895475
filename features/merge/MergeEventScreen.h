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

/// A stage of the rewards for quest points, with its piece of the bar.
class MergeEventScreenRewardItem final : public Engine::Component {
public:
    Base::Signal<> Claimed;
    /// The player asks why there is nothing to take.
    Base::Signal<const std::string&> Explained;

    /// The bar shows so many points at the moment, and reaches so many stages high.
    void Show(const EventInstance& event, int stage, float points, float tip, RewardListTooltip* tooltip);
    /// The stage has been reached before the player's eyes.
    void PlayUnlock();
    /// What it has brought rises over it and fades.
    void PlayClaimed(std::span<const RewardInfo> rewards) const;
    bool IsRising() const { return flight->IsRising(); }
    /// It answers to a finger.
    void SetPressAnimation(bool isOn) const;
    Base::Vector3 CardPlace() const { return card->Position(); }
    Engine::SceneObject& ClaimButton() const;
    Engine::SceneObject& Row() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Explain();
    void ShowPrizes(const EventRewardsStage& stage, RewardListTooltip* tooltip) const;

    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::SceneObject> rewardItemsContainer, furtherRewards; // the second one is for all but the first
    Engine::Ref<Engine::Button> claimButton, row;
    Engine::Ref<Engine::Image> way;
    Engine::Ref<Engine::SceneObject> card, glow, check;
    Engine::Ref<Engine::SceneObject> lockedCardFX, unlockedCardFX; // a card is still to come, or there to take
    Engine::Ref<Engine::SceneObject> progressBarSerif;             // with the number, until the bar is there
    Engine::Ref<MergeRewardViewFlyQueue> flight;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::CanvasGroup> content; // what it brings
    Engine::Ref<Engine::Animator> rewardAnimator;
    Engine::Ref<Engine::Text> pointsNumber;
    Base::Color cardBackground{1, 0.9f, 0.62f};
    float collectedItemAlpha = 0.6f;
    std::string claimAudio = "ui_meta_widget_tap", lockedAudio = "CascadeEventLockClick";
    std::shared_ptr<VibrationSequenceConfig> treasureAnnouncerVibrationSequence; // when it opens
    int shown = -1;
};

/// What quest points bring. Below is the album of the event, which opens over it.
class MergeEventScreen final : public BaseFrame {
public:
    std::function<void(int stage)> OnClaim;

    void Show(EventInstance& newEvent);
    /// The stage was paid, perhaps with a card. `done` is called when the player has seen all of it.
    void Claimed(int stage, std::span<const RewardInfo> rewards, bool hasNewCard, std::function<void()> done);
    /// As if he had a tenth more of what developers try it with; after all of it, nothing.
    void AddProgress_ByCheats();

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void Update() override;

private:
    void ShowStages(float points);
    /// There may be thousands: only those in sight have a view.
    void MakeStagesInSight();
    MergeEventScreenRewardItem& MakeStage(int stage);
    MergeEventScreenRewardItem* FindStage(int stage) const;
    void FillBar();
    Engine::Routine FillUpTo(float points, float seconds);
    /// Where the bar ends with so many points, in stages from below. Each is reached in the middle of its row.
    float TipAt(float points) const;
    /// The end of the bar stays in the middle of the list.
    void FollowBar(float snapsWithin);
    /// So many stages lie below the middle of the list: the way leads up. So close to an end it goes there.
    void ScrollTo(float stage, float snapsWithin = 0);

    Engine::Routine PresentCard(MergeCollectionCard& card, int stage, std::function<void()> done);
    Engine::Routine ShowTutorial();
    /// The card that he can take, or the uppermost one in sight that he may win.
    int CardToPointAt() const;
    /// Answers whether the player has touched what it speaks of.
    Engine::Routine Tell(Tip tip, std::function<void()> onSpotTouched);

    EventInstance* event = nullptr; // while the screen is shown
    float shownPoints = 0;
    MergeAlbumPanel album;
    bool canClaimCard = true, showsCollectionHint = false;
    bool isStagePressed = false;         // since the tutorial has pointed at one
    float scrollVelocityThreshold = 100; // a list that moves faster has no stages to press
    /// Of the bar that fills: seconds, and from how many points on it takes longer.
    float animationDelay = 1.5f, progressDurationForPoints = 4, progressDurationForMaxPoints = 8;
    float maxPointsThresholdForDuration = 2000;
    /// What newcomers are told.
    struct TutorialsData {
        std::string dialogueKey, dialogueSound;
        std::optional<Base::Vector2> bubbleHolder; // its place, in shares of the screen; none: beside what it speaks of
        bool animateDialogueMovement = true;       // it glides there

        Tip About(const Engine::SceneObject& part) const;
        void Describe(Base::Fields& f);
    };
    TutorialsData firstCardTutorial{.dialogueKey = "merge.eventscreen.tutorial.card"},
        rewardsHighlightTutorial{.dialogueKey = "merge.eventscreen.tutorial.rewards"},
        quitHighlightTutorial{.dialogueKey = "merge.eventscreen.tutorial.quit"};
    std::map<int, Engine::Ref<MergeEventScreenRewardItem>> stages;
    /// What the last card of a collection leads to, by its id.
    std::map<std::string, std::string> collectionHints;
    Engine::OwnRoutine filling;
    Base::Connections clicks;
    Engine::Ref<Engine::Text> title, pointsText;
    Engine::Ref<Engine::Image> pointsIcon;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> stagesRoot;
    Engine::Ref<Engine::SceneObject> scrollBlocker;      // over the list, while the bar fills or the album opens
    Engine::Ref<MergeEventScreenRewardItem> stageSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> explanation;
    Engine::Ref<Tips> tutorial;
};

} // namespace Dodi
