#pragma once

#include <string>

namespace Modules::General {

class DeviceInfo {
public:
    static constexpr const char* DefaultAdvertisingId = "00000000-0000-0000-0000-000000000000";

    /// Values that the device reports. May be empty.
    static const std::string& UUID();
    static const std::string& OperationSystemVersion();

    /// Returns the id by which analytics and the servers know this device. It is created once and then stored; it is a
    /// hash, so that the device's own id stays private.
    static std::string RequestDeviceId();
};

} // namespace Modules::General
