#pragma once

#include "base/Math.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Engine {

enum class PlatformKind { Android, Desktop };

/// What the game can learn of the device it runs on, and ask of it. Tests and tools set what they need.
class Device {
public:
    Device();

    PlatformKind platform = PlatformKind::Desktop;
    std::string language = "English"; // its English name
    std::string locale;               // "en-US"; empty when the device does not say
    std::string model, system;
    std::string id; // the same at every start on this device
    std::string advertisingId = "00000000-0000-0000-0000-000000000000";
    std::int64_t memory = 0; // in bytes
    bool mediaMuted = false;

    /// What the system does for a game on a display. Tests and pictures have none of these.
    std::function<bool(const std::string& address)> openPage;
    std::function<void(const std::string& text)> copyText;
    std::function<void(const std::string& title, const std::string& text)> remind;
    /// At a local time such as "2026-05-01 10:30:00", also when the game has ended by then.
    std::function<void(const std::string& time, const std::string& title, const std::string& text)> remindLater;
    std::function<void()> forgetReminders; // of `remindLater`

    /// The store asks the player for a rating, where it does so itself. It answers when that is over, or with the step
    /// that has failed, "flow" or "launch", and its error.
    std::function<void(std::function<void(const char* step, int error)> answer)> review;
    /// What the player allows the game, by the system's names. Devices without these have nothing to allow.
    std::function<bool(const std::string& permission)> hasPermission;
    std::function<void(const std::string& permission, std::function<void(bool isGranted)> answer)> askPermission;
    struct Battery {
        float level = -1;               // up to 1; below 0 nobody knows
        std::string status = "Unknown"; // or Charging, Discharging, NotCharging, Full
    };
    std::function<Battery()> battery;
    Battery GetBattery() const { return battery ? battery() : Battery(); }
    /// What it feels along its own axes; 1 is the weight of things at rest.
    std::function<Base::Vector3()> acceleration;

    void SetClipboard(const std::string& text) const {
        if (copyText) copyText(text);
    }

    /// Shows a web page outside the game. Only the web's own kinds of address are opened.
    bool OpenAddress(const std::string& address);
    /// The page that was opened last.
    const std::string& OpenedAddress() const { return openedAddress; }

private:
    std::string openedAddress;
};

} // namespace Engine
