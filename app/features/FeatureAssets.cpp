/*
 * Loads the assets and atlases that a feature has registered, and reports once when the last of
 * them has finished. LoadAssets() counts what is outstanding, and OnAssetLoaded() counts down
 * after successes and failures alike. UnloadAssets() cuts off the callbacks and empties the
 * registrations, so assets must be added again before the next load.
 */
#include "app/features/FeatureAssets.h"

#include "base/Text.h"
#include "engine/app/Log.h"

namespace Dodi {

using Engine::App;
using Modules::General::SpriteAtlasManager;
using Modules::General::SpriteAtlasLoading::SpriteAtlasLoader,
    Modules::General::SpriteAtlasLoading::SpriteAtlasLoaderProcess;

void FeatureAssets::LoadAssets(std::function<void()> completeCallback) {
    onAllLoaded = std::move(completeCallback);
    // The atlases count as one. So does this call: otherwise assets that are loaded already could call back too early.
    pendingCount = registered.size() + 2;
    loading.emplace();
    SpriteAtlasLoaderProcess(App().The<SpriteAtlasLoader>(), App().The<SpriteAtlasManager>())
        .Load(registeredAtlases, loading->Guard([this] { OnAssetLoaded(); }));
    for (auto& [id, asset] : registered) {
        const auto load = loads[id] = Engine::StartLoading(asset.kind, asset.address);
        loadConnections += load.WhenDone([this, load, address = asset.address] {
            if (load.HasFailed())
                Engine::Log::Error(Base::Format("Error load asset {0} for feature {1}", address, featureName));
            OnAssetLoaded();
        });
    }
    OnAssetLoaded(); // this call
}

void FeatureAssets::OnAssetLoaded() {
    // The member is emptied before the callback runs, so the callback may itself begin another
    // LoadAssets().
    if (--pendingCount == 0) std::exchange(onAllLoaded, nullptr)();
}

void FeatureAssets::UnloadAssets() {
    // Disconnected first, so that releasing a load can't count down any more.
    loadConnections.Clear();
    loading.reset();
    for (auto& [id, load] : loads) load.Release();
    loads.clear();
    registered.clear();
    registeredAtlases.clear();
}

} // namespace Dodi
