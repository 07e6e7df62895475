/*
 * Keeps one tilemap floor for each group of target cells in step with the rules. Groups present at
 * the start and groups created later get their cells switched on, and hit or deleted cells are
 * taken off again. A floor that has lost its last cell moves from the map to a list of spares,
 * from which the next new group is served before another copy is made.
 */
#include "match3/view/elements/ShootingRangeBoardView.h"

#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle::Match3 {

void ShootingRangeBoardView::Describe(Base::Fields& f) { FIELDS(f, tilemapTemplate, labelTemplate); }

void ShootingRangeBoardView::OnInit() {
    for (auto& [group, targets] : Rule().Groups()) CreateGroup(group, targets.CellPositions());
    modelEvents += Rule().GroupCreated.Subscribe([this](int group, auto& cells) { CreateGroup(group, cells); });
    modelEvents += Rule().GroupDeleted.Subscribe([this](int group, auto& cells) { DeleteGroup(group, cells); });
    // A single hit target goes the same way as a deleted group, as a list of one cell, so the
    // floor stays until its last cell is gone.
    modelEvents +=
        Rule().ElementDeleted.Subscribe([this](int group, CellPosition cell) { DeleteGroup(group, {cell}); });
}

void ShootingRangeBoardView::OnBeforeDestroy() {
    // A floor is either in use or spare, as DeleteGroup() moves it from one container to the
    // other, so the two loops destroy each floor once.
    for (auto& [group, floor] : floors) floor->Object().Destroy();
    for (auto& floor : unused) floor->Object().Destroy();
    floors.clear();
    unused.clear();
    for (auto& [group, label] : labels) label->Object().Destroy();
    labels.clear();
    BoardComponentView::OnBeforeDestroy();
}

void ShootingRangeBoardView::CreateGroup(int group, const Positions& cells) {
    // The lookup adds an empty entry for an unknown group. A group that already has a floor keeps
    // it, and the new cells are added to those it has.
    auto& floor = floors[group];
    if (!floor) {
        if (unused.empty()) {
            floor = &Engine::Copy(*tilemapTemplate, &Object());
        } else {
            floor = unused.back();
            unused.pop_back();
        }
        floor->UpdateConfiguration(GetBoard().Width(), GetBoard().Height());
    }
    for (const CellPosition cell : cells) floor->OnTryChange(cell, true);
    ShowNumber(group);
}

/// Shows the number of a group on its first cell.
void ShootingRangeBoardView::ShowNumber(int group) {
    if (!Context().IsEditor() || !labelTemplate) return;
    const auto found = Rule().Groups().find(group);
    const bool isShown = found != Rule().Groups().end() && !found->second.CellPositions().empty();
    auto& label = labels[group];
    if (!label) label = &Engine::Copy(*labelTemplate, &Object());
    // A group without cells keeps its label with an empty text, ready for reuse if the group is
    // created again.
    label->SetText(isShown ? std::to_string(group) : "");
    if (!isShown) return;
    // The number moves on when the first cell is hit, because the front of the remaining cells is
    // read each time. For cell (4, 2) it stands at (3.7, 2.3).
    const CellPosition cell = found->second.CellPositions().front();
    label->Object().SetLocalPosition({static_cast<float>(cell.X) - 0.3f, static_cast<float>(cell.Y) + 0.3f, 0});
}

void ShootingRangeBoardView::DeleteGroup(int group, const Positions& cells) {
    const auto found = floors.find(group);
    if (found == floors.end()) return;
    for (const CellPosition cell : cells) found->second->RemoveCell(cell);
    ShowNumber(group);
    if (!found->second->IsCompletelyDisabled()) return;
    // Must come before the erasure, which ends the entry that `found` points to.
    unused.push_back(found->second);
    floors.erase(found);
}

} // namespace Puzzle::Match3
