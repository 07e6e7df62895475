/*
 * Sends one bullet along the whole row or column of a tapped cell. ActivateBooster first scans
 * that lane and gives up if nothing there can be hit; else it builds the bullet from data, arms it
 * and attaches it to the lane's first cell. From then on the bullet's projectile reports its
 * position through ChangePosition. A vertical bullet can also be ended by a command that carries
 * its id.
 */
#include "match3/rules/boosters/LineBoosters.h"

#include "match3/rules/elements/Projectile.h"

#include <algorithm>

namespace Puzzle::Match3 {

IBoosterBulletCellObject::IBoosterBulletCellObject(const Origin& origin) : EntityOf(origin) {
    const bool isHorizontal = Has(Data().Direction, Match3::Direction::Horizontal);
    auto& projectile = Fly(Data(), {isHorizontal ? "BoosterBulletShakeHorizontal" : "BoosterBulletShakeVertical"},
                           Data().StartPosition);
    connections += projectile.Offset.Subscribe([this](CellPosition position) { ChangePosition.Raise(position); });
}

void IBoosterBulletCellObject::AddSpeedCurve(Base::Curve curve) {
    GetComponent<IProjectileCellObjectComponent>()->AddSpeedCurve(std::move(curve));
}

void IVerticalBoosterBoardComponent::Process(const ICommand& command) {
    const auto* endCommand = dynamic_cast<const EndVerticalBoosterCommand*>(&command);
    if (auto* bullet = endCommand ? game.FindObject<IBoosterBulletCellObject>(endCommand->Bullet) : nullptr)
        bullet->Die();
}

IBoosterBulletCellObject* ILineBooster::ActivateBooster(CellPosition cell, bool useStartPositionOffset) {
    Board& board = game.Board();
    const bool isRow = direction == Direction::Right;
    const CellOffset step = ToOffset(direction);
    // A tap in row 4 starts at {0, 4}. A tap in column 3 of a board 9 cells high starts at {3, 8},
    // since a vertical bullet flies towards Y = 0.
    const CellPosition start = isRow ? CellPosition{0, cell.Y} : CellPosition{cell.X, board.Height() - 1};
    const Damage damage(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this),
                        {.LaneDirection = direction});
    bool isAnyHit = false;
    for (CellPosition next = start; Cell* target = board.GetCell(next); next = next + step)
        isAnyHit = isAnyHit || CanHit(target, damage);
    if (!isAnyHit) {
        Finish(false);
        return nullptr;
    }

    BoosterBulletCellObjectData data;
    data.Direction = direction;
    flight.CopyFlightTo(data);
    // Without the offset, the lifetime covers the lane plus two cells: 9 cells at a DamageSpeed of
    // 11 give (9 + 2) / 11 * 1000 = 1000.
    if (useStartPositionOffset)
        data.StartPosition = flight.StartPositionOffset.Value();
    else
        data.Lifetime =
            DeltaTime((Fixed((isRow ? board.Width() : board.Height()) + 2) / data.DamageSpeed * Fixed(1000)).ToInt());
    auto& bullet = dynamic_cast<IBoosterBulletCellObject&>(*game.Factory().Build(data));
    bullet.AddSpeedCurve(flight.SpeedCurve.Value());
    bullet.Arm(damage, *game.Make<DamageOnceAoeDamageContext>());
    board.GetCell(start)->Attach(bullet);
    Finish(true); // the bullet itself keeps the board unstable
    Activated.Raise();
    return &bullet;
}

} // namespace Puzzle::Match3
