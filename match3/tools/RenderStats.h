#pragma once

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"

namespace Puzzle::Match3 {

/// Statistics about the drawing of the last frame. -1 before Start(), after Stop(), and without a graphics device.
class RenderStats final {
public:
    void Start() { isRunning = true; }
    void Stop() { isRunning = false; }
    bool IsRunning() const { return isRunning; }

    int DrawCalls() const { return Last().calls; }
    int Batches() const { return Last().batches; }
    int SetPass() const { return Last().setPasses; }

private:
    Engine::GraphicsDevice::Statistics Last() const {
        const auto* device = isRunning ? Engine::App().drawing.Device() : nullptr;
        return device ? device->GetStatistics() : Engine::GraphicsDevice::Statistics{-1, -1, -1, -1};
    }

    bool isRunning = false;
};

} // namespace Puzzle::Match3
