#pragma once

#include "app/downloads/AssetBundleManager.h"
#include "base/Signal.h"
#include "engine/time/Routine.h"

#include <memory>
#include <string>

namespace MergeGame {
class MainConfig;
}

namespace Dodi {

class AssetManager;
class LoadingTask;
class MainManager;
class MergeFeatureController;
struct EventConfig;

/// What a board is played with. Without an address, what most events have.
std::shared_ptr<MergeGame::MainConfig> MainConfigOf(const std::string& address);

/// Brings what merge boards need and was not shipped.
class MergePackages final {
public:
    MergePackages(MainManager& game, MergeFeatureController& feature);

    /// In a later frame, for who may come to the board some time.
    void StartPreloading(const EventConfig& event);
    /// For who is on his way to the board of the running event, however often it has to be tried. It is loaded, too.
    Engine::Routine Prewarm(LoadingTask& loading);

private:
    /// Null when all is there.
    std::shared_ptr<DownloadHandle> Preload(const EventConfig& event);

    MainManager& game;
    MergeFeatureController& feature;
    AssetBundleManager bundles;
    Base::Connection preloading;
};

} // namespace Dodi
