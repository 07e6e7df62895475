#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "tests/match3/rules/movement/Stones.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

using namespace Stones;

/// 9 x 11 cells, filled with stones. The cells of the top row have sources.
std::unique_ptr<TestBoard> BoardFullOfStones() {
    std::vector<std::string_view> rows(11, ".........");
    rows[0] = "*********";
    auto testBoard = std::make_unique<TestBoard>(rows);
    testBoard->Settle();
    return testBoard;
}

void TickRestingBoard(benchmark::State& state) {
    const auto testBoard = BoardFullOfStones();
    for (auto _ : state) testBoard->game.Tick(DeltaTime(16));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickRestingBoard);

/// The board is locked, as during an effect, and nothing falls.
void TickWaitingBoard(benchmark::State& state) {
    const auto testBoard = BoardFullOfStones();
    testBoard->stability.CreateLock(nullptr)->Lock();
    for (auto _ : state) testBoard->game.Tick(DeltaTime(16));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickWaitingBoard);

/// Removes some pieces of the bottom row twice a second, so that all pieces above them fall and new ones appear.
void TickFallingBoard(benchmark::State& state) {
    auto testBoard = BoardFullOfStones();
    int tick = 0;
    for (auto _ : state) {
        if (tick % 31 == 0)
            for (int x = 0; x < state.range(0); ++x) testBoard->Pop(x, 0);
        testBoard->game.Tick(DeltaTime(16));
        if (++tick % 100'000) continue;
        state.PauseTiming(); // a game keeps removed pieces in memory
        testBoard = BoardFullOfStones();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickFallingBoard)->Arg(3)->Arg(9);

/// Ticks a board of chips with all the rules of a real level. Three chips are hit twice a second.
void TickFallingChips(benchmark::State& state) {
    const auto settings = std::make_shared<RulesSettings>();
    const auto level = ReadLevelText(R"(board
*********
.........
.........
.........
.........
.........
.........
.........
.........
.........
.........
)");
    int tick = 0;
    std::unique_ptr<Game> game;
    for (auto _ : state) {
        if (tick % 100'000 == 0) {
            state.PauseTiming();
            game = std::make_unique<Game>(ConstructRules(settings), level, GameOptions{.RandomSeed = 7});
            game->Start();
            for (int i = 0; i < 1000; ++i) game->Tick(DeltaTime(16));
            state.ResumeTiming();
        }
        if (tick++ % 31 == 0)
            for (int x : {1, 4, 7})
                Hit(game->Board().GetCell(CellPosition{x, tick % 9}), Damage(*game, DamageType::Explosion, 1));
        game->Tick(DeltaTime(16));
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickFallingChips);

void ReplaceChip(benchmark::State& state) {
    auto testBoard = BoardFullOfStones();
    testBoard->StoneAt(4, 4)->Release();
    int replaced = 0;
    for (auto _ : state) {
        ICellObject* chip = testBoard->game.Factory().Build(ChipCellObjectData(ColorEnum::Red));
        testBoard->At(4, 4).Attach(*chip);
        chip->Release();
        if (++replaced % 10'000) continue;
        state.PauseTiming();
        testBoard = BoardFullOfStones();
        testBoard->StoneAt(4, 4)->Release();
        state.ResumeTiming();
    }
}
BENCHMARK(ReplaceChip);

void BeginAndEndGame(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(BoardFullOfStones());
}
BENCHMARK(BeginAndEndGame);

} // namespace
