#include "match3/rules/pieces/Rocket.h"

#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Projectile.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

// --- bullets

void ColorlessRocketBulletCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Direction, Lifetime, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed, ShakeSpeed);
    if (s.Version() >= 1) s.AddAny(IsStopAvailable);
    if (s.Version() >= 2) s.AddAny(ShouldLockBoardState);
}

bool ColorlessRocketBulletCellObjectData::EqualsByContent(const IEntityData& other) const {
    auto flags = static_cast<const ColorlessRocketBulletCellObjectData&>(other); // do not count
    flags.IsStopAvailable = IsStopAvailable;
    flags.ShouldLockBoardState = ShouldLockBoardState;
    return EntityData::EqualsByContent(flags);
}

IColorlessRocketBulletCellObject::IColorlessRocketBulletCellObject(const Origin& origin)
    : SpecialPiece(origin), damage(0, DamageType::Explosion, 1, nullptr, {.LaneDirection = Data().Direction}) {
    Add<IMoveCellObjectComponent>();
    auto flight = std::make_shared<ProjectileCellObjectComponentData>();
    flight->Direction = Data().Direction;
    flight->Lifetime = Data().Lifetime;
    flight->DamageDelay = Data().DamageDelay;
    flight->OffsetDelay = Data().OffsetDelay;
    flight->DamageSpeed = Data().DamageSpeed;
    flight->OffsetSpeed = Data().OffsetSpeed;
    flight->ShakeSpeed = Data().ShakeSpeed;
    auto* projectile = Add<IProjectileCellObjectComponent>(flight);
    connections += projectile->Damage.Subscribe([this](CellPosition position) { HitCell(position); });
    connections += projectile->Shake.Subscribe([this](CellPosition position) { ShakeAhead(position); });
    connections += projectile->Timeout.Subscribe([this] { Die(); });
    if (Data().IsStopAvailable)
        connections += projectile->Offset.Subscribe([this](CellPosition position) { StopAt(position); });
}

void IColorlessRocketBulletCellObject::Arm(const Damage& newDamage, DamageOnceAoeDamageContext& newContext) {
    damage = newDamage;
    context = &newContext;
}

void IColorlessRocketBulletCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner) return;
    HoldBoard();
    CloseCell(Data().DamageDelay);
    if (Data().ShouldLockBoardState) HoldTurn();
}

void IColorlessRocketBulletCellObject::HitCell(CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    if (!cell || (context && !context->CanDamage(*cell))) return;
    BeforeDamaged.Raise(*cell);
    if (Hit(cell, damage) && context) context->RegisterDamageTo(*cell);
}

void IColorlessRocketBulletCellObject::ShakeAhead(CellPosition position) {
    using Feature = ColorlessRocketBulletCellObjectFeature;
    if (!game.Board().GetCell(position)) return;
    const CellOffset ahead = ToOffset(Data().Direction), aside{-ahead.Y, ahead.X};
    const ShakeCause cause{Has(Data().Direction, Direction::Horizontal) ? Feature::ShakeCauseHorizontal
                                                                        : Feature::ShakeCauseVertical};
    for (const CellOffset step : {ahead, ahead + aside, ahead + aside * -1})
        if (Cell* cell = game.Board().GetCell(position + step))
            if (auto* shaker = cell->GetComponent<IShakerCellComponent>())
                shaker->Shake({cause, position, {}, Data().ShakeDelay, 2});
}

void IColorlessRocketBulletCellObject::StopAt(CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    const ICellObject* top = cell ? cell->FindTopObject() : nullptr;
    const ICellObject* whole = top && top->Master() ? top->Master() : top;
    if (dynamic_cast<const IStopColorlessRocket*>(whole)) Die();
}

void BulletFlight::SerializeFlight(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(LifetimeTimeout, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed, ShakeSpeed);
}

void FireBullets(ISpecialPiece& piece, Cell& from, Direction line, const Damage& damage,
                 DamageOnceAoeDamageContext& hit, const BulletFlight& flight, bool canBeStopped) {
    ColorlessRocketBulletCellObjectData bullet;
    bullet.Lifetime = flight.LifetimeTimeout.Value();
    bullet.DamageDelay = flight.DamageDelay.Value();
    bullet.OffsetDelay = flight.OffsetDelay.Value();
    bullet.ShakeDelay = flight.ShakeDelay.Value();
    bullet.DamageSpeed = flight.DamageSpeed.Value();
    bullet.OffsetSpeed = flight.OffsetSpeed.Value();
    bullet.ShakeSpeed = flight.ShakeSpeed.Value();
    bullet.IsStopAvailable = canBeStopped;
    bullet.ShouldLockBoardState = piece.HoldsTurn();
    for (const Direction way : {Direction::Up, Direction::Bottom, Direction::Left, Direction::Right}) {
        if (!Has(line, way)) continue;
        bullet.Direction = way;
        auto& fired = dynamic_cast<IColorlessRocketBulletCellObject&>(*from.Game().Factory().Build(bullet));
        fired.Arm(damage, hit);
        from.Attach(fired);
    }
}

// --- the rocket

IColorlessRocketCellObject::IColorlessRocketCellObject(const Origin& origin,
                                                       const ColorlessRocketCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    auto* health = Add<IHealthCellObjectComponent>(
        1, DefaultDamageApplicator(DamageType::Explosion | DamageType::DoubleTap | DamageType::Swipe));
    FuseWithRocketsAndBombs(feature.FusionTimings);
    Add<IRichSeekerTargetCellObjectComponent>();
    HoldTurnWhenPlayed();
    connections += health->DamageApplied.Subscribe([this](const auto&, const Damage& damage) {
        const bool isVertical = OriginalDirection() == ColorlessRocketCellObjectDirection::Vertical;
        const Direction own = isVertical ? Direction::Vertical : Direction::Horizontal;
        if (this->feature.CanBeRotated.Value() && Has(damage.Inflictor.LaneDirection, own)) isRotated = true;
    });
}

ColorlessRocketCellObjectDirection IColorlessRocketCellObject::CurrentDirection() const {
    using enum ColorlessRocketCellObjectDirection;
    return (OriginalDirection() == Vertical) != isRotated ? Vertical : Horizontal;
}

void IColorlessRocketCellObject::OnDie() {
    const DeltaTime stay = feature.ReleaseTimeout.Value();
    HoldBoard();
    CloseCell(stay);
    After(stay, "Release", [this] { Release(); });
    if (!IsMerged()) After(NextTick, "Spawn", [this] { Spawn(); });
}

void IColorlessRocketCellObject::Spawn() {
    const bool isVertical = CurrentDirection() == ColorlessRocketCellObjectDirection::Vertical;
    const Direction line = isVertical ? Direction::Vertical : Direction::Horizontal;
    const Damage damage(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this),
                        {.LaneDirection = line});
    FireBullets(*this, *Owner(), line, damage, *game.Make<DamageOnceAoeDamageContext>(), feature);
}

void IColorlessRocketCellObject::AddState(StateDigest& digest) const { digest.Add(isRotated); }

void ColorlessRocketCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTimeout);
    SerializeFlight(s);
    s.AddAny(CanBeRotated, FusionTimings);
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorlessRocketCellObjectFeature::GetEditorActions(Game&) const {
    const auto tool = [this](int direction, const char* hint) {
        return std::make_shared<BonusOnOffCellObjectFeatureControl>(
            EntityType(), std::make_shared<ColorlessRocketCellObjectData>(direction), hint, BonusEntityTypeIdArray);
    };
    return {tool(0, "Горизонтальная ракета"), tool(1, "Вертикальная ракета")};
}

} // namespace Puzzle::Match3
