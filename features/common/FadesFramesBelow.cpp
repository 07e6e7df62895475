/*
 * Fades the layers behind a frame to 0 when it is shown and back to 1 when it is hidden or
 * destroyed. Each component keeps the layers it has faded in its own list, and IsHidden() searches
 * these lists, so a layer returns only when no other component still holds it.
 */
#include "features/common/FadesFramesBelow.h"

#include "engine/app/Application.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <utility>

namespace Dodi {

/// True if another frame still hides the layer: several may be open at once.
bool FadesFramesBelow::IsHidden(const UiManager& ui, const Engine::CanvasGroup& layer) {
    const auto hides = [&layer](const FadesFramesBelow* component) {
        return std::ranges::any_of(component->faded, [&layer](const auto& fadedLayer) { return fadedLayer == &layer; });
    };
    return std::ranges::any_of(ui.Object().GetAllBelow<FadesFramesBelow>(Engine::Inactive::Too), hides);
}

void FadesFramesBelow::ActiveChangeHandle(bool isShown) {
    const auto fade = [this](Engine::CanvasGroup& group, float alpha) {
        Engine::App().tweens.KillAll(group);
        Engine::FadeTo(group, alpha, duration).SetTag(group).TieTo(group.Object());
    };
    const UiManager* ui = UiManager::Instance();
    // The list is emptied before the loop because IsHidden() also looks at this component and
    // would otherwise find the layer in its own list.
    for (auto& layer : std::exchange(faded, {}))
        if (layer && !(ui && IsHidden(*ui, *layer))) fade(*layer, 1);
    if (!ui || !isShown) return;
    const BaseFrame* tab = ui->Tabs->Served();
    const bool isRoomBehind = !tab || tab->Type() == "MetaScreen"; // other tabs have an opaque background, which stays
    for (const FrameLayer* layer : std::initializer_list<const FrameLayer*>{ui->Tabs.get(), ui->Screens.get(),
                                                                            ui->Windows.get(), ui->Popups.get()}) {
        Engine::SceneObject& root = layer->Root();
        // The layers run from back to front, and the walk ends at the one that contains this
        // frame. A frame in Windows thus fades Tabs and Screens, but neither Windows nor Popups.
        if (Object().IsBelow(root)) return;
        if (layer == ui->Tabs.get() && !isRoomBehind) continue;
        auto* group = root.Get<Engine::CanvasGroup>();
        faded.emplace_back(group ? group : &root.Add<Engine::CanvasGroup>());
        fade(*faded.back(), 0);
    }
}

} // namespace Dodi
