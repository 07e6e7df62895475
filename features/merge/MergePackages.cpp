/*
 * Brings the assets of a merge board to the device, either in the background or while the player
 * waits at the loading screen. Both ways use Preload(), which requests the label named in the
 * event's MainConfig. Prewarm() then polls the missing size, lets StallDetector judge it, and
 * shows or hides the message about the internet. Once the package has arrived, it loads the
 * atlases and the board.
 */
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

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Dodi {

using Engine::App;

bool StallDetector::Update(std::int64_t missingBytes, double now) {
    constexpr double maxSilence = 30; // seconds; unpacking also takes a while
    // A network without internet may answer each attempt with a page of its own, which arrives in a shorter time.
    constexpr double minAttempt = 5;
    constexpr int maxFailures = 4; // the connection may always break before everything has arrived
    // A growing number means that an attempt was lost and the download starts over. With 100, 60
    // and again 100 bytes missing, there is one failure, and only a value below 60 clears it.
    if (missingBytes > previousBytes) {
        attemptStart = now;
        ++failures;
    }
    const bool isArriving = missingBytes < previousBytes && now - attemptStart > minAttempt;
    // The first call gets here too, since fewestBytes starts at the largest value. So the silence
    // is measured from that call and not from zero.
    if (missingBytes < fewestBytes || isArriving) lastProgress = now;
    // Bytes that are merely fetched again reset the silence but not this counter, so repeated
    // restarts still end as a stall.
    if (missingBytes < fewestBytes) failures = 0;
    fewestBytes = std::min(fewestBytes, missingBytes);
    previousBytes = missingBytes;
    return now - lastProgress > maxSilence || failures >= maxFailures;
}

static std::string MainConfigAddress(const std::string& address) {
    return address.empty() ? "merge/MainConfig" : address;
}

// Falls back to an empty config, so callers can use the result without a null check.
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
    // The event is captured by reference and must stay alive until its config has loaded.
    preloading = App()
                     .content.StartLoading<MergeGame::MainConfig>(MainConfigAddress(event.MergeMainConfig))
                     .WhenDone([this, &event](auto&&) { Preload(event); });
}

Engine::Routine MergePackages::Prewarm(LoadingTask& loading) {
    const EventInstance* const event = feature.CurrentEvent();
    const auto package = event ? Preload(event->Config) : nullptr;
    std::optional<MissingInternet> missing;
    if (package) missing.emplace(game, loading);
    StallDetector detector;
    bool isStalled = false;
    while (package && !package->Finished && feature.CurrentEvent()) { // the event may end meanwhile
        // The event is fetched anew in each round, because it may have ended or changed during the
        // wait below.
        const std::vector labels{MainConfigOf(feature.CurrentEvent()->Config.MergeMainConfig)->DefaultLabel};
        if (!game.assets.HasSpaceFor(labels)) throw std::runtime_error("The device has no room for the merge board");
        if (missing->IsDismissed()) throw std::runtime_error("There is no internet to download the merge board");
        const std::int64_t totalSize = game.assets.GetTotalSize(labels),
                           downloadSize = game.assets.GetDownloadSize(labels);
        // Keeps the result of the last round, so that the message is closed only when a stall has
        // just ended.
        const bool wasStalled = std::exchange(isStalled, detector.Update(downloadSize, App().clock.UnscaledNow()));
        if (isStalled)
            missing->Open(); // the network may be one without internet
        else if (wasStalled)
            missing->Close();
        loading.SetProgress(bundles.GetMultiLabelProgress(package->Id), totalSize - downloadSize, totalSize);
        co_await Engine::Seconds(0.2);
    }
    missing.reset();
    if (package) loading.SetProgress(1);       // hides the sizes
    if (package) App().content.UnloadUnused(); // assets that were loaded while the package was missing
    // The loop also stops when the event ends, and then there is no board to load.
    if (!feature.CurrentEvent()) co_return;
    using namespace Modules::General;
    const auto mainConfig = MainConfigOf(feature.CurrentEvent()->Config.MergeMainConfig);
    SpriteAtlasLoading::SpriteAtlasLoaderProcess atlases(App().The<SpriteAtlasLoading::SpriteAtlasLoader>(),
                                                         App().The<SpriteAtlasManager>());
    co_await Engine::Ask<>([&](auto done) { atlases.Load(mainConfig->spriteAtlases, done); });
    co_await App().content.StartLoading<MergeGame::MergeController>(mainConfig->Game);
}

} // namespace Dodi
