/*
 * Turns damaged bytes into a level and plays it with the real match-3 rules, through a fixed
 * series of swipes, taps and ticks. The outcome is not checked, so a failure shows as a crash or
 * an exception that escapes. Classes and rules are built once and shared by all inputs.
 */
#include "fuzz/Fuzz.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"

/// Every level that can be read can also be played with the real rules.
void Fuzz::Read(std::span<const std::uint8_t> file) {
    using namespace Puzzle;
    static const OrderedSerializer::DataClasses classes = [] {
        OrderedSerializer::DataClasses result;
        Match3::AddMatch3Classes(result);
        return result;
    }();
    static const auto rules = Match3::ConstructRules(std::make_shared<Match3::RulesSettings>());
    const auto level = DataSerializer(classes).Deserialize<LevelData>(file, [](auto&) {});
    if (!level) return;

    // The fixed seed makes the same file lead to the same game, so that a failure can be repeated.
    Game game(rules, level, {.RandomSeed = 1});
    game.Start();
    game.Board().StartGameplay();
    for (int x = 0; x < 5; ++x) {
        game.Action(std::make_shared<Match3::SwipeCommand>(CellPosition{x, 1}, CellPosition{x + 1, 1}));
        game.Action(std::make_shared<Match3::TapCommand>(CellPosition{x, 0}));
        game.Tick(DeltaTime(200));
    }
}

std::size_t Fuzz::MaxMemoryFor(std::size_t size) { return 100'000'000 + 1000 * size; }
