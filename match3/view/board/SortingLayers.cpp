#include "match3/view/board/SortingLayers.h"

#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

void LayerAutoSetter::Enabled() {
    oldLayer = Object().Layer();
    Object().SetLayerOfTree(layer);
    group = Object().Get<Engine::SortingGroup>();
    if (!group) return;
    oldSortingLayer = group->Layer();
    oldOrder = group->Order();
    PutIntoUi();
}

void LayerAutoSetter::PutIntoUi() {
    group->SetLayer(Engine::SortingLayer::UI);
    group->SetOrder(order);
}

void LayerAutoSetter::LateUpdate() {
    // Whoever sorts the board may have put it back.
    if (group && group->Layer() != Engine::SortingLayer::UI) PutIntoUi();
}

void LayerAutoSetter::Disabled() {
    Object().SetLayerOfTree(oldLayer);
    if (!group) return;
    group->SetLayer(oldSortingLayer);
    group->SetOrder(oldOrder);
}

} // namespace Puzzle::Match3
