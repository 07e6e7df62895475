#include "match3/rules/spawning/AutoBalance.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/playing/GameState.h"

#include <cmath>

namespace Puzzle::Match3 {

void IAutoBalanceBoardComponent::OnInit() {
    BoardComponent::OnInit();
    if (game.IsEditorMode()) return;
    Board& board = *Owner();
    auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) return;
    if (objectives->BonusLevelObjective()) IsEnabled = false;
    moves = objectives->UserActionObjective();
    if (moves) {
        allMoves = movesLeft = moves->InitialValue();
        connections += moves->Updated.Subscribe([this](auto&, auto*) { OnMovesChanged(); });
    }
    for (const ILevelObjective* goal : objectives->ObjectivesToWin()) goals.emplace_back(game, *goal);

    connections +=
        board.GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe([this](bool isStable) {
            if (IsEnabled && isStable && needsUpdate) UpdateBalance();
        });
    if (auto* gameState = board.GetComponent<IGameStateBoardComponent>())
        connections += gameState->Win.Subscribe([this](auto) {
            isWon = true;
            UpdateBalance();
        });
}

void IAutoBalanceBoardComponent::SetLevelAttempts(int value) {
    levelAttempts = value;
    UpdateBalance();
}

void IAutoBalanceBoardComponent::OnMovesChanged() {
    const int left = moves->Progress();
    if (!IsEnabled || left == movesLeft) return;
    if (left > movesLeft) {
        allMoves += left - movesLeft;
    } else {
        if (needsUpdate) UpdateBalance();
        if (++movesSinceUpdate >= moves->InitialValue() / 10) {
            movesSinceUpdate = 0;
            needsUpdate = true;
        }
    }
    movesLeft = left;
}

void IAutoBalanceBoardComponent::UpdateBalance() {
    needsUpdate = false;
    for (ObjectiveCounter& goal : goals) goal.Update();
    const int balance = isWon ? -1 : Compare();
    if (std::exchange(currentBalance, balance) != balance) BalanceChanged.Raise();
}

int IAutoBalanceBoardComponent::Compare() const {
    int all = 0, left = 0;
    for (const ObjectiveCounter& goal : goals) {
        all += goal.InitialCount();
        left += goal.Count();
    }
    if (!all || !allMoves) return 0;
    const float shareOfMoves = static_cast<float>(moves->Progress()) / static_cast<float>(allMoves),
                shareOfGoals = static_cast<float>(left) / static_cast<float>(all);
    const int neutral = 2 / all; // integer division: 0 if more than two are to be collected
    if (std::abs(shareOfMoves - shareOfGoals) <= static_cast<float>(neutral)) return 0;
    return shareOfMoves > shareOfGoals ? -1 : 1;
}

std::shared_ptr<IBoardComponentData> AutoBalanceBoardComponentFeature::DefaultData() const {
    auto data = std::make_shared<AutoBalanceBoardComponentData>();
    data->BalanceElement = DefaultBalanceElement;
    data->PositiveBalanceStep = DefaultPositiveBalanceStep;
    return data;
}

} // namespace Puzzle::Match3
