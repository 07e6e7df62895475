/*
 * Flies a bullet along its lane and turns the flight into hits and shakes. Fly() builds a
 * projectile component from the flight settings and connects its signals: damage positions go to
 * HitCell(), shake positions to ShakeAhead(), and the timeout kills the bullet. Fly() must come
 * before the bullet enters a cell, since OnChangeOwner() reads the flight settings.
 */
#include "match3/rules/pieces/Bullet.h"

#include "match3/rules/elements/Projectile.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/values/FixedMath.h"

#include <algorithm>

namespace Puzzle::Match3 {

void BulletMotion::SerializeMotion(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Direction, Lifetime, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed, ShakeSpeed);
    if (s.IsWriter()) return;
    // Limits numbers from files: the bullet handles each cell that it reaches, and keeps the board unstable while it
    // flies.
    constexpr DeltaTime MaxTime(60'000);
    constexpr Fixed MaxSpeed = 1000;
    // The lifetime can't be zero, but delays can: a stored delay of -5 becomes 0, and a lifetime
    // of 90'000 becomes 60'000.
    Lifetime = std::clamp(Lifetime, DeltaTime(1), MaxTime);
    for (DeltaTime* delay : {&DamageDelay, &OffsetDelay, &ShakeDelay})
        *delay = std::clamp(*delay, DeltaTime::Zero, MaxTime);
    // FixedMath::Clamp() takes the bounds first and the value last, unlike std::clamp().
    for (Fixed* speed : {&DamageSpeed, &OffsetSpeed, &ShakeSpeed}) *speed = FixedMath::Clamp(0, MaxSpeed, *speed);
}

std::shared_ptr<ProjectileCellObjectComponentData> BulletMotion::ToProjectile(Fixed startPosition) const {
    auto flight = std::make_shared<ProjectileCellObjectComponentData>();
    flight->Direction = Direction;
    flight->Lifetime = Lifetime;
    flight->DamageDelay = DamageDelay;
    flight->OffsetDelay = OffsetDelay;
    flight->DamageSpeed = DamageSpeed;
    flight->OffsetSpeed = OffsetSpeed;
    flight->ShakeSpeed = ShakeSpeed; // without ShakeDelay, which ShakeAhead() passes on
    flight->StartPosition = startPosition;
    return flight;
}

IBullet::IBullet(const Origin& origin) : ISpecialPiece(origin), damage(0, DamageType::Explosion, 1) {}

IProjectileCellObjectComponent& IBullet::Fly(const BulletMotion& newFlight, ShakeCause newCause, Fixed startPosition) {
    // Only the address is kept, so the settings must outlive the bullet.
    flight = &newFlight;
    cause = newCause;
    damage.Inflictor.LaneDirection = flight->Direction;
    Add<IMoveCellObjectComponent>();
    auto* projectile = Add<IProjectileCellObjectComponent>(flight->ToProjectile(startPosition));
    connections += projectile->Damage.Subscribe([this](CellPosition position) { HitCell(position); });
    connections += projectile->Shake.Subscribe([this](CellPosition position) { ShakeAhead(position); });
    connections += projectile->Timeout.Subscribe([this] { Die(); });
    return *projectile;
}

void IBullet::Arm(const Damage& newDamage, DamageOnceAoeDamageContext& newContext) {
    // Replaces the whole hit, with any lane direction that Fly() has stored, so `newDamage` must
    // bring its own.
    damage = newDamage;
    context = &newContext;
}

void IBullet::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ISpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // A move from one cell to another has an old owner, so the code below runs when the bullet is
    // placed, not at each step.
    if (oldOwner) return;
    HoldBoard();
    CloseCell(flight->DamageDelay);
}

void IBullet::HitCell(CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    if (!cell || (context && !context->CanDamage(*cell))) return;
    BeforeDamaged.Raise(*cell);
    // A cell is registered only if the hit had an effect. Otherwise it stays open to other bullets
    // with the same context.
    if (Hit(cell, damage) && context) context->RegisterDamageTo(*cell);
}

void IBullet::ShakeAhead(CellPosition position) {
    if (!game.Board().GetCell(position)) return;
    // `aside` is `ahead` turned by a quarter. If `ahead` is (0, 1), `aside` is (-1, 0), and the
    // cells shaken are at (0, 1), (-1, 1) and (1, 1) from `position`.
    const CellOffset ahead = ToOffset(flight->Direction), aside{-ahead.Y, ahead.X};
    for (const CellOffset step : {ahead, ahead + aside, ahead + aside * -1})
        if (Cell* cell = game.Board().GetCell(position + step))
            if (auto* shaker = cell->GetComponent<IShakerCellComponent>())
                shaker->Shake({.Cause = cause, .Center = position, .Delay = flight->ShakeDelay, .MaxCellDistance = 2});
}

} // namespace Puzzle::Match3
