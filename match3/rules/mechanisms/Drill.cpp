/*
 * Collects pieces for an order and then sends the drill along its lane as a projectile. The
 * constructor adds the projectile switched off and wires its signals: damage goes to HitCell(),
 * the timeout to Die(). Each call of OnTaken() moves the expected landing time, and OnFilled()
 * waits for it before Run() switches the projectile on. Until then the drill holds two cells and a
 * gravity lock, which Run() gives up step by step.
 */
#include "match3/rules/mechanisms/Drill.h"

#include "match3/rules/elements/Projectile.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/pieces/Bullet.h"
#include "puzzle/tools/ObjectControls.h"
#include "puzzle/values/FixedMath.h"

#include <algorithm>

namespace Puzzle::Match3 {

IDrillCellObject::IDrillCellObject(const Origin& origin, const DrillCellObjectFeature& feature)
    : OrderingElement(origin), feature(feature) {
    const BulletMotion flight{.Direction = Direction(),
                              .Lifetime = feature.LifetimeTimeout.Value(),
                              .DamageDelay = feature.DamageDelay.Value(),
                              .OffsetDelay = feature.OffsetDelay.Value(),
                              .DamageSpeed = feature.DamageSpeed.Value(),
                              .OffsetSpeed = feature.OffsetSpeed.Value(),
                              .ShakeSpeed = feature.ShakeSpeed.Value()};
    projectile = Add<IProjectileCellObjectComponent>(flight.ToProjectile(feature.StartPositionOffset.Value()));
    // Without this, the drill would set off before its order is filled.
    projectile->SetEnabled(false);
    projectile->AddSpeedCurve(feature.SpeedCurve.Value());
    Add<IMoveCellObjectComponent>();
    Cover({ToOffset(Direction())});
    ProtectFromBoosters([](Cell& cell) { // except where a box or the like hides the drill
        const ICellObject* top = cell.FindTopObject();
        return top && !top->GetComponent<IHideContentCellObjectComponent>();
    });
    connections += projectile->Damage.Subscribe([this](CellPosition position) { HitCell(position); });
    connections += projectile->Timeout.Subscribe([this] { Die(); });
}

void IDrillCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    OrderingElement::OnChangeOwner(oldOwner, newOwner);
    // The same lock is pinned to each new cell, so one Release() frees them all.
    if (newOwner) newOwner->GetComponent<IGravityFlowCellComponent>()->Pin(gravityLock);
}

void IDrillCellObject::OnTaken(const ICellObject& piece) {
    // A piece without a cell counts as starting from the drill's own cell.
    const Cell* from = piece.Owner() ? piece.Owner() : Owner();
    // Pieces fly to the second cell of the drill, one step ahead of its own.
    const CellOffset offset = from->Position() - (Owner()->Position() + ToOffset(Direction()));
    constexpr int ArcHeight = 20; // in cells: pieces fly in a high arc, so even short flights take long
    // With 200 ms per cell, a piece 3 columns and 4 rows away has a distance of sqrt(9 + 16 +
    // 400), about 20.6, and takes about 4.1 seconds. At distance 0 it still takes 4 seconds.
    const Fixed distance = FixedMath::Sqrt(offset.X * offset.X + offset.Y * offset.Y + ArcHeight * ArcHeight);
    const DeltaTime flightTime((distance * feature.SetupDelayPerCell.Value().Milliseconds()).ToInt());
    // A piece taken later from nearby may land before an earlier one from far away, so only the
    // maximum counts.
    lastArrival = std::max(lastArrival, game.CurrentTime() + flightTime);
}

void IDrillCellObject::OnFilled() {
    // If the last piece lands in 4000 ms and SetupDelay is 1000 ms, the run starts in 5000 ms.
    // Once all have landed, only SetupDelay is left.
    const DeltaTime delay = feature.SetupDelay.Value() + std::max(lastArrival - game.CurrentTime(), DeltaTime::Zero);
    After(delay, "run", [this] { Run(); });
    Complete.Raise(delay);
}

void IDrillCellObject::Run() {
    HoldBoard();
    ReleaseTargets();
    projectile->SetEnabled(true);
    const DeltaTime delay = feature.OffsetDelay.Value();
    After(delay, "free", [this] { ProtectFromBoosters(nullptr); });
    // By default, boosters can hit the drill again after 200 ms, and its cells are freed after 400
    // ms, while the projectile is still flying.
    After(delay + delay, "open", [this] {
        gravityLock->Release();
        while (!Slaves().empty()) DetachSlave(*Slaves().front());
    });
}

void IDrillCellObject::HitCell(CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    if (!cell || !damaged.CanDamage(*cell)) return;
    const Damage damage(game, DamageType::Explosion, 99, game.Make<SkipChipAnimationDamageCustomData>(this),
                        {.LaneDirection = Direction()});
    // Only a hit that had an effect is registered, so a cell where it failed can be tried again.
    if (Hit(cell, damage)) damaged.RegisterDamageTo(*cell);
}

void IDrillCellObject::OnRelease() {
    // Needed when the drill goes before its run has opened the cells. After a full run, this is
    // the second release of the same lock.
    gravityLock->Release();
    OrderingElement::OnRelease();
}

std::vector<std::shared_ptr<ICellObjectActions>> DrillCellObjectFeature::GetEditorActions(Game& game) const {
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    for (auto& [direction, name] : {std::pair{Direction::Up, "Up"},
                                    {Direction::Bottom, "Bottom"},
                                    {Direction::Left, "Left"},
                                    {Direction::Right, "Right"}}) {
        // Each direction gets its own record, which the tool's callback returns.
        const auto drill = std::make_shared<DrillCellObjectData>(Order{.Goal = DefaultChipForGoal}, direction);
        using Tool = GeneralMasterCellObjectFeatureControl<DrillCellObjectData>;
        tools.push_back(std::make_shared<WithOrderForm<Tool, true>>(
            game, EntityType(), SlaveCellObjectData().EntityTypeId(), drill, std::string("Дрель ") + name,
            [drill](auto&) { return drill; }, [](auto&) { return nullptr; }));
    }
    return tools;
}

} // namespace Puzzle::Match3
