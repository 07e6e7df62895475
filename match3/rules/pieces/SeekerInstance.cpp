/*
 * Sends a helicopter to a cell that is chosen once, when it is first placed on the board.
 * OnChangeOwner finds and reserves that cell, builds the path and sets a timer for the length of
 * the flight. Strike then drops the cargo there or, without one, hits the cell, and releases the
 * helicopter and with it the board.
 */
#include "match3/rules/pieces/SeekerInstance.h"

#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/Helicopter.h"

namespace Puzzle::Match3 {

/// Returns the cell that is worth most, or its own cell if there is none.
CellPosition IColorlessSeekerInstanceCellObject::ChooseTarget() const {
    if (!targets) return source;
    if (Data().Cargo) {
        const CellPosition best = ChooseCargoTarget(*targets, *Data().Cargo, {});
        return best == CellPosition::Invalid ? source : best;
    }
    const auto best = targets->GetPrioritizedTargetsList(1, {}, true);
    return best.empty() ? source : best.front();
}

void IColorlessSeekerInstanceCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    SpecialPiece::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner) return;
    // ChooseTarget reads both `targets` and `source`, so they must be set before it is called.
    targets = ITargetsManagerBoardComponent::Of(game);
    source = newOwner->Position();
    target = game.Board().GetCell(ChooseTarget());
    if (targets) targets->ReserveCell(Target());

    const bool isSingle = Data().ComboCount < 2;
    const auto& wait = isSingle ? feature.FlyAnimationOverhead : feature.FlyAnimationOverheadMerged;
    // An odd sum reverses the turn. Alone, a flight from (2,3) to (5,4) has the sum 14 and keeps
    // the sign; to (5,5) it has 15 and turns the other way. Helicopters of a group leave the
    // target out, so those from the same cell turn alike.
    const int parity = source.X + source.Y + (isSingle ? Target().X + Target().Y : 0);
    flightPath = SeekerPath::GetPath({.Delay = Fixed(wait.Value(), 1000),
                                      .From = {source.X, source.Y},
                                      .To = {Target().X, Target().Y},
                                      .Offset = feature.FlyOffset.Value(),
                                      .AngleStart = feature.FlyAngleStart.Value(),
                                      .AngleEnd = feature.FlyAngleEnd.Value(),
                                      .Angular = parity % 2 ? -feature.FlyAngular.Value() : feature.FlyAngular.Value(),
                                      .Linear = feature.FlyLinear.Value(),
                                      .ComboIndex = Data().ComboIndex,
                                      .ComboCount = Data().ComboCount});
    // Cells divided by cells per second, in milliseconds: a path of length 9 at speed 3 takes 3000
    // ms.
    flightTime = DeltaTime((flightPath.Path->GetLength() * 1000 / feature.FlyLinear.Value()).ToInt());
    HoldBoard();
    After(flightTime, "Strike", [this] { Strike(); });
}

void IColorlessSeekerInstanceCellObject::Strike() {
    if (targets) targets->DamageCell(Target());
    // With a cargo, the helicopter deals no damage itself; it leaves the new piece in the target
    // cell.
    if (ICellObject* droppedCargo = Data().Cargo ? game.Factory().Build(*Data().Cargo) : nullptr)
        target->Attach(*droppedCargo);
    else
        Hit(target, Damage(game, DamageType::Explosion, 1));
    Release();
}

} // namespace Puzzle::Match3
