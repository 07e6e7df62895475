/*
 * Turns the death of a rocket into two bullets that fly apart along its row or column. A hit may
 * first turn the rocket through the DamageApplied handler. OnDie then holds the board, closes the
 * cell and sets two timers, one for Release and one for Spawn. Spawn makes the damage and a new
 * context, and FireBullets builds, arms and places the bullets. A merged rocket skips Spawn,
 * because the merge in SpecialPiece deals with the combination.
 */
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
    // Data of version 0 has the motion alone; version 1 added the first flag and version 2 the
    // second. A flag that is missing from older data keeps its default, false. A new field belongs
    // at the end, behind a higher Version().
    SerializeMotion(s);
    if (s.Version() >= 1) s.AddAny(IsStopAvailable);
    if (s.Version() >= 2) s.AddAny(ShouldLockBoardState);
}

bool ColorlessRocketBulletCellObjectData::EqualsByContent(const IEntityData& other) const {
    // `flags` is a copy, so `other` stays as it was. The copy takes over this object's flags, and
    // the base comparison then finds them equal. The cast isn't checked: `other` must be bullet
    // data.
    auto flags = static_cast<const ColorlessRocketBulletCellObjectData&>(other); // the flags don't count
    flags.IsStopAvailable = IsStopAvailable;
    flags.ShouldLockBoardState = ShouldLockBoardState;
    return EntityData::EqualsByContent(flags);
}

IColorlessRocketBulletCellObject::IColorlessRocketBulletCellObject(const Origin& origin) : EntityOf(origin) {
    using Feature = ColorlessRocketBulletCellObjectFeature;
    const bool isHorizontal = Has(Data().Direction, Direction::Horizontal);
    auto& projectile = Fly(Data(), {isHorizontal ? Feature::ShakeCauseHorizontal : Feature::ShakeCauseVertical});
    if (Data().IsStopAvailable)
        connections += projectile.Offset.Subscribe([this](CellPosition position) { StopIfBlocked(position); });
}

void IColorlessRocketBulletCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IBullet::OnChangeOwner(oldOwner, newOwner);
    // Without an old owner, the bullet is being placed for the first time. Later changes of cell
    // don't ask for the hold again.
    if (!oldOwner && Data().ShouldLockBoardState) HoldTurn();
}

void IColorlessRocketBulletCellObject::StopIfBlocked(CellPosition position) {
    const Cell* cell = game.Board().GetCell(position);
    // Where there is no cell, the bullet flies on.
    if (cell && dynamic_cast<const IStopColorlessRocket*>(WholeObjectIn(*cell))) Die();
}

void BulletFlight::CopyFlightTo(BulletMotion& bullet) const {
    bullet.Lifetime = LifetimeTimeout.Value();
    bullet.DamageDelay = DamageDelay.Value();
    bullet.OffsetDelay = OffsetDelay.Value();
    bullet.ShakeDelay = ShakeDelay.Value();
    bullet.DamageSpeed = DamageSpeed.Value();
    bullet.OffsetSpeed = OffsetSpeed.Value();
    bullet.ShakeSpeed = ShakeSpeed.Value();
}

void BulletFlight::SerializeFlight(OrderedSerializer::IOrderedSerializer& s) {
    // This order is the stored format. The rocket's feature writes these values between its own
    // fields, so a change here also shifts what follows them there.
    s.AddAny(LifetimeTimeout, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed, ShakeSpeed);
}

void FireBullets(ISpecialPiece& piece, Cell& from, Direction line, const Damage& damage,
                 DamageOnceAoeDamageContext& context, const BulletFlight& flight, bool canBeStopped) {
    ColorlessRocketBulletCellObjectData bullet;
    flight.CopyFlightTo(bullet);
    bullet.IsStopAvailable = canBeStopped;
    // The piece may be released long before its bullets are gone: by default a rocket after 100
    // ms, while a bullet has a lifetime of 2000. The bullets therefore take a hold of their own if
    // the piece has one, or the turn could end in mid-flight.
    bullet.ShouldLockBoardState = piece.HoldsTurn();
    for (const Direction direction : {Direction::Up, Direction::Bottom, Direction::Left, Direction::Right}) {
        // For a vertical line, Up and Bottom pass and Left and Right are skipped, which leaves two
        // bullets.
        if (!Has(line, direction)) continue;
        bullet.Direction = direction;
        auto& fired = dynamic_cast<IColorlessRocketBulletCellObject&>(*from.Game().Factory().Build(bullet));
        // Armed before Attach, so that the bullet has its damage and the shared context when it
        // comes onto the board.
        fired.Arm(damage, context);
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
        1, DefaultDamageApplicator(DamageType::Explosion | DamageType::DoubleTap | DamageType::Swipe, {false, false}));
    AllowFusionWithRocketsAndBombs(feature.FusionTimings);
    Add<IRichSeekerTargetCellObjectComponent>();
    // Has to follow the health component, which it looks up to subscribe to its damage.
    HoldTurnWhenPlayed();
    connections += health->DamageApplied.Subscribe([this](const auto&, const Damage& damage) {
        // Compares with the original direction, and nothing resets the flag. A vertical rocket hit
        // along its column will fire along its row, and a second hit along the column doesn't turn
        // it back.
        const Direction line = LineOf(OriginalDirection());
        if (this->feature.CanBeRotated.Value() && Has(damage.Inflictor.LaneDirection, line)) isRotated = true;
    });
}

ColorlessRocketCellObjectDirection IColorlessRocketCellObject::CurrentDirection() const {
    using enum ColorlessRocketCellObjectDirection;
    // `!=` works as an exclusive or. Vertical and not rotated: true != false, so Vertical.
    // Vertical and rotated: true != true, so Horizontal. Horizontal and rotated: false != true, so
    // Vertical.
    return (OriginalDirection() == Vertical) != isRotated ? Vertical : Horizontal;
}

void IColorlessRocketCellObject::OnDie() {
    const DeltaTime releaseDelay = feature.ReleaseTimeout.Value();
    HoldBoard();
    CloseCell(releaseDelay);
    After(releaseDelay, "Release", [this] { Release(); });
    if (!IsMerged()) After(NextTick, "Spawn", [this] { Spawn(); });
}

void IColorlessRocketCellObject::Spawn() {
    const Direction line = LineOf(CurrentDirection());
    // The damage carries the line of fire, which lets it turn other rockets that it hits. The
    // context is new for this shot: its two bullets share it, but those of another rocket don't.
    const Damage damage(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this),
                        {.LaneDirection = line});
    FireBullets(*this, *Owner(), line, damage, *game.Make<DamageOnceAoeDamageContext>(), feature);
}

// The rotation isn't part of Data(), yet it decides where the rocket fires, so the digest needs
// it.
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
