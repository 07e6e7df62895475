#include "match3/rules/movement/Mirror.h"

#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void IMirrorMovementCellComponent::SetTarget(ICellObject* newTarget) {
    connections.Clear();
    if (!newTarget) return;
    target = newTarget;
    connections += target->OwnerChanged.Subscribe([this](Cell*, Cell* newCell) {
        if (newCell) newCell->Attach(*Owner());
    });
    auto* own = Owner()->GetComponent<IMoveCellObjectComponent>();
    const auto* its = target->GetComponent<IMoveCellObjectComponent>();
    if (own && its) connections += its->Changed.Subscribe([own](const auto& move) { own->SetOffset(move.Offset()); });
}

void IMirrorLifetimeCellComponent::SetTarget(ICellObject* newTarget) {
    connections.Clear();
    const auto leave = [owner = Owner()] { owner->Release(); };
    if (newTarget) {
        target = newTarget;
        connections += target->Released.Subscribe(leave);
    } else if (Owner()->Owner()) {
        game.InternalInvoke(leave);
    }
}

} // namespace Puzzle::Match3
