/*
 * Flies a helicopter from the cell where it appears to a chosen target, and there damages the cell
 * or attaches its cargo. Its first attachment to a cell schedules the choice of a target, which
 * reserves the cell and builds a path. Ticks then only count down the remaining time, from which
 * the position on the path is computed when needed. Without cargo, the helicopter may change its
 * target in flight: it gives up the reservation, schedules a new choice and starts a new path from
 * where it is.
 */
#include "match3/rules/pieces/Helicopter.h"

#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/FlightPaths.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

namespace {

FixedVector2 ToVector(CellPosition position) { return {position.X, position.Y}; }

/// Returns the cells of the row or column through `cell`, up to the first hole on each side.
std::vector<const Cell*> LineThrough(const Cell& cell, Direction line) {
    // The middle cell is added without a check; the walk to each side ends at a missing or
    // inactive cell.
    std::vector<const Cell*> cells{&cell};
    for (const Direction side : Split(line))
        for (const Cell* next = &cell;
             (next = next->Owner().GetCell(GetAdjacent(next->Position(), side))) && next->IsActive();)
            cells.push_back(next);
    return cells;
}

} // namespace

// Defined here because the header only declares the settings type, and creating one needs its full
// definition.
std::shared_ptr<HelicopterPath2Settings> HelicopterSettings::DefaultPathSettings() {
    return std::make_shared<Match3::HelicopterPath2Settings>();
}

// Keeps pointers, not copies: the record and the settings must outlive the helicopter.
void IHelicopter::SetUp(const std::shared_ptr<ICellObjectData>& newCargo, bool newCargoOnTop,
                        const HelicopterLaunch& newLaunch, const HelicopterSettings& newSettings) {
    cargo = &newCargo;
    cargoOnTop = newCargoOnTop;
    launch = &newLaunch;
    settings = &newSettings;
}

void IHelicopter::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ISpecialPiece::OnChangeOwner(oldOwner, newOwner);
    // Only the first attachment starts the flight; a later move to another cell must not hold the
    // board or search again.
    if (oldOwner) return;
    source = newOwner;
    targets = game.Board().GetComponent<ITargetsManagerBoardComponent>();
    if (launch->ShouldLockBoardState) HoldTurn();
    HoldBoard();
    if (targets) targets->Schedule([this] { FindTarget(); }); // in the editor it stays where it is
}

// --- targets

void IHelicopter::FindTarget() {
    // The helicopter may have been released between scheduling and this call.
    if (IsReleased()) return;
    SetTarget(*game.Board().GetCell(ChooseSeekerTarget(*targets, *source, cargo->get())));
    FixedVector2 heading; // zero if it is alone; several start in all directions around the cell
    if (launch->ComboCount > 1) {
        using namespace FixedMath;
        // With three helicopters the angles are 30, 150 and 270 degrees. The minus signs below
        // turn them to 210, 330 and 90, so the last one starts towards larger Y.
        const Fixed angle = PI * 2 / launch->ComboCount * launch->ComboIndex + PI / 6;
        heading = {-Cos(angle), -Sin(angle)};
    }
    const auto& wait = launch->ComboCount > 1 ? settings->FlyAnimationOverheadMerged : settings->FlyAnimationOverhead;
    Fly(ToVector(source->Position()), heading, settings->FlySpeedStart.Value(), DeltaTime(wait.Value()));
}

ITargetsManagerBoardComponent::CellRange RangeOfCargo(const ICellObjectData& cargo) {
    // The line is captured by value, so the range stays usable without the cargo.
    if (const auto* rocket = dynamic_cast<const ColorlessSeekerCargoRocketCellObjectData*>(&cargo))
        return [line = rocket->Line()](const Cell& cell) { return LineThrough(cell, line); };
    return ITargetsManagerBoardComponent::RangeOf(CellNeighbours(Offsets2D::FromRadiusSquare(2)));
}

CellPosition ChooseCargoTarget(ITargetsManagerBoardComponent& targets, const ICellObjectData& cargo,
                               std::span<const CellPosition> ignored) {
    return targets.GetPrioritizedTarget(RangeOfCargo(cargo), ignored);
}

CellPosition ChooseSeekerTarget(ITargetsManagerBoardComponent& targets, const Cell& from,
                                const ICellObjectData* cargo) {
    if (!cargo) return targets.GetTarget({}, true);
    std::vector<CellPosition> ignored;
    const CellNeighbours around(Offsets2D::FromRadiusSquare(1));
    for (const Cell& cell : around.Enumerate(from, true)) ignored.push_back(cell.Position());
    const CellPosition best = ChooseCargoTarget(targets, *cargo, ignored);
    // Callers dereference the cell at the returned position, so Invalid must not get out of here.
    if (best == CellPosition::Invalid) return from.Position();
    const ICellObject* element = WholeObjectIn(*from.Owner().GetCell(best));
    // A bank is aimed at through the cell that owns it, whichever of its cells was rated best.
    return element && element->TypeId().Id == BankCellObjectData::Name && element->Owner()
               ? element->Owner()->Position()
               : best;
}

void IHelicopter::SetTarget(Cell& cell) {
    target = &cell;
    // With cargo nothing is subscribed, so such a helicopter keeps its first target to the end.
    if (*cargo) return targets->ReserveCell(cell.Position());
    targets->ReserveCell(cell.Position(), [this] { FindAnotherTarget(); });
    if (auto* health = cell.GetComponent<IHealthCellComponent>())
        targetHit = health->DamageApplied.Subscribe([this](const Damage&) { FindAnotherTarget(); });
}

void IHelicopter::LoseTarget() {
    if (!target) return Debug::Warning([] { return "Release target cell that was not targeted"; });
    targetHit.Disconnect();
    // The target is already null when the manager is called, so a callback from there would do
    // nothing.
    targets->ReleaseCell(std::exchange(target, nullptr)->Position());
}

/// Called when the target has been hit or has died. Chooses another target if nothing is left to hit there.
void IHelicopter::FindAnotherTarget() {
    // The path is still null while the first target is being set.
    if (!target || !path || IsReleased()) return;
    const FixedVector2 toTarget = ToVector(target->Position()) - PositionAt(timeLeft);
    if (toTarget.Length() <= settings->HelicopterPath2Settings->DisableChangeTargetDistance()) return;
    if (!targets->IsDieTarget(target)) return;
    const Cell& oldTarget = *target;
    LoseTarget();
    // Until this runs there is no target, but the old path and its clock go on, so position and
    // speed are read inside.
    targets->Schedule([this, &oldTarget] {
        if (IsReleased()) return;
        SetTarget(*game.Board().GetCell(ChooseSeekerTarget(*targets, oldTarget, cargo->get())));
        const FixedVector2 position = PositionAt(timeLeft), previousPosition = PositionAt(timeLeft + DeltaTime(1));
        // Distance covered in the last millisecond, times 1000: 0.003 cells give 3 cells a second.
        // While it hovers this is 0, so the start speed from the settings is used, and the rest of
        // the hover is dropped.
        const Fixed speed = (position - previousPosition).Length() * 1000;
        const FixedVector2 heading =
            position == previousPosition ? path->GetDir(PathParameterAt(timeLeft)) : position - previousPosition;
        Fly(position, heading, speed > 0 ? speed : settings->FlySpeedStart.Value(), std::nullopt);
    });
}

// --- flight

void IHelicopter::Fly(FixedVector2 from, FixedVector2 heading, Fixed speed, std::optional<DeltaTime> hover) {
    // Building a path draws a random number from the game, so an extra or missing call changes all
    // later draws.
    path = HelicopterPath2(
        game, *settings->HelicopterPath2Settings,
        {from, TargetCenter(), heading, speed, Fixed(hover.value_or(DeltaTime::Zero).Milliseconds(), 1000)});
    Fixed speedFactor = settings->FlyLinear.Value();
    const Base::Curve ratioCurve = settings->FlyDistanceRatioCurve.Value();
    if (hover && ratioCurve) speedFactor *= Fixed(ratioCurve.At(path->GetLength().ToFloat()));
    // The path length is in seconds and includes the hover: 2.4 seconds with a factor of 3 become
    // 800 milliseconds.
    flightTime = timeLeft = DeltaTime((path->GetLength() * 1000 / speedFactor).ToInt());
    UpdateTarget.Raise();
}

Fixed IHelicopter::PathParameterAt(DeltaTime remaining) const {
    const int total = flightTime.Milliseconds();
    // With a length of 2.4, 800 milliseconds in total and 200 remaining, the result is 2.4 * 600 /
    // 800 = 1.8.
    return path->GetLength() * Fixed(total - remaining.Milliseconds(), total);
}

FixedVector2 IHelicopter::TargetCenter() const {
    if (!target) return FixedVector2::Zero;
    const auto* element = dynamic_cast<const IElement*>(WholeObjectIn(*target));
    return element ? element->AimPoint(*target) : ToVector(target->Position());
}

void IHelicopter::OnTick(DeltaTime dt) {
    if (!path) return;
    timeLeft -= dt;
    // At exactly zero it still flies; the hit comes with the tick that goes below.
    if (timeLeft >= DeltaTime::Zero || !target) return; // null while it waits for another one
    HitTarget();
    Release();
}

void IHelicopter::HitTarget() {
    // Raised while the target is still set, so listeners can read it.
    BeforeDamage.Raise();
    // Must come before the damage, or the helicopter's own hit would call FindAnotherTarget.
    targetHit.Disconnect();
    Cell& cell = *std::exchange(target, nullptr);
    targets->DamageCell(cell.Position());
    // If the factory returns null for the cargo, the cell takes an ordinary hit instead.
    if (ICellObject* droppedCargo = *cargo ? game.Factory().Build(**cargo) : nullptr)
        cell.Attach(*droppedCargo);
    else
        Hit(&cell, Damage(game, DamageType::Explosion, 1, game.Make<SeekerCustomData>(this, &cell)));
}

void IHelicopter::OnRelease() {
    // Still set only if the helicopter is released before its hit; the reservation must then be
    // given back.
    if (target) LoseTarget();
    ISpecialPiece::OnRelease();
}

void IHelicopter::AddState(StateDigest& digest) const {
    digest.Add(timeLeft.Milliseconds());
    digest.Add(Target().X);
    digest.Add(Target().Y);
}

} // namespace Puzzle::Match3
