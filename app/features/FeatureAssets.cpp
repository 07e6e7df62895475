#include "app/features/FeatureAssets.h"

#include "base/Text.h"
#include "engine/app/Log.h"

namespace Dodi {

using Engine::App;
using Modules::General::SpriteAtlasManager;
using Modules::General::SpriteAtlasLoading::SpriteAtlasLoader,
    Modules::General::SpriteAtlasLoading::SpriteAtlasLoaderProcess;

void FeatureAssets::LoadAssets(std::function<void()> completeCallback) {
    complete = std::move(completeCallback);
    missing = wanted.size() + 2;
    loading.emplace();
    SpriteAtlasLoaderProcess(App().The<SpriteAtlasLoader>(), App().The<SpriteAtlasManager>())
        .Load(wantedAtlases, loading->Guard([this] { Arrived(); }));
    for (auto& [id, asset] : wanted) {
        const auto load = loads[id] = Engine::StartLoading(asset.kind, asset.address);
        arrivals += load.WhenDone([this, load, address = asset.address] {
            if (load.HasFailed())
                Engine::Log::Error(Base::Format("Error load asset {0} for feature {1}", address, featureName));
            Arrived();
        });
    }
    Arrived(); // LoadAssets() counts itself in `missing`, or assets that are there already could call back too early
}

void FeatureAssets::Arrived() {
    if (--missing == 0) std::exchange(complete, nullptr)();
}

void FeatureAssets::UnloadAssets() {
    arrivals.Clear();
    loading.reset();
    for (auto& [id, load] : loads) load.Release();
    loads.clear();
    wanted.clear();
    wantedAtlases.clear();
}

} // namespace Dodi
