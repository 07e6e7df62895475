#include "features/merge/MergePackages.h"

#include "app/downloads/AssetManager.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "features/merge/MergeFeatureController.h"
#include "meta/MainManager.h"
#include "meta/start/MissingInternet.h"
#include "ui/states/LoadingTask.h"

#include <limits>
#include <optional>
#include <stdexcept>
#include <vector>

namespace Dodi {

using Engine::App;

/// Seconds without any progress of a download after which the player may go home. Unpacking also takes a while.
static constexpr double MaxSilence = 30;

static std::string MainConfigAddress(const std::string& address) {
    return address.empty() ? "merge/MainConfig" : address;
}

std::shared_ptr<MergeGame::MainConfig> MainConfigOf(const std::string& address) {
    const auto config = App().content.Load<MergeGame::MainConfig>(MainConfigAddress(address));
    return config ? config : std::make_shared<MergeGame::MainConfig>();
}

MergePackages::MergePackages(MainManager& game, MergeFeatureController& feature)
    : game(game), feature(feature), bundles(game.assets) {}

std::shared_ptr<DownloadHandle> MergePackages::Preload(const EventConfig& event) {
    const std::string label = MainConfigOf(event.MergeMainConfig)->DefaultLabel;
    if (!game.assets.CheckDownloadByLabel(label)) return nullptr;
    return bundles.DownloadAssetsByLabels("prewarm " + label, {label});
}

void MergePackages::StartPreloading(const EventConfig& event) {
    preloading = App()
                     .content.StartLoading<MergeGame::MainConfig>(MainConfigAddress(event.MergeMainConfig))
                     .WhenDone([this, &event](auto&&) { Preload(event); });
}

Engine::Routine MergePackages::Prewarm(LoadingTask& loading) {
    const EventInstance* const event = feature.CurrentEvent();
    const auto package = event ? Preload(event->Config) : nullptr;
    std::optional<MissingInternet> missing;
    if (package) missing.emplace(game, loading);
    double lastArrival = App().clock.UnscaledNow();
    std::int64_t missingBytes = std::numeric_limits<std::int64_t>::max();
    while (package && !package->Finished && feature.CurrentEvent()) { // the event may end meanwhile
        const std::vector labels{MainConfigOf(feature.CurrentEvent()->Config.MergeMainConfig)->DefaultLabel};
        if (!game.assets.HasRoomFor(labels)) throw std::runtime_error("The device has no room for the merge board");
        if (missing->IsDismissed()) throw std::runtime_error("There is no internet to download the merge board");
        const std::int64_t totalSize = game.assets.GetTotalSize(labels),
                           downloadSize = game.assets.GetDownloadSize(labels);
        if (downloadSize < missingBytes) {
            missingBytes = downloadSize;
            lastArrival = App().clock.UnscaledNow();
        } else if (App().clock.UnscaledNow() - lastArrival > MaxSilence) {
            missing->Open(); // the network may be one without internet
        }
        loading.SetProgress(bundles.GetMultiLabelProgress(package->Id), totalSize - downloadSize, totalSize);
        co_await Engine::Seconds(0.2);
    }
    missing.reset();
    if (package) loading.SetProgress(1);       // hides the sizes
    if (package) App().content.UnloadUnused(); // assets that were loaded while the package was missing
    if (!feature.CurrentEvent()) co_return;
    using namespace Modules::General;
    const auto mainConfig = MainConfigOf(feature.CurrentEvent()->Config.MergeMainConfig);
    SpriteAtlasLoading::SpriteAtlasLoaderProcess atlases(App().The<SpriteAtlasLoading::SpriteAtlasLoader>(),
                                                         App().The<SpriteAtlasManager>());
    co_await Engine::Ask<>([&](auto done) { atlases.Load(mainConfig->spriteAtlases, done); });
    co_await App().content.StartLoading<MergeGame::MergeController>(mainConfig->Game);
}

} // namespace Dodi
