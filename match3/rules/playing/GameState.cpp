/*
 * Decides when the level is won or lost. A change of the goals can win at once, unless a lock
 * holds the win back, while a loss is first only announced as concluded. Ticks then wait until the
 * board is stable and its elements are idle, and a second check makes the result final.
 */
#include "match3/rules/playing/GameState.h"

#include "match3/rules/elements/Element.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

// An empty list counts as completed.
bool AreCompleted(std::span<const ILevelObjective* const> objectives) {
    return std::ranges::all_of(
        objectives, [](const ILevelObjective* objective) { return objective->State() == ObjectiveState::Completed; });
}

} // namespace

void IGameStateBoardComponent::OnInit() {
    BoardComponent::OnInit();
    levelObjectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    connections += levelObjectives->Updated.Subscribe([this] { CheckEnd(false); });
    stability = Owner()->GetComponent<IStabilityBoardComponent>();
    connections += stability->BoardStabilityChanged.Subscribe([this](bool isStable) {
        // Tick() may be resting, so it has to be woken to look at the board again.
        isAtRest = isStable;
        Wake();
    });
}

std::span<const ILevelObjective* const> IGameStateBoardComponent::WinObjectives() const {
    return std::as_const(*levelObjectives).ObjectivesToWin();
}

void IGameStateBoardComponent::Tick(DeltaTime) {
    if (!(wasConcluded || isWinHeldBack) || !stability->IsStable()) return Rest();
    // Waits one more tick: what an element has just finished may still change a goal or make the board unstable.
    const bool wasAtRest = std::exchange(isAtRest, !IsAnyElementAtWork());
    // Needs two quiet looks in a row: if an element works in tick 1 and none does in ticks 2 and
    // 3, the check runs in tick 3. A signal that the board became stable counts as the first look.
    if (!isAtRest || !wasAtRest) return;
    // Rests before the check, so that a Wake() caused by the check is not undone.
    Rest();
    CheckEnd(true);
}

bool IGameStateBoardComponent::IsAnyElementAtWork() const {
    for (const Cell& cell : Owner()->AllCells())
        for (const ICellObject* object : cell.Objects())
            if (const auto* element = dynamic_cast<const IElement*>(object); element && element->IsAtWork())
                return true;
    return false;
}

void IGameStateBoardComponent::CheckEnd(bool isBoardDone) {
    // The win is tested first, so a last move that completes both lists wins.
    if (AreCompleted(levelObjectives->ObjectivesToWin())) {
        isWinHeldBack = winLocks.IsLocked();
        if (!wasWin && !isWinHeldBack) ForceWinWithLevelObjectives();
        return;
    }
    if (wasWin || wasLose || !AreCompleted(levelObjectives->ObjectivesToLose())) return;
    if (isBoardDone) return EndWithLoss(GameStateChangeSource::LevelObjectives);
    // The loss is not final yet, because effects still running may reach the goals. The flag is
    // set before the signal, so a handler that calls ContinuePlay() can clear it.
    wasConcluded = true;
    Wake();
    Concluded.Raise(GameStateChangeSource::LevelObjectives);
}

void IGameStateBoardComponent::EndWithWin(GameStateChangeSource source) {
    // Set before the signal, so that updates raised by handlers cannot win a second time.
    wasWin = true;
    Win.Raise(source);
}

void IGameStateBoardComponent::EndWithLoss(GameStateChangeSource source) {
    wasLose = true;
    Lose.Raise(source);
}

void IGameStateBoardComponent::ContinuePlay() {
    // Clears the results, so that later checks can end the level again.
    wasWin = wasConcluded = wasLose = false;
    Continue.Raise();
}

void IGameStateBoardComponent::AddState(StateDigest& digest) const {
    for (const bool flag : {wasWin, wasConcluded, wasLose, isWinHeldBack, winLocks.IsLocked()}) digest.Add(flag);
    if ((wasConcluded || isWinHeldBack) && !wasWin && !wasLose) digest.Add(isAtRest); // else equal to IsStable()
}

} // namespace Puzzle::Match3
