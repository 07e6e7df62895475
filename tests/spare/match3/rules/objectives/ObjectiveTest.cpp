/*
 * Reads objectives straight from level data, without starting a game. Counts come from the number
 * in the goal, from the pieces on the board or from the limits on spawned pieces, depending on the
 * level.
 */
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "spare/match3/rules/objectives/StoredObjectives.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre;

TEST(LevelObjectivesTest, AreKnownBeforeTheLevelIsPlayed) {
    const auto counts = [](const std::string& text) {
        // The board holds three cells marked r and one coin; each case decides what r stands for.
        const auto level = ReadLevelText(text + "\nc = coin\nboard\n..r\n.c.\nrr.\n");
        std::vector<int> all;
        const auto goals = TryGetAllObjectives(*level->GameData->BoardData);
        for (auto& goal : goals.value()) all.push_back(goal.Count);
        return all;
    };
    // The coin goal keeps its written 5 although one coin is on the board, while "all" is counted
    // from the board: three r cells give 3.
    EXPECT_THAT(counts("moves 9\nr = growingice\ngoal 5 coin\ngoal all growingice"), ElementsAre(5, 3));
    EXPECT_THAT(counts("moves 9\nr = chip red\nkind bonus\ngoal coin"), ElementsAre(0));
    // Data without a goal list gives no value, which differs from a list whose counts are 0.
    EXPECT_FALSE(TryGetAllObjectives(BoardData()));
}

TEST(LevelObjectivesTest, CountSpawnedPiecesByTheirLimit) {
    const auto level = ReadLevelText("moves 9\ngoal all coin\nfalls 50 coin\nc = coin\nboard\n.c.\n");
    const BoardData& board = *level->GameData->BoardData;
    EXPECT_EQ(TryGetAllObjectives(board)->at(0).Count, 0) << "nobody knows how many coins will fall";
    for (auto& component : board.BoardComponents)
        if (auto* emission = dynamic_cast<GlobalEmitConfigureBoardComponentData*>(component.get()))
            emission->Limits = {
                std::make_shared<NObjectsEmitLimit>(GroupOf({Record<BonusLevelCoinCellObjectData>()}), 20, 5)};
    // The answer follows the limit of 20 alone; the coin that is already on the board does not
    // make it 21.
    EXPECT_EQ(TryGetAllObjectives(board)->at(0).Count, 20);
}

} // namespace
} // namespace Play
