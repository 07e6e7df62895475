/*
 * Hands out a cached copy of the device's advertising id, and reads the device again only on
 * request or while the cache is empty.
 */
#include "sdk/device/AdvertisingIdentifierService.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Modules::General {

void AdvertisingIdentifierService::GetAdvertisingIdentifier(const Callback& callback, bool shouldResetCachedId) {
    if (shouldResetCachedId || advertisingIdentifier.empty())
        advertisingIdentifier = Engine::App().device.advertisingId;
    if (callback) callback(std::string(advertisingIdentifier));
}

} // namespace Modules::General
