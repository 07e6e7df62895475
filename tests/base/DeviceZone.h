#pragma once

#include <cstdlib>
#include <ctime>
#include <string>

/// Sets the time zone of the process until this object is destroyed. "UTC5" is five hours behind UTC.
class DeviceZone {
public:
    explicit DeviceZone(const std::string& zone) { Set(zone); }
    DeviceZone(const DeviceZone&) = delete;
    ~DeviceZone() { Set(originalZone); }

private:
    static void Set(const std::string& zone) {
        zone.empty() ? unsetenv("TZ") : setenv("TZ", zone.c_str(), 1);
        tzset();
    }
    const std::string originalZone = getenv("TZ") ? getenv("TZ") : "";
};
