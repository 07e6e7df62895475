#pragma once

#include "base/Math.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Engine {

enum class PlatformKind { Android, Desktop };

/// Information about the device, and functions of its system. Tests and tools replace the members that they need.
class Device {
public:
    Device();

    PlatformKind platform = PlatformKind::Desktop;
    std::string language = "English"; // English name of the language
    std::string locale;               // such as "en-US"; empty if unknown
    std::string model, system;
    std::string id; // the same at every start on this device
    std::string advertisingId = "00000000-0000-0000-0000-000000000000";
    std::int64_t memory = 0; // bytes
    bool mediaMuted = false;

    /// Functions of the system; they are empty where the system lacks them.
    std::function<bool(const std::string& address)> openPage;
    std::function<void(const std::string& text)> copyText;
    std::function<std::string()> pasteText;
    /// Shows a notification at a local time such as "2026-05-01 10:30:00", even if the game has ended by then.
    std::function<void(const std::string& time, const std::string& title, const std::string& text)>
        scheduleNotification;
    std::function<void()> cancelNotifications; // cancels those of `scheduleNotification`

    /// Lets the store ask the player for a rating; empty if the store cannot do that. `answer` is called once, at the
    /// end. After a failure `error` is not 0, and `step` says what has failed: "flow" or "launch".
    std::function<void(std::function<void(const char* step, int error)> answer)> review;
    /// What the player allows the game to do, by the system's names. Empty on systems that need no permission.
    std::function<bool(const std::string& permission)> hasPermission;
    std::function<void(const std::string& permission, std::function<void(bool isGranted)> answer)> askPermission;
    struct Battery {
        float level = -1;               // 0 to 1; below 0 = unknown
        std::string status = "Unknown"; // or "Charging", "Discharging", "NotCharging", "Full"
    };
    std::function<Battery()> battery;
    Battery GetBattery() const { return battery ? battery() : Battery(); }
    /// Acceleration along the device's own axes; the length is 1 while the device lies still.
    std::function<Base::Vector3()> acceleration;

    void SetClipboard(const std::string& text) const {
        if (copyText) copyText(text);
    }

    /// Opens a web page, or a new mail for a "mailto:" address, outside the game. Returns false for all other kinds of
    /// address, or if the system cannot open it.
    bool OpenAddress(const std::string& address);
    /// The last address that was opened.
    const std::string& OpenedAddress() const { return openedAddress; }

private:
    std::string openedAddress;
};

} // namespace Engine
