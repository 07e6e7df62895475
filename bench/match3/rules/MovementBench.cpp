#include "tests/match3/rules/movement/Stones.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

using namespace Stones;

/// 9 x 11 cells under a row of sources, filled.
std::unique_ptr<Table> FullTable() {
    std::vector<std::string_view> rows(11, ".........");
    rows[0] = "*********";
    auto table = std::make_unique<Table>(rows);
    table->Settle();
    return table;
}

void TickRestingBoard(benchmark::State& state) {
    const auto table = FullTable();
    for (auto _ : state) table->game.Tick(DeltaTime(16));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickRestingBoard);

/// Something is going on, but nothing falls.
void TickWaitingBoard(benchmark::State& state) {
    const auto table = FullTable();
    table->stability.CreateLock(nullptr)->Lock();
    for (auto _ : state) table->game.Tick(DeltaTime(16));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickWaitingBoard);

/// So many pieces of the bottom row go away twice a second: all above them fall, and new ones come.
void TickFallingBoard(benchmark::State& state) {
    auto table = FullTable();
    int tick = 0;
    for (auto _ : state) {
        if (tick % 31 == 0)
            for (int x = 0; x < state.range(0); ++x) table->Pop(x, 0);
        table->game.Tick(DeltaTime(16));
        if (++tick % 100'000) continue;
        state.PauseTiming(); // a game keeps what has left it
        table = FullTable();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickFallingBoard)->Arg(3)->Arg(9);

void BeginAndEndGame(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(FullTable());
}
BENCHMARK(BeginAndEndGame);

} // namespace
