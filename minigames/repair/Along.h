#pragma once

#include "base/Curve.h"
#include "base/Function.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// Calls `step` each frame with the value of the curve, whose time goes from 0 to 1 within `seconds`. The first call,
/// and the earliest end, is in the next frame.
inline Engine::Routine AnimateAlong(float seconds, Base::Curve curve, std::function<void(float)> step) {
    float time = 0;
    do {
        co_await Engine::NextFrame();
        time += Engine::App().clock.Delta();
        step(curve.At(time < seconds ? time / seconds : 1));
    } while (time < seconds);
}

/// Returns the same rotation, in degrees, with each angle between -180 and 180: the shorter way around.
inline Base::Vector3 ShortestRotation(Base::Vector3 rotation) {
    for (float* angle : {&rotation.x, &rotation.y, &rotation.z})
        if (std::abs(*angle) > 180) *angle -= std::copysign(360.0f, *angle);
    return rotation;
}

} // namespace Minigames::Screws
