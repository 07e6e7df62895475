#include "sdk/device/DeviceInfo.h"

#include "base/Text.h"
#include "engine/app/Device.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/utilities/HashUtilities.h"

namespace Modules::General {

std::string DeviceInfo::RequestDeviceId() {
    constexpr auto DeviceIdKey = "deviceIdKey";
    if (const auto known = CustomPrefs::Get<std::string>(DeviceIdKey); !known.empty()) return known;
    const std::string made =
        HashUtilities::Sha1Hash(Base::Lower(Engine::App().device.id), TargetSettings::Instance().deviceIdHashSalt);
    CustomPrefs::Set(DeviceIdKey, made);
    return made;
}

} // namespace Modules::General
