/*
 * Moves the board through the phases of a turn. A move that was really played starts the turn, the
 * locks decide how long it lasts, and the board's stability decides whether it ends in rest or in
 * a cascade. Two paths change the status: ticks end the turn, and stability signals start or
 * finish the cascade.
 */
#include "match3/rules/playing/BoardStatus.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

#include <utility>

namespace Puzzle::Match3 {

void IBoardStatusBoardComponent::OnInit() {
    BoardComponent::OnInit();
    connections +=
        Owner()->GetComponent<ILevelObjectivesBoardComponent>()->MoveSpend.Subscribe([this](int, bool isPlayed) {
            if (isPlayed) BeginTurn();
        });
    stability = Owner()->GetComponent<IStabilityBoardComponent>();
    connections += stability->BoardStabilityChanged.Subscribe([this](bool isStable) { OnStabilityChanged(isStable); });
}

void IBoardStatusBoardComponent::SwitchStatus(BoardStatus newStatus) {
    if (newStatus == status) return;
    const BoardStatus oldStatus = std::exchange(status, newStatus);
    // Tick() rests in DoNothing and Cascade, so each change must wake it. The new status is stored
    // before the signal, so handlers that read Status() already see it.
    Wake();
    StatusChanged.Raise(oldStatus, newStatus);
    Debug::Log([&] { return "SwitchStatus: " + Base::NameOf(newStatus); });
}

void IBoardStatusBoardComponent::Tick(DeltaTime) {
    if (status == BoardStatus::PlayerTurnEnd)
        SwitchStatus(stability->IsStable() ? BoardStatus::DoNothing : BoardStatus::Cascade);
    else if (status != BoardStatus::PlayerTurn)
        Rest();
    else if (!locks.IsLocked())
        SwitchStatus(BoardStatus::PlayerTurnEnd);
}

void IBoardStatusBoardComponent::BeginTurn() {
    // Closes a turn that still runs, so listeners see its end. Without this, SwitchStatus() would
    // ignore the new turn, since the status would be equal.
    if (status == BoardStatus::PlayerTurn) SwitchStatus(BoardStatus::PlayerTurnEnd);
    SwitchStatus(BoardStatus::PlayerTurn);
}

// Changes during PlayerTurn are ignored here; Tick() asks for the stability itself once the turn
// has ended.
void IBoardStatusBoardComponent::OnStabilityChanged(bool isStable) {
    if (status == BoardStatus::PlayerTurnEnd && !isStable)
        SwitchStatus(BoardStatus::Cascade);
    else if (status == BoardStatus::Cascade && isStable)
        SwitchStatus(BoardStatus::DoNothing);
}

void IBoardStatusBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(status));
    digest.Add(locks.IsLocked());
}

} // namespace Puzzle::Match3
