#pragma once

#include <optional>

namespace Engine {

/// How long the computer has worked on the last frame: `App().The<FrameWorkTime>()`.
struct FrameWorkTime {
    std::optional<double> seconds; // without waiting for the display; empty for frames of given lengths
};

} // namespace Engine
