#pragma once

#include "base/Function.h"
#include "base/Math.h"

#include <utility>

namespace Modules::Sound {

/// Goes from one loudness to another and then tells somebody, if no other fade has taken its place meanwhile.
class SoundFader {
public:
    /// Without any time it arrives, and tells, inside this call.
    void Fade(float start, float target, float seconds, std::function<void()> act = {}) {
        from = start;
        to = target;
        duration = seconds;
        elapsed = 0;
        then = std::move(act);
        Run(0);
    }
    void Run(float seconds) {
        elapsed += seconds;
        if (!IsFading() && then) std::exchange(then, nullptr)();
    }
    bool IsFading() const { return elapsed < duration; }
    float Value() const { return IsFading() ? Base::Mix(from, to, elapsed / duration) : to; }

private:
    float from = 1, to = 1, duration = 0, elapsed = 0;
    std::function<void()> then;
};

} // namespace Modules::Sound
