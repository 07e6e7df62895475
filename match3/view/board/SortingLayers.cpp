#include "match3/view/board/SortingLayers.h"

#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

ZSorterLayerData GetLayerData(ZSorterLayer layer) {
    using enum ZSorterLayer;
    constexpr auto Mid = Engine::SortingLayer::m3Mid;
    switch (layer) {
    case Default:
    case FireworkBack: return {};
    case Tile: return {Mid, -800};
    case PortalBack: return {Mid, -600};
    case IceBack: return {Mid, -400};
    case IceShadow: return {Mid, -260};
    case Hint: return {Mid, -200};
    case GrassEditorMark:
    case FireworkProjectile: return {Mid, 20};
    case FireworkFront: return {Mid, 40};
    case Box: return {Mid, 60};
    case IceFront: return {Mid, 240};
    case IceFrontVFX:
    case Chain: return {Mid, 260};
    case Wall:
    case Sculpture: return {Mid, 300};
    case CandyMachine: return {Mid, 320};
    case BombSpark: return {Mid, 340};
    case Grass:
    case PortalFront: return {Mid, 400};
    case Top: return {Mid, 2000};
    case Spawner: return {Engine::SortingLayer::m3Upper, 400};
    case Lightning_1:
    case Lightning_2:
    case Lightning_3:
    case Lightning_4:
    case Lightning_5:
    case Lightning_6: return {Mid, 200 * (static_cast<int>(layer) - static_cast<int>(Lightning_1) + 1)};
    }
    Engine::Log::Error("Undefined zsorter layer name used");
    return {};
}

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
