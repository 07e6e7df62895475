#include "tests/match3/rules/composition/SeededPlayer.h"

#include <benchmark/benchmark.h>

#include <iterator>

namespace Puzzle::Match3 {
namespace {

/// Plays whole levels, from the first tick until they are decided and the board rests. Includes the time in which the
/// simulated player thinks.
void PlayLevels(benchmark::State& state) {
    const auto& level = GameLevels().at("0010");
    std::int64_t ticks = 0;
    int seed = 0;
    for (auto _ : state) ticks += PlayLevel(level, ++seed).Ticks;
    state.SetItemsProcessed(ticks);
}
BENCHMARK(PlayLevels)->Unit(benchmark::kMillisecond);

/// Plays 10,000 games over all levels, with other games for each argument. None of them may hang.
void PlayTenThousandGames(benchmark::State& state) {
    constexpr int games = 10'000;
    const int first = static_cast<int>(state.range(0)) * games;
    std::int64_t ticks = 0, won = 0, lost = 0;
    std::string hanging;
    for (auto _ : state)
        for (int number = first; number < first + games; ++number) {
            const int levels = static_cast<int>(GameLevels().size()), seed = number / levels;
            const auto& [name, level] = *std::next(GameLevels().begin(), number % levels);
            const SeededGame game = PlayLevel(level, seed);
            ticks += game.Ticks;
            won += game.End == LevelEnd::Won;
            lost += game.End == LevelEnd::Lost;
            if (game.End == LevelEnd::NeverRests || game.End == LevelEnd::NeverEnds)
                hanging += " " + name + " with seed " + std::to_string(seed);
        }
    if (!hanging.empty()) state.SkipWithError(("games without an end:" + hanging).c_str());
    state.SetItemsProcessed(ticks);
    state.counters["won"] = static_cast<double>(won);
    state.counters["lost"] = static_cast<double>(lost);
}
BENCHMARK(PlayTenThousandGames)->DenseRange(0, 9)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace Puzzle::Match3
