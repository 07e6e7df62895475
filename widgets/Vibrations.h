#pragma once

#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/sound/Haptics.h"

#include <vector>

namespace Dodi {

/// A pattern of pulses that goes with a moment of the game.
class VibrationSequenceConfig final : public Engine::Config {
public:
    struct Element {
        Engine::Haptic hapticType = Engine::Haptic::Selection;
        int repeatCount = 1, delayBetweenMs = 100; // after each pulse
        void Describe(Base::Fields& f) { FIELDS(f, hapticType, repeatCount, delayBetweenMs); }
    };
    int delayBeforeStart = 0; // milliseconds
    std::vector<Element> vibrationSequence;

    void Describe(Base::Fields& f) override { FIELDS(f, delayBeforeStart, vibrationSequence); }
};

/// Goes on by itself, in real time, unless it is killed. None is felt as nothing.
Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config);
inline Engine::Tween StartVibrationSequence(const std::shared_ptr<VibrationSequenceConfig>& config) {
    return StartVibrationSequence(config.get());
}

} // namespace Dodi
