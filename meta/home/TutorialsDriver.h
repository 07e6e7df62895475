#pragma once

#include "base/Signal.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace Dodi {

class Home;
class MainManager;
class MetaEntry;
class QuestFlow;
class StartFlowFeature;
enum class GameState;
enum class Shown;

/// Guides newcomers at home by pointing at buttons: from their first level to the first quest, or the other way round
/// if the game begins with quests. Later it points at the first bank level: a level with a robbery (LevelType::Bank),
/// not the bank that sells coins.
class MetaScreenTutorialsDriver final {
public:
    MetaScreenTutorialsDriver(MainManager& game, const Home& home, QuestFlow& quests, const MetaEntry& entry);
    MetaScreenTutorialsDriver(const MetaScreenTutorialsDriver&) = delete;
    ~MetaScreenTutorialsDriver();

    /// Called when the home screen has become visible.
    void Begin();
    /// Runs the tutorials that follow the news.
    Engine::Routine ShowTutorials(GameState from);
    /// Points at the button that the player should press next, or at none while something else is going on.
    void Refresh();
    /// Updates the chain that locks the level button. An unlocked chain breaks as soon as the player can see it.
    void RefreshChain();
    /// Called when the player starts the level. The hint disappears, and isn't repeated during this visit.
    void OnHintFollowed();
    /// Returns to the tab with the room if the player has left it although the next hint is due.
    void ReturnToRoom() const;
    /// Shows newcomers a simpler window instead of the one before a level. Returns false after the first level, and
    /// always if the game doesn't begin with quests.
    bool TryShowPromoBriefing(const Engine::Completion<Shown>& done) const;

    /// True if the player does quests before the first level.
    static bool IsUseNewFlow();
    /// True while a chain locks the level button, because quests come first. A touch on the button opens a window that
    /// explains this. While LockPlayButton() is true as well, only the chain moves.
    bool IsLevelLocked() const;
    bool LockPlayButton() const;
    /// True while the player has to play a level first.
    bool IsTasksButtonLocked() const;
    /// True if there is a button to point at, now or when everything else has been shown.
    bool IsPending() const { return FindGoal() != Goal::None; }
    /// Like IsPending(), but also true if the tasks window will open by itself, or a feature has a tutorial.
    bool IsAboutToTeach() const;
    /// True if the tasks window should show how to choose a quest.
    bool IsTasksTutorialDue() const;
    /// True if the tasks window opens by itself, as it does in the first room.
    bool WillOpenTasks() const;
    /// True if the next level is a bank level, and the tutorial has never led the player to one.
    bool IsNeedShowBankRubberyTutorial() const;

private:
    enum class Goal { None, Tasks, Level, Robbery };
    Goal FindGoal() const;
    /// True before the first level, if the player has completed fewer quests than `questCount` and can pay for another
    /// one.
    bool HasQuestBeforeLevels(int StartFlowFeature::*questCount) const;
    /// True if the chain is still shown, although the level is no longer locked.
    bool IsChainToBreak() const;
    /// Like WillOpenTasks(), but remembers the answer, since some players see the window only once per visit.
    bool NeedUseAutoOpenTasksScreen();
    void Show(Goal newGoal);
    int Level() const;
    bool IsFirstRoom() const;
    int CompletedQuests() const;

    MainManager& game;
    const Home& home;
    QuestFlow& quests;
    const MetaEntry& entry;
    Goal goal = Goal::None, followedGoal = Goal::None;
    std::optional<InputLock> swipeLock; // while it points at a button
    bool wasAutoShowTaskWindow = false;
    bool isLeadingToBank = false; // set when the player comes home, except from the merge board or another room
    Engine::OwnRoutine teaching;
    Base::Connections events;
};

} // namespace Dodi
