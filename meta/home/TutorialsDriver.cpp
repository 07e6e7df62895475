/*
 * Decides which button newcomers should press next at home, and points at it. FindGoal() derives
 * the goal afresh from the level number, the completed quests and the start flow. Events of
 * windows, tabs and states lead to Refresh(), which hides the hint while something else is going
 * on and otherwise passes the goal to Show(). ShowTutorials() is a routine for the time after
 * coming home: it waits for quests and animations, breaks the chain on the level button and may
 * open the tasks window.
 */
#include "meta/home/TutorialsDriver.h"

#include "app/configs/AbTestConfigs.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/app/Log.h"
#include "engine/time/Ask.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/MetaScreen.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/Tips.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using StartFlowType = StartFlowFeature::StartFlowType;

namespace {

/// Blocks all input until the next step of a tutorial is visible.
class TutorialLock {
public:
    // Input is blocked for as long as the object lives. In a routine that includes the waits
    // inside its scope, so the braces around it decide when the lock ends.
    explicit TutorialLock(const UiManager& ui) : lock(ui, "Tutorial", InputManager::LockLevel::LockAllInput) {
        Engine::Log::Warning("[Tutorial LOCK]");
    }
    ~TutorialLock() { Engine::Log::Message("[Tutorial Unlock]"); }

private:
    const InputLock lock;
};

} // namespace

static bool IsFlow(StartFlowType type) {
    // Without the feature this is false for each type, so a true result also proves that
    // Instance() wasn't null. HasQuestBeforeLevels(), FindGoal() and WillOpenTasks() rely on that.
    const auto* flow = StartFlowFeature::Instance();
    return flow && flow->FlowType == type;
}

MetaScreenTutorialsDriver::MetaScreenTutorialsDriver(MainManager& game, const Home& home, QuestFlow& quests,
                                                     const MetaEntry& entry)
    : game(game), home(home), quests(quests), entry(entry) {
    const auto refresh = [this](auto&&...) { Refresh(); };
    for (auto* signal :
         {&game.ui.Screens->OnFrameShowed, &game.ui.Windows->OnFrameShowed, &game.ui.Windows->OnFrameHided})
        events += signal->Subscribe(refresh);
    events += game.ui.Tabs->OnChangedTab.Subscribe(refresh);
    // Everything else may be over before the switch to home has ended.
    events += game.states.GameStateChangedFadeOutAfterSwitchingCompleted.Subscribe(refresh);
}

MetaScreenTutorialsDriver::~MetaScreenTutorialsDriver() {
    // Disconnected first, so that hiding the hint can't lead to another Refresh() while the object
    // is being destroyed.
    events.Clear();
    // the template may lack the tutorial's object
    Engine::Guarded("the end of the home screen's tutorials", [this] { Show(Goal::None); });
}

bool MetaScreenTutorialsDriver::IsUseNewFlow() { return IsFlow(StartFlowType::SeveralMinigames); }

int MetaScreenTutorialsDriver::Level() const { return game.progress.GetMainBranchLevelNumber(); }
bool MetaScreenTutorialsDriver::IsFirstRoom() const { return game.meta.CurrentRoomIndex() == 0; }
int MetaScreenTutorialsDriver::CompletedQuests() const {
    return static_cast<int>(game.meta.Quests().Completed().size());
}

bool MetaScreenTutorialsDriver::HasQuestBeforeLevels(int StartFlowFeature::*questCount) const {
    // With a limit of 3, a quest ready and the player still at level 1, this is true after 0 to 2
    // completed quests and false after 3.
    return IsUseNewFlow() && Level() == 1 && CompletedQuests() < StartFlowFeature::Instance()->*questCount &&
           game.meta.GetQuestsCountReadyToComplete() > 0; // without stars the player needs a level first
}

bool MetaScreenTutorialsDriver::IsLevelLocked() const {
    return HasQuestBeforeLevels(&StartFlowFeature::NoMatch3ChainLength);
}

bool MetaScreenTutorialsDriver::LockPlayButton() const {
    return HasQuestBeforeLevels(&StartFlowFeature::MaxTaskTutorialQuestNumber);
}

/// The tasks button and the level button are never locked at the same time.
bool MetaScreenTutorialsDriver::IsTasksButtonLocked() const {
    // Take the new flow with a chain length of 3, one completed quest and no hint to the tasks: a
    // quest that is ready locks the level button and leaves this one free, and without one it's
    // the other way round.
    return goal != Goal::Tasks && !IsFlow(StartFlowType::Match3) && Level() == 1 && CompletedQuests() < 2 &&
           !IsLevelLocked();
}

/// If the game begins with a craft, its quest has started by itself: the second quest is the first that the player
/// chooses.
bool MetaScreenTutorialsDriver::IsTasksTutorialDue() const {
    return IsFirstRoom() && CompletedQuests() == (IsFlow(StartFlowType::Match3) ? 0 : 1);
}

MetaScreenTutorialsDriver::Goal MetaScreenTutorialsDriver::FindGoal() const {
    if (!IsUseNewFlow()) {
        if (Level() > 1) return IsTasksTutorialDue() ? Goal::Tasks : Goal::None;
        return CompletedQuests() == 1 ? Goal::Level : Goal::None;
    }
    // An example with NoMatch3ChainLength 3 and MaxTaskTutorialQuestNumber 1, at level 1 in the
    // first room and with quests ready: 0 completed quests give Tasks, 1 and 2 give None because
    // the level is still locked, 3 give Level, and 4 give None. If no quest is ready, 0 to 2 give
    // Level, since nothing locks the level then.
    if (Level() > 1) return Goal::None;
    if (IsFirstRoom() && LockPlayButton()) return Goal::Tasks;
    if (IsLevelLocked()) return Goal::None;
    return CompletedQuests() <= StartFlowFeature::Instance()->NoMatch3ChainLength ? Goal::Level : Goal::None;
}

bool MetaScreenTutorialsDriver::WillOpenTasks() const {
    if (!IsFirstRoom()) return false;
    if (IsUseNewFlow()) {
        // The window stays closed at exactly NoMatch3ChainLength quests, because the hint then
        // points at the level button: with 3, it opens after 2 and 4 quests but not after 3.
        if (Level() == 1)
            return CompletedQuests() >= 2 && CompletedQuests() != StartFlowFeature::Instance()->NoMatch3ChainLength;
        return Level() <= 3 && !wasAutoShowTaskWindow;
    }
    const bool isFirstDone = IsFlow(StartFlowType::Match3) && CompletedQuests() == 1;
    return Level() >= 2 && Level() < 20 && FindGoal() != Goal::Tasks &&
           (isFirstDone || game.meta.GetQuestsCountReadyToComplete() > 0);
}

bool MetaScreenTutorialsDriver::NeedUseAutoOpenTasksScreen() {
    const bool willOpen = WillOpenTasks();
    // The flag is set after the question, since WillOpenTasks() reads it. At levels 2 and 3 of the
    // new flow, a second call in the same visit therefore returns false.
    wasAutoShowTaskWindow |= willOpen;
    return willOpen;
}

bool MetaScreenTutorialsDriver::IsNeedShowBankRubberyTutorial() const {
    return game.levelKinds.Current().type == Puzzle::Match3::LevelType::Bank && !Match3Progress::Data().BankLevelPlayed;
}

bool MetaScreenTutorialsDriver::IsAboutToTeach() const {
    return IsPending() || IsTasksTutorialDue() || IsTasksButtonLocked() || WillOpenTasks() ||
           IsNeedShowBankRubberyTutorial() ||
           std::ranges::any_of(game.features.GetActiveFeatures<IMetaTutorialProvider>(),
                               &IMetaTutorialProvider::IsTutorialDue);
}

bool MetaScreenTutorialsDriver::IsChainToBreak() const {
    return home.Screen()->LevelButton().Chain().Object().IsActive() && !IsLevelLocked();
}

// --- hints

void MetaScreenTutorialsDriver::Begin() {
    wasAutoShowTaskWindow = false;
    followedGoal = Goal::None;
}

Engine::Routine MetaScreenTutorialsDriver::ShowTutorials(GameState from) {
    const Engine::Ref<MetaScreen> screen(home.Screen());
    if (!screen || (game.ui.Tabs->Served() != screen.Get() && !IsChainToBreak())) co_return;
    if (from == GameState::Quon) { // the object of the craft appears first
        const TutorialLock lock(game.ui);
        co_await Engine::Until([this] { return !quests.IsObjectAppearing(); });
    }
    co_await Engine::Until([this] { return !quests.IsBusy(); }); // it may have been the last quest of the room
    {
        const TutorialLock lock(game.ui);
        co_await Engine::Until([screen] { return !screen->TasksButton().IsFilling(); });
        if (IsChainToBreak())
            co_await Engine::Ask<>([screen](auto done) { screen->LevelButton().Chain().PlayUnlock(done); });
    }
    // RefreshChain() passes Design, which isn't a new visit: that call breaks the chain and
    // refreshes the hint, but opens no window and doesn't wait for the bank level.
    const bool isNewVisit = from != GameState::Design && from != GameState::Merge;
    isLeadingToBank |= isNewVisit;
    Refresh();
    // The last call has a side effect: it counts the window as shown, so it must only be reached
    // when the window can open now.
    if (isNewVisit && !game.ui.Windows->Served() && NeedUseAutoOpenTasksScreen())
        co_await Engine::Ask<>([this](auto done) { quests.ShowWindow({.onClosed = done}); });
    if (!isNewVisit || !IsNeedShowBankRubberyTutorial()) co_return;
    // Everything else waits until the player has been led to the first bank level, and its window is closed again.
    co_await Engine::Until([this] { return !IsNeedShowBankRubberyTutorial() && !game.ui.Windows->Served(); });
}

void MetaScreenTutorialsDriver::RefreshChain() {
    if (IsLevelLocked()) return home.Screen()->LevelButton().SetLocker(true);
    // A routine that is already running breaks the chain itself, so a second one isn't started.
    if (IsChainToBreak() && !entry.IsShowing() && !teaching.IsRunning())
        teaching.Start([this] { return ShowTutorials(GameState::Design); });
}

void MetaScreenTutorialsDriver::Refresh() {
    const MetaScreen* screen = home.Screen();
    if (!screen) return;
    const bool isElsewhere =
        game.ui.Windows->Served() || game.ui.Tabs->Served() != screen || game.states.IsStateSwitching();
    if (entry.IsSettling() || quests.IsBusy() || screen->TasksButton().IsFilling() || IsChainToBreak() || isElsewhere)
        return Show(Goal::None);
    // The hint to the first bank level comes before all others.
    const Goal next = isLeadingToBank && IsNeedShowBankRubberyTutorial() ? Goal::Robbery : FindGoal();
    // A hint that was followed stays away until Begin() clears `followedGoal`, even if its goal is
    // still the next one.
    Show(next == followedGoal ? Goal::None : next);
}

void MetaScreenTutorialsDriver::OnHintFollowed() {
    if (goal == Goal::Robbery) {
        // Saved as soon as the player follows the hint, not at the end of the level. The last wait
        // in ShowTutorials() depends on this value, too.
        Match3Progress::Data().BankLevelPlayed = true;
        Match3Progress::Save();
    }
    followedGoal = goal;
    Show(Goal::None);
}

void MetaScreenTutorialsDriver::ReturnToRoom() const {
    // FindGoal() never returns Goal::Robbery, so the hint to the bank level alone doesn't bring
    // the player back.
    const bool isHintDue = IsPending() && FindGoal() != followedGoal;
    if (isHintDue && game.ui.Tabs->Served() != home.Screen()) game.ui.Tabs->ShowTab("MetaScreen");
}

bool MetaScreenTutorialsDriver::TryShowPromoBriefing(const Engine::Completion<Shown>& done) const {
    if (!IsUseNewFlow() || Level() > 1) return false;
    if (IsLevelLocked()) {
        // Captures the game instead of `this`, since the driver may be gone when the window is
        // answered. The player may have left home by then, so CurrentHome is checked as well.
        NoticeWindow::Open(game.ui, "StartFlowMinigamesInfoWindow", {.answer = [&game = game](bool isAccepted) {
                               if (isAccepted && game.CurrentHome)
                                   game.CurrentHome->ShowQuestsWindow({.queueType = ShowingQueueType::EndOfQueue});
                           }});
        // Reported at once, without waiting for the answer. The briefing below reports only when
        // the player has reacted to it.
        done(Shown::Something);
        return true;
    }
    NoticeWindow::Open(game.ui, "Match3PromoBriefingWindow",
                       {.answer = [done](bool) { done(Shown::Something); },
                        .onAccepted =
                            [&game = game, done] {
                                done(Shown::EndsTheChain);
                                PlayNextLevel(game);
                            }});
    return true;
}

void MetaScreenTutorialsDriver::Show(Goal newGoal) {
    auto* hud = game.ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
    // The exchange has to stay behind the HUD check, or the goal would count as shown without a
    // hint. An unchanged goal leaves the hint and its lock alone.
    if (!hud || std::exchange(goal, newGoal) == newGoal) return; // without the HUD the next Refresh() tries again
    swipeLock.reset();
    if (goal == Goal::None) return hud->Tutorial().Hide();
    // A robbery uses the level button, too; only the text and the extra spot for the vault differ.
    const bool isLevel = goal != Goal::Tasks;
    const char* text = goal == Goal::Robbery ? "metascreen.tutorial.robbery"
                       : isLevel             ? "metascreen.tutorial.level"
                                             : "metascreen.tutorial.tasks";
    swipeLock.emplace(game.ui, isLevel ? "MetaScreenLevelButton" : "MetaScreenTasksButton",
                      InputManager::LockLevel::LockSwipes);
    // Only Refresh() passes a goal other than None, and it has checked that the screen exists.
    const MetaScreen& screen = *home.Screen();
    const Engine::SceneObject& button = isLevel ? screen.LevelButton().Object() : screen.TasksButton().Object();
    std::vector spots{SpotOf(button)};
    // the vault is larger than the button
    const auto* vault = goal == Goal::Robbery ? button.FindChild("Robbery") : nullptr;
    if (vault) spots.push_back(SpotOf(*vault));
    hud->Tutorial().Show({.text = text, .spots = std::move(spots), .look = {.Hand = TutorialHandAnimationType::Tap}});
}

} // namespace Dodi
