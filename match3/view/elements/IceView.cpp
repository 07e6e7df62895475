#include "match3/view/elements/IceView.h"

#include "match3/rules/movement/Mirror.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

namespace Puzzle::Match3 {

void IceView::OnInit() {
    StateBasedCellObjectView::OnInit();
    followsPiece = false;
}

void IceView::OnBeforeDestroy() {
    Animator.Detach();
    StateBasedCellObjectView::OnBeforeDestroy();
}

void IceView::OnChangedCell() {
    StateBasedCellObjectView::OnChangedCell();
    followsPiece = false; // it may be another one
}

void IceView::OnUpdate(DeltaTime dTime) {
    if (!followsPiece) {
        const auto* ride = Observer().GetComponent<IMirrorMovementCellComponent>();
        const ICellObject* piece = ride ? ride->Target() : nullptr;
        auto* view = piece ? dynamic_cast<CellObjectView*>(Game().Board().FindCellObject(*piece)) : nullptr;
        if (view) Animator.Attach(view->Animator);
        followsPiece = view;
    }
    StateBasedCellObjectView::OnUpdate(dTime);
}

} // namespace Puzzle::Match3
