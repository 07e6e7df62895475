/*
 * Gives out what the device reports about itself, and a lasting id made from it. A stored id is
 * returned as it is; otherwise the best identifier at hand is hashed with the salt and stored.
 */
#include "sdk/device/DeviceInfo.h"

#include "base/Guid.h"
#include "base/Text.h"
#include "engine/app/Device.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/utilities/HashUtilities.h"

namespace Modules::General {
namespace {

/// Returns the device's own id; if there is none, the advertising id, or else a new random one.
std::string DeviceIdentifier() {
    const auto& device = Engine::App().device;
    if (!device.id.empty()) return device.id;
    // An advertising id equal to DefaultAdvertisingId counts as missing.
    const bool hasAdvertisingId =
        !device.advertisingId.empty() && device.advertisingId != DeviceInfo::DefaultAdvertisingId;
    return hasAdvertisingId ? device.advertisingId : Base::NewGuid();
}

} // namespace

const std::string& DeviceInfo::UUID() { return Engine::App().device.id; }

const std::string& DeviceInfo::OperationSystemVersion() { return Engine::App().device.system; }

std::string DeviceInfo::RequestDeviceId() {
    constexpr auto DeviceIdKey = "deviceIdKey";
    if (const auto storedId = CustomPrefs::Get<std::string>(DeviceIdKey); !storedId.empty()) return storedId;
    const std::string id =
        HashUtilities::Sha1Hash(Base::Lower(DeviceIdentifier()), TargetSettings::Instance().deviceIdHashSalt);
    // If it were not stored, a random fallback would give another id on the next call.
    CustomPrefs::Set(DeviceIdKey, id);
    return id;
}

} // namespace Modules::General
