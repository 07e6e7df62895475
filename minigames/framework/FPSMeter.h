#pragma once

#include "base/Math.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

/// Frames a second, smoothed.
class FPSMeter {
public:
    float smaCoeff = 0.5f, AverageFPS = 0;
    /// Once a frame.
    void UpdateSelf(float deltaTime = Engine::App().clock.UnscaledDelta()) {
        const float now = std::clamp(1 / (deltaTime + 0.0001f), 0.01f, 60.0f);
        AverageFPS = Base::Mix(AverageFPS, now, smaCoeff);
    }
};

/// What slow devices see less of than fast ones.
struct FPSDependingFloat {
    const FPSMeter& fpsMeter;
    float valueOn25FPS = 0, valueOn60FPS = 1;
    float Value() const { return Base::Mix(valueOn25FPS, valueOn60FPS, (fpsMeter.AverageFPS - 25) / 35); }
};

} // namespace QuonMinigames
