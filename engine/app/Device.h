#pragma once

#include <bitset>
#include <cstdint>
#include <string>

namespace Engine {

enum class PlatformKind { Android, Desktop };

/// Portrait, portrait upside down, landscape left and landscape right.
using ScreenOrientations = std::bitset<4>;

/// What the game can learn of the device it runs on, and ask of it. Tests and tools set what they need.
class Device {
public:
    Device();

    PlatformKind platform = PlatformKind::Desktop;
    std::string language = "English"; // its English name
    std::string model, system;
    std::string id; // the same at every start on this device
    std::string advertisingId = "00000000-0000-0000-0000-000000000000";
    std::int64_t memory = 0; // in bytes
    float battery = 1;
    std::string batteryStatus = "Unknown"; // or Charging, Discharging, NotCharging, Full
    bool mediaMuted = false;
    float mediaVolume = 1;
    /// The ways in which the screen turns with the device, and whether the player lets it in any game.
    ScreenOrientations autorotateTo = 1;
    bool allowsAutorotation = true;

    const std::string& Clipboard() const { return clipboard; }
    void SetClipboard(std::string text) { clipboard = std::move(text); }

    /// Shows a web page outside the game. Only the web's own kinds of address are opened.
    bool OpenAddress(const std::string& address);
    /// The page that was opened last.
    const std::string& OpenedAddress() const { return openedAddress; }
    /// Whether addresses really open; tests and pictures leave it off.
    bool opensPages = false;

private:
    std::string clipboard, openedAddress;
};

} // namespace Engine
