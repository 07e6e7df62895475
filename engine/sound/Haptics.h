#pragma once

#include "base/EnumNames.h"

#include <vector>

namespace Engine {

enum class Haptic { Selection, Success, Warning, Failure, Light, Medium, Heavy };
ENUM_NAMES(Haptic, Selection, Success, Warning, Failure, Light, Medium, Heavy);

/// Vibration of the device. A desktop has none: here the last hundred calls are recorded, the latest one last.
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
    /// Repeats a vibration until the next call with false. Another kind has no effect while one is repeated.
    void SetEndless(bool value, Haptic kind = Haptic::Medium) {
        if (!endless) {
            endlessKind = kind;
            sinceLast = 0;
        }
        endless = value && on && available;
    }
    /// Seconds between repetitions.
    float period = 0.016f;
    /// Called once a frame.
    void Run(float seconds) {
        if (!endless || (sinceLast += seconds) <= period) return;
        sinceLast = 0;
        Play(endlessKind);
    }
    bool IsEndless() const { return endless; }

    const std::vector<Haptic>& Played() const { return played; }

private:
    bool available = true, on = true, endless = false;
    Haptic endlessKind = Haptic::Medium;
    float sinceLast = 0;
    std::vector<Haptic> played;
};

} // namespace Engine
