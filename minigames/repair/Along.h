#pragma once

#include "base/Curve.h"
#include "base/Function.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// Tells `step` each frame what the curve says, to its end, which takes so many seconds.
inline Engine::Routine Along(float seconds, Base::Curve curve, std::function<void(float)> step) {
    for (float time = 0; time < seconds;) {
        co_await Engine::NextFrame();
        time += Engine::App().clock.Delta();
        step(curve.At(time < seconds ? time / seconds : 1));
    }
}

} // namespace Minigames::Screws
