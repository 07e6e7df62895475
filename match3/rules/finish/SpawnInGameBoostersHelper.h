#pragma once

#include "base/Signal.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/geometry/CellPosition.h"

namespace Puzzle {
class Game;
}

namespace Puzzle::Match3 {

/// Sends boosters over all rows of a board, in no order, then over all columns, and so on. The player pays for none.
/// Whoever has it tells it how time passes.
class SpawnInGameBoostersHelper {
public:
    Base::Signal<CellPosition, int /*still to come*/> BoosterSpawned; // it will start there
    Base::Signal<CellPosition> BoosterDestroyed;                      // it has crossed the board to there

    /// Both in milliseconds.
    SpawnInGameBoostersHelper(Game& game, int spawnInterval, int boosterActivateDelay);

    /// Calls `onComplete` when the last one is on its way.
    void Start(int newCount, std::function<void()> newOnComplete);
    void Update(DeltaTime deltaTime);

private:
    void SpawnNext();
    void Launch(CellPosition from, CellPosition to, bool isRow);
    std::vector<int> Shuffled(int lines) const;

    Game& game;
    const DeltaTime spawnInterval, activateDelay;
    std::vector<int> rows, columns; // that wait for theirs
    int count = 0;
    bool isInRows = true, waitsForRest = false;
    DeltaTime time;
    std::function<void()> onComplete;
    ActionScheduler actions;
    Base::Connections flights;
};

} // namespace Puzzle::Match3
