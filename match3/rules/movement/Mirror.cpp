/*
 * Makes one object follow another through signals: one component copies cell and offset, the other
 * the release. SetTarget() first drops the old subscriptions, so at most one target is followed at
 * a time.
 */
#include "match3/rules/movement/Mirror.h"

#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void IMirrorMovementCellComponent::SetTarget(ICellObject* newTarget) {
    connections.Clear();
    if (!newTarget) return;
    target = newTarget;
    connections += target->OwnerChanged.Subscribe([this](Cell*, Cell* newCell) {
        // A target that leaves the board has no new cell; the owner then stays where it is.
        if (newCell) newCell->Attach(*Owner());
    });
    auto* ownerMove = Owner()->GetComponent<IMoveCellObjectComponent>();
    const auto* targetMove = target->GetComponent<IMoveCellObjectComponent>();
    // Without a move component on both sides, only the cell is followed.
    if (ownerMove && targetMove)
        connections +=
            targetMove->Changed.Subscribe([ownerMove](const auto& move) { ownerMove->SetOffset(move.Offset()); });
}

void IMirrorLifetimeCellComponent::SetTarget(ICellObject* newTarget) {
    connections.Clear();
    const auto releaseOwner = [owner = Owner()] { owner->Release(); };
    if (newTarget) {
        target = newTarget;
        connections += target->Released.Subscribe(releaseOwner);
    } else if (Owner()->Owner()) {
        game.InternalInvoke(releaseOwner);
    }
}

} // namespace Puzzle::Match3
