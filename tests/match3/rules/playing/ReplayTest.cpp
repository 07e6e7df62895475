/*
 * Plays one random game twice in parallel and compares the state hashes after each tick. The
 * second game gets its level and its commands through the serializer, so a value lost in storage
 * or a step that isn't deterministic can show up as a difference.
 */
#include "match3/rules/composition/Rules.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

#include <random>

namespace Play {
namespace {

TEST(ReplayTest, StoredGameIsIdenticalInEachTick) {
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    const DataSerializer serializer(classes);
    const auto store = [&]<class T>(const std::shared_ptr<T>& data) {
        return serializer.Deserialize<T>(DataSerializer::Serialize(data.get()));
    };

    const auto rules = MakeRules();
    const auto level = MakeLevel({"GRGGRG", "rrbgbg", "bgrbgr", "gbrgrb"}, {Collect(20, ColorEnum::Red)}, {Moves(12)});
    Game first(rules, level), second(rules, store(level));
    for (Game* game : {&first, &second}) {
        game->Start();
        game->Board().StartGameplay();
    }

    // The fixed seed makes a failure repeatable.
    std::mt19937 random(7);
    const auto randomBelow = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    for (int tick = 0; tick < 800; ++tick) {
        // About one tick in eight brings a command, and about four in five of these are swipes to
        // the right or up. From column 5 or row 3 such a swipe can lead off the board.
        if (randomBelow(8) == 0) {
            const CellPosition from{randomBelow(6), randomBelow(4)};
            std::shared_ptr<ICommand> command;
            if (randomBelow(5))
                command =
                    std::make_shared<SwipeCommand>(from, from + (randomBelow(2) ? CellOffset{1, 0} : CellOffset{0, 1}));
            else
                command = std::make_shared<TapCommand>(from);
            first.Action(command);
            second.Action(store(command));
        }
        // Lasts 0 to 59 ms, so a tick may also pass no time.
        const DeltaTime step(randomBelow(60));
        first.Tick(step);
        second.Tick(step);
        ASSERT_EQ(first.StateHash(), second.StateHash()) << "after tick " << tick;
    }
    const int moves =
        12 - first.Board().GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective()->Progress();
    EXPECT_GT(moves, 2) << "without moves, this test shows nothing";
}

} // namespace
} // namespace Play
