#pragma once

#include "base/Signal.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/geometry/CellPosition.h"

namespace Puzzle {
class Game;
}

namespace Puzzle::Match3 {

/// Sends free boosters over the board: over all rows in random order, then over all columns, then over the rows again.
/// The owner must call Update() in each tick. The game itself does not use this class.
class SpawnInGameBoostersHelper {
public:
    Base::Signal<CellPosition, int /*still to come*/> BoosterSpawned; // a booster will start at this cell
    Base::Signal<CellPosition> BoosterDestroyed;                      // a booster has ended at this cell

    /// Both times are in milliseconds.
    SpawnInGameBoostersHelper(Game& game, int spawnInterval, int boosterActivateDelay);

    /// Sends `count` boosters. Calls `newOnComplete` when the last one has been announced by BoosterSpawned.
    void Start(int count, std::function<void()> newOnComplete);
    void Update(DeltaTime deltaTime);

private:
    void SpawnNext();
    void Launch(CellPosition from, CellPosition to, bool isRow);
    std::vector<int> Shuffled(int lines) const;

    Game& game;
    const DeltaTime spawnInterval, activateDelay;
    std::vector<int> rows, columns; // still without a booster in this round
    int remainingCount = 0;
    bool isRowNext = true;
    bool isWaitingForRest = false; // between a round of rows and one of columns, until the board is at rest
    DeltaTime timeSinceSpawn;
    std::function<void()> onComplete;
    ActionScheduler actions;
    Base::Connections flights;
};

} // namespace Puzzle::Match3
