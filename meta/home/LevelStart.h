#pragma once

#include "app/features/Hooks.h"
#include "base/Signal.h"

namespace Dodi {

class LevelBriefingWindow;
class MainManager;
class MetaScreen;

/// The next one, from home or from the merge board. Does nothing for who is on his way already.
void StartLevel(MainManager& game, Engine::Completion<Shown> turn = {});

/// At once: he has seen all that comes before it.
void PlayNextLevel(MainManager& game);

/// The player wants to play, from a window of a feature: that goes, and the way to the level is a part of its turn.
void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn);

/// Something can't be done without a network: the windows go, and home says so.
void ShowNoInternetText(MainManager& game);

/// The way from home into the next level: what that is like, the window before it, and what keeps the player from it.
class LevelStart final {
public:
    explicit LevelStart(MainManager& game) : game(game) {}

    /// Another one may be next.
    void Refresh(MetaScreen& screen);
    /// Whether events count double, and what else the next level has.
    void RefreshLabels(MetaScreen& screen) const;

    void TryStart(const MetaScreen& screen, Engine::Completion<Shown> turn = {});

private:
    void ShowBoosterTutorial(LevelBriefingWindow& window);

    MainManager& game;
    Base::Connections windowEvents;
};

} // namespace Dodi
