#include "match3/view/elements/CurtainView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/elements/Appear.h"

namespace Puzzle::Match3 {

void CurtainView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("sway", sway);
}

void CurtainView::OnInit() {
    StateBasedCellObjectView::OnInit();
    if (const auto* curtain = dynamic_cast<const ICurtain*>(&Observer()))
        events += curtain->ObjectFallThrough.Subscribe([this] { Sway(); });
    if (const auto* appear = Observer().GetComponent<IAppearCellObjectComponent>())
        events += appear->StartAppear.Subscribe([this](auto&&...) { GrowInFront(); });
}

void CurtainView::Sway() {
    if (IsAtRest()) Play(sway);
}

void CurtainView::GrowInFront() {
    const auto* wave = Observer().Owner()->Owner().GetComponent<IGrassSynchronizationBoardComponent>();
    if (!wave) return;
    Sorter.SetActiveOn();
    wave->SetTimerToSyncInvoke(growth);
    wave->RegisterActionToSyncInvoke([view = Engine::Ref<CurtainView>(this)] {
        if (view) view->Sorter.SetActiveOff();
    });
}

} // namespace Puzzle::Match3
