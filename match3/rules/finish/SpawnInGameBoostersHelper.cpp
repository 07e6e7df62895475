/*
 * Sends a given number of line boosters over the board, one line at a time. Update() drives it
 * all: it decides when the next line is due, SpawnNext() picks and announces the line, and a
 * delayed action calls Launch(). Update() must go on after the completion callback, because the
 * last launch is still waiting then.
 */
#include "match3/rules/finish/SpawnInGameBoostersHelper.h"

#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/movement/Stability.h"
#include "puzzle/game/Game.h"

#include <numeric>
#include <utility>

namespace Puzzle::Match3 {

SpawnInGameBoostersHelper::SpawnInGameBoostersHelper(Game& game, int spawnInterval, int boosterActivateDelay)
    : game(game), spawnInterval(spawnInterval), activateDelay(boosterActivateDelay),
      rows(Shuffled(game.Board().Height())), columns(Shuffled(game.Board().Width())) {}

std::vector<int> SpawnInGameBoostersHelper::Shuffled(int lines) const {
    std::vector<int> indexes(static_cast<std::size_t>(lines));
    std::iota(indexes.begin(), indexes.end(), 0);
    game.RandomShuffle(indexes);
    return indexes;
}

void SpawnInGameBoostersHelper::Start(int count, std::function<void()> newOnComplete) {
    remainingCount = count;
    // Lines left over from an earlier call stay in their lists, so a new call goes on with those.
    isRowNext = true;
    onComplete = std::move(newOnComplete);
}

void SpawnInGameBoostersHelper::Update(DeltaTime deltaTime) {
    // Taken before the actions run, so the tick that launches the last booster of a round does not
    // count as rest yet.
    const bool isAtRest = actions.IsEmpty() && game.Board().GetComponent<IStabilityBoardComponent>()->IsStable();
    isWaitingForRest = isWaitingForRest && !isAtRest;
    actions.Update(deltaTime);
    // Time also adds up during the wait for rest, so the next round can start at once afterwards.
    if (remainingCount > 0) timeSinceSpawn += deltaTime;
    if (remainingCount > 0 && timeSinceSpawn > spawnInterval && !isWaitingForRest) SpawnNext();
    if (remainingCount < 1 && onComplete) std::exchange(onComplete, nullptr)();
}

void SpawnInGameBoostersHelper::SpawnNext() {
    const int width = game.Board().Width(), height = game.Board().Height();
    const bool isRow = isRowNext;
    std::vector<int>& lines = isRow ? rows : columns;
    const int line = lines.back();
    lines.pop_back();
    // On a board 9 wide and 8 high, row 3 runs from (0, 3) to (8, 3) and column 3 from (3, 7) to
    // (3, 0).
    const CellPosition from = isRow ? CellPosition{0, line} : CellPosition{line, height - 1};
    const CellPosition to = isRow ? CellPosition{width - 1, line} : CellPosition{line, 0};
    --remainingCount;
    timeSinceSpawn = {};
    actions.AddAction((isRow ? "InGame_H_" : "InGame_V_") + std::to_string(remainingCount), activateDelay,
                      [=, this] { Launch(from, to, isRow); });
    // The list is refilled as soon as it is empty, so back() above finds a line.
    if (lines.empty()) {
        lines = Shuffled(isRow ? height : width);
        isRowNext = !isRow;
        isWaitingForRest = true;
    }
    BoosterSpawned.Raise(from, remainingCount);
}

void SpawnInGameBoostersHelper::Launch(CellPosition from, CellPosition to, bool isRow) {
    Board& board = game.Board();
    ILineBooster* booster = nullptr;
    if (isRow)
        booster = board.GetComponent<IHorizontalBoosterBoardComponent>();
    else
        booster = board.GetComponent<IVerticalBoosterBoardComponent>();
    // The line was already announced, so listeners cannot count on one BoosterDestroyed for each
    // BoosterSpawned.
    if (!booster) return;
    board.GetComponent<IInGameBoostersBoardComponent>()->SetInfinityBooster({booster->BoosterType()});
    if (const auto* bullet = booster->ActivateBooster(from, !isRow))
        flights += bullet->Died.SubscribeOnce([this, to] { BoosterDestroyed.Raise(to); });
}

} // namespace Puzzle::Match3
