#include "match3/view/elements/ShootingRangeBoardView.h"

#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

void ShootingRangeBoardView::OnInit() {
    for (auto& [group, targets] : Rule().Groups()) CreateGroup(group, targets.CellPositions());
    modelEvents += Rule().GroupCreated.Subscribe([this](int group, auto& cells) { CreateGroup(group, cells); });
    modelEvents += Rule().GroupDeleted.Subscribe([this](int group, auto& cells) { DeleteGroup(group, cells); });
    modelEvents +=
        Rule().ElementDeleted.Subscribe([this](int group, CellPosition cell) { DeleteGroup(group, {cell}); });
}

void ShootingRangeBoardView::OnBeforeDestroy() {
    for (auto& [group, floor] : floors) {
        floor->ClearMap();
        unused.push_back(floor);
    }
    floors.clear();
    BoardComponentView::OnBeforeDestroy();
}

void ShootingRangeBoardView::CreateGroup(int group, const Positions& cells) {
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
}

void ShootingRangeBoardView::DeleteGroup(int group, const Positions& cells) {
    const auto found = floors.find(group);
    if (found == floors.end()) return;
    for (const CellPosition cell : cells) found->second->TakeAway(cell);
    if (!found->second->IsCompletelyDisabled()) return;
    unused.push_back(found->second);
    floors.erase(found);
}

} // namespace Puzzle::Match3
