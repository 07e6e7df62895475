#include "match3/editor/bot/Bot.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/session/Forecast.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

namespace Puzzle::Match3 {
namespace {

/// The bot plays 1,000 games over all levels, other ones for each argument. All have an end.
void LetTheBotPlay(benchmark::State& state) {
    constexpr int games = 1000;
    const int first = static_cast<int>(state.range(0)) * games;
    int won = 0;
    std::string endless;
    for (auto _ : state)
        for (int number = first; number < first + games; ++number) {
            const int levels = static_cast<int>(GameLevels().size()), seed = number / levels;
            const auto& [name, level] = *std::next(GameLevels().begin(), number % levels);
            const BotAttemptResult result = PlayAttempt(GameLevelRules(), level, static_cast<std::uint32_t>(seed));
            won += result.Win;
            if (!result.HasEnded) endless += " " + name + " with seed " + std::to_string(seed);
        }
    if (!endless.empty()) state.SkipWithError(("no end:" + endless).c_str());
    state.counters["won"] = won;
}
/// That the processor has worked for this program, whatever else it does.
double Milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
}

/// What comes of a level that a player has won who looks at it for three seconds before each move: his device is at it
/// while the victory is shown.
void Foresee(benchmark::State& state) {
    double all = 0, longest = 0, count = 0, minutes = 0;
    std::string slowest;
    for (auto _ : state)
        for (auto& [name, level] : SomeGameLevels()) {
            Game game(GameLevelRules(), level, {.RandomSeed = 1});
            Forecast forecast(GameLevelRules(), game);
            const auto act = [&](std::shared_ptr<const ICommand> command) {
                forecast.Action(command);
                game.Action(std::move(command));
            };
            bool isWon = false;
            const auto won = game.Board().GetComponent<ILevelFinishSequenceBoardComponent>()->RewardPredicted.Subscribe(
                [&](auto&) { isWon = true; });
            Bot bot(game, act, 1, {.TickInterval = 180});
            game.Start();
            act(std::make_shared<LevelFinishSequenceEnableCommand>(true));
            act(std::make_shared<StartGameplayCommand>());
            const auto& moves = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
            const auto* left = moves.UserActionObjective();
            for (int tick = 0; !isWon && tick < 100'000; ++tick) {
                if (bot.Result() && !bot.Result()->Win) break;
                // He wins early: the more moves are left, the longer is the celebration.
                if (!bot.Result() && left && left->Progress() <= 10)
                    act(std::make_shared<ChangeGameStateCommand>(true));
                const DeltaTime time(tick % 3 ? 17 : 16);
                forecast.Tick(time);
                game.Tick(time);
                if (!bot.Result()) bot.Tick();
            }
            if (!isWon) continue;
            const double start = Milliseconds();
            forecast.Begin();
            benchmark::DoNotOptimize(forecast.Gains());
            const double time = Milliseconds() - start;
            all += time, ++count, minutes += game.CurrentTime().Milliseconds / 60e3;
            if (time > longest) slowest = name;
            longest = std::max(longest, time);
        }
    state.SetLabel("the longest is " + slowest);
    state.counters["on average, ms"] = all / count;
    state.counters["longest, ms"] = longest;
    state.counters["won"] = count;
    state.counters["minutes played"] = minutes / count;
}
BENCHMARK(Foresee)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(LetTheBotPlay)->DenseRange(0, 99)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace Puzzle::Match3
