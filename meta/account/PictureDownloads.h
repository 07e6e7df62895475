#pragma once

#include "engine/time/OwnRoutine.h"
#include "online/services/Storage.h"

namespace Dodi {

class ZephOnlineCurrentAuthorization;

/// Downloads the pictures of the player's crafts that are missing on this device. Several are loaded at the same time,
/// in the background. Those that fail are requested again at the next start.
class PictureDownloads final {
public:
    PictureDownloads(ZephOnline::Network& network, const ZephOnline::StorageConfig& config,
                     const ZephOnlineCurrentAuthorization& authorization)
        : config(config), authorization(authorization), server(network, config, {}, {}) {}

    void Begin();
    bool IsRunning() const { return loading.IsRunning(); }

private:
    Engine::Routine Load();

    const ZephOnline::StorageConfig& config;
    const ZephOnlineCurrentAuthorization& authorization;
    ZephOnline::Storage server; // a connection of its own, so that no save waits for pictures
    Engine::OwnRoutine loading;
};

} // namespace Dodi
