#pragma once

#include <chrono>
#include <memory>
#include <thread>

namespace Engine {

class Application;
class GraphicsDevice;
struct WindowSettings;

/// What stands behind a Window: the display, or only a graphics context.
class Surface {
public:
    virtual ~Surface() = default;
    virtual void ReadEvents() {}
    virtual void Wait(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }
    virtual void Wake() {}
    virtual void Show(GraphicsDevice&) {}
    virtual bool IsHidden() const { return true; }
    virtual void Raise() {}
    /// Whether the system has put a new graphics context in the place of the old one since the last call.
    virtual bool HasNewContext() { return false; }
};

/// None without a display.
std::unique_ptr<Surface> MakeDisplaySurface(Application& app, const WindowSettings& settings);
/// Throws when no driver can draw without a display.
std::unique_ptr<Surface> MakeHiddenSurface();

} // namespace Engine
