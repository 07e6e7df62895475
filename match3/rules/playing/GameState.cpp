#include "match3/rules/playing/GameState.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

bool AreCompleted(std::span<const ILevelObjective* const> objectives) {
    return std::ranges::all_of(
        objectives, [](const ILevelObjective* objective) { return objective->State() == ObjectiveState::Completed; });
}

} // namespace

void IGameStateBoardComponent::OnInit() {
    BoardComponent::OnInit();
    levelObjectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    connections += levelObjectives->Updated.Subscribe([this] { Decide(); });
    stability = Owner()->GetComponent<IStabilityBoardComponent>();
    connections += stability->BoardStabilityChanged.Subscribe([this](bool isStable) {
        if ((wasConcluded || isWinHeldBack) && isStable) Decide();
    });
}

std::span<const ILevelObjective* const> IGameStateBoardComponent::WinObjectives() const {
    return std::as_const(*levelObjectives).ObjectivesToWin();
}

void IGameStateBoardComponent::Decide() {
    if (AreCompleted(levelObjectives->ObjectivesToWin())) {
        isWinHeldBack = winLocks.IsLocked();
        if (!wasWin && !isWinHeldBack) ForceWinWithLevelObjectives();
        return;
    }
    if (wasWin || wasLose || !AreCompleted(levelObjectives->ObjectivesToLose())) return;
    if (stability->IsStable()) return EndWithLoss(GameStateChangeSource::LevelObjectives);
    wasConcluded = true;
    Concluded.Raise(GameStateChangeSource::LevelObjectives);
}

void IGameStateBoardComponent::EndWithWin(GameStateChangeSource source) {
    wasWin = true;
    Win.Raise(source);
}

void IGameStateBoardComponent::EndWithLoss(GameStateChangeSource source) {
    wasLose = true;
    Lose.Raise(source);
}

void IGameStateBoardComponent::ContinuePlay() {
    wasWin = wasConcluded = wasLose = false;
    Continue.Raise();
}

void IGameStateBoardComponent::AddState(StateDigest& digest) const {
    for (const bool flag : {wasWin, wasConcluded, wasLose, isWinHeldBack, winLocks.IsLocked()}) digest.Add(flag);
}

} // namespace Puzzle::Match3
