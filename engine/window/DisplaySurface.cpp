/*
 * Opens a window with an OpenGL ES context through SDL and links it to the application.
 * ReadEvents() empties SDL's queue and passes each event on as input, a new screen size, a link or
 * a signal, while Show() draws the finished frame and sets the pace of the loop. A wide window
 * shows the game in a centred picture between black edges, so sizes and pointer positions all go
 * through PictureIn(). The surface also owns the shutdown of SDL: its destructor calls SDL_Quit(),
 * even after a failed start.
 */
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/input/Input.h"
#include "engine/window/Desktop.h"
#include "engine/window/Screen.h"
#include "engine/window/Surface.h"
#include "engine/window/Window.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

namespace Engine {

namespace {

using Base::Vector2;

// Tries the table first, then the function keys, then codes that Key shares with SDL, and last the
// place of the key on the keyboard. A key that fits none of these gives Key{}.
Key KeyOf(const SDL_Keysym& pressed) {
    const SDL_Keycode code = pressed.sym;
    constexpr struct {
        SDL_Keycode code;
        Key key;
    } namedKeys[] = {
        {SDLK_AC_BACK, Key::Escape},
        {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},
        {SDLK_RIGHT, Key::Right},
        {SDLK_LEFT, Key::Left},
        {SDLK_INSERT, Key::Insert},
        {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp},
        {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_LSHIFT, Key::LeftShift},
        {SDLK_RSHIFT, Key::RightShift},
        {SDLK_LCTRL, Key::LeftControl},
        {SDLK_RCTRL, Key::RightControl},
        {SDLK_LALT, Key::LeftAlt},
        {SDLK_RALT, Key::RightAlt},
        {SDLK_KP_ENTER, Key::KeypadEnter},
    };
    for (auto& named : namedKeys)
        if (named.code == code) return named.key;
    // Relies on F1 to F12 being consecutive in both enumerations: SDLK_F3 is two after SDLK_F1, so
    // it gives the key two after Key::F1.
    if (code >= SDLK_F1 && code <= SDLK_F12) return static_cast<Key>(static_cast<int>(Key::F1) + code - SDLK_F1);
    if (code > 0 && code <= static_cast<int>(Key::Delete)) return static_cast<Key>(code);
    // Other alphabets: the key counts as the letter that it prints on an English keyboard, so that shortcuts work.
    const SDL_Scancode position = pressed.scancode;
    const bool isLetter = position >= SDL_SCANCODE_A && position <= SDL_SCANCODE_Z;
    // On a Russian keyboard, the key in the place of C has a code far beyond Delete. Its scancode
    // is two after that of A, so it counts as 'c'.
    return isLetter ? static_cast<Key>('a' + position - SDL_SCANCODE_A) : Key{};
}

// A window that may have failed to open. Without a context, the constructor stops early, and apart
// from destruction only IsUsable() makes sense.
class DisplaySurface final : public Surface {
public:
    DisplaySurface(Application& app, const WindowSettings& settings) : app(app), maxAspect(settings.maxAspect) {
        // SDL reads these attributes when it creates the window and the context, so they must be
        // set before both.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_Rect display{0, 0, settings.width, settings.height};
        SDL_GetDisplayUsableBounds(0, &display);
        // Shrinks the window to at most 90% of the usable display and keeps its proportions; it
        // never grows. A wish of 1000 x 2000 on a usable area of 1920 x 1000 gives min(1, 1.728,
        // 0.45), so about 450 x 900.
        const float scale = std::min(
            {1.0f, 0.9f * float(display.w) / float(settings.width), 0.9f * float(display.h) / float(settings.height)});
        window = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  int(float(settings.width) * scale), int(float(settings.height) * scale),
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (window) context = SDL_GL_CreateContext(window);
        if (!context) return;
        // Swapping now waits for the display's refresh. Show() relies on this when no frame rate
        // is set.
        SDL_GL_SetSwapInterval(1);
        constexpr float usualMonitor = 96; // many projectors and virtual displays don't know their size
        float dotsPerInch = 0;
        const bool isKnown = SDL_GetDisplayDPI(0, &dotsPerInch, nullptr, nullptr) == 0 && dotsPerInch > 0;
        app.screen.SetDotsPerInch(isKnown ? dotsPerInch : usualMonitor);
        UpdateSize();
        // SDL sends SDL_TEXTINPUT only while text input is on, so typed text arrives only after
        // the input has asked for it.
        connections += app.input.TypingWanted.Subscribe([](bool wanted) {
            if (wanted)
                SDL_StartTextInput();
            else
                SDL_StopTextInput();
        });
        // SDL may start with text input switched on, so it is off until a handler of TypingWanted
        // turns it on.
        SDL_StopTextInput();
        ConnectDesktop(app.device);
    }
    // The context goes before the window it belongs to. Either may be null after a failed start.
    ~DisplaySurface() override {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        SDL_Quit();
    }

    bool IsUsable() const { return context != nullptr; }
    bool IsHidden() const override { return false; }
    void Raise() override {
        if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
        SDL_RaiseWindow(window);
    }
    // Reports each new context once, since asking clears the flag.
    bool TakeNewContext() override { return std::exchange(hasNewContext, false); }

    void ReadEvents() override {
        for (SDL_Event event; SDL_PollEvent(&event);) Read(event);
    }

    // Passing null leaves the event in the queue for ReadEvents(). Waits below a millisecond
    // become 0, which only looks at the queue.
    void Wait(double seconds) override { SDL_WaitEventTimeout(nullptr, int(seconds * 1000)); }
    void Wake() override {
        // The event has no content: its arrival ends Wait(), and Read() ignores it.
        SDL_Event wakeEvent{.type = SDL_USEREVENT};
        SDL_PushEvent(&wakeEvent);
    }

    void Show(GraphicsDevice& device) override {
        const bool isNew = device.TakeNewFrame();
        if (isNew || std::exchange(isUncovered, false)) {
            device.Show(WindowSize(), PictureIn(WindowSize()));
            SDL_GL_SwapWindow(window);
            if (app.screen.frameRate <= 0) { // the swap has already waited for the display
                lastShown = SDL_GetPerformanceCounter();
                return;
            }
        }
        // Without a new picture nothing is swapped, so nothing has waited for the display. 60
        // rounds a second then keep the loop from spinning.
        const int frameRate = app.screen.frameRate > 0 ? app.screen.frameRate : 60;
        // With a million ticks a second and a frame rate of 30, a frame lasts 33333 ticks. If
        // 10000 have passed, the remaining 23333 become a delay of 23 ms.
        const Uint64 second = SDL_GetPerformanceFrequency(), due = lastShown + second / Uint64(frameRate);
        const Uint64 now = SDL_GetPerformanceCounter();
        if (now < due) SDL_Delay(Uint32((due - now) * 1000 / second));
        // After a delay, the next frame counts from the planned time, so inexact delays don't add
        // up. After a late frame it counts from now, so lost time is not made up with a burst of
        // short frames.
        lastShown = std::max(now, due);
    }

private:
    /// Returns the size of the window in pixels of the display.
    Vector2 WindowSize() const {
        // On displays with high density this is larger than SDL_GetWindowSize(), which uses the
        // units of mouse events.
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window, &width, &height);
        return {float(width), float(height)};
    }

    /// Returns the part of a window of this size that shows the game.
    Base::Rect PictureIn(Vector2 windowSize) const {
        // A limit of 0 or less means that the whole width is used. With a limit of 2, a window of
        // 2500 x 1000 shows a picture 2000 wide that starts at x = 250. Rounding down keeps the
        // edges on whole pixels.
        const float maxWidth = maxAspect > 0 ? std::floor(maxAspect * windowSize.y) : windowSize.x;
        const float width = std::min(windowSize.x, maxWidth);
        return {std::floor((windowSize.x - width) / 2), 0, width, windowSize.y};
    }

    void UpdateSize() {
        const Vector2 size = PictureIn(WindowSize()).Size();
        // An empty window keeps the last screen size, which also spares UpdateSafeArea() a
        // division by a width of zero.
        if (size.x <= 0 || size.y <= 0) return;
        // The size must be set before the safe area, which is scaled by it.
        app.screen.SetSize(app.screen.ToGamePixels(size));
        UpdateSafeArea();
    }

    /// Sets the safe area, if the window fills the display: only then it lies behind the bars of the system.
    void UpdateSafeArea() const {
        const int display = SDL_GetWindowDisplayIndex(window);
        SDL_Rect bounds, usable;
        if (SDL_GetDisplayBounds(display, &bounds) != 0 || SDL_GetDisplayUsableBounds(display, &usable) != 0) return;
        SDL_Point size;
        SDL_GetWindowSize(window, &size.x, &size.y);
        if (size.x != bounds.w || size.y != bounds.h) return;
        const Base::Rect picture = PictureIn({float(bounds.w), float(bounds.h)});
        const float scale = app.screen.Size().x / picture.width;
        // Only the part of a side bar that reaches into the picture counts: with a picture from x
        // = 250, a bar 80 wide at the left lies in the black edge and takes nothing away.
        const float left = std::max(float(usable.x - bounds.x), picture.x);
        const float right = std::min(float(usable.x - bounds.x + usable.w), picture.Max().x);
        // SDL measures from the top, the safe area from the bottom, so its y is the height of the
        // system's bar at the lower edge. With a scale of 0.5, a lower bar of 40 gives y = 20.
        app.screen.SetSafeArea({scale * (left - picture.x), scale * float(bounds.y + bounds.h - usable.y - usable.h),
                                scale * (right - left), scale * float(usable.h)});
    }

    /// Converts a point from 0 to 1 in the window, downwards, to pixels of the game's screen, upwards.
    Vector2 OnScreen(float x, float y) const {
        // With a picture 2000 wide from x = 250 in a window of 2500, x = 0.5 gives (1250 - 250) /
        // 2000 = 0.5. At x = 0.05 the result is negative, which IsInPicture() recognizes as the
        // black edge.
        const Base::Rect picture = PictureIn(WindowSize());
        const float xInPicture = (x * WindowSize().x - picture.x) / std::max(picture.width, 1.0f);
        return Vector2(xInPicture, 1 - y) * app.screen.Size();
    }
    Vector2 MouseOnScreen(int x, int y) const {
        // Mouse events count in units of the window, not in pixels. Dividing by its size gives the
        // range 0 to 1 that finger events already have.
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        return OnScreen(float(x) / float(width), float(y) / float(height));
    }

    /// False for the black edges, which take no presses: parts of the game may lie there unseen.
    bool IsInPicture(Vector2 position) const { return position.x >= 0 && position.x <= app.screen.Size().x; }

    void Read(const SDL_Event& event) {
        Input& input = app.input;
        constexpr int buttons[] = {0, 0, 2, 1}; // SDL counts left, middle, right from 1
        switch (event.type) {
        case SDL_MOUSEMOTION:
            // SDL can also report a touch as a mouse event. Those are skipped here, since the
            // finger events below already cover them.
            if (event.motion.which != SDL_TOUCH_MOUSEID) input.MoveMouse(MouseOnScreen(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            // Dropping the extra buttons also keeps the index into the table above within its four
            // entries.
            if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button > SDL_BUTTON_RIGHT) break;
            const Vector2 position = MouseOnScreen(event.button.x, event.button.y);
            // The mouse moves first, so that the press or release happens where the event took
            // place.
            input.MoveMouse(position);
            // A release counts on the black edges too; otherwise a button pressed in the picture
            // and let go outside would stay down.
            if (event.type == SDL_MOUSEBUTTONUP)
                input.ReleaseMouse(buttons[event.button.button]);
            else if (IsInPicture(position))
                input.PressMouse(buttons[event.button.button]);
            break;
        }
        case SDL_FINGERDOWN:
            // Only the start of a touch must lie in the picture. A finger may slide over the edge
            // afterwards, and its moves and its end are still passed on.
            if (const Vector2 position = OnScreen(event.tfinger.x, event.tfinger.y); IsInPicture(position))
                input.BeginTouch(event.tfinger.fingerId, position);
            break;
        case SDL_FINGERMOTION:
            input.MoveTouch(event.tfinger.fingerId, OnScreen(event.tfinger.x, event.tfinger.y));
            break;
        case SDL_FINGERUP: input.EndTouch(event.tfinger.fingerId, OnScreen(event.tfinger.x, event.tfinger.y)); break;
        case SDL_KEYDOWN:
            if (event.key.repeat)
                input.RepeatKey(KeyOf(event.key.keysym));
            else
                input.PressKey(KeyOf(event.key.keysym));
            break;
        case SDL_KEYUP: input.ReleaseKey(KeyOf(event.key.keysym)); break;
        case SDL_TEXTINPUT: input.TypeText(event.text.text); break;
        case SDL_APP_LOWMEMORY: Notify(app.LowMemory); break;
        case SDL_RENDER_DEVICE_RESET:
            // The system has replaced the context. The new one is kept for the destructor, and the
            // flag lets TakeNewContext() tell that resources of the old one are gone.
            context = SDL_GL_GetCurrentContext();
            hasNewContext = true;
            break;
        case SDL_QUIT: app.Quit(); break;
        case SDL_DROPFILE: // on a phone: a link that the player has opened
        case SDL_DROPTEXT: ReadLink(event.drop.file); break;
        case SDL_WINDOWEVENT: ReadWindowEvent(event.window.event); break;
        default: break;
        }
    }

    void ReadLink(char* text) const {
        const std::string link = text ? text : "";
        // SDL leaves the text of a drop event to its receiver, so it is copied first and then
        // freed on every path.
        SDL_free(text);
        // Dropped files arrive here as well; a plain path has no "://" and is ignored.
        if (link.find("://") == link.npos) return;
        app.OpenedByLink.RaiseGuarded([] { Log::Exception("a handler of a link"); }, link);
    }

    void ReadWindowEvent(Uint8 event) {
        switch (event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: UpdateSize(); break;
        case SDL_WINDOWEVENT_EXPOSED: isUncovered = true; break;
        case SDL_WINDOWEVENT_MINIMIZED:
            // The flag pairs the calls: a repeated minimize event doesn't pause twice, and only a
            // window that was minimized resumes.
            if (!std::exchange(isMinimized, true)) app.Pause();
            break;
        case SDL_WINDOWEVENT_RESTORED: // also sent when a maximized window gets smaller
            if (std::exchange(isMinimized, false)) app.Resume();
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST: Notify(app.FocusLost); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: Notify(app.FocusGained); break;
        default: break;
        }
    }

    static void Notify(const Base::Signal<>& signal) {
        signal.RaiseGuarded([] { Log::Exception("a handler of a change of the window"); });
    }

    Application& app;
    const float maxAspect; // see WindowSettings
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    // In ticks of SDL's performance counter.
    Uint64 lastShown = 0;
    bool isMinimized = false, hasNewContext = false;
    bool isUncovered = false; // the display must be drawn again
    Base::Connections connections;
};

} // namespace

// Returns null if there is no display to show a window on or if the window or its context cannot
// be created; SDL is shut down again in both cases once it has started.
std::unique_ptr<Surface> MakeDisplaySurface(Application& app, const WindowSettings& settings) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return nullptr;
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    // These drivers start without a visible display. No surface exists yet whose destructor would
    // end SDL, so it is done here.
    if (driver == "offscreen" || driver == "dummy") {
        SDL_Quit();
        return nullptr;
    }
    auto surface = std::make_unique<DisplaySurface>(app, settings);
    if (surface->IsUsable()) return surface;
    // The error must be read before the return, which destroys the surface and shuts SDL down.
    Log::Warning(std::string("No window could be opened: ") + SDL_GetError());
    return nullptr;
}

} // namespace Engine
