#pragma once

#include "match3/rules/pieces/SpecialPiece.h"

namespace Puzzle::Match3 {

class IProjectileCellObjectComponent;
class ProjectileCellObjectComponentData;

/// How a bullet flies.
struct BulletWay {
    Match3::Direction Direction = Match3::Direction::Up;
    DeltaTime Lifetime, DamageDelay, OffsetDelay, ShakeDelay;
    Fixed DamageSpeed, OffsetSpeed, ShakeSpeed; // in cells a second

    /// From its cell, or from so many cells before it.
    std::shared_ptr<ProjectileCellObjectComponentData> ToProjectile(Fixed startPosition = 0) const;

    void SerializeWay(OrderedSerializer::IOrderedSerializer& s);
};

/// Sweeps its line cell by cell, over holes and the edge of the board, until its time is over.
class IBullet : public ISpecialPiece {
public:
    mutable Base::Signal<const Cell&> BeforeDamaged;

    explicit IBullet(const Origin& origin);

    const BulletWay& Way() const { return *way; }

    /// What it deals, and the cells that it shares with others. Both belong to the game.
    void Arm(const Damage& newDamage, DamageOnceAoeDamageContext& newContext);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

protected:
    IProjectileCellObjectComponent& Fly(const BulletWay& newWay, ShakeCause newCause, Fixed startPosition = 0);

    void OnDie() override { Release(); }

private:
    void HitCell(CellPosition position);
    void ShakeAhead(CellPosition position);

    const BulletWay* way = nullptr;
    ShakeCause cause;
    Damage damage;
    DamageOnceAoeDamageContext* context = nullptr;
};

} // namespace Puzzle::Match3
