#pragma once

#include "engine/drawing/ContentHash.h"

#include <algorithm>
#include <utility>

namespace Engine {

/// Finds out whether frames are equal, since they need not be drawn while nothing moves. See
/// GraphicsDevice::BeginTrial().
class Stillness {
public:
    /// Hash of the present frame, as far as it has been drawn.
    ContentHash frame;

    bool MayTry() const { return trials > 0; }
    /// Returns true if the frame that was tried equals the last one.
    bool EndTrial() {
        const bool isAlike = frame.Number() == lastHash;
        hasRested |= isAlike;
        return isAlike;
    }

    void BeginFrame() { previousTrials = std::exchange(trials, 0); }
    /// `isComplete` is false if textures were missing. Such a frame equals no other.
    void EndFrame(bool isComplete) {
        const std::uint64_t before = std::exchange(lastHash, isComplete ? frame.Number() : 0);
        if (!isComplete) return;
        // Two, since something that changes in every second frame looks still in the others.
        trials = std::exchange(hasRested, false) || lastHash == before ? 2 : std::max(previousTrials - 1, 0);
        hasNewFrame = true;
    }
    /// Returns true if a whole frame has been drawn since the last call.
    bool TakeNewFrame() { return std::exchange(hasNewFrame, false); }

private:
    std::uint64_t lastHash = 0; // hash of the last frame; 0 if textures were missing
    int trials = 0;             // how many frames may still be tried
    int previousTrials = 0;     // `trials` before the present frame
    bool hasRested = false, hasNewFrame = false;
};

} // namespace Engine
