#pragma once

#include "base/Curve.h"
#include "base/Function.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// Calls `step` each frame with the value of the curve, whose time goes from 0 to 1 within `seconds`. The first call,
/// and the earliest end, is in the next frame.
inline Engine::Routine Along(float seconds, Base::Curve curve, std::function<void(float)> step) {
    float time = 0;
    do {
        co_await Engine::NextFrame();
        time += Engine::App().clock.Delta();
        step(curve.At(time < seconds ? time / seconds : 1));
    } while (time < seconds);
}

/// Returns the same rotation with the shorter way around for each angle, in degrees.
inline Base::Vector3 NearestTurn(Base::Vector3 way) {
    for (float* angle : {&way.x, &way.y, &way.z})
        if (std::abs(*angle) > 180) *angle -= std::copysign(360.0f, *angle);
    return way;
}

} // namespace Minigames::Screws
