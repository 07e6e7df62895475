/*
 * Creates the parts of the engine, runs them in a fixed order in each frame, and shuts them down.
 * A frame first takes in what has arrived (posted work, web, content, input), then advances the
 * game, and then runs interface, sound and drawing. The pointer behind App() is set before the
 * parts are created and cleared after they are gone. The thread that creates the application
 * counts as the main one; others hand over work through a queue with a lock.
 */
#include "engine/app/Application.h"

#include "base/Random.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/app/MainThread.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Preferences.h"
#include "engine/input/Input.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Tween.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/sound/Sounds.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/time/FrameWorkTime.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"

#include <mutex>
#include <stdexcept>
#include <thread>

namespace Engine {

namespace {
Application* theApplication = nullptr;
std::thread::id mainThread;
// Work for the main thread. Not among the parts: their threads may still post some while the parts are destroyed.
std::mutex postedMutex;
std::vector<std::function<void()>> posted;

/// Lets App() and OnMainThread() work already while the parts of the application are created.
const ApplicationSettings& MakeKnown(Application& application) {
    mainThread = std::this_thread::get_id();
    theApplication = &application;
    return application.settings;
}
} // namespace

// Members are destroyed from the last to the first: the scenes go while everything else still exists.
struct Application::Parts {
    // Members are constructed in the order of their declaration below, whatever the order here.
    // Clock, device and preferences must therefore stay above the parts that receive them.
    explicit Parts(const ApplicationSettings& settings)
        : preferences(settings.dataFolder + "/preferences.json"),
          languages(preferences, settings.contentFolder + "/texts", device.language, device.locale),
          fonts(settings.contentFolder + "/fonts"), sounds(clock, settings.audible), content(settings.contentFolder) {}

    bool isPaused = false;

    Clock clock;
    Base::Random random{Base::FreshSeed()};
    Device device;
    Screen screen;
    Preferences preferences;
    Languages languages;
    Fonts fonts;
    Web web;
    Tweens tweens{clock};
    Animations animations;
    Sounds sounds;
    Haptics haptics;
    Input input;
    // Scenes must be the last member, so ui and drawing get a reference to an object that isn't
    // constructed yet: their constructors may keep it, but not use it.
    Ui ui{scenes, screen};
    Drawing drawing{scenes};
    Content content;
    Scenes scenes{clock};
};

// The parts are created before the singletons, so their constructors can call App(), but not
// The().
Application::Application(ApplicationSettings settings)
    : settings(std::move(settings)), parts(std::make_unique<Parts>(MakeKnown(*this))), clock(parts->clock),
      random(parts->random), device(parts->device), screen(parts->screen), preferences(parts->preferences),
      languages(parts->languages), fonts(parts->fonts), web(parts->web), tweens(parts->tweens),
      animations(parts->animations), sounds(parts->sounds), haptics(parts->haptics), input(parts->input), ui(parts->ui),
      drawing(parts->drawing), content(parts->content), scenes(parts->scenes),
      singletons(static_cast<std::size_t>(Base::InterfaceCount())) {}

Application::~Application() {
    // Comes first, so that handlers can save while all parts still exist. Work that is left in the
    // queue is dropped without being run.
    Quit();
    parts.reset();
    singletons.clear();
    posted.clear();
    theApplication = nullptr;
}

bool Application::Exists() { return theApplication != nullptr; }

Application& App() {
    if (!theApplication) throw std::logic_error("There is no application");
    return *theApplication;
}

// On the main thread, or without an application, the call runs before this function returns; from
// other threads it waits for the next frame.
void OnMainThread(std::function<void()> call) {
    if (theApplication && std::this_thread::get_id() != mainThread)
        theApplication->Post(std::move(call));
    else
        call();
}

void Application::RunFrame() {
    clock.BeginFrame();
    // Taken after BeginFrame(), so that only the work of the steps is measured.
    const double start = clock.RealSinceStart();
    RunSteps();
    The<FrameWorkTime>().seconds = clock.RealSinceStart() - start;
}

void Application::RunFrame(double seconds) {
    clock.BeginFrame(seconds);
    RunSteps();
    // Removes the measurement of an earlier frame, which would not belong to this one.
    The<FrameWorkTime>().seconds.reset();
}

void Application::RunSteps() {
    std::vector<std::function<void()>> arrived;
    {
        const std::lock_guard lock(postedMutex);
        // The work runs after the lock is released, because it may call Post() itself, which would
        // otherwise deadlock. What it posts then waits for the next frame.
        arrived.swap(posted);
    }
    for (auto& work : arrived) Guarded("work posted to the main thread", work);
    web.Run();
    content.Run();
    input.Run();

    while (clock.TakeFixedStep()) scenes.hooks.RunFixedUpdates();
    scenes.hooks.RunStarted();
    scenes.hooks.RunUpdates();
    scenes.routines.Run(RoutineWait::Step::Routines);
    tweens.Run();
    animations.Run(clock.Delta());
    // Runs a second time, since the steps after the first run may have created new objects.
    scenes.hooks.RunStarted();
    scenes.hooks.RunLateUpdates();
    ui.Run();
    sounds.Run();
    haptics.Run(clock.Delta());
    drawing.Run();
    scenes.routines.Run(RoutineWait::Step::EndOfFrame);
    scenes.RemoveDestroyed();
}

void Application::Post(std::function<void()> work) {
    const std::lock_guard lock(postedMutex);
    posted.push_back(std::move(work));
}

void Application::Raise(const Base::Signal<>& signal) {
    signal.RaiseGuarded([] { Log::Exception("a handler of Paused, Resumed or Quitting"); });
}

void Application::Pause() {
    parts->isPaused = true;
    sounds.SetPaused(true);
    Raise(Paused);
    // Comes after the signal, so that what its handlers have changed is saved, too.
    preferences.Save();
}

void Application::Resume() {
    parts->isPaused = false;
    clock.Resume();
    sounds.SetPaused(false);
    Raise(Resumed);
}

void Application::Quit() {
    // The destructor calls Quit() again after an earlier call, so only the first one acts. The
    // flag is set before the signals, so their handlers already see IsQuitting() as true.
    if (std::exchange(quitting, true)) return;
    if (!parts->isPaused) Pause(); // on all devices a game goes to the background before it ends
    Raise(Quitting);
    // Pause() has saved before the handlers of Quitting ran; this saves their changes.
    preferences.Save();
}

} // namespace Engine
