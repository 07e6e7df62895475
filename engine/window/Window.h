#pragma once

#include "base/Signal.h"

#include <memory>
#include <string>

namespace Engine {

class Application;
class GraphicsDevice;
class Surface;

struct WindowSettings {
    int width = 1125, height = 2436;
    std::string title;
    /// How wide the picture may be, as a fraction of its height; 0 = as wide as the window. A wider window on the
    /// display has black edges on both sides.
    float maxAspect = 0;
    /// If true, the window is not shown on the display, but drawn to all the same.
    bool hidden = false;
};

/// Shows the application. Without a display the window is hidden, and its frames can still be read.
class Window {
public:
    Window(Application& app, const WindowSettings& settings);
    ~Window();

    /// True if there is a display to open windows on.
    static bool HasDisplay();
    bool IsHidden() const;
    GraphicsDevice& Device() const { return *device; }

    /// Passes on all events from the player and the system since the last call.
    void ReadEvents();
    /// Sleeps until there is an event, or for this time.
    void Wait(double seconds);
    /// Thread-safe. Ends Wait(), unless the window is hidden.
    void Wake();
    /// Makes a new GraphicsDevice for the present graphics context. A phone may replace the context while the game is
    /// in the background.
    void RenewDevice();
    /// Shows the last frame on the display, and waits until the next one is due.
    void Show();
    /// Brings the window to the front, also if it is minimized.
    void Raise();

private:
    Application& app;
    std::unique_ptr<Surface> surface;
    std::unique_ptr<GraphicsDevice> device;
    Base::Connection pausing;
};

} // namespace Engine
