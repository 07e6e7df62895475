#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "meta/screens/MetaScreen.h"

namespace Dodi {

class MainManager;
class MetaScreenTutorialsDriver;
class QuestFlow;

/// Keeps the home screen as things are: what the player has, his tasks, the next level, and how far his room is.
class HomeDisplay final {
public:
    HomeDisplay(MainManager& game, const QuestFlow& quests, MetaScreenTutorialsDriver& tutorials);
    HomeDisplay(const HomeDisplay&) = delete;

    /// Until then there is nothing to refresh.
    void Begin(MetaScreen& newScreen);

    /// Another one is next, or it has changed.
    void RefreshLevel() const;
    void RefreshCounters();
    void RefreshTasks();
    /// All of it, and where newcomers are led.
    void RefreshState();

private:
    void RefreshLives() const;
    void RefreshLocations() const;

    MainManager& game;
    const QuestFlow& quests;
    MetaScreenTutorialsDriver& tutorials;
    Engine::Ref<MetaScreen> screen;
    int shownTasks = -1; // that are done
    Engine::OwnRoutine ticking;
    Base::Connections events;
};

} // namespace Dodi
