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

/// A row of the window.
class QuestTaskView final : public Engine::Component {
public:
    Base::Signal<> PressButtonAction;

    /// Without a price it is free, or has begun already.
    void Show(const QuestTaskData& task, int price);
    /// A film does it.
    void ShowFilm(const QuestTaskData& task);

    /// Where stars fly to.
    Engine::SceneObject& PriceIcon() const { return *buttonPriceIcon; }
    Engine::Button& Button() const { return *button; }
    /// A star of the price has landed. With the last one the button goes.
    void InEffect(bool isEnd);
    Engine::Tween PlayButtonHide();
    /// It is done, which a mark says.
    Engine::Tween PlayChecked();
    /// The same, and then it goes.
    Engine::Routine PlayPaid();
    /// It is new.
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
    float punchStartScale = 2.3f, punchEndScale = 1; // of the mark
    Base::Curve punchCurve{{{0, 0}, {0.5f, 1}, {1, 1}}};
    float appearMarkTime = 2, appearMarkVfxKey = 0.5f; // seconds, and the share of them when it is there
};

/// Lists what there is to do in the room. What was done since the player last saw it leaves, and what is new comes.
class TasksWindow final : public BaseFrame {
public:
    Base::Signal<const Quest&> QuestButtonClicked;
    Base::Signal<> FilmClicked, OnAdsChestClaimedPressed, OnAdsChestInfoPressed;

    struct Row {
        const Quest* quest;
        int price; // 0: it has begun already
    };
    struct Contents {
        std::string title;
        int completed = 0, count = 0;
        std::vector<const Quest*> before; // that the player has seen
        std::vector<Row> tasks;
        std::vector<RewardInfo> chest; // of the finished room
        const QuestTaskData* film = nullptr;
        /// He is shown what to touch, and cannot leave.
        bool isTutorial = false;
        /// The last one is done: the bar fills up, and the chest can be opened.
        std::function<void()> finished = {};
    };
    void Show(Contents newContents);
    /// In the world.
    Base::Vector3 ChestPlace() const { return chestButton->Object().Position(); }

    /// So many stars leave their counter for the row of the quest. Then it can begin.
    void ShowTransaction(const Quest& quest, int count, std::function<void()> done);
    /// So many tasks are done. Newcomers may see less of the bar at first, so that it grows the more.
    void SetProgress(int completed, int count, bool useTutorialOffset = false);
    /// The last of them has just been done: the bar grows by it, within so many seconds. One that the player has not
    /// seen before, or has seen full, is there at once.
    Engine::Tween PlayProgressAnimation(int completed, int count, float duration, bool useTutorialOffset = false);
    /// What the counter of the window says, until the player pays.
    void SetStarsCounterValue(int count);
    /// A task has brought stars: one flies to the counter, which says so many then, as the one of the screen below. If
    /// the window closes before that, nobody is told.
    void AnimateQuestRewardToStarMetaContainer(int finalAmount, float startDelay, std::function<void()> onComplete);
    /// The chest that films fill. It is only there when somebody asks for it.
    void SetAdsPanel(bool isShown) const;
    /// So many films of those that fill it; he sees the last one arrive.
    void SetAdsChestPanelData(int current, int overall, bool isAnimate) const;
    Base::Vector3 GetAdsChestPosition() const;
    /// The film was seen.
    void ShowFilmPaid(std::function<void(std::optional<Base::Vector3> from)> done);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void LateUpdate() override;

private:
    struct Shown {
        const Quest* quest; // null: the film
        Engine::Ref<QuestTaskView> view;
    };
    QuestTaskView& AddRow(const Quest* quest, const QuestTaskData& task);
    /// Answers what is still on its way.
    std::vector<Engine::RoutineHandle> AddTasks(bool areNew);
    QuestTaskView* ViewOf(const Quest* quest) const;
    Engine::Routine Renew();
    Engine::Routine FillUp();
    Engine::Routine PayStars(Engine::Ref<QuestTaskView> view, int count, std::function<void()> done);
    /// How much of the bar is full then.
    float ShareOf(int completed, bool useTutorialOffset) const;
    void ShowCount(int completed) const;
    void ShowStars();
    void ShowChest();

    Engine::Ref<Engine::Text> title, progressText, tasksLeft;
    Engine::Ref<PaddingProgressBar> progress;
    Engine::Ref<Engine::Button> chestButton;
    Engine::Ref<AdsChestView> adsChestPanel;
    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    Engine::Ref<Engine::SceneObject> taskContainer, taskStartMarker; // the second one is where a star comes from
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<RewardView> rewardSample;       // a template
    Engine::Ref<QuestTaskView> questTaskSample; // a template
    Engine::Ref<Engine::RectTransform> panel;   // as high as its rows and what stands around them, up to this height:
    float mostHeight = 1360;
    float tutorialStarOffset = 0.15f, tutorialStarOffsetBorder = 0.4f; // shares of the bar
    Engine::Ref<Puzzle::Match3::TutorialHand> finger;                  // on the button of the row that is meant
    Engine::Ref<QuestTaskView> meant;
    double shownAt = 0;
    int shownProgress = 0; // 0 also after it was full

    Contents contents;
    std::vector<Shown> rows;
    UiSoundManagerWrapper sounds;                     // they end with the window
    Engine::Ref<MetaScreenStatisticsContainer> stars; // where the screen below has them
    Base::Connections clicks, rowClicks;
};

/// Tells that levels bring the stars for the next task.
class EarnStarsWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed;
    /// The player has asked, or has too few for a task.
    void SetData(bool isShowEarnStarsTitle) const;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> title;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

} // namespace Dodi
