/*
 * Shows covers such as grass, flowers and iron chains, which sway when something falls through
 * them. Sways and taps are dropped while an earlier movement must still end, but a hit interrupts
 * what is shown. While it grows, a curtain stands in front of the board until the synchronised end
 * of the wave. IronChainView adds links, chosen anew from the neighbouring cells whenever these
 * change.
 */
#include "match3/view/elements/CurtainView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/elements/Appear.h"
#include "match3/view/board/BoardEffectViews.h"

namespace Puzzle::Match3 {

void CurtainView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, endsEachMovement, highDeviceLayout, lowDeviceLayout);
}

void CurtainView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const bool isStrong = IsStrongDevice(Context());
    // Exactly one of the two layouts is active, depending on the strength of the device.
    for (auto& part : highDeviceLayout) part->SetActive(isStrong);
    for (auto& part : lowDeviceLayout) part->SetActive(!isStrong);
    // Takes arguments of any kind, because it serves the events of three different interfaces.
    const auto sway = [this](auto&&...) {
        if (!IsDisturbed()) PlayUnlessHit(CurrentGrade().sway);
    };
    if (const auto* grass = dynamic_cast<const IGrassCellObject*>(&Observer()))
        events += grass->ObjectFallThrough.Subscribe(sway);
    else if (const auto* flower = dynamic_cast<const IFlowerCellObject*>(&Observer()))
        events += flower->ObjectFallThrow.Subscribe(sway);
    else if (const auto* chain = dynamic_cast<const IIronChainCellObject*>(&Observer()))
        events += chain->ObjectFallThrough.Subscribe(sway);
    if (const auto* appear = Observer().GetComponent<IAppearCellObjectComponent>())
        events += appear->StartAppear.Subscribe([this](auto&&...) { GrowInFront(); });
}

// With endsEachMovement set, anything but the idle clip on track 0 counts as a movement in
// progress. Without it the result is false, and a new sway or tap may interrupt the last.
bool CurtainView::IsDisturbed() const { return endsEachMovement && !Art().HasStarted(0, CurrentGrade().idle.clipName); }

void CurtainView::Tap() {
    if (!IsDisturbed()) StateBasedCellObjectView::Tap();
}

/// Shows each hit with the look that the previous hit has left, even if that is still being shown.
void CurtainView::OnDamaged(const Damage& damage) {
    // Must come first: otherwise the hit still being shown would determine the look for the new
    // one.
    SkipHit();
    StateBasedCellObjectView::OnDamaged(damage);
}

void CurtainView::GrowInFront() {
    const auto* wave = Observer().Owner()->Owner().GetComponent<IGrassSynchronizationBoardComponent>();
    if (!wave) return;
    Sorter.SetCollect(); // in front of everything else on the board
    // The wave learns how long this view needs to grow, before the action for its end is
    // registered.
    wave->SetTimerToSyncInvoke(Art().DurationOf(CurrentGrade().appear));
    // The action may run after the view is gone, so it holds a reference that can be checked
    // instead of `this`.
    wave->RegisterActionToSyncInvoke([view = Engine::Ref<CurtainView>(this)] {
        if (view) view->Sorter.SetCollectOff();
    });
}

void IronChainView::Describe(Base::Fields& f) {
    CurtainView::Describe(f);
    FIELDS(f, bar, barToRight, right, downRight, down);
}

void IronChainView::OnInit() {
    CurtainView::OnInit();
    // The cast to a reference throws if the object is no iron chain, so this view fits no other
    // object.
    const auto& chain = dynamic_cast<const IIronChainCellObject&>(Observer());
    events += chain.NeighbourChanged.Subscribe([this, &chain] { ShowLinks(chain); });
    for (auto* part : {&bar, &barToRight, &right, &downRight, &down})
        if (*part) (*part)->SetActive(false); // until the chain has had a neighbour
    // Without the condition a lone chain would show its bar, since it has no neighbour above.
    if (chain.HasNeighbours()) ShowLinks(chain);
}

void IronChainView::ShowLinks(const IIronChainCellObject& chain) {
    const bool hasTop = chain.IsHaveNeighbour({0, 1}), hasRight = chain.IsHaveNeighbour({1, 0}),
               hasDown = chain.IsHaveNeighbour({0, -1});
    // The bar marks the upper edge of a group. With neighbours to the right and below but none
    // above, bar, barToRight, right and down are shown; downRight joins them if the cell at (1,
    // -1) has a chain as well.
    const std::pair<const Engine::Ref<Engine::SceneObject>&, bool> parts[] = {
        {bar, !hasTop},    {barToRight, !hasTop && hasRight},
        {right, hasRight}, {downRight, hasDown && chain.IsHaveNeighbour({1, -1})},
        {down, hasDown},
    };
    for (auto& [part, isShown] : parts)
        if (part) part->SetActive(isShown);
}

} // namespace Puzzle::Match3
