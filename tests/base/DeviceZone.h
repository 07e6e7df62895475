#pragma once

#include <cstdlib>
#include <ctime>
#include <string>

/// Sets the time zone of the process until this object is destroyed.
class DeviceZone {
public:
    /// "UTC5" is five hours behind UTC.
    explicit DeviceZone(const std::string& zone) { Set(zone); }
    explicit DeviceZone(int hoursAheadOfUtc) : DeviceZone("UTC" + std::to_string(-hoursAheadOfUtc)) {}
    DeviceZone(const DeviceZone&) = delete;
    ~DeviceZone() { Set(originalZone); }

private:
    static void Set(const std::string& zone) {
        if (zone.empty())
            unsetenv("TZ");
        else
            setenv("TZ", zone.c_str(), 1);
        tzset();
    }
    const std::string originalZone = getenv("TZ") ? getenv("TZ") : "";
};
