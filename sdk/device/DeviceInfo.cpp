#include "sdk/device/DeviceInfo.h"

#include "base/Text.h"
#include "engine/app/Device.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/utilities/HashUtilities.h"

namespace Modules::General {

std::string DeviceInfo::RequestDeviceId() {
    static const CustomPref<std::string> deviceId("deviceIdKey");
    if (const std::string known = deviceId; !known.empty()) return known;
    const std::string made =
        HashUtilities::Sha1Hash(Base::Lower(Engine::App().device.id), TargetSettings::Instance().deviceIdHashSalt);
    CustomPrefs::Set("deviceIdKey", made);
    return made;
}

} // namespace Modules::General
