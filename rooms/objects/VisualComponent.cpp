#include "rooms/objects/VisualComponent.h"

#include <cmath>

namespace Dodi {

void VisualComponent::Describe(Base::Fields& f) { FIELDS(f, isViceVersaSortingOrder, overrideSortingOrder); }

void VisualComponent::SetSortingOrder(int order) { SetAbsoluteOrder(order * SortingOrderOffsetMultiplier); }

void VisualComponent::SetLocalOrder(int order) {
    const int place = static_cast<int>(std::floor(float(sortingOrder) / SortingOrderOffsetMultiplier));
    SetAbsoluteOrder(place * SortingOrderOffsetMultiplier + order * 10);
}

void VisualComponent::SetAbsoluteOrder(int order) {
    sortingOrder = overrideSortingOrder == -1
                       ? order
                       : order % SortingOrderOffsetMultiplier + overrideSortingOrder * SortingOrderOffsetMultiplier;
    UpdateSortingOrder();
}

void CompositeVisualComponent::Describe(Base::Fields& f) {
    VisualComponent::Describe(f);
    FIELDS(f, primary, shadows, reflections, lights, maskedReflection, subRenderers, isLightsBehind);
}

void CompositeVisualComponent::UpdateSortingOrder() {
    const auto set = [&](const Engine::Ref<Engine::SpriteRenderer>& part, int offset) {
        if (part) part->SetOrder(SortingOrder() + offset);
    };
    set(primary, 0);
    for (auto& shadow : shadows) set(shadow, -1);
    for (auto& reflection : reflections) set(reflection, -2);
    for (auto& light : lights) set(light, isLightsBehind ? -5 : 5);
    set(maskedReflection, -3);
    UpdateRenderersSortingOrder(subRenderers);
}

void AnimatedVisualComponent::Describe(Base::Fields& f) {
    VisualComponent::Describe(f);
    FIELDS(f, subRenderers);
}

void AnimatedVisualComponent::UpdateSortingOrder() {
    Engine::Sorted* picture = Object().Get<Engine::SortingGroup>();
    if (!picture) picture = Object().Get<Engine::Sorted>();
    if (picture) picture->SetOrder(SortingOrder());
    UpdateRenderersSortingOrder(subRenderers);
}

void AnimatedVisualComponent::SetVisible(bool visible) {
    for (auto* picture : Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too)) picture->SetEnabled(visible);
}

} // namespace Dodi
