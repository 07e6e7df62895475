#include "engine/drawing/Drawing.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/view/BoardOnScreen.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <map>

namespace Puzzle::Match3 {
namespace {

struct LevelOnScreen : BoardOnScreen {
    LevelOnScreen() {
        RegisterPieces(app.content);
        chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
        app.drawing.isOn = false;
    }
    void TestBody() override {} // the base class is made for tests
};

/// Returns the CPU time of this thread, which other programs don't influence.
double CpuMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
}

/// Prepares the views, as the game does before it shows a level.
void FillPool(LevelOnScreen& screen) {
    screen.pool.Init(screen.app.content.Load<PrewarmMap>("match3/PrewarmMap"));
    Base::OrderedMap<EntityTypeId, int> counts;
    for (const Cell& cell : screen.game->Board().AllCells())
        for (const ICellObject* object : cell.Objects()) ++counts[object->TypeId()];
    screen.factory.SetupPrebuild(counts);
    screen.factory.SetupPrebuild(screen.game->Rules());
    screen.Play(20); // as while the player reads the window before the level
}

/// Runs the first 20 seconds of a level with its views, but without drawing. Reports the first and the longest frame,
/// and how many objects had to be created meanwhile.
void FramesOfALevel(benchmark::State& state) {
    double longest = 0, first = 0, opening = 0;
    std::int64_t frames = 0, moves = 0, created = 0;
    int seed = 0;
    for (auto _ : state) {
        state.PauseTiming();
        LevelOnScreen screen;
        screen.game = std::make_unique<Game>(GameLevelRules(), GameLevels().at("0010"));
        screen.game->Start();
        FillPool(screen);
        const double start = CpuMilliseconds();
        screen.Show(*screen.game);
        opening = std::max(opening, CpuMilliseconds() - start);
        screen.game->Board().StartGameplay();
        SeededPlayer player(*screen.game, ++seed);
        const int createdBefore = screen.pool.StatInstNonePool;
        state.ResumeTiming();
        for (int frame = 0; frame < 1200; ++frame, ++frames) {
            if (auto command = player.Decide()) {
                screen.Action(std::move(command));
                ++moves;
            }
            const double begin = CpuMilliseconds();
            screen.app.RunFrame(1 / 60.0);
            const double length = CpuMilliseconds() - begin;
            longest = std::max(longest, length);
            if (frame == 0) first = std::max(first, length);
        }
        state.PauseTiming();
        created += screen.pool.StatInstNonePool - createdBefore;
        screen.view.Destroy();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(frames);
    state.counters["longest frame, ms"] = longest;
    state.counters["first frame, ms"] = first;
    state.counters["start of the level, ms"] = opening;
    state.counters["moves"] = static_cast<double>(moves) / static_cast<double>(state.iterations());
    state.counters["objects made outside of the pool"] =
        static_cast<double>(created) / static_cast<double>(state.iterations());
}
BENCHMARK(FramesOfALevel)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Puzzle::Match3
