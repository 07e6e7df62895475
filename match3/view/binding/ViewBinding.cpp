/*
 * Runs the life cycle of a pooled view and its components. Components are built once, then
 * initialised again for each object that the view shows. In Init() and Destroy() they go before
 * the view itself; in DoUpdate() they follow it.
 */
#include "match3/view/binding/ViewBinding.h"

#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

ViewContext& ViewComponent::Context() const { return view.Context(); }

void ViewBinding::Init(ViewContext& newContext) {
    isCounted = isDestroyed = false;
    context = &newContext;
    if (!isFirstInited) {
        isFirstInited = true;
        BuildViewComponents(viewComponents);
        for (auto& component : viewComponents) {
            component->OnFirstInit();
            if (component->Updatable()) updatableViewComponents.push_back(component.get());
        }
        OnFirstInit();
    }
    for (auto& component : viewComponents) component->OnInit();
    OnInit();
    // Only the view itself gets this update; components get their first one from DoUpdate().
    OnUpdate(DeltaTime::Zero);
}

void ViewBinding::DoUpdate(DeltaTime dTime) {
    OnUpdate(dTime);
    for (ViewComponent* component : updatableViewComponents) {
        if (isDestroyed) return; // by the last call of OnUpdate()
        component->OnUpdate(dTime);
    }
}

void ViewBinding::Destroy() {
    for (auto& component : viewComponents) component->OnBeforeDestroy();
    OnBeforeDestroy();
    // Set last, so IsDestroyed() still returns false inside the OnBeforeDestroy() calls.
    isDestroyed = isCounted = true;
}

void ViewBinding::OnBeforeDestroy() { DestroyWithPool(Object()); }

} // namespace Puzzle::Match3
