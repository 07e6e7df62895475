#pragma once

#include "app/downloads/AssetBundleManager.h"
#include "base/Signal.h"
#include "engine/time/Routine.h"

#include <cstdint>
#include <limits>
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

/// Returns the config of a board: its rules and items. An empty address stands for the default config.
std::shared_ptr<MergeGame::MainConfig> MainConfigOf(const std::string& address);

/// Detects that a download makes no more progress, although it is started again after each failure.
class StallDetector final {
public:
    /// Notes how much is missing. Must be called regularly, with the time in seconds. Returns true if there was no
    /// progress for a while, or if several attempts have failed since one came further than all before.
    bool Update(std::int64_t missingBytes, double now);

private:
    std::int64_t fewestBytes = std::numeric_limits<std::int64_t>::max(), previousBytes = fewestBytes;
    double lastProgress = 0, attemptStart = 0;
    int failures = 0; // failed attempts since fewestBytes last became smaller
};

/// Downloads packages for merge boards that were not shipped with the game.
class MergePackages final {
public:
    MergePackages(MainManager& game, MergeFeatureController& feature);

    /// Starts the download in the background, for players who may visit the board later.
    void StartPreloading(const EventConfig& event);
    /// Downloads and loads the board of the running event, while the player waits. Failed downloads are repeated. Ends
    /// by an exception if the device has no room, or if the player has closed the message about the missing internet.
    Engine::Routine Prewarm(LoadingTask& loading);

private:
    /// Starts the download. Returns null if nothing is missing.
    std::shared_ptr<DownloadHandle> Preload(const EventConfig& event);

    MainManager& game;
    MergeFeatureController& feature;
    AssetBundleManager bundles;
    Base::Connection preloading;
};

} // namespace Dodi
