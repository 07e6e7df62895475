#pragma once

#include "engine/scene/Ref.h"

namespace Dodi {

class MainManager;
class MetaHudScreen;
class MetaScreen;
class StartFlowFeature;

/// Leads newcomers at home: from their first level to their first task, or the other way where the game begins with
/// tasks.
class MetaScreenTutorialsDriver {
public:
    explicit MetaScreenTutorialsDriver(MainManager& game) : game(game) {}
    ~MetaScreenTutorialsDriver() { Show(Goal::None); }

    /// The player comes home.
    void Begin() {
        wasAutoShowTaskWindow = false;
        followed = Goal::None;
    }
    /// Points at what is to be done next. On the way to a new kind of level nobody else leads.
    void Refresh(MetaScreen& newScreen, bool isFirstRobbery);
    /// Nobody leads any more, until the next refresh.
    void Hide() { Show(Goal::None); }
    /// He has gone there, and may turn back and do something else: he is told only once each time.
    void Follow() {
        followed = goal;
        Hide();
    }

    /// Some newcomers do tasks before their first level.
    static bool IsUseNewFlow();
    /// A chain lies over the next level. In the beginning it does not even say why.
    bool IsLevelLocked() const;
    bool LockPlayButton() const;
    /// First he plays a level: there is nothing yet that he could do with the tasks.
    bool IsTasksButtonLocked() const;
    /// He is to be led somewhere, now or as soon as all else has been shown.
    bool IsPending() const { return FindGoal() != Goal::None; }
    /// The same, now: he has not gone there yet.
    bool IsToFollow() const { return IsPending() && FindGoal() != followed; }
    /// He chooses his first task, and is shown how.
    bool IsTasksTutorialDue() const;
    /// In the first room the tasks open by themselves.
    bool WillOpenTasks() const;
    /// The same, when they do: it may hold only once.
    bool NeedUseAutoOpenTasksScreen();

private:
    enum class Goal { None, Tasks, Level, Robbery };
    Goal FindGoal() const;
    /// A newcomer has done fewer tasks than that before his first level, and can pay for the next.
    bool IsAtTasks(int StartFlowFeature::*count) const;
    void Show(Goal newGoal);
    int Level() const;
    bool IsFirstRoom() const;
    int Done() const;

    MainManager& game;
    Engine::Ref<MetaScreen> screen;
    Goal goal = Goal::None, followed = Goal::None;
    bool wasAutoShowTaskWindow = false;
};

} // namespace Dodi
