/*
 * Sets off a carried bomb or rocket as soon as it is placed in a cell, without a hit or a death.
 * The bomb launches its explosion at once and checks on each tick whether it is done. The rocket
 * picks its starting cell, waits one tick, fires its bullets and releases itself.
 */
#include "match3/rules/pieces/Cargo.h"

namespace Puzzle::Match3 {

IColorlessSeekerCargoBombCellObject::IColorlessSeekerCargoBombCellObject(const Origin& origin,
                                                                         const ColorlessSeekerCargoBombFeature& feature)
    : SpecialPiece(origin), feature(feature), explosion(*Add<IExplosionComponent>()) {}

void IColorlessSeekerCargoBombCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner) return;
    HoldTurn();
    ExplosionSettings blast =
        feature.Square(ColorlessBombCellObjectFeature::DamageRadius, ColorlessBombCellObjectData::Name);
    blast.CustomData = game.Make<SeekerCustomData>(this, newOwner);
    blast.Shake.MaxCellDistance = 4;
    explosion.Launch(std::move(blast));
}

void IColorlessSeekerCargoBombCellObject::OnTick(DeltaTime) {
    // The explosion is a component of this piece, so the piece has to stay until it is done.
    if (explosion.IsDone()) Release();
}

void ColorlessSeekerCargoBombFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    SerializeTimes(s);
}

void IColorlessSeekerCargoRocketCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner) return;
    // Asked once, on arrival, so the offset holds even if the large element is gone by the time of
    // the shot.
    if (const auto* large = dynamic_cast<const ISeekerCargoRocketOffset*>(newOwner->FindTopObject()))
        offset = Data().Line() == Direction::Vertical ? large->VerticalRocketCellOffset()
                                                      : large->HorizontalRocketCellOffset();
    // Both holds come before the wait, so that they cover the tick until Fire().
    HoldTurn();
    HoldBoard();
    After(NextTick, "Fire", [this] { Fire(); });
}

void IColorlessSeekerCargoRocketCellObject::Fire() {
    const Direction line = Data().Line();
    // If the offset leads to a place without a cell, nothing is fired, but the rocket is still
    // released.
    if (Cell* from = game.Board().GetCell(Owner()->Position() + offset)) {
        const Damage damage(game, DamageType::Explosion, 1, game.Make<SeekerCustomData>(this, Owner()),
                            {.LaneDirection = line});
        FireBullets(*this, *from, line, damage, *game.Make<DamageOnceAoeDamageContext>(), feature, false);
    }
    Release();
}

void ColorlessSeekerCargoRocketFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTimeout);
    SerializeFlight(s);
}

} // namespace Puzzle::Match3
