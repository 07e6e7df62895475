/*
 * Decides whether the player is ahead of or behind the level's goals. OnInit() collects the goals
 * and subscribes to moves, stability and the win. Spent moves are counted in OnMovesChanged(),
 * which from time to time requests an update through `needsUpdate`. The next stable board or the
 * next spent move, whichever comes first, then carries it out in UpdateBalance(). A win and
 * SetLevelAttempts() update at once, even while IsEnabled is false.
 */
#include "match3/rules/spawning/AutoBalance.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/playing/GameState.h"

#include <cmath>

namespace Puzzle::Match3 {

void IAutoBalanceBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // In the editor nothing is collected, so Compare() finds no goals and gives 0.
    if (game.IsEditorMode()) return;
    Board& board = *Owner();
    auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) return;
    if (objectives->BonusLevelObjective()) IsEnabled = false;
    moves = objectives->UserActionObjective();
    if (moves) {
        totalMoves = remainingMoves = moves->InitialValue();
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
    const int newRemainingMoves = moves->Progress();
    if (!IsEnabled || newRemainingMoves == remainingMoves) return;
    if (newRemainingMoves > remainingMoves) {
        // Added moves raise the total as well, so the fraction of moves left in Compare() cannot
        // exceed 1 because of them.
        totalMoves += newRemainingMoves - remainingMoves;
    } else {
        if (needsUpdate) UpdateBalance();
        // Integer division: with 25 initial moves, every second decrease requests an update. With
        // fewer than 20, each one does.
        if (++movesSinceUpdate >= moves->InitialValue() / 10) {
            movesSinceUpdate = 0;
            needsUpdate = true;
        }
    }
    remainingMoves = newRemainingMoves;
}

void IAutoBalanceBoardComponent::UpdateBalance() {
    needsUpdate = false;
    for (ObjectiveCounter& goal : goals) goal.Update();
    // After a win the goals no longer matter: each later update gives -1, too.
    const int balance = isWon ? -1 : Compare();
    if (std::exchange(currentBalance, balance) != balance) BalanceChanged.Raise();
}

int IAutoBalanceBoardComponent::Compare() const {
    int total = 0, remaining = 0;
    for (const ObjectiveCounter& goal : goals) {
        total += goal.InitialCount();
        remaining += goal.Count();
    }
    // Without a move objective `totalMoves` stays 0, so this check also keeps `moves` from being
    // used while it is null.
    if (!total || !totalMoves) return 0;
    const float fractionOfMoves = static_cast<float>(moves->Progress()) / static_cast<float>(totalMoves),
                fractionOfGoals = static_cast<float>(remaining) / static_cast<float>(total);
    const int neutral = 2 / total; // integer division: 0 if more than two are to be collected
    // Example: 10 of 20 moves and 12 of 30 items are left. 0.5 is more than 0.4 and `neutral` is
    // 0, so the result is -1. With one or two items in total, `neutral` is 2 or 1, and fractions
    // between 0 and 1 always give 0.
    if (std::abs(fractionOfMoves - fractionOfGoals) <= static_cast<float>(neutral)) return 0;
    return fractionOfMoves > fractionOfGoals ? -1 : 1;
}

std::shared_ptr<IBoardComponentData> AutoBalanceBoardComponentFeature::DefaultData() const {
    auto data = std::make_shared<AutoBalanceBoardComponentData>();
    data->BalanceElement = DefaultBalanceElement;
    data->PositiveBalanceStep = DefaultPositiveBalanceStep;
    return data;
}

} // namespace Puzzle::Match3
