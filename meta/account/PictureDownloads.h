#pragma once

#include "engine/time/OwnRoutine.h"
#include "online/services/Storage.h"

namespace Dodi {

class ZephOnlineCurrentAuthorization;

/// Brings the pictures of what the player has made in crafts, as far as they are not on this device. They come beside
/// all else, and none waits for a silent one. Those that can't be had now are asked for again at the next start.
class PictureDownloads final {
public:
    PictureDownloads(ZephOnline::Network& network, const ZephOnline::StorageConfig& config,
                     const ZephOnlineCurrentAuthorization& authorization)
        : config(config), authorization(authorization), server(network, config, {}, {}) {}

    void Begin();
    bool AreComing() const { return loading.IsRunning(); }

private:
    Engine::Routine Load();

    const ZephOnline::StorageConfig& config;
    const ZephOnlineCurrentAuthorization& authorization;
    ZephOnline::Storage server; // no save waits for what it is asked
    Engine::OwnRoutine loading;
};

} // namespace Dodi
