/*
 * Times the search for matches and for possible moves on a full board. FullBoard() makes the same
 * board for each benchmark, so their times can be compared. Three benchmarks check for matches on
 * a board that is unchanged, changes one colour, or holds a match that can't be resolved yet; the
 * other two look for moves.
 */
#include "match3/rules/matching/Match.h"
#include "tests/match3/rules/playing/Play.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

using namespace Play;

/// 9 x 11 chips of five colours, without a match.
std::unique_ptr<Player> FullBoard() {
    // The fixed seed gives the same board in each run.
    std::mt19937 random(1);
    std::vector<std::string> rows(11, std::string(9, ' '));
    for (std::size_t y = 0; y < rows.size(); ++y)
        for (std::size_t x = 0; x < rows[y].size(); ++x) {
            char& cell = rows[y][x];
            // Draws again while the colour equals its left neighbour or both cells above. Equal
            // pairs can thus stand in a column but not in a row. At most two of the five colours
            // are ruled out, so a fitting one remains.
            do cell = "rygbv"[random() % 5];
            while ((x > 0 && cell == rows[y][x - 1]) || (y > 1 && cell == rows[y - 1][x] && cell == rows[y - 2][x]));
        }
    return std::make_unique<Player>(rows);
}

// The cell must hold a piece with a colour, because the result of the search is dereferenced.
IColorCellObjectComponent& ColorAt(Player& player, int x, int y) {
    return *player.At(x, y).FindObjectComponent<IColorCellObjectComponent>();
}

void CheckUnchangedBoard(benchmark::State& state) {
    const auto player = FullBoard();
    auto& match = *player->board.GetComponent<MatchBoardComponent>();
    for (auto _ : state) match.ForceCheckMatch();
}
BENCHMARK(CheckUnchangedBoard);

/// One piece changes its colour each time, without a match.
void CheckChangedBoard(benchmark::State& state) {
    const auto player = FullBoard();
    auto& match = *player->board.GetComponent<MatchBoardComponent>();
    auto& piece = ColorAt(*player, 4, 5);
    // Asked once before the loop: only this piece changes, so the answer stays valid. The loop
    // needs at least two colours.
    const auto colors = match.GetSafeColors({4, 5});
    std::size_t next = 0;
    for (auto _ : state) {
        // Switches between the first two colours, so that from the second pass on the piece
        // differs from the pass before.
        piece.SetColor(colors[next++ % 2]);
        match.ForceCheckMatch();
    }
}
BENCHMARK(CheckChangedBoard);

/// A match has to wait because one of its pieces is still moving, so all shapes are searched each time.
void CheckWaitingMatch(benchmark::State& state) {
    const auto player = FullBoard();
    auto& match = *player->board.GetComponent<MatchBoardComponent>();
    // The piece in the middle starts to move before the colours are set. The loop only checks for
    // matches and runs no ticks, so the move doesn't advance.
    player->At(4, 5).GetFirstObject<IChipCellObject>()->GetComponent<IMoveCellObjectComponent>()->StartMove(
        {"bench"}, std::make_unique<LineTrajectory>(FixedVector2(), FixedVector2(), 1000, Trajectory::Linear, true));
    // Colours x = 3, 4 and 5 of row 5 red, which makes a row of three around the moving piece at
    // (4, 5).
    for (int x = 3; x < 6; ++x) ColorAt(*player, x, 5).SetColor(ColorEnum::Red);
    for (auto _ : state) match.ForceCheckMatch();
}
BENCHMARK(CheckWaitingMatch);

void FindAllMoves(benchmark::State& state) {
    const auto player = FullBoard();
    const auto& match = *player->board.GetComponent<MatchBoardComponent>();
    for (auto _ : state) benchmark::DoNotOptimize(match.GetAllMoveHints());
    // Searches once more after the loop, where the time no longer counts.
    state.counters["moves"] = static_cast<double>(match.GetAllMoveHints().size());
}
BENCHMARK(FindAllMoves);

// Uses the same board as FindAllMoves(), so the two times show what the halt condition saves.
void FindAnyMove(benchmark::State& state) {
    const auto player = FullBoard();
    const auto& match = *player->board.GetComponent<MatchBoardComponent>();
    for (auto _ : state) benchmark::DoNotOptimize(match.GetMoveHints(MatchHintHalt::Any));
}
BENCHMARK(FindAnyMove);

} // namespace
