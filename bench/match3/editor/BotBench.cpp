/*
 * Lets the bot play a fixed range of games per argument, and reports how many it won and which
 * ones didn't end. One running number selects both level and seed, so no game occurs twice over
 * all arguments.
 */
#include "match3/editor/bot/Bot.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <benchmark/benchmark.h>

namespace Puzzle::Match3 {
namespace {

/// The bot plays 1,000 games over all levels, with other games for each argument. All of them must end.
void PlayWithBot(benchmark::State& state) {
    constexpr int games = 1000;
    const int first = static_cast<int>(state.range(0)) * games;
    int won = 0;
    std::string endless;
    for (auto _ : state)
        for (int number = first; number < first + games; ++number) {
            // Goes through all levels before the seed rises: with 300 levels, game 1000 would be
            // level 100 with seed 3.
            const int levels = static_cast<int>(GameLevels().size()), seed = number / levels;
            const auto& [name, level] = *std::next(GameLevels().begin(), number % levels);
            const BotAttemptResult result = PlayAttempt(GameLevelRules(), level, static_cast<std::uint32_t>(seed));
            won += result.Win;
            if (!result.HasEnded) endless += " " + name + " with seed " + std::to_string(seed);
        }
    if (!endless.empty()) state.SkipWithError(("attempts without an end:" + endless).c_str());
    state.counters["won"] = won;
}
// One iteration is enough, since another would repeat the same games and count their wins again.
BENCHMARK(PlayWithBot)->DenseRange(0, 99)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace Puzzle::Match3
