#include "tests/match3/rules/composition/SeededPlayer.h"

#include <benchmark/benchmark.h>

namespace Puzzle::Match3 {
namespace {

/// Whole levels from the first tick until they are decided and the board rests, with the player's own thinking.
void PlayLevels(benchmark::State& state) {
    const auto& level = GameLevels().at("0010");
    std::int64_t ticks = 0;
    int seed = 0;
    for (auto _ : state) ticks += PlayLevel(level, ++seed).Ticks;
    state.SetItemsProcessed(ticks);
}
BENCHMARK(PlayLevels)->Unit(benchmark::kMillisecond);

/// 10,000 games over all levels. None may hang.
void PlayTenThousandGames(benchmark::State& state) {
    std::int64_t ticks = 0, won = 0, lost = 0;
    for (auto _ : state)
        for (int seed = 0; won + lost < 10'000; ++seed)
            for (auto& [name, level] : GameLevels()) {
                const SeededGame game = PlayLevel(level, seed);
                ticks += game.Ticks;
                won += game.End == LevelEnd::Won;
                lost += game.End == LevelEnd::Lost;
                if (game.End == LevelEnd::NeverRests || game.End == LevelEnd::NeverEnds)
                    return state.SkipWithError((name + " hangs with seed " + std::to_string(seed)).c_str());
            }
    state.SetItemsProcessed(ticks);
    state.counters["won"] = static_cast<double>(won);
    state.counters["lost"] = static_cast<double>(lost);
}
BENCHMARK(PlayTenThousandGames)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace Puzzle::Match3
