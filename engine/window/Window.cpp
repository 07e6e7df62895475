/*
 * Chooses between a display and a hidden surface, and keeps a GraphicsDevice for the surface's
 * graphics context, which it renews when that context is replaced.
 */
#include "engine/window/Window.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/time/FramePatience.h"
#include "engine/window/Screen.h"
#include "engine/window/Surface.h"

#include <cstdlib>

namespace Engine {

Window::Window(Application& app, const WindowSettings& settings) : app(app) {
    if (!settings.hidden && HasDisplay()) surface = MakeDisplaySurface(app, settings);
    if (!surface) {
        // Reached also when MakeDisplaySurface() returned null, so that a surface exists from here
        // on.
        surface = MakeHiddenSurface();
        app.screen.SetSize({float(settings.width), float(settings.height)});
    }
    app.The<FramePatience>().waits = surface->IsHidden();
    RenewDevice();
    pausing = app.Paused.Subscribe([this] { device->KeepTargets(); });
}

void Window::RenewDevice() {
    // Drawing lets go of the old device before it is destroyed, so it is not left with a dangling
    // pointer.
    app.drawing.SetDevice(nullptr);
    device.reset();
    device = std::make_unique<GraphicsDevice>();
    app.drawing.SetDevice(device.get());
}

// The members then die in reverse order: the device before the surface that it draws to.
Window::~Window() { app.drawing.SetDevice(nullptr); }

bool Window::HasDisplay() {
    return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY") || std::getenv("SDL_VIDEODRIVER");
}

bool Window::IsHidden() const { return surface->IsHidden(); }

void Window::ReadEvents() {
    surface->ReadEvents();
    if (surface->TakeNewContext()) RenewDevice();
}

void Window::Wait(double seconds) { surface->Wait(seconds); }

void Window::Wake() { surface->Wake(); }

void Window::Show() { surface->Show(*device); }

void Window::Raise() { surface->Raise(); }

} // namespace Engine
