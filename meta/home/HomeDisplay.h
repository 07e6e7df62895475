#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "meta/screens/MetaScreen.h"

namespace Dodi {

class MainManager;
class MetaScreenTutorialsDriver;
class QuestFlow;

/// Keeps the home screen up to date: currencies, lives, tasks, the next level, and the progress of the rooms.
class HomeDisplay final {
public:
    HomeDisplay(MainManager& game, const QuestFlow& quests, MetaScreenTutorialsDriver& tutorials);
    HomeDisplay(const HomeDisplay&) = delete;

    /// Sets the screen to update. Before that, all functions do nothing.
    void Begin(MetaScreen& newScreen);

    /// Updates the level button, after another level is next or the level has changed.
    void RefreshLevel() const;
    void RefreshCounters();
    void RefreshTasks();
    /// Updates everything, including the tutorials for newcomers.
    void RefreshState();
    /// Hides all counters and buttons until Show() is called.
    void Hide();
    void Show();

private:
    /// Updates the labels of the level button, including the number of additional moves.
    void RefreshMoves() const;
    /// Does nothing while new lives are still to fly to the counter.
    void RefreshLives() const;
    void ShowLives() const;
    void RefreshLocations() const;

    MainManager& game;
    const QuestFlow& quests;
    MetaScreenTutorialsDriver& tutorials;
    Engine::Ref<MetaScreen> screen;
    bool isHidden = false;
    int shownTasks = -1; // number of completed quests on the tasks button; -1 = not shown yet
    Engine::OwnRoutine ticking, livesChange;
    Base::Connections events;
};

} // namespace Dodi
