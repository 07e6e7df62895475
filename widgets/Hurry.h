#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi {

/// Who has seen enough touches the screen: then time flies, until this ends.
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
