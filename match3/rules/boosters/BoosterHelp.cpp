/*
 * Decides when to suggest a booster and which one, and reports it through two signals. OnInit()
 * looks up the game state and the goals, then subscribes to the board status, the booster
 * selection and the end of the game. SuggestBooster() counts everything anew on each call and
 * remembers nothing about an earlier suggestion.
 */
#include "match3/rules/boosters/BoosterHelp.h"

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/BoardStatus.h"
#include "match3/rules/playing/GameState.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

void IBoosterHelpHighlightingBoardComponent::OnInit() {
    BoardComponent::OnInit();
    const Board& board = game.Board();
    gameState = board.GetComponent<IGameStateBoardComponent>();
    objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    connections +=
        board.GetComponent<IBoardStatusBoardComponent>()->StatusChanged.Subscribe([this](BoardStatus, BoardStatus now) {
            if (now == BoardStatus::DoNothing) SuggestBooster();
        });
    connections +=
        board.GetComponent<IInGameBoostersBoardComponent>()->BoosterSelected.Subscribe([this](BoosterChoice choice) {
            // Selecting a booster withdraws the suggestion. Clearing the selection checks at once
            // whether a new one is due, without waiting for the next change of the board status.
            if (choice.HasSelected())
                OnDisableBoosterHelp.Raise();
            else
                SuggestBooster();
        });
    for (auto* signal : {&gameState->Win, &gameState->Lose, &gameState->Concluded})
        connections += signal->Subscribe([this](auto) { OnDisableBoosterHelp.Raise(); });
}

/// Suggests the line booster for the row or column with the most pieces that goals ask for. If that is only one piece,
/// or if the goals need no more than two, suggests the hammer.
void IBoosterHelpHighlightingBoardComponent::SuggestBooster() {
    using enum InGameBoosterType;
    const ILevelObjective* moves = objectives->UserActionObjective();
    if (!moves || moves->Progress() > feature.MovesToEnableHelp.Value() || !gameState->IsPlaying()) return;

    const Board& board = game.Board();
    const auto goals = objectives->ObjectivesToWin();
    const auto isWanted = [&](const Cell& cell) {
        // A cell counts once, however many of its objects are wanted.
        for (const ICellObject* object : cell.Objects())
            if (std::ranges::any_of(goals, [&](auto* goal) { return goal->IsNeedCollect(object->GetData()); }))
                return true;
        return false;
    };
    std::vector<int> rows(static_cast<std::size_t>(board.Height())), columns(static_cast<std::size_t>(board.Width()));
    for (const Cell& cell : board.AllCells())
        if (isWanted(cell)) {
            ++rows[static_cast<std::size_t>(cell.Position().Y)];
            ++columns[static_cast<std::size_t>(cell.Position().X)];
        }
    // Needs 64 bits: two goals with the highest int already add up to 4294967294.
    std::int64_t remainingCount = 0; // a goal for all pieces of an unlimited kind has the highest int
    for (const ILevelObjective* goal : goals) remainingCount += goal->Progress();

    const int row = std::ranges::max(rows), column = std::ranges::max(columns);
    const bool isSingleEnough = std::max(row, column) == 1 || remainingCount == 1 || remainingCount == 2;
    // A tie goes to the row: with ten pieces remaining, 3 in the best row and 3 in the best column
    // give Horizontal, but 2 against 3 give Vertical.
    OnEnableBoosterHelp.Raise(isSingleEnough ? Single : row >= column ? Horizontal : Vertical);
}

} // namespace Puzzle::Match3
