#pragma once

#include "engine/drawing/Look.h"

#include <algorithm>
#include <utility>

namespace Engine {

/// Finds out whether frames are equal, since they need not be drawn while nothing moves. See
/// GraphicsDevice::BeginTrial().
class Stillness {
public:
    /// Hash of the present frame, as far as it has been drawn.
    Look frame;

    bool MayTry() const { return trials > 0; }
    /// Returns true if the frame that was tried equals the last one.
    bool EndTrial() {
        const bool isAlike = frame.Number() == last;
        hasRested |= isAlike;
        return isAlike;
    }

    void BeginFrame() { trialsLeft = std::exchange(trials, 0); }
    /// `isWhole` is false if textures were missing. Such a frame equals no other.
    void EndFrame(bool isWhole) {
        const std::uint64_t before = std::exchange(last, isWhole ? frame.Number() : 0);
        if (!isWhole) return;
        // Two, since something that changes in every second frame looks still in the others.
        trials = std::exchange(hasRested, false) || last == before ? 2 : std::max(trialsLeft - 1, 0);
        hasNews = true;
    }
    /// Returns true if a whole frame has been drawn since the last call.
    bool TakeNews() { return std::exchange(hasNews, false); }

private:
    std::uint64_t last = 0; // hash of the last frame; 0 if textures were missing
    int trials = 0;         // how many frames may still be tried
    int trialsLeft = 0;     // `trials` before the present frame
    bool hasRested = false, hasNews = false;
};

} // namespace Engine
