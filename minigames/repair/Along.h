#pragma once

#include "base/Curve.h"
#include "base/Function.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// Tells `step` each frame what the curve says, to its end, which takes so many seconds: at least until the next frame.
inline Engine::Routine Along(float seconds, Base::Curve curve, std::function<void(float)> step) {
    float time = 0;
    do {
        co_await Engine::NextFrame();
        time += Engine::App().clock.Delta();
        step(curve.At(time < seconds ? time / seconds : 1));
    } while (time < seconds);
}

/// Of each angle, the shorter way around.
inline Base::Vector3 NearestTurn(Base::Vector3 way) {
    for (float* angle : {&way.x, &way.y, &way.z})
        if (std::abs(*angle) > 180) *angle -= std::copysign(360.0f, *angle);
    return way;
}

} // namespace Minigames::Screws
