/*
 * Checks boxes of 2 x 2 cells: how they lose health, how long they hold their cells and what they
 * leave behind. BoardWith places the element with its lower left cell at (1, 1), and the helpers
 * hit it there or on all of its cells. A box counts hits by their Damage object, so sharing one or
 * creating a new one decides how much health is lost.
 */
#include "match3/rules/mechanisms/BigBoxes.h"

#include "match3/rules/blockers/Breakables.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Play;

namespace {

/// Starts a game on a board with the element, of 2 x 2 cells, in the middle.
Player BoardWith(const std::string& element) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\ncolors blue green yellow\nx = " + element +
                                "\nboard\n****\n....\n.x..\n....\n"));
}

// Every call is a new damage. The result tells whether the hit had an effect.
bool HitAt(Player& player, int x, int y, DamageType type = DamageType::Explosion) {
    return Hit(&player.At(x, y), Damage(player.game, type, 1));
}

/// Hits all four cells of the element by the same explosion.
void Blast(Player& player) {
    // Created once outside the loops, so that four hits cost the box a single health point.
    const Damage blast(player.game, DamageType::Explosion, 1);
    for (int x = 1; x < 3; ++x)
        for (int y = 1; y < 3; ++y) Hit(&player.At(x, y), blast);
}

int HealthOf(Player& player) { return player.At(1, 1).FindObjectComponent<IHealthCellObjectComponent>()->Health(); }

} // namespace

TEST(BigBoxes, LoseOneHealthPointPerExplosion) {
    struct {
        const char* element;
        bool byNeighbour;
    } const boxes[] = {{"safe", false}, {"pinata", false}, {"sandcastle", true}};
    for (auto& box : boxes) {
        SCOPED_TRACE(box.element);
        Player player = BoardWith(box.element);
        Blast(player);
        EXPECT_EQ(HealthOf(player), 4);
        // Of these boxes only the sandcastle reacts to a match beside it, and a match itself
        // affects none of them.
        EXPECT_EQ(HitAt(player, 2, 1, DamageType::MatchSibling), box.byNeighbour);
        EXPECT_FALSE(HitAt(player, 2, 1, DamageType::Match));
    }
}

TEST(BigBoxes, KeepTheirCellsLockedForAMomentWhenTheyBreak) {
    Player player = BoardWith("safe 1");
    // Free means without a chip, so this also holds while the safe still stands there.
    const auto isFree = [&](int x, int y) { return !player.At(x, y).GetFirstObject<IChipCellObject>(); };
    EXPECT_TRUE(isFree(2, 2));
    Blast(player);
    player.Run(300);
    EXPECT_TRUE(isFree(1, 1) && isFree(2, 1) && isFree(1, 2) && isFree(2, 2));
    player.Settle();
    EXPECT_FALSE(isFree(1, 1) || isFree(2, 1) || isFree(1, 2) || isFree(2, 2));
}

TEST(BigBoxes, BrokenSandcastleLeavesPiecesInAndAroundItsCells) {
    auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nboard\n####\n####\n####\n####\n");
    BoardData& board = *level->GameData->BoardData;
    for (int x = 0; x < 4; ++x)
        for (int y = 0; y < 4; ++y) board.GetCellDataAt(x, y).IsActive = true;
    // The text makes all cells holes, which are then activated without default pieces. Every nut
    // found later must therefore come from the sandcastle.
    board.BoardComponents.push_back(std::make_shared<FillCellsByDefaultBoardComponentData>(false));
    board.GetCellDataAt(1, 1).Objects.push_back(
        std::make_shared<SandcastleCellObjectData>(1, std::make_shared<NutCellObjectData>()));
    Player player(level);
    Blast(player);
    player.Settle();
    // The nuts have to fill all 16 cells: the 4 of the sandcastle and the 12 around it.
    for (const Cell& cell : player.board.AllCells()) EXPECT_TRUE(cell.GetFirstObject<Nut<NutCellObjectData>>());
}

TEST(BigBoxes, BrokenPotsLeaveTheirPlantsAround) {
    const std::pair<const char*, const char*> pots[] = {{"flowerpot 1", "PurpleTile"}, {"basket 1", "Grass"}};
    for (auto& [pot, plant] : pots) {
        SCOPED_TRACE(pot);
        Player player = BoardWith(pot);
        const auto countPlants = [&] {
            return std::ranges::count_if(player.board.AllCells(), [&](Cell& cell) {
                return cell.FindCellObject({EntityType::CellObject, plant}) != nullptr;
            });
        };
        EXPECT_EQ(countPlants(), 0);
        // With one health point, a single hit on one cell breaks the pot.
        HitAt(player, 1, 1);
        player.Run(300);
        EXPECT_EQ(countPlants(), 9);
    }
}
