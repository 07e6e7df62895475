#pragma once

#include "match3/rules/pieces/SpecialPiece.h"

namespace Puzzle::Match3 {

class IProjectileCellObjectComponent;
class ProjectileCellObjectComponentData;

/// Flight settings of a bullet. Three positions move along the row or column, each with its own delay and speed: where
/// cells are hit (Damage), where the bullet is drawn (Offset) and where pieces shake (Shake).
struct BulletMotion {
    Match3::Direction Direction = Match3::Direction::Up;
    DeltaTime Lifetime, DamageDelay, OffsetDelay, ShakeDelay;
    Fixed DamageSpeed, OffsetSpeed, ShakeSpeed; // cells per second

    /// Returns the record of the flight. `startPosition` is the start, in cells ahead of the owner's cell; negative:
    /// behind it.
    std::shared_ptr<ProjectileCellObjectComponentData> ToProjectile(Fixed startPosition = 0) const;

    void SerializeMotion(OrderedSerializer::IOrderedSerializer& s);
};

/// Bullet. It flies along a row or column and hits each cell there, across holes and past the edge of the board, until
/// its lifetime is over.
class IBullet : public ISpecialPiece {
public:
    mutable Base::Signal<const Cell&> BeforeDamaged;

    explicit IBullet(const Origin& origin);

    const BulletMotion& Flight() const { return *flight; }

    /// Sets the hit that the bullet deals to each cell. Bullets with the same context don't hit a cell twice; the
    /// context must outlive them.
    void Arm(const Damage& newDamage, DamageOnceAoeDamageContext& newContext);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

protected:
    IProjectileCellObjectComponent& Fly(const BulletMotion& newFlight, ShakeCause newCause, Fixed startPosition = 0);

    void OnDie() override { Release(); }

private:
    void HitCell(CellPosition position);
    void ShakeAhead(CellPosition position);

    const BulletMotion* flight = nullptr;
    ShakeCause cause;
    Damage damage;
    DamageOnceAoeDamageContext* context = nullptr;
};

} // namespace Puzzle::Match3
