/*
 * Starts loading the templates that an object's containers list and keeps the handles, so that
 * waiting and unloading concern the same set; apart from that, a component fills its own object
 * once its template arrives.
 */
#include "sdk/assets/AssetPreloader.h"

#include "engine/app/Log.h"
#include "engine/scene/Copy.h"

#include <algorithm>
#include <set>

namespace Modules::General {

void SpawnReferencedAsset::Created() {
    connections += assetReference.Load().WhenDone([this](const std::shared_ptr<Engine::SceneObject>& original) {
        if (original)
            Engine::Copy(*original, &Object());
        else
            Engine::Log::Error("Can't load asset: " + assetReference.Address());
    });
}

void AssetPreloader::Preload(const Engine::SceneObject& target) {
    // Begins a new set: waiting and Unload() then concern this target only.
    preloadHandles.clear();
    // Addresses A, B, A give two handles, even across containers.
    std::set<std::string> known;
    for (auto* container : target.GetAll<AssetReferencesContainer>())
        for (TemplateLink reference : container->assetReferences)
            if (known.insert(reference.Address()).second) preloadHandles.push_back(reference.Load());
}

Engine::Routine AssetPreloader::WaitForPreloadFinished() const {
    // Without handles this is true at once.
    co_await Engine::Until([this] { return std::ranges::all_of(preloadHandles, &Engine::AssetLoad::IsDone); });
}

void AssetPreloader::Unload() {
    for (auto& load : preloadHandles) load.Release();
    preloadHandles.clear();
}

} // namespace Modules::General
