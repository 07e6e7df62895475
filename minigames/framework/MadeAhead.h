#pragma once

#include "base/Beside.h"

#include <atomic>

namespace QuonMinigames {

/// Number of objects that BeginAhead() is still making.
inline std::atomic<int> thingsUnderWay = 0;

/// Calls `make` in another thread and returns its future result. `thingsUnderWay` counts it until it is ready.
template <class Make>
auto BeginAhead(Make make) {
    ++thingsUnderWay;
    return Base::Beside<decltype(make())>([make] {
        const struct Ended {
            ~Ended() { --thingsUnderWay; }
        } ended;
        return make();
    });
}

} // namespace QuonMinigames
