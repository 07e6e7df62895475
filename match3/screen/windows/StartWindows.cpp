#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "match3/screen/goals/BoosterItemView.h"
#include "match3/screen/goals/GoalItemView.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;
using BoosterCallback = std::function<void(StartBoosterType)>;

/// Puts an item for each goal below the root, in place of what stood there.
void AddGoals(SceneObject& root, const GoalItemView& original, ObjectiveObservers objectives,
              IObjectIconFactory& iconFactory) {
    for (auto& child : root.Children()) child->Destroy();
    for (const ILevelObjective* objective : objectives) Engine::Copy(original, &root).Setup(iconFactory, *objective);
}

/// Before a level: its goals, and the boosters to begin with.
class LevelPanelBase : public UIWindowControlBase {
public:
    void Describe(Base::Fields& f) override {
        f("title", title)("hint", hint)("playText", playText)("playButton", playButton)("quitButton", quitButton);
        f("goalTemplate", goalTemplate)("goalsRoot", goalsRoot)("goalsSpacing", goalsSpacing);
        f("boosterTemplate", boosterTemplate)("boostersRoot", boostersRoot);
    }

protected:
    void Fill(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
              BoosterCallback tryBuy) {
        title->SetText(MetaGame().CurrentLevelData().LevelName);
        AddGoals(goalsRoot->Object(), *goalTemplate, objectives.ObjectivesToWin(), iconFactory);
        SetSpacing(*goalsRoot, goalsSpacing, objectives.ObjectivesToWin().size());
        for (auto& child : boostersRoot->Children()) child->Destroy();
        for (const auto type : {StartBoosterType::Bomb, StartBoosterType::Rocket, StartBoosterType::ColorBall})
            Engine::Copy(*boosterTemplate, boostersRoot.Get()).Init(MetaGame(), type, tryBuy);
    }

    Ref<Text> title, hint, playText;
    Ref<Button> playButton, quitButton;

private:
    Ref<GoalItemView> goalTemplate;
    Ref<BoosterItemView> boosterTemplate;
    Ref<Engine::RowLayout> goalsRoot;
    Ref<SceneObject> boostersRoot;
    std::vector<float> goalsSpacing{0, -380, -200, -200}; // for 1, 2, 3 and more goals
};

/// Stays until whoever has opened it takes it away.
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
    void Created() override {
        connections += playButton->Clicked.Subscribe([this] { Tell(onPlay); });
        connections += quitButton->Clicked.Subscribe([this] { Tell(onQuit); });
    }

private:
    WindowCallback onPlay, onQuit;
};

/// After a loss: once more?
class RestartLevelPanel final : public LevelPanelBase, public IRestartLevelWindowControl {
public:
    void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
               WindowCallback restartAction, WindowCallback quitAction, BoosterCallback buyBoosterAction) override {
        onRestart = std::move(restartAction);
        onQuit = std::move(quitAction);
        Fill(objectives, iconFactory,
             [this, buy = std::move(buyBoosterAction)](StartBoosterType type) { Finish(buy, type); });
        playText->SetText(GetText("m3_retry"));
        hint->SetText(GetText("m3_start_level_hint"));
    }

protected:
    void Created() override {
        connections += playButton->Clicked.Subscribe([this] { Finish(onRestart); });
        connections += quitButton->Clicked.Subscribe([this] { Finish(onQuit); });
    }

private:
    WindowCallback onRestart, onQuit;
};

/// Shows the goals for a moment when play is about to begin.
class GoalsPreviewPanel final : public UIWindowControlBase, public IGoalsPreviewWindowControl {
public:
    void Setup(ViewContext& /*context*/, IObjectIconFactory& iconFactory,
               const ILevelObjectivesBoardComponent& objectives) override {
        AddGoals(*goalsRoot, *goalTemplate, objectives.ObjectivesToWin(), iconFactory);
        timeLeft = hideDelay;
        isHiding = false;
    }

    void Describe(Base::Fields& f) override {
        f("goalTemplate", goalTemplate)("goalsRoot", goalsRoot)("animator", animator, {.child = "."})("hideDelay",
                                                                                                      hideDelay);
    }

protected:
    void Update() override {
        timeLeft -= Engine::App().clock.Delta();
        if (timeLeft > 0) return;
        if (!std::exchange(isHiding, true))
            animator->Play("Hide");
        else if (animator->Current().name != "Hide")
            Destroy();
    }

private:
    Ref<GoalItemView> goalTemplate;
    Ref<SceneObject> goalsRoot;
    Ref<Engine::Animator> animator;
    float hideDelay = 3, timeLeft = 0; // seconds
    bool isHiding = false;
};

} // namespace

void AddStartWindows(Engine::ComponentClasses& classes) {
    classes.Add<GoalItemView, BoosterItemView, StartLevelPanel, RestartLevelPanel, GoalsPreviewPanel>();
}

} // namespace Puzzle::Match3
