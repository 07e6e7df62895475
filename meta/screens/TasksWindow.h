#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "meta/quests/QuestTaskData.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"
#include "widgets/UiSoundManagerWrapper.h"

namespace Engine {
class RectTransform;
class CanvasGroup;
} // namespace Engine

namespace Puzzle::Match3 {
class TutorialHand;
}

namespace Dodi {

struct Quest;
class AdsChestView;
class PaddingProgressBar;
class RewardListTooltip;

/// One row of the TasksWindow: a quest, or the offer of a video ad.
class QuestTaskView final : public Engine::Component {
public:
    Base::Signal<> PressButtonAction;

    /// `price` is in stars; 0 = free, or started already.
    void Show(const QuestTaskData& task, int price);
    /// Shows the offer of a video ad, which looks like a quest.
    void ShowFilm(const QuestTaskData& task);

    /// Target for the stars that the player pays.
    Engine::SceneObject& PriceIcon() const { return *buttonPriceIcon; }
    Engine::Button& Button() const { return *button; }
    /// Called when a star of the price has landed. With `isEnd` it was the last one, and the button disappears.
    void InEffect(bool isEnd);
    Engine::Tween PlayButtonHide();
    /// Shows the mark of a completed quest.
    Engine::Tween PlayChecked();
    /// Shows the mark of a completed quest, and then lets the row disappear.
    Engine::Routine PlayCompleted();
    /// Lets a new row appear.
    Engine::Routine PlayShow();

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Listen(); }

private:
    void Listen();
    Engine::Tween Grow(float size, float seconds);

    Engine::Ref<Engine::Text> taskText, buttonText;
    Engine::Ref<Engine::Image> taskIcon;
    Engine::Ref<Engine::SceneObject> buttonPriceIcon, beginText, filmIcon, completeSign;
    Engine::Ref<Engine::Button> button;
    Base::Connection pressed;
    float punchStartScale = 2.3f, punchEndScale = 1; // scale of the mark
    Base::Curve punchCurve{{{0, 0}, {0.5f, 1}, {1, 1}}};
    float appearMarkTime = 2, appearMarkVfxKey = 0.5f; // seconds, and the fraction of them after which sparks fly
};

/// Window with the quests of the room, which players know as tasks. When it opens, quests that were completed since the
/// last time disappear, and new ones appear.
class TasksWindow final : public BaseFrame {
public:
    Base::Signal<const Quest&> QuestButtonClicked;
    Base::Signal<> FilmClicked, OnAdsChestClaimedPressed;

    struct Row {
        const Quest* quest;
        int price; // in stars; 0 = started already
    };
    struct Contents {
        std::string title;
        int completed = 0, count = 0;
        std::vector<const Quest*> before; // quests that the player saw last
        std::vector<Row> tasks;
        std::vector<RewardInfo> chest; // reward for finishing the room
        const QuestTaskData* film = nullptr;
        /// A hand points at the first quest, and the window can't be closed.
        bool isTutorial = false;
        /// Set after the last quest of the room: the bar fills up, and then this is called to open the chest.
        std::function<void()> onRoomFinished = {};
    };
    void Show(Contents newContents);
    /// Position of the chest in the world.
    Base::Vector3 ChestPlace() const { return chestButton->Object().Position(); }

    /// Lets `count` stars fly from the counter to the row of a quest. Calls `done` when the quest can begin.
    void ShowTransaction(const Quest& quest, int count, std::function<void()> done);
    /// Sets the bar at once. With `useTutorialOffset` a short bar is drawn even shorter, so that newcomers see it grow
    /// more.
    void SetProgress(int completed, int count, bool useTutorialOffset = false);
    /// Lets the bar grow by the last completed quest within `duration` seconds. There is no animation if the bar wasn't
    /// shown before, or was full.
    Engine::Tween PlayProgressAnimation(int completed, int count, float duration, bool useTutorialOffset = false);
    /// Sets the number on the window's own counter of stars.
    void SetStarsCounterValue(int count);
    /// Lets a star fly from the completed quest to the counter. Then this counter and that of the home screen show
    /// `finalAmount`, and `onComplete` is called, unless the window was closed before.
    void AnimateQuestRewardToStarMetaContainer(int finalAmount, float startDelay, std::function<void()> onComplete);
    /// Shows or hides the chest that is filled by watching video ads.
    void SetAdsPanel(bool isShown) const;
    /// Sets how many video ads were watched, and how many fill the chest. `isAnimate` animates the last one.
    void SetAdsChestPanelData(int current, int overall, bool isAnimate) const;
    Base::Vector3 GetAdsChestPosition() const;
    /// Marks the row of the video ad as completed and closes the window. `done` gets the place from which the reward
    /// should fly.
    void CompleteFilmAndClose(std::function<void(std::optional<Base::Vector3> from)> done);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void LateUpdate() override;

private:
    struct Shown {
        const Quest* quest; // null = offer of the video ad
        Engine::Ref<QuestTaskView> view;
    };
    QuestTaskView& AddRow(const Quest* quest, const QuestTaskData& task);
    /// Adds missing rows and updates the others. Returns the animations of the new rows.
    std::vector<Engine::RoutineHandle> AddTasks(bool areNew);
    QuestTaskView* ViewOf(const Quest* quest) const;
    float HeightForRows() const;
    Engine::Routine ShowNewRow(Engine::Ref<QuestTaskView> row);
    Engine::Routine UpdateRows();
    Engine::Routine FillUp();
    Engine::Routine PayStars(Engine::Ref<QuestTaskView> view, int count, std::function<void()> done);
    /// Returns how much of the bar is filled, from 0 to 1.
    float ProgressAt(int completed, bool useTutorialOffset) const;
    void ShowCount(int completed) const;
    void ShowStars();
    void ShowChest();

    Engine::Ref<Engine::Text> title, progressText, tasksLeft;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::Button> chestButton;
    Engine::Ref<AdsChestView> adsChestPanel;
    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    Engine::Ref<Engine::SceneObject> taskContainer, taskStartMarker; // a star flies from taskStartMarker
    Engine::Ref<Engine::SceneObject> allDone;                        // a text in place of the rows
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<RewardView> rewardSample;       // a template
    Engine::Ref<QuestTaskView> questTaskSample; // a template
    Engine::Ref<Engine::RectTransform> panel;   // grows with its rows, up to mostHeight
    float mostHeight = 1360;
    float tutorialStarOffset = 0.15f, tutorialStarOffsetBorder = 0.4f; // fractions of the bar
    Engine::Ref<Puzzle::Match3::TutorialHand> finger;                  // points at the button of `tutorialRow`
    Engine::Ref<QuestTaskView> tutorialRow;
    double shownAt = 0;
    int shownProgress = 0; // completed quests; 0 = not shown yet, or full before

    Contents contents;
    std::vector<Shown> rows;
    UiSoundManagerWrapper sounds;                     // stopped when the window closes
    Engine::Ref<MetaScreenStatisticsContainer> stars; // at the same place as on the home screen
    Base::Connections clicks, rowClicks;
};

/// Tells the player that levels bring the stars for the next quest.
class EarnStarsWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed;
    /// The title depends on whether the player has asked for stars, or has too few for a quest. `hintTerm` says where
    /// stars come from.
    void SetData(bool isShowEarnStarsTitle, const std::string& hintTerm) const;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> title, hint;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

} // namespace Dodi
