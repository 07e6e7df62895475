#pragma once

#include <optional>

namespace Engine {

/// What the last frame was for the machine. The application has one.
struct FrameWork {
    std::optional<double> seconds; // without the wait for the screen; none for frames of given lengths
};

} // namespace Engine
