#pragma once

#include "base/Signal.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class Home;
class MainManager;
class MetaEntry;
class QuestFlow;
class StartFlowFeature;
enum class GameState;
enum class Shown;

/// Leads newcomers at home: from their first level to their first task, or the other way where the game begins with
/// tasks. Later it leads them to their first bank.
class MetaScreenTutorialsDriver final {
public:
    MetaScreenTutorialsDriver(MainManager& game, const Home& home, QuestFlow& quests, const MetaEntry& entry);
    MetaScreenTutorialsDriver(const MetaScreenTutorialsDriver&) = delete;
    ~MetaScreenTutorialsDriver();

    /// The player comes home.
    void Begin();
    /// He has seen what is new, and is led to what comes next.
    Engine::Routine ShowTutorials(GameState from);
    /// Points at what is to be done next, while nothing else is going on.
    void Refresh();
    /// First he sees his house: until then a chain lies over the level.
    void RefreshChain();
    /// He has gone to the level, and may turn back and do something else: he is told only once each time.
    void Follow();
    /// He has done something, and has turned to another tab before he could be led on.
    void BringBack() const;
    /// What newcomers see in place of the window before a level. False when there is no such thing any more.
    bool TryShowPromoBriefing(const Engine::Completion<Shown>& turn) const;

    /// Some newcomers do tasks before their first level.
    static bool IsUseNewFlow();
    /// A chain lies over the next level. In the beginning it does not even say why.
    bool IsLevelLocked() const;
    bool LockPlayButton() const;
    /// First he plays a level: there is nothing yet that he could do with the tasks.
    bool IsTasksButtonLocked() const;
    /// He is to be led somewhere, now or as soon as all else has been shown.
    bool IsPending() const { return FindGoal() != Goal::None; }
    /// The same, or his tasks open by themselves, or a feature has something to teach.
    bool IsAboutToTeach() const;
    /// He chooses his first task, and is shown how.
    bool IsTasksTutorialDue() const;
    /// In the first room the tasks open by themselves.
    bool WillOpenTasks() const;
    /// The next level is the first in which a bank can be robbed, and he is told so before he goes there.
    bool IsNeedShowBankRubberyTutorial() const;

private:
    enum class Goal { None, Tasks, Level, Robbery };
    Goal FindGoal() const;
    /// A newcomer has done fewer tasks than that before his first level, and can pay for the next.
    bool IsAtTasks(int StartFlowFeature::*count) const;
    /// He has done what was to be done before the level.
    bool IsChainToBreak() const;
    /// The tasks open by themselves now: it may hold only once.
    bool NeedUseAutoOpenTasksScreen();
    void Show(Goal newGoal);
    /// While something is shown that leads to the next step, nothing can be touched.
    void SetUiLock(bool isLocked) const;
    int Level() const;
    bool IsFirstRoom() const;
    int Done() const;

    MainManager& game;
    const Home& home;
    QuestFlow& quests;
    const MetaEntry& entry;
    Goal goal = Goal::None, followed = Goal::None;
    bool wasAutoShowTaskWindow = false;
    bool isLeadingToBank = false; // not when he only comes from the merge board or another room
    Engine::OwnRoutine teaching;
    Base::Connections events;
};

} // namespace Dodi
