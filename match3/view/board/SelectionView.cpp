/*
 * Moves a single mark to the cell that the rule reports as selected, and hides it when there is
 * none.
 */
#include "match3/view/board/SelectionView.h"

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/BoardViewBinding.h"

namespace Puzzle::Match3 {

void SelectionBoardComponentView::OnInit() {
    modelEvents += Rule().SelectionChanged.Subscribe([this](CellPosition cell) { ShowSelection(cell); });
    ShowSelection(CellPosition::Invalid);
}

void SelectionBoardComponentView::ShowSelection(CellPosition cell) {
    if (!mark) return;
    // Switched off even between two cells, so that the call at the end really switches it on.
    mark->SetActive(false);
    if (cell == CellPosition::Invalid) return;
    mark->SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    mark->SetActive(true); // restarts the effects of the mark
}

} // namespace Puzzle::Match3
