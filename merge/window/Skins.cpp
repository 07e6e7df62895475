/*
 * Keeps one current skin for the application and hands its name to the elements below each router.
 * Setting the skin repaints nothing by itself; a router has to be enabled or refreshed afterwards.
 */
#include "merge/window/Skins.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

namespace MergeGame {

namespace {

struct CurrentSkin {
    MergeSkinType type = MergeSkinType::None;
};

} // namespace

void MergeSkinChangeRouter::SetCurrentSkin(MergeSkinType skin) { Engine::App().The<CurrentSkin>().type = skin; }

void MergeSkinChangeRouter::RefreshCurrentSkin() {
    for (const auto* router : Engine::App().scenes.FindAll<MergeSkinChangeRouter>()) router->ApplySkin();
}

void MergeSkinChangeRouter::ApplySkin() const {
    const MergeSkinType skin = Engine::App().The<CurrentSkin>().type;
    // Without a skin or a configuration the elements keep the look they have.
    if (skin == MergeSkinType::None || !skinsConfig) return;
    for (auto* element : Object().GetAllBelow<Dodi::SkinConfigChanger>(Engine::Inactive::Too)) {
        element->SetData(skinsConfig, viewName);
        element->ApplySkin(std::string(Base::NameOf(skin)));
    }
}

} // namespace MergeGame
