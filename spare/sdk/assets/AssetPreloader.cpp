/*
 * Loads assets that scene objects refer to. SpawnReferencedAsset copies one template when its load
 * has ended, while AssetPreloader gathers the references of a target's components and holds a load
 * handle for each distinct one. Preload() fills the handles, WaitForPreloadFinished() watches
 * them, and Unload() releases them.
 */
#include "spare/sdk/assets/AssetPreloader.h"

#include "base/Find.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "engine/sound/SoundClip.h"

#include <algorithm>

namespace Modules::General {

void SpawnReferencedAsset::Created() {
    connections += assetReference.Load().WhenDone([this](const std::shared_ptr<Engine::SceneObject>& original) {
        if (original)
            Engine::Copy(*original, &Object());
        else
            Engine::Log::Error("Can't load asset: " + assetReference.Address());
    });
}

std::vector<AssetReference> AssetReferencesContainer::AssetReferences() const {
    std::vector<AssetReference> references;
    const auto add = [&references](auto& links) {
        for (auto& link : links) references.push_back(AssetReference::Of(link));
    };
    add(assetReferences);
    add(configs);
    add(sprites);
    add(sounds);
    return references;
}

void AssetPreloader::Preload(const Engine::SceneObject& target) {
    preloadHandles.clear();
    std::vector<AssetReference> seen;
    for (const auto* component : target.GetAll<IAssetReferences>())
        for (const AssetReference& reference : component->AssetReferences()) {
            // The list spans all components, so an asset named by two of them gets one load and
            // one handle.
            if (Base::Contains(seen, reference)) continue;
            seen.push_back(reference);
            preloadHandles.push_back(Engine::StartLoading(reference.kind, reference.address));
        }
}

Engine::Routine AssetPreloader::WaitForPreloadFinished() const {
    // An empty list counts as finished. The condition reads the member through this, so the
    // preloader must exist until the wait ends.
    co_await Engine::Until([this] { return std::ranges::all_of(preloadHandles, &Engine::AssetLoad::IsDone); });
}

void AssetPreloader::Unload() {
    for (auto& load : preloadHandles) load.Release();
    preloadHandles.clear();
}

} // namespace Modules::General
