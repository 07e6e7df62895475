/*
 * Moves a dying piece along a path to its target, and shows the target's priority number in the
 * level editor. The rules pass a path and a time through StartFlyToTarget; OnUpdate() then
 * advances the flight and places the object. On arrival it plays the hit effect, marks the piece
 * as counted and finishes the view. While the board has target positions, OnDied() leaves the
 * ending to that arrival.
 */
#include "match3/view/elements/DartView.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle::Match3 {

using Base::Vector3;

void DartView::Describe(Base::Fields& f) {
    ChipView::Describe(f);
    FIELDS(f, hit, speed);
}

void DartView::OnInit() {
    ChipView::OnInit();
    flight.Stop();
    events += static_cast<const IDartCellObject&>(Observer())
                  .StartFlyToTarget.Subscribe([this](const std::shared_ptr<const IPath>& path, DeltaTime time) {
                      flight.Start(path, time);
                      Sorter.SetActiveOn();
                  });
}

void DartView::WindShake() {
    if (!Observer().IsDead()) ChipView::WindShake();
}

void DartView::OnDied() {
    const auto* range = Game().Observer().Board().GetComponent<IShootingRangeBoardComponent>();
    if (!range || !range->HasPositions()) ChipView::OnDied(); // otherwise the dart flies to a target
}

void DartView::OnUpdate(DeltaTime dTime) {
    ChipView::OnUpdate(dTime);
    if (!flight.IsFlying()) return;
    flight.Advance(dTime);
    // The path's points are offsets from the dart's cell, so the position of the cell is added.
    Object().SetLocalPosition(CellViewPosition() + Vector3(flight.Position(speed)));
    if (!flight.HasArrived()) return;
    // Ends the flight first, so that a further update returns early instead of repeating the steps
    // below.
    flight.Stop();
    PlayBeside(hit);
    SetCounted();
    PlayShared("CollectFinished");
    Finish();
}

// --- target

void ShootingRangeView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, priority);
}

void ShootingRangeView::OnInit() {
    CellObjectView::OnInit();
    priority->Object().SetActive(Context().IsEditor());
    if (!Context().IsEditor()) return;
    events +=
        Game().Observer().Board().GetComponent<IShootingRangeBoardComponent>()->CellPositionsPriorityUpdated.Subscribe(
            [this](auto&&...) { ShowPriority(); });
    ShowPriority();
}

void ShootingRangeView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    // The priority belongs to the cell, so it is looked up again after a move.
    if (Context().IsEditor()) ShowPriority();
}

void ShootingRangeView::ShowPriority() {
    const auto* range = Game().Observer().Board().GetComponent<IShootingRangeBoardComponent>();
    const TileGroup* group = range ? range->FindGroup(CellPosition()) : nullptr;
    // Shows 0 if the board has no such component, the cell is in no group, or the group has no
    // priority for it.
    priority->SetText(std::to_string(group ? group->GetPriority(CellPosition()).value_or(0) : 0));
}

} // namespace Puzzle::Match3
