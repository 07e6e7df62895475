#pragma once

#include <string>

namespace Modules::General {

class DeviceInfo {
public:
    static constexpr const char* DefaultAdvertisingId = "00000000-0000-0000-0000-000000000000";

    /// What the device says of itself.
    static const std::string& UUID();
    static const std::string& OperationSystemVersion();

    /// By which analytics and the online services know this device. It is made once and does not tell the device's own
    /// identifier.
    static std::string RequestDeviceId();
};

} // namespace Modules::General
