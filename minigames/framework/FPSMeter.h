#pragma once

#include "base/Math.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

/// Measures frames per second as a moving average.
class FPSMeter {
public:
    /// `smaCoeff` is the weight of the newest frame, from 0 to 1.
    float smaCoeff = 0.5f, AverageFPS = 0;
    /// Must be called once a frame.
    void UpdateSelf(float deltaTime = Engine::App().clock.UnscaledDelta()) {
        const float currentFPS = std::clamp(1 / (deltaTime + 0.0001f), 0.01f, 60.0f);
        AverageFPS = Base::Mix(AverageFPS, currentFPS, smaCoeff);
    }
};

/// Value that depends on the frame rate, for effects that are reduced on slow devices.
struct FPSDependingFloat {
    const FPSMeter& fpsMeter;
    float valueOn25FPS = 0, valueOn60FPS = 1;
    float Value() const { return Base::Mix(valueOn25FPS, valueOn60FPS, (fpsMeter.AverageFPS - 25) / 35); }
};

} // namespace QuonMinigames
