/*
 * Computes the drawing order of a room object's pictures and hands it down to nested visuals. The
 * setters store the new order and call the virtual UpdateSortingOrder, in which a subclass orders
 * its own renderers and then passes stepped orders to its sub-visuals through SetAbsoluteOrder, so
 * one change runs down the tree.
 */
#include "rooms/objects/VisualComponent.h"

#include "base/Text.h"
#include "engine/drawing/Material.h"
#include "sdk/log/CustomDebug.h"

#include <cmath>
#include <map>

namespace Dodi {

void VisualComponent::Describe(Base::Fields& f) { FIELDS(f, isViceVersaSortingOrder, overrideSortingOrder); }

void VisualComponent::SetSortingOrder(int order) { SetAbsoluteOrder(order * SortingOrderOffsetMultiplier); }

// Replaces the tens and keeps the hundreds, so repeated calls do not add up: at 310, order 2 gives
// floor(3.1) = 3 and then 300 + 20 = 320. The floor matters below zero: -190 belongs to slot order
// -2, but integer division would give -1.
void VisualComponent::SetLocalOrder(int order) {
    const int slotOrder = overrideSortingOrder != -1
                              ? overrideSortingOrder
                              : static_cast<int>(std::floor(float(sortingOrder) / SortingOrderOffsetMultiplier));
    sortingOrder = slotOrder * SortingOrderOffsetMultiplier + order * 10;
    UpdateSortingOrder();
}

// An override replaces the hundreds and keeps the rest: with an override of 7, 523 becomes 23 +
// 700 = 723.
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

void CompositeVisualComponent::Loaded() {
    FindParts(subRenderers);
    if (primary) return;
    for (std::size_t i = 0; i < Object().ChildCount(); ++i) {
        auto* part = Object().Child(i).Get<Engine::SpriteRenderer>();
        if (!part) continue;
        // Compared in lower case, hence "maskedreflection" below. The first match wins for the two
        // single parts, while shadows, reflections and lights collect every match.
        const std::string name = Base::Lower(part->Object().Name());
        if (name == "primary" && !primary) primary = part;
        if (name == "maskedreflection" && !maskedReflection) maskedReflection = part;
        if (name == "shadow") shadows.emplace_back(part);
        if (name == "reflection") reflections.emplace_back(part);
        if (name == "light") lights.emplace_back(part);
    }
}

// At order 300 the shadows get 299, the reflections 298, the masked reflection 297 and the lights
// 305, or 295 if they lie behind.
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
    FIELDS(f, subRenderers, maskInteraction, maskCutoff);
}

void AnimatedVisualComponent::Created() {
    if (!maskInteraction) return;
    const auto renderers = Object().GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too);
    if (renderers.empty())
        CustomDebug::LogError(
            "Animated visual component have enabled mask interaction, but mesh renderer material is null");
    std::map<std::shared_ptr<Engine::Material>, std::shared_ptr<Engine::Material>> masked; // by original material
    for (auto* renderer : renderers) {
        // A reference into the map, so the copy made below is kept for the next renderer with the
        // same original. Renderers that shared a material still share one, and the original stays
        // unchanged.
        auto& material = masked[renderer->SharedMaterial()];
        if (!material) {
            material = std::make_shared<Engine::Material>(*renderer->SharedMaterial());
            material->SetShader("Skeleton");
            material->SetFloat("_Cutoff", maskCutoff);
        }
        renderer->SetMaterial(material);
        renderer->masks = Engine::SpriteMasks::ShowInside;
    }
}

void AnimatedVisualComponent::Enabled() {
    if (!GetSkeleton()) CustomDebug::LogError(Title() + std::string("SkeletonAnimation IsNull"));
}

void AnimatedVisualComponent::UpdateSortingOrder() {
    Engine::Sorted* sorted = Object().Get<Engine::SortingGroup>();
    if (!sorted) sorted = Object().Get<Engine::Sorted>();
    if (sorted) sorted->SetOrder(SortingOrder());
    UpdateRenderersSortingOrder(subRenderers);
}

void AnimatedVisualComponent::SetVisible(bool visible) {
    for (auto* renderer : Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too)) renderer->SetEnabled(visible);
}

} // namespace Dodi
