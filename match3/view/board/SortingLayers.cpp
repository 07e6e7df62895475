/*
 * Decides what is drawn in front on the board. GetLayerData() maps a named position to a sorting
 * layer and an order, and ZSortingGroup applies them to the SortingGroup of its object.
 * LayerAutoSetter works on the same group from outside: it saves the values, keeps the group in
 * the UI's layer while enabled, and puts the values back.
 */
#include "match3/view/board/SortingLayers.h"

#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pieces/ZSorter.h"

#include <algorithm>

namespace Puzzle::Match3 {

ZSorterLayerData GetLayerData(ZSorterLayer layer) {
    using enum ZSorterLayer;
    // Found by name, so the sequence of the rows has no effect. Names may share an order, such as
    // Wall and Sculpture with 300. A new name in ZSorterLayer needs a row here, or it is logged as
    // an error and gets m3Mid with order 0.
    static constexpr std::pair<ZSorterLayer, int> orders[] = {{Tile, -800},
                                                              {PortalBack, -600},
                                                              {IceBack, -400},
                                                              {IceShadow, -260},
                                                              {Hint, -200},
                                                              {Default, 0},
                                                              {FireworkBack, 0},
                                                              {GrassEditorMark, 20},
                                                              {FireworkProjectile, 20},
                                                              {FireworkFront, 40},
                                                              {Box, 60},
                                                              {IceFront, 240},
                                                              {IceFrontVFX, 260},
                                                              {Chain, 260},
                                                              {Wall, 300},
                                                              {Sculpture, 300},
                                                              {CandyMachine, 320},
                                                              {BombSpark, 340},
                                                              {Grass, 400},
                                                              {PortalFront, 400},
                                                              {Spawner, 400},
                                                              {Top, 2000},
                                                              {Lightning_1, 200},
                                                              {Lightning_2, 400},
                                                              {Lightning_3, 600},
                                                              {Lightning_4, 800},
                                                              {Lightning_5, 1000},
                                                              {Lightning_6, 1200}};
    const auto* row = std::ranges::find(orders, layer, &std::pair<ZSorterLayer, int>::first);
    if (row == std::end(orders)) {
        Engine::Log::Error("Undefined zsorter layer name used");
        return {};
    }
    // Spawner alone is in m3Upper, so its 400 isn't in the same sorting layer as the 400 of Grass.
    return {layer == Spawner ? Engine::SortingLayer::m3Upper : Engine::SortingLayer::m3Mid, row->second};
}

// A group that is already there is reported but still used, because Sort() takes an existing one
// before it adds its own.
void ZSortingGroup::Created() {
    if (Object().Get<Engine::SortingGroup>())
        Engine::Log::Error("found sorting group in place of zsorter group on object [" + Object().Name() + "]");
    SetMainLayer();
}

// The order stays the same while collected; only the sorting layer changes. Box with a delta of 5
// has order 65 in m3Mid as well as in UI.
void ZSortingGroup::Sort(bool newIsCollect) {
    isCollect = newIsCollect;
    const auto [layer, order] = GetLayerData(layerId);
    auto& group = Object().GetOrAdd<Engine::SortingGroup>();
    group.SetLayer(isCollect ? Engine::SortingLayer::UI : layer);
    group.SetOrder(order + delta);
}

// Replaces the previous delta: 5 and then 3 gives Box 63, not 68. Passing on `isCollect` keeps a
// collected object in the UI.
void ZSortingGroup::SetDelta(int newDelta) {
    delta = newDelta;
    Sort(isCollect);
}

// --- objects drawn in the UI

void LayerAutoSetter::Enabled() {
    // Read before the next line overwrites it. The layer of the object itself stands for its whole
    // tree when Disabled() sets it back.
    oldLayer = Object().Layer();
    Object().SetLayerOfTree(layer);
    zLayer = Object().Get<ZLayer>();
    if (zLayer) zLayer->SetEnabled(false);
    group = Object().Get<Engine::SortingGroup>();
    // Without a group, LateUpdate() and the restoring of sorting values have nothing to do.
    if (!group) return;
    // Must be saved before PutIntoUi(), which changes both.
    oldSortingLayer = group->Layer();
    oldOrder = group->Order();
    PutIntoUi();
}

void LayerAutoSetter::PutIntoUi() {
    group->SetLayer(Engine::SortingLayer::UI);
    group->SetOrder(order);
}

// For example, ZSortingGroup::SetDelta() on an object that isn't collected sets its board layer
// again. Only the layer is compared, so a change of the order alone stays.
void LayerAutoSetter::LateUpdate() {
    // Other code that sorts the board may have changed the layer.
    if (group && group->Layer() != Engine::SortingLayer::UI) PutIntoUi();
}

// Restores the values found by Enabled(), not those that other code has set on the group since.
void LayerAutoSetter::Disabled() {
    Object().SetLayerOfTree(oldLayer);
    if (group) {
        group->SetLayer(oldSortingLayer);
        group->SetOrder(oldOrder);
    }
    if (zLayer) zLayer->SetEnabled(true); // last, because it applies an order that was set meanwhile
}

} // namespace Puzzle::Match3
