/*
 * Turns lost health into released pieces and lets those pieces die in their cell. Fill()
 * subscribes to the damage, and OnHit() then walks down from the old health to the new one, point
 * by point.
 */
#include "match3/rules/mechanisms/FilledBox.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void IGoalToken::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ICellObject::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner || !IsUsedUp(oldOwner)) return;
    game.InternalInvoke([this] {
        // The piece may already have been released when this call runs.
        if (!IsReleased()) Die();
    });
}

void IFilledBox::Fill(const IHealthCellObjectComponent& component, int newPieceCount) {
    health = component.Health();
    pieceCount = newPieceCount;
    connections += component.DamageApplied.Subscribe([this](const auto& hit, auto&) { OnHit(hit.Health()); });
}

void IFilledBox::OnHit(int newHealth) {
    auto& seekerTarget = *GetComponent<IRichSeekerTargetCellObjectComponent>();
    bool isFirstPoint = true;
    while (health > newHealth) {
        if (!isFirstPoint) seekerTarget.ShowNextLayer(); // the component itself does this once for each hit
        isFirstPoint = false;
        // With 9 health and 8 pieces, the step from 9 releases nothing and the step from 8 the
        // first piece.
        if (health <= pieceCount)
            if (ICellObject* piece = game.Factory().Build(*MakePiece())) Owner()->Attach(*piece);
        --health;
    }
}

void IFilledBox::AddState(StateDigest& digest) const {
    IElement::AddState(digest);
    digest.Add(health);
}

} // namespace Puzzle::Match3
