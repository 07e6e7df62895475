#include "meta/home/TutorialsDriver.h"

#include "app/configs/AbTestConfigs.h"
#include "meta/MainManager.h"
#include "meta/crafts/QuonManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/tutorials/Tips.h"

namespace Dodi {

using StartFlowType = StartFlowFeature::StartFlowType;

static bool IsFlow(StartFlowType type) {
    const auto* flow = StartFlowFeature::Instance();
    return flow && flow->FlowType == type;
}

bool MetaScreenTutorialsDriver::IsUseNewFlow() { return IsFlow(StartFlowType::SeveralMinigames); }

int MetaScreenTutorialsDriver::Level() const { return game.progress.GetMainBranchLevelNumber(); }
bool MetaScreenTutorialsDriver::IsFirstRoom() const { return game.meta.CurrentRoomIndex() == 0; }
int MetaScreenTutorialsDriver::Done() const { return static_cast<int>(game.meta.Quests().Completed().size()); }

bool MetaScreenTutorialsDriver::IsLevelLocked() const {
    return IsUseNewFlow() && Level() == 1 && IsFirstRoom() &&
           Done() < StartFlowFeature::Instance()->NoMatch3ChainLength &&
           game.meta.GetQuestsCountReadyToComplete() > 0; // else only levels lead on
}

bool MetaScreenTutorialsDriver::LockPlayButton() const {
    return IsLevelLocked() && Done() < StartFlowFeature::Instance()->MaxTaskTutorialQuestNumber;
}

/// A craft that comes first has begun by itself.
int MetaScreenTutorialsDriver::TasksBefore() const {
    const auto& all = game.meta.Quests().All();
    return !IsFlow(StartFlowType::Match3) && !all.empty() && QuonManager::CanPlay(all.front().data->Action) ? 1 : 0;
}

bool MetaScreenTutorialsDriver::IsTasksButtonLocked() const {
    return goal != Goal::Tasks && !IsFlow(StartFlowType::Match3) && Level() == 1 && IsFirstRoom() && Done() < 2 &&
           game.meta.GetQuestsCountReadyToComplete() == 0;
}

bool MetaScreenTutorialsDriver::IsTasksTutorialDue() const {
    return IsFirstRoom() && Done() == TasksBefore() && game.meta.GetQuestsCountReadyToComplete() > 0;
}

MetaScreenTutorialsDriver::Goal MetaScreenTutorialsDriver::FindGoal() const {
    if (!IsFirstRoom()) return Goal::None;
    if (IsUseNewFlow()) {
        if (Level() > 1) return Done() == 0 && IsTasksTutorialDue() ? Goal::Tasks : Goal::None;
        if (LockPlayButton()) return Goal::Tasks;
        const bool isInTime = Done() <= StartFlowFeature::Instance()->NoMatch3ChainLength;
        return isInTime && !IsLevelLocked() ? Goal::Level : Goal::None;
    }
    if (Done() != TasksBefore()) return Goal::None;
    if (Level() == 1) return Goal::Level;
    return IsTasksTutorialDue() ? Goal::Tasks : Goal::None;
}

bool MetaScreenTutorialsDriver::WillOpenTasks() const {
    if (!IsFirstRoom()) return false;
    if (IsUseNewFlow()) {
        if (Level() == 1) return Done() >= 2 && Done() != StartFlowFeature::Instance()->NoMatch3ChainLength;
        return Level() <= 3 && !wasAutoShowTaskWindow;
    }
    const bool isFirstDone = IsFlow(StartFlowType::Match3) && Done() == 1;
    return Level() >= 2 && Level() < 20 && FindGoal() != Goal::Tasks &&
           (isFirstDone || game.meta.GetQuestsCountReadyToComplete() > 0);
}

bool MetaScreenTutorialsDriver::NeedUseAutoOpenTasksScreen() {
    const bool isTime = WillOpenTasks();
    wasAutoShowTaskWindow |= isTime;
    return isTime;
}

void MetaScreenTutorialsDriver::Refresh(MetaScreen& newScreen, bool isFirstRobbery) {
    screen = &newScreen;
    Show(isFirstRobbery ? Goal::Robbery : FindGoal());
}

void MetaScreenTutorialsDriver::Show(Goal newGoal) {
    auto* hud = game.ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
    if (!hud || std::exchange(goal, newGoal) == newGoal) return; // it is asked again when that comes
    static constexpr const char *TasksLocker = "MetaScreenTasksButton", *LevelLocker = "MetaScreenLevelButton";
    game.ui.UiInput->RemoveLocker(TasksLocker);
    game.ui.UiInput->RemoveLocker(LevelLocker);
    if (goal == Goal::None) return hud->Tutorial().Hide();
    if (game.ui.Tabs->Served() != screen.Get()) game.ui.Tabs->ShowTab("MetaScreen");
    const bool isLevel = goal != Goal::Tasks;
    const char* text = goal == Goal::Robbery     ? "metascreen.tutorial.robbery"
                       : isLevel                 ? "metascreen.tutorial.level"
                       : Done() <= TasksBefore() ? "metascreen.tutorial.tasks"
                                                 : ""; // the hand is enough from then on
    game.ui.UiInput->Lock(isLevel ? LevelLocker : TasksLocker, InputManager::LockLevel::LockSwipes);
    hud->Tutorial().Show({.text = text,
                          .spots = {SpotOf(isLevel ? screen->LevelButton().Object() : screen->TasksButton().Object())},
                          .look = {.Hand = TutorialHandAnimationType::Tap}});
}

} // namespace Dodi
