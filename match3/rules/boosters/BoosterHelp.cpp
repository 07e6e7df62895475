#include "match3/rules/boosters/BoosterHelp.h"

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/BoardStatus.h"
#include "match3/rules/playing/GameState.h"

#include <algorithm>
#include <vector>

namespace Puzzle::Match3 {

void IBoosterHelpHighlightingBoardComponent::OnInit() {
    BoardComponent::OnInit();
    const Board& board = game.Board();
    gameState = board.GetComponent<IGameStateBoardComponent>();
    objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    connections +=
        board.GetComponent<IBoardStatusBoardComponent>()->StatusChanged.Subscribe([this](BoardStatus, BoardStatus now) {
            if (now == BoardStatus::DoNothing) Propose();
        });
    connections += board.GetComponent<IInGameBoostersBoardComponent>()->BoosterSelected.Subscribe(
        [this](BoosterChoice choice) { choice.HasSelected() ? OnDisableBoosterHelp.Raise() : Propose(); });
    for (auto* end : {&gameState->Win, &gameState->Lose, &gameState->Concluded})
        connections += end->Subscribe([this](auto) { OnDisableBoosterHelp.Raise(); });
}

void IBoosterHelpHighlightingBoardComponent::Propose() {
    using enum InGameBoosterType;
    const ILevelObjective* moves = objectives->UserActionObjective();
    if (!moves || moves->Progress() > feature.MovesToEnableHelp.Value() || !gameState->IsPlaying()) return;

    const Board& board = game.Board();
    const auto goals = objectives->ObjectivesToWin();
    const auto isWanted = [&](const Cell& cell) {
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
    int toCollect = 0;
    for (const ILevelObjective* goal : goals) toCollect += goal->Progress();

    const int row = std::ranges::max(rows), column = std::ranges::max(columns);
    const bool isOneEnough = std::max(row, column) == 1 || toCollect == 1 || toCollect == 2;
    OnEnableBoosterHelp.Raise(isOneEnough ? Single : row >= column ? Horizontal : Vertical);
}

} // namespace Puzzle::Match3
