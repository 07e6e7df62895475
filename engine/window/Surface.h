#pragma once

#include <chrono>
#include <memory>
#include <thread>

namespace Engine {

class Application;
class GraphicsDevice;
struct WindowSettings;

/// What a Window draws to: the display, or only a graphics context.
class Surface {
public:
    virtual ~Surface() = default;
    virtual void ReadEvents() {}
    virtual void Wait(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }
    virtual void Wake() {}
    virtual void Show(GraphicsDevice&) {}
    virtual bool IsHidden() const { return true; }
    virtual void Raise() {}
    /// Returns true if the system has replaced the graphics context since the last call.
    virtual bool TakeNewContext() { return false; }
};

/// Returns null if there is no display, or no window can be opened on it.
std::unique_ptr<Surface> MakeDisplaySurface(Application& app, const WindowSettings& settings);
/// Throws if no driver can draw without a display.
std::unique_ptr<Surface> MakeHiddenSurface();

} // namespace Engine
