#include "match3/rules/mechanisms/FilledBox.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void IGoalToken::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ICellObject::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner || !IsUsedUp(oldOwner)) return;
    game.InternalInvoke([this] {
        if (!IsReleased()) Die();
    });
}

void IFilledBox::Fill(const IHealthCellObjectComponent& component, int pieces) {
    health = component.Health();
    yield = pieces;
    connections += component.DamageApplied.Subscribe([this](const auto& hit, auto&) { OnHit(hit.Health()); });
}

void IFilledBox::OnHit(int newHealth) {
    auto& seekerTarget = *GetComponent<IRichSeekerTargetCellObjectComponent>();
    for (bool isFirst = true; health > newHealth; --health, isFirst = false) {
        if (!isFirst) seekerTarget.ShowNextLayer(); // the component itself does this once for each hit
        if (health <= yield)
            if (ICellObject* piece = game.Factory().Build(*MakePiece())) Owner()->Attach(*piece);
    }
}

void IFilledBox::AddState(StateDigest& digest) const {
    IElement::AddState(digest);
    digest.Add(health);
}

} // namespace Puzzle::Match3
