#include "app/storage/StorageManager.h"
#include "bench/features/NullGpu.h"
#include "engine/app/Application.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Sounds.h"
#include "engine/time/Clock.h"
#include "engine/time/FramePatience.h"
#include "engine/window/Window.h"
#include "features/Features.h"
#include "meta/MainManager.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "minigames/framework/MadeAhead.h"
#include "sdk/RegisterSdk.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/sound/SoundManager.h"
#include "ui/states/GameStateManager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <functional>
#include <optional>
#include <thread>
#include <unistd.h>

using namespace Dodi;

namespace {

const std::string Folder = std::filesystem::temp_directory_path() / ("game-bench-" + std::to_string(getpid()));

/// Returns the time of a clock: by default the CPU time of this thread, which other programs don't influence.
double Milliseconds(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
    timespec time{};
    clock_gettime(clock, &time);
    return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
}

Engine::ApplicationSettings Settings() {
    setenv("ALSOFT_DRIVERS", "null", 0); // plays sounds without output
    return {.contentFolder = "build/content", .dataFolder = Folder, .audible = true};
}

/// Longest times that a frame has taken, without the driver's work on shaders.
struct LongestFrame {
    double cpuTime = 0, realTime = 0; // milliseconds; only the real time grows on a busy computer
    int number = 0;                   // of the frame with the longest CPU time

    void Count(int frame, double newCpuTime, double newRealTime) {
        if (newCpuTime > cpuTime) number = frame;
        cpuTime = std::max(cpuTime, newCpuTime);
        realTime = std::max(realTime, newRealTime);
    }
};

/// The whole game as on a phone.
struct Phone {
    Engine::Application app{Settings()};
    Modules::General::ServiceRoot services;
    std::optional<Engine::Window> window;
    std::optional<MainManager> game;
    double startTime = 0; // CPU time before the first frame, in milliseconds
    LongestFrame longest;

    Phone() {
        app.clock.SetUtcTicks(Base::DateTime(2026, 12, 23, 12).Ticks());             // a day on which events run
        Modules::General::FeskActivity::Instance().isLocationInEeaOrUnknown = false; // skips the question for consent
        Modules::General::RegisterSdk(app.content);
        window.emplace(app, Engine::WindowSettings{.hidden = true});
        app.The<Engine::FramePatience>().waits = false; // as on a visible screen
        app.scenes.Create("Game");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        MainManager::Register(app.content);
        RegisterFeatures(app.content);
        app.content.Load<Modules::Sound::SoundDecorator>("SoundManagerConfig")
            ->InitializeService(services.services, {});
    }
    ~Phone() {
        app.Quit();
        game.reset();
    }

    void Start() {
        const double before = Milliseconds();
        game.emplace(Modules::General::Services::GetRequiredService<Modules::Sound::SoundManager>(), AllFeatures());
        game->Start();
        startTime = Milliseconds() - before;
    }
    /// Runs the game for some seconds. `act` is called in the first frame, and counts for it. Waits between the frames
    /// for what crafts make on other threads; this time does not count.
    void Play(
        double seconds, const std::function<void()>& act = [] {}) {
        for (int frame = 1; frame <= seconds * 60; ++frame) {
            const double before = Milliseconds() - ShaderMilliseconds();
            const double clockBefore = Milliseconds(CLOCK_MONOTONIC) - ShaderMilliseconds();
            if (frame == 1) act();
            app.RunFrame(1 / 60.0);
            longest.Count(frame, Milliseconds() - ShaderMilliseconds() - before,
                          Milliseconds(CLOCK_MONOTONIC) - ShaderMilliseconds() - clockBefore);
            while (QuonMinigames::runningPreparations > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    /// Like Play(), but only these frames count for the longest one.
    void PlayMeasured(double seconds, const std::function<void()>& act) {
        longest = {};
        Play(seconds, act);
    }

    void Report(benchmark::State& state) {
        const auto megabytes = [](std::size_t bytes) { return double(bytes) / (1 << 20); };
        const auto& device = window->Device();
        state.counters["MB of pixels in memory"] = megabytes(Engine::Texture::Memory());
        state.counters["MB of GPU memory"] = megabytes(device.Memory());
        state.counters["MB of sounds"] = megabytes(app.sounds.Memory());
        state.counters["draw calls"] = device.GetStatistics().calls;
        if (startTime > 0) state.counters["before the first frame, ms"] = startTime;
        state.counters["longest frame, ms of CPU time"] = longest.cpuTime;
        state.counters["longest frame, ms"] = longest.realTime;
        state.counters["number of the longest frame"] = longest.number;
    }
};

/// Save of a player who has reached this level.
struct Player {
    explicit Player(int level) {
        Engine::Files::Delete(Folder);
        if (level < 2) return;
        Phone phone;
        phone.Start();
        phone.Play(5);
        phone.game->progress.SetLevelNumber(level);
        for (int quests = level / 3; quests > 0 && !phone.game->meta.Quests().Current().empty(); --quests)
            phone.game->meta.CompleteQuest(*phone.game->meta.Quests().Current().front());
        phone.game->storage.Save();
    }
    ~Player() { Engine::Files::Delete(Folder); }
};

/// Starts the game and waits until the home screen stands still.
void Start(benchmark::State& state, int level) {
    const Player player(level);
    for (auto _ : state) {
        const double before = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
        Phone phone;
        phone.Start();
        phone.Play(7);
        state.counters["CPU time until frame 400, ms"] = Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - before;
        phone.Play(13);
        phone.Report(state);
    }
}

void EnterState(benchmark::State& state, int level, GameState target) {
    const Player player(level);
    for (auto _ : state) {
        Phone phone;
        phone.Start();
        phone.Play(10);
        phone.PlayMeasured(10, [&] { phone.game->states.SwitchToState(target); });
        phone.Report(state);
    }
}

/// Returns home from a level.
void ReturnFromLevel(benchmark::State& state, int level) {
    const Player player(level);
    for (auto _ : state) {
        Phone phone;
        phone.Start();
        phone.Play(10);
        phone.Play(10, [&] { phone.game->states.SwitchToState(GameState::Match3); });
        phone.PlayMeasured(10, [&] { phone.game->states.SwitchToState(GameState::Design); });
        phone.Report(state);
    }
}

/// Goes from the home screen to a craft, as for a quest.
void Craft(benchmark::State& state, QuonEnumGames craft, const char* environment) {
    const Player player(70);
    for (auto _ : state) {
        Phone phone;
        phone.Start();
        phone.Play(10);
        const QuestActionData action{
            .ActionType = QuestActionData::ActionTypes::Quon, .MinigameType = craft, .EnvironmentId = environment};
        const auto payload = std::make_shared<QuonStateSwitchPayload>(action, [](bool) {});
        phone.PlayMeasured(10, [&] { phone.game->states.SwitchToState(GameState::Quon, payload); });
        phone.Report(state);
    }
}

/// Measures how long a frame has to wait for a save. The processor has little to do meanwhile.
void Saving(benchmark::State& state) {
    const Player player(1);
    Phone phone;
    phone.Start();
    phone.Play(10);
    StorageManager& storage = phone.game->storage;
    for (auto _ : state) {
        double total = 0, longest = 0;
        constexpr int times = 50;
        for (int i = 0; i < times; ++i) {
            storage.InvalidateCache(); // all records are written anew
            const double before = Milliseconds(CLOCK_MONOTONIC);
            storage.Flush();
            const double duration = Milliseconds(CLOCK_MONOTONIC) - before;
            total += duration;
            longest = std::max(longest, duration);
            phone.Play(0.1);
        }
        state.counters["average save, ms"] = total / times;
        state.counters["longest save, ms"] = longest;
    }
}

BENCHMARK(Saving)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Start, New, 1)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Start, Level70, 70)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(EnterState, FirstLevel, 1, GameState::Match3)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(EnterState, Level70, 70, GameState::Match3)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(EnterState, MergeBoard, 70, GameState::Merge)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(ReturnFromLevel, Level70, 70)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, Repair, QuonEnumGames::SCREWS, "Table")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, Pendulum, QuonEnumGames::PENDULUM, "Sunset")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, StringPull, QuonEnumGames::STRING_PULL, "Petals")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, Vase, QuonEnumGames::POTTER, "Vase")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, Cat, QuonEnumGames::DIGIT, "Cat")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Craft, Bouquet, QuonEnumGames::FLORIST, "Spring")->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
