#pragma once

#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/sound/Haptics.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Dodi {

/// A pattern of pulses that goes with a moment of the game.
class VibrationSequenceConfig final : public Engine::Config {
public:
    struct Element {
        Engine::Haptic hapticType = Engine::Haptic::Selection;
        int repeatCount = 1, delayBetweenMs = 100; // after each pulse
        void Describe(Base::Fields& f) {
            f("hapticType", hapticType)("repeatCount", repeatCount)("delayBetweenMs", delayBetweenMs);
        }
    };
    int delayBeforeStart = 0; // milliseconds
    std::vector<Element> vibrationSequence;

    void Describe(Base::Fields& f) override {
        f("delayBeforeStart", delayBeforeStart)("vibrationSequence", vibrationSequence);
    }
};

/// Goes on by itself, in real time, unless it is killed.
Engine::Tween StartVibrationSequence(const VibrationSequenceConfig& config);

/// Lets the player feel that its frame is there. It ends with that at the latest.
class VibrationSequence final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isShown) override;
    void Describe(Base::Fields& f) override { f("config", config); }

protected:
    void Destroyed() override { playing.Kill(); }

private:
    std::shared_ptr<VibrationSequenceConfig> config;
    Engine::Tween playing;
};

} // namespace Dodi
