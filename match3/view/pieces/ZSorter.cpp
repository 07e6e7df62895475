/*
 * Turns the states of a piece, such as a swap, a shake or a flight to a goal, into one order, and
 * passes it to the ZLayers of the piece. When a state changes, Refresh() recomputes the order by
 * fixed priorities. A ZLayer combines it with the index of its own layer name and hands the result
 * to a SortingGroup. RefreshHierarchy() must run first, since without parts nothing is sorted.
 */
#include "match3/view/pieces/ZSorter.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

// --- ZLayer

void ZLayer::Describe(Base::Fields& f) { FIELDS(f, layer, sortingLayer); }

int ZLayer::FindIndex() const {
    const auto settings = Engine::App().content.Load<ZLayerSettings>("match3/ZLayerSettings");
    if (!settings) {
        Engine::Log::Error("ZLayerSettings doesn't exist in Resources root (or there are more than one asset)");
        return 0;
    }
    const std::vector<std::string>& layers = settings->layers;
    const auto found = std::ranges::find(layers, layer);
    return found == layers.end() ? 0 : static_cast<int>(found - layers.begin());
}

void ZLayer::Sort(int newOrder, bool newIsCollect) {
    order = newOrder;
    isCollect = newIsCollect;
    if (IsEnabled()) Apply(); // otherwise applied in Enabled()
}

void ZLayer::SetLayer(std::string newLayer) {
    layer = std::move(newLayer);
    index = FindIndex();
    if (IsEnabled()) Apply();
}

void ZLayer::Apply() {
    auto& group = Object().GetOrAdd<Engine::SortingGroup>();
    group.SetLayer(isCollect ? Engine::SortingLayer::UI : sortingLayer);
    // Index 3 and order 2 give 3 + 8192 - 32768 = -24573. The index has the lower 12 bits, so it
    // must stay below 4096.
    group.SetOrder(Calc(index, order));
}

// --- ZSorter

void ZSorter::RefreshHierarchy(const Engine::SceneObject& root) {
    // The pointers aren't owned, so this must be called again when ZLayers are added or removed.
    parts = root.GetAllBelow<ZLayer>(Engine::Inactive::Too);
    Refresh();
}

void ZSorter::Reset() {
    shakes.clear();
    active = collect = 0;
    swap = Swap::None;
    tap = blockLifting = false;
    Refresh();
}

void ZSorter::SetShakeOn(const std::string& key, int distanceFromCenter) {
    std::erase_if(shakes, [&](const Shake& shake) { return shake.key == key; });
    shakes.push_back({key, distanceFromCenter});
    Refresh();
}

void ZSorter::SetShakeOff(const std::string& key) {
    if (std::erase_if(shakes, [&](const Shake& shake) { return shake.key == key; })) Refresh();
}

void ZSorter::SetActiveOn2(int layer) { Set(active, 2 + std::clamp(layer, 0, 13)); }

int ZSorter::GetOrder() const {
    constexpr int SwapUp = 14, SwapDown = 13, Shaken = 12, Farthest = 11;
    if (blockLifting) return 0;
    if (collect) return collect;
    if (active) return active;
    int distance = 0;
    for (const Shake& shake : shakes) distance = std::max(distance, shake.distance);
    // Distance 1 gives 11 and distance 11 gives 1. Farther ones stay at 1, still above pieces at
    // rest.
    if (distance) return Shaken - std::min(distance, Farthest);
    if (swap != Swap::None) return swap == Swap::Up ? SwapUp : SwapDown;
    return tap ? HighestOrder : 0;
}

void ZSorter::Refresh() {
    const int order = GetOrder();
    // During a tap the shadow stays at order 0, so that it isn't lifted over neighbouring pieces
    // with the rest.
    for (ZLayer* part : parts) part->Sort(tap && part->IsShadowLayer() ? 0 : order, collect != 0);
}

} // namespace Puzzle::Match3
