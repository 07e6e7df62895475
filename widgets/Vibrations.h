#pragma once

#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/sound/Haptics.h"

#include <optional>
#include <vector>

namespace Dodi {

/// Step of a vibration: the same pulse, several times.
struct VibrationSequenceElement {
    Engine::Haptic HapticType = Engine::Haptic::Selection;
    int RepeatCount = 1, DelayBetweenMS = 100; // after each pulse
    void Describe(Base::Fields& f) { FIELDS(f, HapticType, RepeatCount, DelayBetweenMS); }
};

/// Pattern of vibrations that accompanies a moment of the game.
class VibrationSequenceConfig final : public Engine::Config {
public:
    int DelayBeforeStart = 0; // milliseconds
    std::vector<VibrationSequenceElement> VibrationSequence;

    void Describe(Base::Fields& f) override { FIELDS(f, DelayBeforeStart, VibrationSequence); }
};

/// Names of vibrations for animation clips: {"pairs": [{"name": "Hammer", "haptic": "Heavy"}]}. Without this config
/// there are the names below.
class MinigameTapticSettings final : public Engine::Config {
public:
    /// Returns nothing for an unknown name, and logs an error.
    static std::optional<Engine::Haptic> Find(const std::string& name);
    /// Seconds between the pulses of a permanent vibration.
    static float Period();

    void Describe(Base::Fields& f) override { FIELDS(f, pairs, period); }

private:
    static std::shared_ptr<const MinigameTapticSettings> LoadSettings();

    struct Pair {
        std::string name;
        Engine::Haptic haptic = Engine::Haptic::Light;
        void Describe(Base::Fields& f) { FIELDS(f, name, haptic); }
    };
    std::vector<Pair> pairs{{"Light", Engine::Haptic::Light},
                            {"Medium", Engine::Haptic::Medium},
                            {"Heavy", Engine::Haptic::Heavy},
                            {"UIButton", Engine::Haptic::Medium},
                            {"Success", Engine::Haptic::Success}};
    float period = 16; // milliseconds
};

/// Plays the pulse of this name once (see MinigameTapticSettings).
void MakeVibro(const std::string& name);
/// Starts or stops a permanent vibration.
void SetPermanentVibration(bool value, const std::string& name = "Medium");

/// Plays a pattern in real time. It belongs to no object: kill the tween to stop it. Null plays nothing.
Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config);
inline Engine::Tween StartVibrationSequence(const std::shared_ptr<VibrationSequenceConfig>& config) {
    return StartVibrationSequence(config.get());
}

} // namespace Dodi
