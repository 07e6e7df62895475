#pragma once

#include "base/Function.h"
#include "base/Math.h"

#include <utility>

namespace Modules::Sound {

/// Changes a volume over time, and then calls back. A new fade replaces the old one, whose callback is not called.
class SoundFader {
public:
    /// Begins a fade. If `seconds` is 0, the fade ends at once, and `callback` is called inside of this function.
    void Fade(float start, float target, float seconds, std::function<void()> callback = {}) {
        from = start;
        to = target;
        duration = seconds;
        elapsed = 0;
        onEnd = std::move(callback);
        Run(0);
    }
    void Run(float seconds) { // to be called in each frame
        elapsed += seconds;
        if (!IsFading() && onEnd) std::exchange(onEnd, nullptr)();
    }
    bool IsFading() const { return elapsed < duration; }
    float Value() const { return IsFading() ? Base::Mix(from, to, elapsed / duration) : to; }

private:
    float from = 1, to = 1, duration = 0, elapsed = 0;
    std::function<void()> onEnd;
};

} // namespace Modules::Sound
