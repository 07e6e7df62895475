/*
 * Sets up the bomb and turns its death into an explosion over a square of cells. The constructor
 * adds the components that let it fall, take hits and fuse, and OnDie() launches the blast.
 * ShareDamage() has to be called before the bomb dies, because OnDie() copies the id and the
 * context into the blast settings.
 */
#include "match3/rules/pieces/Bomb.h"

#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void ColorlessBombCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Records below version 1 hold a shakable component here. It is read into a local variable and
    // dropped, so that the reader moves past it.
    std::shared_ptr<ShakableCellObjectComponentData> obsolete;
    if (s.Version() < 1) s.AddAny(obsolete);
}

IColorlessBombCellObject::IColorlessBombCellObject(const Origin& origin, const ColorlessBombCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature), explosion(*Add<IExplosionComponent>()) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(
        1, DefaultDamageApplicator(DamageType::Explosion | DamageType::DoubleTap | DamageType::Swipe, {false, false}));
    Add<IShakableCellObjectComponent>();
    AllowFusionWithRocketsAndBombs(feature.FusionTimings);
    Add<IRichSeekerTargetCellObjectComponent>();
    HoldTurnWhenPlayed();
    connections += explosion.Damaged.Subscribe([this](CellPosition cell) { Damaged.Raise(cell); });
}

void IColorlessBombCellObject::SetLightingSpawn() {
    isLightingSpawn = true;
    HoldTurn();
}

void IColorlessBombCellObject::ShareDamage(std::int32_t id, DamageOnceAoeDamageContext& context) {
    damageId = id;
    damageContext = &context;
}

void IColorlessBombCellObject::OnDie() {
    // A merged bomb launches no blast and isn't released here.
    if (IsMerged()) return;
    const DeltaTime releaseDelay = feature.TimeTillDestroy.Value();
    // One delay, read once, serves both calls: the cell stays closed for as long as the dead bomb
    // waits for its release.
    CloseCell(releaseDelay);
    After(releaseDelay, "Release", [this] { Release(); });
    ExplosionSettings blast =
        feature.Square(ColorlessBombCellObjectFeature::DamageRadius, ColorlessBombCellObjectData::Name);
    blast.DamageId = damageId;
    blast.DamageContext = damageContext;
    if (damageContext) // other bombs with this context must spare these cells, even after this bomb is gone
        blast.OnCellDamage = [context = damageContext](Cell& cell) { context->RegisterDamageTo(cell); };
    explosion.Launch(std::move(blast));
}

void ColorlessBombCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    SerializeTimes(s);
    s.AddAny(FusionTimings);
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorlessBombCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<BonusOnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<ColorlessBombCellObjectData>(), "Бомба", BonusEntityTypeIdArray)};
}

} // namespace Puzzle::Match3
