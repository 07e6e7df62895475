#include "spare/match3/rules/objectives/StoredObjectives.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre;

TEST(LevelObjectivesTest, AreKnownBeforeTheLevelIsPlayed) {
    const auto counts = [](const std::string& text) {
        const auto level = ReadLevelText(text + "\nc = coin\nboard\n..r\n.c.\nrr.\n");
        std::vector<int> all;
        const auto goals = TryGetAllObjectives(*level->GameData->BoardData);
        for (auto& goal : goals.value()) all.push_back(goal.Count);
        return all;
    };
    EXPECT_THAT(counts("moves 9\nr = growingice\ngoal 5 coin\ngoal all growingice"), ElementsAre(5, 3));
    EXPECT_THAT(counts("moves 9\nr = chip red\nkind bonus\ngoal coin"), ElementsAre(0));
    EXPECT_FALSE(TryGetAllObjectives(BoardData()));
}

} // namespace
} // namespace Play
