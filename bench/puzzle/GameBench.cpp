/*
 * Builds a 9 x 11 game whose components do nothing but rest, and times the framework around them:
 * ticks, component lookups, a swap check, the replacement of a piece and the whole life of a game.
 * Numbered templates supply many distinct component types, 20 for the board and 8 for each piece.
 * RestingGame adds their features to the rules, fills a level with pieces and starts the game, and
 * each benchmark begins with its result.
 */
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Features.h"
#include "puzzle/game/GameRules.h"

#include <benchmark/benchmark.h>

#include <utility>

namespace {

using namespace Puzzle;

/// Piece that never moves. Like all pieces of the game it could, so it is ticked until it rests.
class PieceData : public CellObjectData<PieceData> {
public:
    static constexpr std::string_view Name = "Piece";
};

template <int number>
class TraitData : public CellObjectComponentData<TraitData<number>> {
public:
    // Takes one letter as a unique name, for example "C" for number 2. The literal has 8 letters,
    // so numbers from 0 to 7 are valid; more traits need a longer literal.
    static constexpr std::string_view Name = std::string_view("ABCDEFGH").substr(number, 1);
};

template <int number>
class Trait : public CellObjectComponent<TraitData<number>> {
public:
    using CellObjectComponent<TraitData<number>>::CellObjectComponent;
    void Tick(DeltaTime) override { this->Rest(); }
};

template <int number>
class TraitFeature : public CellObjectComponentFeature<TraitFeature<number>, Trait<number>> {};

class Piece : public CellObject<PieceData> {
public:
    // Passes the numbers 0 to 7 to AddAll, which deduces them as a pack and adds one trait for
    // each. The count must match the traits that RestingGame adds to the rules.
    explicit Piece(const Origin& origin) : CellObject(origin) { AddAll(std::make_integer_sequence<int, 8>()); }

private:
    template <int... number>
    void AddAll(std::integer_sequence<int, number...>) {
        (Add<Trait<number>>(), ...);
    }
};

class PieceFeature : public CellObjectFeature<PieceFeature, Piece> {};

template <int number>
class IdleData : public BoardComponentData<IdleData<number>> {
public:
    // Works like the names of the traits, with 20 letters for the numbers 0 to 19.
    static constexpr std::string_view Name = std::string_view("abcdefghijklmnopqrst").substr(number, 1);
};

template <int number>
class Idle : public BoardComponent<IdleData<number>> {
public:
    using BoardComponent<IdleData<number>>::BoardComponent;
    void Tick(DeltaTime) override { this->Rest(); }
};

template <int number>
class IdleFeature : public BoardComponentFeature<IdleFeature<number>, Idle<number>> {};

std::unique_ptr<Game> RestingGame() {
    auto rules = std::make_shared<GameRules>();
    // The lambda is called at once. Its argument only serves to deduce the numbers 0 to 19, for
    // which the fold expression adds one feature each.
    [&]<int... number>(std::integer_sequence<int, number...>) {
        (rules->Add<IdleFeature<number>>(), ...);
    }(std::make_integer_sequence<int, 20>());
    [&]<int... number>(std::integer_sequence<int, number...>) {
        (rules->Add<TraitFeature<number>>(), ...);
    }(std::make_integer_sequence<int, 8>());
    rules->Add<PieceFeature>();

    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
    level->GameData->BoardData = std::make_shared<BoardData>(9, 11);
    for (int x = 0; x < 9; ++x)
        for (int y = 0; y < 11; ++y)
            level->GameData->BoardData->GetCellDataAt(x, y).Objects = {std::make_shared<PieceData>()};

    auto game = std::make_unique<Game>(rules, level);
    game->Start();
    return game;
}

void TickRestingBoard(benchmark::State& state) {
    const auto game = RestingGame();
    for (auto _ : state) game->Tick(DeltaTime(16));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TickRestingBoard);

void FindBoardComponent(benchmark::State& state) {
    const auto game = RestingGame();
    Board* board = &game->Board();
    for (auto _ : state) {
        // Makes the compiler assume that the pointer may have changed, so that it can't move the
        // lookup out of the loop.
        benchmark::DoNotOptimize(board);
        benchmark::DoNotOptimize(board->GetComponent<Idle<17>>());
    }
}
BENCHMARK(FindBoardComponent);

void FindObjectComponent(benchmark::State& state) {
    const auto game = RestingGame();
    ICellObject* piece = game->Board().GetCell(CellPosition{4, 5})->FindTopObject();
    for (auto _ : state) {
        benchmark::DoNotOptimize(piece);
        benchmark::DoNotOptimize(piece->GetComponent<Trait<6>>());
    }
}
BENCHMARK(FindObjectComponent);

void FindComponentInCell(benchmark::State& state) {
    const auto game = RestingGame();
    Cell* cell = game->Board().GetCell(CellPosition{4, 5});
    for (auto _ : state) {
        benchmark::DoNotOptimize(cell);
        benchmark::DoNotOptimize(cell->FindObjectComponent<Trait<6>>());
    }
}
BENCHMARK(FindComponentInCell);

void AskForSwap(benchmark::State& state) {
    const auto game = RestingGame();
    ICellObject* a = game->Board().GetCell(CellPosition{4, 5})->FindTopObject();
    // The cell to the right of the first one, so the question is about two neighbours.
    ICellObject* b = game->Board().GetCell(CellPosition{5, 5})->FindTopObject();
    for (auto _ : state) benchmark::DoNotOptimize(Cell::CanSwap(*a, *b));
}
BENCHMARK(AskForSwap);

void ReplacePiece(benchmark::State& state) {
    auto game = RestingGame();
    int replaced = 0;
    for (auto _ : state) {
        // The cell is looked up in each iteration, because the game that owns it is replaced after
        // every 10000 pieces.
        Cell& cell = *game->Board().GetCell(CellPosition{4, 5});
        cell.FindTopObject()->Release();
        cell.Attach(*game->Factory().Build(PieceData()));
        if (++replaced % 10000) continue;
        state.PauseTiming(); // a game keeps removed pieces in memory
        game = RestingGame();
        state.ResumeTiming();
    }
}
BENCHMARK(ReplacePiece);

void BeginAndEndGame(benchmark::State& state) {
    // The result is a temporary, so each iteration also includes the destruction of the game.
    for (auto _ : state) benchmark::DoNotOptimize(RestingGame());
}
BENCHMARK(BeginAndEndGame);

} // namespace
