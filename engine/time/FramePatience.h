#pragma once

#include <chrono>

namespace Engine {

/// Whether a frame waits for work that takes long, such as reading files. If not, the work is spread over several
/// frames or done by other threads, and a frame that lacks a texture is not shown: the last complete one stays on the
/// screen. Frames wait while nobody watches the game, as in tests. Then the speed of the machine doesn't change what
/// happens in which frame: `App().The<FramePatience>()`.
struct FramePatience {
    bool waits = true;
};

/// Limits the time that one kind of loading takes in a frame. There is no limit while frames wait.
class FrameShare {
public:
    FrameShare();
    bool IsUsedUp() const;

private:
    std::chrono::steady_clock::time_point end;
};

} // namespace Engine
