#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi {

/// Speeds up the clock of the game while the player skips an animation by touching the screen. Ends with Stop(), or
/// when this object is destroyed. Has no effect if the clock is scaled already.
class Hurry {
public:
    Hurry() = default;
    Hurry(const Hurry&) = delete;
    ~Hurry() { Stop(); }

    void Start() {
        if (Engine::App().clock.Scale() == 1) Engine::App().clock.SetScale(speed);
    }
    void Stop() {
        if (Engine::App().clock.Scale() == speed) Engine::App().clock.SetScale(1);
    }

private:
    static constexpr float speed = 30;
};

} // namespace Dodi
