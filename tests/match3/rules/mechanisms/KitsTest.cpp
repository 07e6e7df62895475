/*
 * Checks lamps and bomb stones, two kinds of kits: objects that cover several cells and keep a
 * count of their remaining parts. Hits go to single cells and change the count of the whole kit,
 * and the goal follows once the board has settled. The last tests cover the grouping of cells and
 * the editor tools, which merge and split kits and keep the goal up to date.
 */
#include "match3/rules/mechanisms/Kits.h"

#include "match3/rules/elements/AreaTool.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

Player BoardWith(const std::string& element, const std::string& goal) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal " + goal + "\ncolors blue green yellow\nx = " + element +
                                "\nboard\n*****\n.....\n.x...\n.....\n"));
}

void HitAt(Player& player, int x, int y, int value = 1) {
    Hit(&player.At(x, y), Damage(player.game, DamageType::Explosion, value));
}

int GoalLeft(Player& player) { return player.objectives.ObjectivesToWin()[0]->Progress(); }

} // namespace

TEST(Kits, EachLampIsHitOnceAndTheLastRemovesAll) {
    Player player = BoardWith("lamps 2 2", "4 lamps");
    const auto& kit = *player.At(1, 1).GetFirstObject<ILampKitCellObject>();
    HitAt(player, 2, 2);
    // The lamp at this cell is already off, so the count stays at 3 of 4.
    HitAt(player, 2, 2);
    EXPECT_EQ(kit.CurrentCount(), 3);
    player.Settle();
    EXPECT_EQ(GoalLeft(player), 3);
    for (const CellPosition lamp : {CellPosition{1, 1}, {1, 2}, {2, 1}}) HitAt(player, lamp.X, lamp.Y);
    EXPECT_TRUE(kit.IsDead());
    player.Settle();
    EXPECT_EQ(GoalLeft(player), 0);
}

TEST(Kits, BrokenStoneExplodesItsNeighboursOneAfterAnother) {
    Player player = BoardWith("bombstones 3 1", "3 bombstones");
    const auto& kit = *player.At(1, 1).GetFirstObject<IBombStoneKitCellObject>();
    HitAt(player, 2, 1);
    // Neither stone breaks yet, not even from a hit of strength 4. The next hit breaks the left
    // one.
    HitAt(player, 1, 1, 4);
    EXPECT_EQ(kit.CurrentCount(), 3);
    HitAt(player, 1, 1);
    EXPECT_EQ(kit.CurrentCount(), 2);
    // The broken stone at 1 sets off the one at 2 within 60 ms, and that one the stone at 3 within
    // the next 50 ms.
    player.Run(60);
    EXPECT_EQ(kit.CurrentCount(), 1);
    player.Run(50);
    EXPECT_EQ(kit.CurrentCount(), 0);
    player.Run(200);
    EXPECT_TRUE(kit.IsReleased());
    EXPECT_FALSE(player.At(1, 1).IsLocked()) << "the cell must be free again at the end";
    // The cells are freed one after another, too, so the last one is still locked when the first
    // is free.
    EXPECT_TRUE(player.At(3, 1).IsLocked());
    player.Settle();
    EXPECT_EQ(GoalLeft(player), 0);
}

TEST(Kits, ConnectedCellsAreGrouped) {
    using Group = std::vector<CellOffset>;
    // The empty column 2 separates the groups, and the cells keep the order of the input.
    EXPECT_EQ(ConnectedGroups<CellOffset>({{0, 0}, {1, 0}, {3, 0}, {3, 1}}),
              (std::vector<Group>{{{0, 0}, {1, 0}}, {{3, 0}, {3, 1}}}));
    // (0, 1) and (1, 0) touch only at a corner, but (0, 0) connects them.
    EXPECT_EQ(ConnectedGroups<CellOffset>({{0, 0}, {0, 1}, {1, 0}}), (std::vector<Group>{{{0, 0}, {0, 1}, {1, 0}}}));
}

TEST(Kits, EditorDrawsThemAndUpdatesTheGoal) {
    Game game(MakeRules(), ReadLevelText("moves 9\ngoal 9 red\nboard\n......\n......\n"), {.IsEditorMode = true});
    const auto count = [&](std::string_view goal) {
        const auto data = game.Board()
                              .GetComponent<ILevelObjectivesBoardComponent>()
                              ->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(goal);
        return data ? data->NumberToCollect : 0;
    };
    for (Cell& cell : game.Board().AllCells())
        if (auto* chip = cell.GetFirstObject<IChipCellObject>()) chip->Release();
    const auto at = [&](int x, int y) -> Cell& { return *game.Board().GetCell(CellPosition{x, y}); };

    const auto lamps = LampKitCellObjectFeature().GetEditorControls(game).at(0).CellActions;
    // The two cells are opposite corners, in any order: the kit covers 2 by 2 cells.
    EXPECT_TRUE(lamps->Connect(at(1, 1), at(0, 0)));
    EXPECT_FALSE(lamps->Connect(at(1, 0), at(2, 0))) << "the new kit must not cover a part of the old one";
    EXPECT_EQ(count("Lamp"), 4);
    // One cell is enough to remove the whole kit with its four lamps.
    EXPECT_TRUE(lamps->Decrement(at(1, 1)));
    EXPECT_EQ(count("Lamp"), 0);

    const auto stones = BombStoneKitCellObjectFeature().GetEditorControls(game);
    EXPECT_TRUE(stones[0].CellActions->Connect(at(0, 0), at(2, 0)));
    EXPECT_TRUE(stones[0].CellActions->Connect(at(2, 0), at(2, 1))) << "touching kits have to become one";
    EXPECT_EQ(count("BombStone"), 4);
    // Takes the stone out of the middle of the kit (0, 0), (1, 0), (2, 0), (2, 1), which splits it
    // in two.
    EXPECT_TRUE(stones[1].CellActions->Increment(at(1, 0)));
    EXPECT_EQ(count("BombStone"), 3);
    // The right part has two cells: its owner and one slave.
    EXPECT_EQ(at(2, 1).FindTopObject()->GetComponent<IHideContentCellObjectComponent>()->Owner()->Slaves().size(), 1u);
}
