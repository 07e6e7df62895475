/*
 * Sends a piece flying from the cell of a destroyed chip and strikes the cells it crosses, until
 * it meets a part of the bank or its projectile times out. The spawner builds the piece and
 * attaches it to the chip's cell. The projectile then reports positions, which pass through
 * OnCellReached and HitCell to Collide, where a bank part ends the flight.
 */
#include "match3/rules/generators/Fireball.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/Projectile.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/LevelSettings.h"

namespace Puzzle::Match3 {

IColorlessFireballCellObject::IColorlessFireballCellObject(const Origin& origin,
                                                           const ColorlessFireballCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature) {
    Add<IMoveCellObjectComponent>();
    BulletMotion flight;
    flight.Direction = Data().Direction;
    feature.CopyFlightTo(flight);
    auto* projectile = Add<IProjectileCellObjectComponent>(flight.ToProjectile());
    projectile->AddSpeedCurve(feature.SpeedCurve.Value());
    connections += projectile->Offset.Subscribe([this](CellPosition position) { OnCellReached(position); });
    connections += projectile->Timeout.Subscribe([this] { Die(); });
}

void IColorlessFireballCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // Only the first attachment, which has no old owner, holds the board and closes the cell.
    // Later moves must not repeat that.
    if (oldOwner) return;
    HoldBoard();
    CloseCell(feature.DamageDelay.Value());
}

void IColorlessFireballCellObject::OnCellReached(CellPosition position) {
    constexpr float OffsetUnit = 0.05f; // cells
    Cell* cell = game.Board().GetCell(position);
    // Positions without a cell are ignored. So are those that arrive while a strike is pending, or
    // the piece would hit cells beyond the obstacle first.
    if (isAtObstacle || !cell) return;
    const auto* obstacle = dynamic_cast<const IFireballOffset*>(WholeObjectIn(*cell));
    if (!obstacle || obstacle->Offset() < 1) return HitCell(*cell);
    isAtObstacle = true;
    // An offset of 4 gives 4 * 0.05 = 0.2 cells; at an OffsetSpeed of 2 the strike comes 0.1
    // seconds later.
    const float distance = static_cast<float>(obstacle->Offset()) * OffsetUnit;
    After(DeltaTime::FromSeconds(distance / feature.OffsetSpeed.Value().ToFloat()), "Strike", [this, cell] {
        isAtObstacle = false;
        HitCell(*cell);
    });
}

void IColorlessFireballCellObject::HitCell(Cell& cell) {
    const Damage damage(game, DamageType::Fireball, 1, game.Make<DefaultCustomData>(this, &cell),
                        {.LaneDirection = Data().Direction});
    // Comes before Hit, so that the bank's lock is read before this damage can change it. Hit
    // still runs after Collide has called Die.
    if (const ICellObject* object = WholeObjectIn(cell)) Collide(*object);
    Hit(&cell, damage);
}

void IColorlessFireballCellObject::Collide(const ICellObject& object) {
    using enum FireballCollisionType;
    const auto finish = [this](FireballCollisionType type) {
        // Raised before Die, so listeners are told while the piece has not yet died. Objects that
        // match none of the tests below never get here, and the flight goes on.
        Collision.Raise(type);
        Die();
    };
    if (const auto* bank = dynamic_cast<const IBankCellObject*>(&object)) {
        if (bank->IsLock()) bank->Damaged.Raise();
        finish(bank->IsLock() ? LockBank : OpenBank);
    } else if (dynamic_cast<const BankGuard<BankDefenseCellObjectData>*>(&object)) {
        finish(DefenseBank);
    } else if (dynamic_cast<const BankGuard<BankGateCellObjectData>*>(&object)) {
        finish(GateBank);
    } else if (dynamic_cast<const IBankFenceCellObject*>(&object)) {
        finish(FenceBank);
    }
}

void FireballSpawner::OnInit() {
    BoardComponent::OnInit();
    const auto* settings = FindLevelSettings(game.Board());
    isActive = settings && settings->Type() == LevelType::Bank;
    connections += game.Board().CellObjectDestroyed.Subscribe([this](ICellObject& object) {
        const auto* chip = dynamic_cast<const IChipCellObject*>(&object);
        Cell* cell = chip && isActive && !locks.IsLocked() ? object.Owner() : nullptr;
        if (!cell) return;
        // Captures the color by value, so the callback needs nothing from the destroyed chip.
        game.InternalInvoke([this, cell, color = chip->Color()] {
            cell->Attach(*game.Factory().Build(ColorlessFireballCellObjectData(color)));
        });
    });
}

} // namespace Puzzle::Match3
