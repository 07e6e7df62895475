#include "engine/drawing/Drawing.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/view/BoardOnScreen.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace Puzzle::Match3 {
namespace {

struct LevelOnScreen : BoardOnScreen {
    LevelOnScreen() {
        RegisterPieces(app.content);
        chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
        app.drawing.isOn = false;
    }
    void TestBody() override {}
};

double Milliseconds(std::chrono::steady_clock::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

/// Frames of a level with its views, but for the drawing: the average, and the longest of a whole game.
void FramesOfALevel(benchmark::State& state) {
    double longest = 0, opening = 0;
    std::int64_t frames = 0, moves = 0;
    int seed = 0;
    for (auto _ : state) {
        state.PauseTiming();
        LevelOnScreen screen;
        screen.game = std::make_unique<Game>(GameLevelRules(), GameLevels().at("0010"));
        const auto start = std::chrono::steady_clock::now();
        screen.game->Start();
        screen.Show(*screen.game);
        opening = std::max(opening, Milliseconds(std::chrono::steady_clock::now() - start));
        screen.game->Board().StartGameplay();
        SeededPlayer player(*screen.game, ++seed);
        state.ResumeTiming();
        for (int frame = 0; frame < 1200; ++frame, ++frames) {
            if (auto command = player.Decide()) {
                screen.Action(std::move(command));
                ++moves;
            }
            const auto begin = std::chrono::steady_clock::now();
            screen.app.RunFrame(1 / 60.0);
            longest = std::max(longest, Milliseconds(std::chrono::steady_clock::now() - begin));
        }
        state.PauseTiming();
        screen.view.Destroy();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(frames);
    state.counters["longest frame, ms"] = longest;
    state.counters["opening, ms"] = opening;
    state.counters["moves"] = static_cast<double>(moves) / static_cast<double>(state.iterations());
}
BENCHMARK(FramesOfALevel)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Puzzle::Match3
