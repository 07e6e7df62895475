#pragma once

#include "engine/drawing/Look.h"

#include <algorithm>
#include <utility>

namespace Engine {

/// Finds out when nothing moves: then frames need not be drawn. Once two of them were alike, the next one can be tried:
/// its pictures are only looked at, and when it is like the last one, that one stays.
class Stillness {
public:
    /// The look of the present frame, as far as it has been drawn.
    Look frame;

    bool MayTry() const { return trials > 0; }
    /// Returns whether the frame that was tried is like the last one.
    bool EndTrial() {
        const bool isAlike = frame.Number() == last;
        hasRested |= isAlike;
        return isAlike;
    }

    void BeginFrame() { trialsLeft = std::exchange(trials, 0); }
    /// A frame that is not whole, since pictures were missing, is like no other.
    void EndFrame(bool isWhole) {
        const std::uint64_t before = std::exchange(last, isWhole ? frame.Number() : 0);
        if (!isWhole) return;
        // Two, since things that have a new picture in every second frame are alike in the others.
        trials = std::exchange(hasRested, false) || last == before ? 2 : std::max(trialsLeft - 1, 0);
        hasNews = true;
    }
    /// Returns whether a whole frame has been drawn since the last call.
    bool TakeNews() { return std::exchange(hasNews, false); }

private:
    std::uint64_t last = 0; // the look of the last whole frame
    int trials = 0;         // that are left to find a frame like the last one, since there was one
    int trialsLeft = 0;     // the same while a frame is drawn, which may fail
    bool hasRested = false, hasNews = false;
};

} // namespace Engine
