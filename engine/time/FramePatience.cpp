/*
 * Measures loading against a deadline 4 milliseconds after construction, which counts only while
 * frames don't wait.
 */
#include "engine/time/FramePatience.h"

#include "engine/app/Application.h"

namespace Engine {

FrameShare::FrameShare() : end(std::chrono::steady_clock::now() + std::chrono::milliseconds(4)) {}

bool FrameShare::IsUsedUp() const {
    return !App().The<FramePatience>().waits && std::chrono::steady_clock::now() > end;
}

} // namespace Engine
