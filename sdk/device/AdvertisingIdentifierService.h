#pragma once

#include "base/Function.h"
#include "sdk/startup/IInitializableService.h"

#include <string>

namespace Modules::General {

/// Returns the device's advertising id, which the player can reset or withhold.
class AdvertisingIdentifierService {
public:
    using InQueue = InitQueueService<-20000, AdvertisingIdentifierService>;
    using Callback = std::function<void(const std::string& identifier)>;

    /// Uses the cached id, unless `shouldResetCachedId` is set or there is none.
    void GetAdvertisingIdentifier(const Callback& callback, bool shouldResetCachedId = false);

private:
    std::string advertisingIdentifier;
};

} // namespace Modules::General
