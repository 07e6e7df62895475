/*
 * Releases bees from a hive and flies each one to a target. When the hive is received it attaches
 * new bees to its own cell, and entering a first cell makes a bee take off. The bee reserves its
 * target, computes its whole path and flight time in advance, and hits the target when a timer
 * ends. The reservation lasts from take-off to the hit.
 */
#include "match3/rules/mechanisms/BeeHive.h"

#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "puzzle/movement/Path.h"
#include "puzzle/values/FixedMath.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IBeeHiveCellObject::OnReceived() {
    const int count = SpawnCount();
    // The index staggers the bees, as a higher one hovers longer. A bee that the factory can't
    // build is skipped.
    for (int i = 0; i < count; ++i)
        if (ICellObject* bee = game.Factory().Build(*MakeBee(i))) Owner()->Attach(*bee);
}

void IBeeHiveCellObject::OnDie() {
    // The locks are taken before the base class handles the death, while the hive still has its
    // cell.
    LockGravity(Owner(), model.DeathDuration());
    if (Owner()) Owner()->LockByDelay(model.DeathDuration());
    IReceivedPiece::OnDie();
}

void IBeeProjectileCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ISpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // Only the step from no cell into a cell starts the flight. Later changes of cell must not
    // start a second one.
    if (!oldOwner && newOwner) TakeOff(*newOwner);
}

void IBeeProjectileCellObject::TakeOff(const Cell& from) {
    HoldBoard();
    targets = ITargetsManagerBoardComponent::Of(game);
    const auto targetCells =
        targets ? targets->GetPrioritizedTargetsList(1, {}, /*isRandom*/ false) : std::vector<CellPosition>();
    // If no cell can be reserved, the bee flies to the lower left cell of the board.
    target = game.Board().GetCell(targetCells.empty() ? CellPosition{0, 0} : targetCells.front());
    if (target && targets) targets->ReserveCell(target->Position());

    // The bee first hovers, and then flies in an arc.
    const Fixed angle = Fixed(model.StartAngle) * FixedMath::Deg2Rad;
    const FixedVector2 heading{FixedMath::Cos(angle), FixedMath::Sin(angle)};
    const CellOffset offset = target ? target->Position() - from.Position() : CellOffset::Zero;
    // Converts milliseconds to seconds. With a delay of 200, 100 between bees and index 2, the bee
    // hovers for 400 / 1000 = 0.4 seconds.
    const Fixed hoverSeconds(model.Delay + model.DelayBetweenBeeSpawn * Index(), 1000);
    const int arcHeight = offset.Y + game.GetRandom(model.MinYOffset, model.MaxYOffset);
    // The points are relative to the start. A target straight above or below gets a middle point
    // one cell to the left, as the curve would otherwise collapse into a vertical line. The height
    // of the middle point is capped at that of the board.
    const Bezier2Path arc(
        {{}, {offset.X == 0 ? -1 : 0, std::min(arcHeight, game.Board().Height())}, {offset.X, offset.Y}});
    // The hover is a path too, with a length of speed times time, so that at constant speed it
    // takes just the hover time.
    path = std::make_shared<ComplexPath>(
        std::vector<PathPart>{std::make_shared<PointPath>(FixedVector2(), heading, model.Speed() * hoverSeconds),
                              std::make_shared<LerpPath>(arc, 50)});
    // Length over speed, in milliseconds: a length of 12 at speed 8 takes 1500. The hover is
    // included.
    flightTime = DeltaTime((path->GetLength() * 1000 / model.Speed()).ToInt());
    After(flightTime + NextTick, "hit", [this] { HitTarget(); });
}

void IBeeProjectileCellObject::HitTarget() {
    // On a board without the chosen cell the bee just dies.
    if (target) {
        if (targets) targets->ReleaseCell(target->Position());
        Hit(target, Damage(game, DamageType::Explosion, HitValue()));
    }
    Die();
}

} // namespace Puzzle::Match3
