#pragma once

#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/sound/Haptics.h"

#include <optional>
#include <vector>

namespace Dodi {

/// So many pulses of a pattern.
struct VibrationSequenceElement {
    Engine::Haptic HapticType = Engine::Haptic::Selection;
    int RepeatCount = 1, DelayBetweenMS = 100; // after each pulse
    void Describe(Base::Fields& f) { FIELDS(f, HapticType, RepeatCount, DelayBetweenMS); }
};

/// A pattern of pulses that goes with a moment of the game.
class VibrationSequenceConfig final : public Engine::Config {
public:
    int DelayBeforeStart = 0; // milliseconds
    std::vector<VibrationSequenceElement> VibrationSequence;

    void Describe(Base::Fields& f) override { FIELDS(f, DelayBeforeStart, VibrationSequence); }
};

/// What clips call a pulse, and how it feels: {"pairs": [{"name": "Hammer", "haptic": "Heavy"}]}. Without a list there
/// are the usual ones.
class MinigameTapticSettings final : public Engine::Config {
public:
    /// None for a name that nobody has set, and the log says so.
    static std::optional<Engine::Haptic> Find(const std::string& name);
    /// Seconds, after which a pulse comes again that goes on for as long as something does.
    static float Period();

    void Describe(Base::Fields& f) override { FIELDS(f, pairs, period); }

private:
    static std::shared_ptr<const MinigameTapticSettings> Named();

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

/// One pulse, as designers have it under this name.
void MakeVibro(const std::string& name);
/// Or the same again and again, until it is switched off.
void SetPermanentVibration(bool value, const std::string& name = "Medium");

/// Goes on by itself, in real time, unless it is killed. None is felt as nothing.
Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config);
inline Engine::Tween StartVibrationSequence(const std::shared_ptr<VibrationSequenceConfig>& config) {
    return StartVibrationSequence(config.get());
}

} // namespace Dodi
