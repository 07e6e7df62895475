#pragma once

#include "base/Function.h"
#include "base/Signal.h"

#include <memory>
#include <string>

namespace Engine {

class Animations;
class Clock;
class Content;
class Device;
class Drawing;
class Fonts;
class Haptics;
class Input;
class Languages;
class Preferences;
class Scenes;
class Screen;
class Sounds;
class Tweens;
class Ui;
class Web;

struct ApplicationSettings {
    /// What was shipped with the game, and where it may keep its own files.
    std::string contentFolder = "content";
    std::string dataFolder = "data";
    /// Whether it may use the sound device.
    bool audible = false;
};

/// The running game: owns every part of the engine and runs the frames. Tests make and drop one for each case.
class Application {
public:
    explicit Application(ApplicationSettings settings = {});
    ~Application();

    const ApplicationSettings settings;

private:
    struct Parts;
    std::unique_ptr<Parts> parts;

public:
    Clock& clock;
    Device& device;
    Screen& screen;
    Preferences& preferences;
    Languages& languages;
    Fonts& fonts;
    Web& web;
    Tweens& tweens;
    Animations& animations;
    Sounds& sounds;
    Haptics& haptics;
    Input& input;
    Ui& ui;
    Drawing& drawing;
    Content& content;
    Scenes& scenes;

    Base::Signal<> Paused, Resumed, FocusLost, FocusGained, LowMemory;
    /// Before anything is torn down, so that the game can save.
    Base::Signal<> Quitting;
    Base::Signal<const std::string&> OpenedByLink;

    /// A frame that takes what has passed on the real clock, or a given time.
    void RunFrame();
    void RunFrame(double seconds);

    /// From any thread: `work` runs on the main thread at the start of the next frame, in order.
    void Post(std::function<void()> work);

    /// What the window or the device reports; the game cannot count on a frame after a pause.
    void Pause();
    void Resume();

    void Quit();
    bool IsQuitting() const { return quitting; }

    static bool Exists();

private:
    void RunSteps();
    void Tell(const Base::Signal<>& signal);

    bool quitting = false;
};

/// The one application that exists.
Application& App();

} // namespace Engine
