/*
 * Attaches the animator of the ice to that of the piece it moves with, and detaches it before the
 * view is destroyed.
 */
#include "match3/view/elements/IceView.h"

#include "match3/rules/movement/Mirror.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

namespace Puzzle::Match3 {

void IceView::OnInit() {
    StateBasedCellObjectView::OnInit();
    ride = Observer().GetComponent<IMirrorMovementCellComponent>();
    followed = nullptr;
}

void IceView::OnBeforeDestroy() {
    Animator.Detach();
    StateBasedCellObjectView::OnBeforeDestroy();
}

void IceView::OnUpdate(DeltaTime dTime) {
    // `followed` changes only when a view is found, so a piece that has no view yet is tried again
    // at the next update.
    if (const ICellObject* piece = ride->Target(); piece && piece != followed)
        if (auto* view = Game().Board().FindView<CellObjectView>(piece)) {
            Animator.Attach(view->Animator);
            followed = piece;
        }
    StateBasedCellObjectView::OnUpdate(dTime);
}

} // namespace Puzzle::Match3
