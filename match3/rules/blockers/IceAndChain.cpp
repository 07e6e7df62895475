/*
 * Sets up two covers for a piece with mass, both damaged by explosions and matches. Ice follows
 * its piece: whichever of the two enters the cell last, the mirror component gets the piece as its
 * target. A chain has no movement of its own and pins the cell instead.
 */
#include "match3/rules/blockers/IceAndChain.h"

#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Mirror.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

namespace {

void CheckCarrier(const ICellObject& cover, const char* message, ProblemList& reporter) {
    if (!cover.Owner()->FindObjectComponent<IMassCellObjectComponent>()) reporter.Error(message);
}

} // namespace

IIceCellObject::IIceCellObject(const Origin& origin, const IceCellObjectFeature& feature)
    : Element(origin, /*priority*/ 10) {
    Add<IMoveCellObjectComponent>();
    movement = Add<IMirrorMovementCellComponent>();
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match));
    Add<IShakableCellObjectComponent>();
    StayAfterDeath(feature.DieTimeout);
}

void IIceCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    // Handles ice that comes after its piece. Without a piece, or when the ice leaves its cell for
    // none, the target becomes null.
    auto* mass = newOwner ? newOwner->FindObjectComponent<IMassCellObjectComponent>() : nullptr;
    movement->SetTarget(mass ? mass->Owner() : nullptr);
}

void IIceCellObject::SetSibling(ICellObject& newSibling, Cell* previousOwner) {
    Element::SetSibling(newSibling, previousOwner);
    // Handles a piece that comes after the ice. Siblings without mass are ignored, so that they
    // don't replace the target.
    if (newSibling.GetComponent<IMassCellObjectComponent>()) movement->SetTarget(&newSibling);
}

void IIceCellObject::OnDie() {
    // Dead ice stays for DieTimeout. This lock is meant to last forever, so it needs no matching
    // removal when that time is over.
    GetComponent<IMoveCellObjectComponent>()->AddLock(ForeverLock::Instance());
    Element::OnDie();
}

void IceCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(DieTimeout);
}

void IceCellObjectFeature::CheckObjectState(const IIceCellObject& ice, ProblemList& reporter) const {
    CheckCarrier(ice, "can't place ice to cell without object with mass", reporter);
}

IChainCellObject::IChainCellObject(const Origin& origin) : Element(origin, /*priority*/ 11) {
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match));
    Add<IShakableCellObjectComponent>();
    PinCell();
}

void ChainCellObjectFeature::CheckObjectState(const IChainCellObject& chain, ProblemList& reporter) const {
    CheckCarrier(chain, "can't place chain to cell without object with mass", reporter);
}

} // namespace Puzzle::Match3
