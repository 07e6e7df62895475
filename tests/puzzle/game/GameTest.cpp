#include "puzzle/game/Game.h"

#include "puzzle/board/Board.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/puzzle/game/Marbles.h"

#include <gtest/gtest.h>

namespace {

using namespace Marbles;

std::vector<std::uint64_t> Play(Game& game, int ticks) {
    game.Start();
    std::vector<std::uint64_t> hashes;
    for (int i = 0; i < ticks; ++i) {
        if (i % 40 == 0) game.Action(std::make_shared<PopCommand>(CellPosition{i / 40 % 5, 0}));
        game.Tick(DeltaTime(10 + i % 13));
        hashes.push_back(game.StateHash());
    }
    return hashes;
}

TEST(Game, SameLevelSeedAndCommandsGiveTheSameGame) {
    Game one(MakeRules(), MakeLevel(5, 6, 60)), other(MakeRules(), MakeLevel(5, 6, 60));
    Game different(MakeRules(), MakeLevel(5, 6, 60), {.RandomSeed = 8});
    const auto hashes = Play(one, 500);
    EXPECT_EQ(Play(other, 500), hashes);
    EXPECT_NE(Play(different, 500), hashes);
}

} // namespace
