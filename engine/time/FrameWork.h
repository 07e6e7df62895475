#pragma once

#include <optional>

namespace Engine {

/// How long the computer has worked on the last frame: `App().The<FrameWork>()`.
struct FrameWork {
    std::optional<double> seconds; // without waiting for the display; empty for frames of given lengths
};

} // namespace Engine
