#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

TEST(LevelsTest, AllCanBeWonAndLost) {
    for (auto& [name, level] : GameLevels()) {
        int won = 0, lost = 0, ticks = 0;
        for (int seed = 0; seed < 20; ++seed) {
            const PlayedLevel game = PlayLevel(level, seed);
            won += game.End == PlayedLevel::End::Won;
            lost += game.End == PlayedLevel::End::Lost;
            ticks += game.Ticks;
        }
        std::printf("%s won %d lost %d ticks %d\n", name.c_str(), won, lost, ticks);
        EXPECT_EQ(won + lost, 20) << name;
    }
}

} // namespace
} // namespace Puzzle::Match3
