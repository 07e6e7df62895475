#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "base/TypeKey.h"

#include <memory>
#include <string>
#include <vector>

namespace Base {
class Random;
}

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
    /// contentFolder: what was shipped with the game. dataFolder: where the game keeps its own files.
    std::string contentFolder = "content";
    std::string dataFolder = "data";
    /// Whether sounds are played. Without it the sound device is not opened.
    bool audible = false;
};

/// The running game: owns all parts of the engine and runs the frames. Only one exists at a time; tests create one for
/// each case.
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
    /// For random numbers that may differ at each start. What must be repeatable, such as a board, has its own
    /// generator.
    Base::Random& random;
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
    /// Raised before anything is torn down, so that the game can save.
    Base::Signal<> Quitting;
    /// Raised with the deep link by which the player has opened the game, such as "game://?open=pinata".
    Base::Signal<const std::string&> OpenedByLink;

    /// Runs one frame. Its length is the real time since the last frame, or the given one.
    void RunFrame();
    void RunFrame(double seconds);

    /// Thread-safe. Runs `work` on the main thread at the start of the next frame, in the order of the calls.
    void Post(std::function<void()> work);

    /// Pause() and Resume() are called by the window. After Pause() there may never be another frame, so the game must
    /// have saved by then.
    void Pause();
    void Resume();

    void Quit();
    bool IsQuitting() const { return quitting; }

    static bool Exists();

    /// Returns the only T of this application, for state that would otherwise be a global variable. Created by the
    /// first call, destroyed after the scenes.
    template <class T>
    T& The() {
        auto& instance = singletons[static_cast<std::size_t>(Base::InterfaceNumber<T>())];
        if (!instance) instance = std::make_shared<T>();
        return *static_cast<T*>(instance.get());
    }

private:
    void RunSteps();
    void Raise(const Base::Signal<>& signal);

    bool quitting = false;
    std::vector<std::shared_ptr<void>> singletons; // index: InterfaceNumber of the class
};

/// Returns the application. Throws if there is none.
Application& App();

} // namespace Engine
