#pragma once

#include "base/Function.h"
#include "sdk/startup/IInitializableService.h"

#include <string>

namespace Modules::General {

/// Knows the device by the identifier that its player may reset or refuse to give.
class AdvertisingIdentifierService {
public:
    using InQueue = InitQueueService<-20000, AdvertisingIdentifierService>;
    using Callback = std::function<void(const std::string& identifier)>;

    /// The device is asked again only when it is told to forget the answer it gave before.
    void GetAdvertisingIdentifier(const Callback& callback, bool shouldResetCachedId = false);

private:
    std::string advertisingIdentifier;
};

} // namespace Modules::General
