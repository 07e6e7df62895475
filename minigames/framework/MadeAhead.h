#pragma once

#include "base/Beside.h"

#include <atomic>

namespace QuonMinigames {

/// How many things are being made ahead.
inline std::atomic<int> thingsUnderWay = 0;

/// Begins to make what will be wanted later, and counts it until it is there.
template <class Make>
auto BeginAhead(Make make) {
    ++thingsUnderWay;
    return Base::Beside<decltype(make())>([make] {
        const struct Seen {
            ~Seen() { --thingsUnderWay; }
        } seen;
        return make();
    });
}

} // namespace QuonMinigames
