/*
 * Gives plants their health and tells listeners when a solid piece passes through their cell.
 * Arrivals reach RaiseFall() through SetSibling() for both plants; grass also subscribes to
 * departures from its cell. The synchronization component at the end collects callbacks and runs
 * them together when its timer runs out.
 */
#include "match3/rules/blockers/GrassAndFlower.h"

#include "match3/rules/elements/Appear.h"
#include "match3/rules/movement/Mass.h"

#include <utility>

namespace Puzzle::Match3 {

void IPlant::SetUp(std::int32_t health, bool hidesFromSeekers) {
    Add<IHealthCellObjectComponent>(health, DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IHideContentCellObjectComponent>(hidesFromSeekers);
    Add<IShakableCellObjectComponent>();
}

void IPlant::RaiseFall(const ICellObject& piece) const {
    if (piece.GetComponent<IMassCellObjectComponent>()) Fall().Raise(piece);
}

void IPlant::SetSibling(ICellObject& newSibling, Cell* previousOwner) {
    IElement::SetSibling(newSibling, previousOwner);
    RaiseFall(newSibling);
}

IGrassCellObject::IGrassCellObject(const Origin& origin, const GrassCellObjectFeature& feature) : EntityOf(origin) {
    SetUp(Data().Health, /*hidesFromSeekers*/ true);
    Add<IAppearCellObjectComponent>();
    AddSeekerTargetByHealth();
    StayAfterDeath(feature.DelayDie);
    KeepBoardUnstableUntilGone();
}

void IGrassCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    EntityOf::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner) departures.Disconnect();
    if (!oldOwner && newOwner)
        departures = newOwner->ObjectDetached.Subscribe([this](const ICellObject& piece) { RaiseFall(piece); });
}

void IGrassCellObject::OnDie() {
    // Dead grass stays in its cell for DelayDie, and pieces that leave during that time must no
    // longer raise its signal.
    departures.Disconnect();
    EntityOf::OnDie();
}

void GrassCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(DelayDie);
}

std::vector<std::shared_ptr<ICellObjectActions>> GrassCellObjectFeature::GetEditorActions(Game&) const {
    return {HealthTool<GrassCellObjectData>(EntityType(), MaxHealth, "Плющ")};
}

void IGrassSynchronizationBoardComponent::SetTimerToSyncInvoke(DeltaTime time) const {
    timer = time;
    isTimerSet = true;
}

void IGrassSynchronizationBoardComponent::Tick(DeltaTime dt) {
    if (!isTimerSet) return;
    // With 300 set, two ticks of 200 leave 100 and then -100, which runs the actions. Without a
    // timer, registered actions wait.
    timer -= dt;
    if (timer > DeltaTime::Zero) return;
    isTimerSet = false;
    // The list is emptied before the calls, so an action may register another one or set the timer
    // again; both then belong to the next round.
    for (auto& action : std::exchange(actions, {})) action();
}

} // namespace Puzzle::Match3
