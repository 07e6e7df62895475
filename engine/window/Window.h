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
    /// Never on the display, but drawn to all the same.
    bool hidden = false;
};

/// Where the application is seen. Without a display it is hidden by itself, and its frames can still be read.
class Window {
public:
    Window(Application& app, const WindowSettings& settings);
    ~Window();

    /// Whether there is one to open windows on.
    static bool HasDisplay();
    bool IsHidden() const;
    GraphicsDevice& Device() const { return *device; }

    /// Passes on what the player and the system have done since the last frame.
    void ReadEvents();
    /// Sleeps until there is something to read, but not for longer.
    void Wait(double seconds);
    /// Ends that, from any thread.
    void Wake();
    /// Draws in the graphics context that is there now. A phone takes the old one away while the player is elsewhere.
    void RenewDevice();
    /// Brings the last frame to the display, at the pace of the screen.
    void Show();
    /// In front of all others, also when the player has put it away.
    void Raise();

private:
    Application& app;
    std::unique_ptr<Surface> surface;
    std::unique_ptr<GraphicsDevice> device;
    Base::Connection pausing;
};

} // namespace Engine
