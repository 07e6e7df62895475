#include "match3/rules/elements/Health.h"
#include "tests/match3/rules/movement/Stones.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Stones;

/// A board full of red chips.
struct ChipBoard : TestBoard {
    ChipBoard() : TestBoard(std::vector<std::string_view>(11, ".........")) {
        for (Cell& cell : game.Board().AllCells())
            cell.Attach(*game.Factory().Build(ChipCellObjectData(ColorEnum::Red)));
    }
};

/// Predicts the effect of a hit for each cell of the board.
void ForecastBoard(benchmark::State& state) {
    ChipBoard testBoard;
    const Damage probe(0, DamageType::Explosion, 1);
    for (auto _ : state)
        for (Cell& cell : testBoard.game.Board().AllCells())
            benchmark::DoNotOptimize(cell.GetComponent<IHealthCellComponent>()->DryApplyDamage(probe).size());
}
BENCHMARK(ForecastBoard);

/// A hit that its target refuses.
void HitWithoutEffect(benchmark::State& state) {
    ChipBoard testBoard;
    const Damage tap(0, DamageType::Tap, 1);
    for (auto _ : state) benchmark::DoNotOptimize(Hit(&testBoard.At(0, 0), tap));
}
BENCHMARK(HitWithoutEffect);

} // namespace
