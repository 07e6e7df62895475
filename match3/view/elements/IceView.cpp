#include "match3/view/elements/IceView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/movement/Mirror.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle::Match3 {

void IceView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("glint", glint);
}

void IceView::OnInit() {
    StateBasedCellObjectView::OnInit();
    followsPiece = false;
    Context().Inaction().AddObject(*this);
}

void IceView::OnBeforeDestroy() {
    StopGlinting();
    Animator.Detach();
    StateBasedCellObjectView::OnBeforeDestroy();
}

void IceView::StopGlinting() { Context().Inaction().RemoveObject(*this); }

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

bool IceView::CanSelect() const {
    const Cell* cell = Observer().Owner();
    const auto* parameters = cell ? cell->GetComponent<IParametersComponent>() : nullptr;
    return parameters && parameters->FindTopObject<TapableFeatureParameter>() == &Observer();
}

void IceView::Activate() {
    if (IsAtRest()) PlayVFX(glint);
}

bool IceView::SmartDestroy() {
    StopGlinting();
    return StateBasedCellObjectView::SmartDestroy();
}

} // namespace Puzzle::Match3
