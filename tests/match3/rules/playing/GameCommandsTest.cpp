/*
 * Checks commands that change a running level from outside: its move counter, its cells, its
 * colours and its outcome. A command is handed to Game::Action() and followed by a tick, after
 * which the test reads the board. The last test needs no game: it writes a command with
 * DataSerializer and reads it back through the registered classes.
 */
#include "match3/rules/playing/GameCommands.h"

#include "match3/rules/composition/Rules.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

namespace Play {
namespace {

using Update = UpdateLoseObjectiveCommand;
using enum Update::UpdateTypes;

TEST(GameCommandsTest, ChangeMovesPiecesAndTheOutcome) {
    Game game(MakeRules(), MakeLevel({"rgbv", "gbvr"}, {Collect(20, ColorEnum::Red)}, {Moves(12)}));
    game.Start();
    // Makes a shared copy of a command of whatever type and ticks once, so that an expectation
    // after the call sees the result.
    const auto execute = [&](auto command) {
        game.Action(std::make_shared<decltype(command)>(command));
        game.Tick(DeltaTime(20));
    };
    EXPECT_FALSE(game.Board().IsGameplayStarted());
    execute(StartGameplayCommand());
    EXPECT_TRUE(game.Board().IsGameplayStarted());
    game.Tick(DeltaTime(20));

    const ILevelObjective& moves = *game.Board().GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective();
    const auto movesAfter = [&](auto type, int value) {
        execute(Update(type, value, Update::Reason::Buy));
        return moves.Progress();
    };
    // Starts from the level's 12 moves: 12 + 5 = 17, then 17 - 3 = 14, and Set puts 99 in place of
    // the 14.
    EXPECT_EQ(movesAfter(Add, 5), 17);
    EXPECT_EQ(movesAfter(Remove, 3), 14);
    EXPECT_EQ(movesAfter(Set, 99), 99);

    // Looked up before the hit, which may take the piece off its cell. Rows count from the bottom,
    // so (1, 1) is the g of "rgbv".
    const ICellObject* hit = game.Board().GetCell({1, 1})->FindTopObject();
    execute(HitCellCommand({1, 1}));
    EXPECT_TRUE(hit->IsDead());
    execute(HitCellCommand({9, 9})); // nothing is there

    bool isLost = false;
    const auto lose =
        game.Board().GetComponent<IGameStateBoardComponent>()->Lose.Subscribe([&](auto) { isLost = true; });
    execute(ChangeGameStateCommand(false));
    EXPECT_TRUE(isLost);
}

TEST(GameCommandsTest, CycleThroughTheColoursOfTheRules) {
    using enum ChangeColorCommand::ChangeColorCommandType;
    using enum ColorEnum;
    // Red and Violet are the ends of the cycle. Orange is no part of it: Inc takes it to Red, not
    // to Yellow, and Replace by Orange leaves Green as it was.
    struct {
        ColorEnum from;
        ChangeColorCommand::ChangeColorCommandType type;
        ColorEnum to, replacement = Red;
    } const changes[] = {{Violet, Inc, Red}, {Red, Dec, Violet},           {Green, Dec, Yellow},
                         {Orange, Inc, Red}, {Green, Replace, Blue, Blue}, {Green, Replace, Green, Orange}};
    Game game(MakeRules(), MakeLevel({"r."}, {Collect(20, Red)}, {Moves(12)}));
    game.Start();
    const auto change = [&](CellPosition cell, ChangeColorCommand::ChangeColorCommandType type, ColorEnum color) {
        game.Action(std::make_shared<ChangeColorCommand>(cell, type, static_cast<int>(color)));
        game.Tick(DeltaTime(20));
    };
    auto& color = *game.Board().GetCell({0, 0})->FindObjectComponent<IColorCellObjectComponent>();
    for (auto& [from, type, to, replacement] : changes) {
        // Sets the starting colour directly, so no row depends on the result of the one before.
        Recolor(color, from);
        change({0, 0}, type, replacement);
        EXPECT_EQ(color.Color(), Color(to));
    }
    change({1, 0}, Inc, Red);
    change({9, 9}, Inc, Red); // nothing is there
}

TEST(GameCommandsTest, CanBeStored) {
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    const Update update(Remove, 4, Update::Reason::Reward);
    const auto stored = DataSerializer(classes).Deserialize<Update>(DataSerializer::Serialize(&update));
    // Stops here on null, as the lines below dereference the result.
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->UpdateType, Remove);
    EXPECT_EQ(stored->Value, 4);
    EXPECT_EQ(stored->UpdateReason, Update::Reason::Reward);
}

} // namespace
} // namespace Play
