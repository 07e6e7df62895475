#pragma once

#include "base/BackgroundResult.h"

#include <atomic>

namespace QuonMinigames {

/// Number of objects that PrepareInBackground() is still making.
inline std::atomic<int> runningPreparations = 0;

/// Calls `make` in another thread and returns its future result. `runningPreparations` counts it until it is ready.
template <class Make>
auto PrepareInBackground(Make make) {
    ++runningPreparations;
    return Base::BackgroundResult<decltype(make())>([make] {
        const struct Ended {
            ~Ended() { --runningPreparations; }
        } ended;
        return make();
    });
}

} // namespace QuonMinigames
