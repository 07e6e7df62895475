/*
 * Fills and runs the panels shown before a level: one to start it, one to retry it after a loss,
 * and a preview of the goals that closes by itself. The first two share a base that connects the
 * play button and lays out goals and boosters, while each decides in Play() what a press leads to.
 * Their Setup() reads MetaGame(), so Init() has to come first. The retry panel destroys itself
 * before it calls a callback.
 */
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/ComponentClasses.h"
#include "engine/drawing/Renderer.h"
#include "engine/motion/Animator.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/goals/GoalItemView.h"
#include "match3/screen/goals/LevelGoalsVisualsUpdater.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/Feedback.h"

#include <algorithm>
#include <vector>

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;
using BoosterCallback = std::function<void(StartBoosterType)>;

void SetGoals(SceneObject& root, const GoalItemView& original, const ILevelObjectivesBoardComponent& objectives,
              IObjectIconFactory& iconFactory) {
    // SetItems destroys the children of the root first, so a second Setup() replaces the goals and
    // doesn't add to them.
    SetItems(root, original, objectives.ObjectivesToWin(), [&](GoalItemView& item, auto* goal) {
        item.Setup(iconFactory, *goal);
        if (goal->CountsUp()) item.HideNumber();
    });
}

/// Base class of the windows before a level, with its goals and the start boosters to choose from.
class LevelPanelBase : public UIWindowControlBase {
public:
    void Describe(Base::Fields& f) override {
        FIELDS(f, title, hint, playText, playButton);
        // The inherited closeButton is described under the key quitButton, so HandleBackButton()
        // presses the quit button of these panels.
        f("quitButton", closeButton);
        FIELDS(f, goalTemplate, goalsRoot, boosterTemplate, boostersRoot, bonus);
    }

protected:
    virtual void Play() = 0;

    void Created() override {
        connections += playButton->Clicked.Subscribe([this] { Play(); });
    }

    void Fill(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
              BoosterCallback tryBuy) {
        title->SetText(MetaGame().CurrentLevelData().LevelName);
        SetGoals(goalsRoot->Object(), *goalTemplate, objectives, iconFactory);
        goalsRoot->UpdateVisuals(false);
        using enum StartBoosterType;
        std::vector boosters{Bomb, Rocket, ColorBall};
        const bool isBonus = objectives.BonusLevelObjective() != nullptr;
        // Once the list is empty, SetItems only removes old items, and any_of below returns false,
        // which hides the hint as well.
        if (isBonus) boosters.clear(); // a bonus level can't be lost
        bonus->SetActive(isBonus);
        boostersRoot->SetActive(!isBonus);
        SetItems(*boostersRoot, *boosterTemplate, boosters,
                 [&](BoosterItemView& item, StartBoosterType type) { item.Init(MetaGame(), type, tryBuy); });
        const auto isUnlocked = [this](StartBoosterType type) {
            return MetaGame().GetStartBoosterStatus(type).UnlockLevel <= 0;
        };
        // One unlocked booster is enough: unlock levels of 0, 12 and 20 show the hint, while 5, 12
        // and 20 hide it.
        hint->Object().SetActive(std::ranges::any_of(boosters, isUnlocked));
    }

    Ref<Text> title, hint, playText;

private:
    Ref<Button> playButton;
    Ref<GoalItemView> goalTemplate;
    Ref<BoosterItemView> boosterTemplate;
    Ref<LevelGoalsVisualsUpdater> goalsRoot;
    Ref<SceneObject> boostersRoot, bonus;
};

/// Start window of a level. Stays open until its owner destroys it.
class StartLevelPanel final : public LevelPanelBase, public IStartLevelWindowControl {
public:
    void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
               WindowCallback onPlayAction, WindowCallback onQuitAction, BoosterCallback onTryBuy) override {
        onPlay = std::move(onPlayAction);
        onQuit = std::move(onQuitAction);
        Fill(objectives, iconFactory, std::move(onTryBuy));
        playText->SetText(GetText("m3_play"));
        hint->SetText(GetText("m3_start_level_hint") + ":");
    }

protected:
    // While MayPlayOn() is false, the play button does the same as the quit button.
    void Play() override { CallIfSet(MetaGame().MayPlayOn() ? onPlay : onQuit); }
    void Created() override {
        // Without this call, the play button would have no subscriber.
        LevelPanelBase::Created();
        connections += closeButton->Clicked.Subscribe([this] { CallIfSet(onQuit); });
    }

private:
    WindowCallback onPlay, onQuit;
};

/// Offers another try after a lost level.
class RestartLevelPanel final : public LevelPanelBase, public IRestartLevelWindowControl {
public:
    void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
               WindowCallback restartAction, WindowCallback quitAction, BoosterCallback buyBoosterAction) override {
        onRestart = std::move(restartAction);
        onQuit = std::move(quitAction);
        // When an item calls this, the panel is destroyed before `buy` runs. Finish() takes the
        // callback and the type by value, so both outlive the panel that held them.
        Fill(objectives, iconFactory,
             [this, buy = std::move(buyBoosterAction)](StartBoosterType type) { Finish(buy, type); });
        // Needs the goal items that Fill() has just created.
        for (GoalItemView* goal : Object().GetAllBelow<GoalItemView>()) goal->ShowResult();
        playText->SetText(GetText("m3_retry"));
        hint->SetText(GetText("m3_start_level_hint"));
        MetaGame().RestartShown(*above);
    }

    void Describe(Base::Fields& f) override {
        LevelPanelBase::Describe(f);
        FIELDS(f, above);
    }

protected:
    // Quits if MayPlayOn() is false. If it is true but MayTryAgain() is not, nothing happens and
    // the panel stays open for another press. Only when both are true does it close and restart
    // the level.
    void Play() override {
        if (!MetaGame().MayPlayOn()) return Finish(onQuit);
        if (MetaGame().MayTryAgain()) Finish(onRestart);
    }
    void Created() override {
        LevelPanelBase::Created();
        connections += closeButton->Clicked.Subscribe([this] { Finish(onQuit); });
    }

private:
    Ref<SceneObject> above;
    WindowCallback onRestart, onQuit;
};

/// Shows the goals for a moment before play starts.
class GoalsPreviewPanel final : public UIWindowControlBase, public IGoalsPreviewWindowControl {
public:
    void Setup(ViewContext& context, IObjectIconFactory& iconFactory,
               const ILevelObjectivesBoardComponent& objectives) override {
        // May be null, hence the checks before it is used. Setup() must come before Show(), or the
        // opening feedback isn't played.
        feedback = context.GetCustomObject<IFeedback>();
        SetGoals(*goalsRoot, *goalTemplate, objectives, iconFactory);
        timeLeft = hideDelay;
        isHiding = false;
        // Lists the sorting layers in the log, for developers.
        using enum Engine::SortingLayer;
        for (const Engine::SortingLayer layer : {Default, m3Mid, m3Upper, UI})
            Engine::Log::Message(Base::Format("{0}: {1} ({0})", static_cast<int>(layer), Base::NameOf(layer)));
    }

    void Show() override {
        UIWindowControlBase::Show();
        if (feedback) feedback->Play("GoalsPreviewShow");
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, goalTemplate, goalsRoot);
        f("animator", animator, {.child = "."});
        FIELDS(f, hideDelay);
    }

protected:
    // Works in two phases. First it counts down to zero and starts the Hide animation once; then
    // it waits until the animator is in another state, and destroys the window. With a delay of 3
    // and frames of 0.5 seconds, the sixth call starts the animation, and the seventh is the first
    // that can destroy the window.
    void Update() override {
        timeLeft -= Engine::App().clock.Delta();
        if (timeLeft > 0) return;
        if (isHiding) {
            // The animator has to leave the Hide state by itself, else the window stays.
            if (animator->Current().name != "Hide") Destroy();
            return;
        }
        isHiding = true;
        animator->Play("Hide");
        if (feedback) feedback->Play("GoalsPreviewHide");
    }

private:
    IFeedback* feedback = nullptr;
    Ref<GoalItemView> goalTemplate;
    Ref<SceneObject> goalsRoot;
    Ref<Engine::Animator> animator;
    float hideDelay = 3, timeLeft = 0; // seconds
    bool isHiding = false;
};

} // namespace

// LevelPanelBase is not listed, as it is abstract and can't be created.
void AddStartWindows(Engine::ComponentClasses& classes) {
    classes.Add<GoalItemView, LevelGoalsVisualsUpdater, BoosterItemView, StartLevelPanel, RestartLevelPanel,
                GoalsPreviewPanel>();
}

} // namespace Puzzle::Match3
