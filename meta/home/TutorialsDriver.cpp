#include "meta/home/TutorialsDriver.h"

#include "app/configs/AbTestConfigs.h"
#include "meta/MainManager.h"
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

bool MetaScreenTutorialsDriver::IsAtTasks(int StartFlowFeature::*count) const {
    return IsUseNewFlow() && Level() == 1 && Done() < StartFlowFeature::Instance()->*count &&
           game.meta.GetQuestsCountReadyToComplete() > 0; // else only levels lead on
}

bool MetaScreenTutorialsDriver::IsLevelLocked() const { return IsAtTasks(&StartFlowFeature::NoMatch3ChainLength); }

bool MetaScreenTutorialsDriver::LockPlayButton() const {
    return IsAtTasks(&StartFlowFeature::MaxTaskTutorialQuestNumber);
}

/// One of both buttons always leads on.
bool MetaScreenTutorialsDriver::IsTasksButtonLocked() const {
    return goal != Goal::Tasks && !IsFlow(StartFlowType::Match3) && Level() == 1 && Done() < 2 && !IsLevelLocked();
}

/// The craft that comes first has begun by itself.
bool MetaScreenTutorialsDriver::IsTasksTutorialDue() const {
    return IsFirstRoom() && Done() == (IsFlow(StartFlowType::Match3) ? 0 : 1);
}

MetaScreenTutorialsDriver::Goal MetaScreenTutorialsDriver::FindGoal() const {
    if (!IsUseNewFlow()) {
        if (Level() > 1) return IsTasksTutorialDue() ? Goal::Tasks : Goal::None;
        return Done() == 1 ? Goal::Level : Goal::None;
    }
    if (Level() > 1) return Goal::None;
    if (IsFirstRoom() && LockPlayButton()) return Goal::Tasks;
    if (IsLevelLocked()) return Goal::None;
    return Done() <= StartFlowFeature::Instance()->NoMatch3ChainLength ? Goal::Level : Goal::None;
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
    const Goal next = isFirstRobbery ? Goal::Robbery : FindGoal();
    Show(next == followed ? Goal::None : next);
}

void MetaScreenTutorialsDriver::Show(Goal newGoal) {
    auto* hud = game.ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
    if (!hud || std::exchange(goal, newGoal) == newGoal) return; // it is asked again when that comes
    static constexpr const char *TasksLocker = "MetaScreenTasksButton", *LevelLocker = "MetaScreenLevelButton";
    game.ui.UiInput->RemoveLocker(TasksLocker);
    game.ui.UiInput->RemoveLocker(LevelLocker);
    if (goal == Goal::None) return hud->Tutorial().Hide();
    const bool isLevel = goal != Goal::Tasks;
    const char* text = goal == Goal::Robbery ? "metascreen.tutorial.robbery"
                       : isLevel             ? "metascreen.tutorial.level"
                                             : "metascreen.tutorial.tasks";
    game.ui.UiInput->Lock(isLevel ? LevelLocker : TasksLocker, InputManager::LockLevel::LockSwipes);
    hud->Tutorial().Show({.text = text,
                          .spots = {SpotOf(isLevel ? screen->LevelButton().Object() : screen->TasksButton().Object())},
                          .look = {.Hand = TutorialHandAnimationType::Tap}});
}

} // namespace Dodi
