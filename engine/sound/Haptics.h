#pragma once

#include "base/EnumNames.h"

#include <vector>

namespace Engine {

enum class Haptic { Selection, Success, Warning, Failure, Light, Medium, Heavy };
ENUM_NAMES(Haptic, Selection, Success, Warning, Failure, Light, Medium, Heavy);

/// The device's vibration. A desktop has none: what was asked for is kept, the latest last.
class Haptics {
public:
    bool IsAvailable() const { return available; }
    void SetAvailable(bool value) { available = value; }
    bool IsOn() const { return on; }
    void SetOn(bool value) { on = value; }

    void Play(Haptic kind) {
        if (!on || !available) return;
        if (played.size() >= 100) played.erase(played.begin());
        played.push_back(kind);
    }
    /// Vibrates in one way until it is told to stop.
    void SetEndless(bool value, Haptic kind = Haptic::Medium) {
        if (!endless) endlessKind = kind;
        endless = value && on && available;
    }
    bool IsEndless() const { return endless; }
    Haptic EndlessKind() const { return endlessKind; }

    const std::vector<Haptic>& Played() const { return played; }

private:
    bool available = true, on = true, endless = false;
    Haptic endlessKind = Haptic::Medium;
    std::vector<Haptic> played;
};

} // namespace Engine
