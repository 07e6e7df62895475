/*
 * Plays small levels with darts and targets, and with holes that pieces cross, and builds groups
 * of targets in editor mode. The play tests make a move or a hit, let game time pass with Run, and
 * check the state in between before Settle or a long Run brings the end state. The editor tests
 * need no game time, as they call the board component directly and read its groups right after.
 * Row 0 is the last row of the board text.
 */
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(ShootingRange, EachDartHitsATarget) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nr = dart Red\nt = target\n. = chip\n1 = chip Blue\n"
                                "board\n1tt1\n1..1\nrr.r\n"));
    auto& range = *player.board.GetComponent<IShootingRangeBoardComponent>();
    EXPECT_EQ(range.ShootingRangeCount(), 2);
    int flights = 0;
    // Only the dart at (0, 0) is watched, so one flight is expected although three darts match.
    // The path has to end at height 2, the row of the targets.
    const Base::Connection flight =
        player.At(0, 0).GetFirstObject<IDartCellObject>()->StartFlyToTarget.Subscribe([&](auto& path, DeltaTime) {
            ++flights;
            EXPECT_NEAR(path->GetPos(path->GetLength()).Y.ToFloat(), 2, 0.01);
        });
    // Moves the dart at (3, 0) one cell to the left, which completes the red line (0, 0), (1, 0),
    // (2, 0).
    player.Swipe({3, 0}, {2, 0});
    player.Run(300);
    EXPECT_EQ(flights, 1);
    EXPECT_EQ(range.ShootingRangeCount(), 0) << "targets with a dart on its way don't count";
    player.Settle();
    EXPECT_TRUE(range.Groups().empty());
    EXPECT_FALSE(player.At(1, 2).GetFirstObject<IShootingRangeCellObject>());
}

TEST(ShootingRange, FlyingDartKeepsItsCell) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nr = dart Red\nt = target\n. = chip\n"
                                "board\nt.\nr.\n..\n"));
    const auto& dart = *player.At(0, 1).GetFirstObject<IDartCellObject>();
    // Hits the dart at (0, 1) first and then the chip under it. Even with that chip hit, the dead
    // dart must still belong to its own cell while it is not released.
    for (const int y : {1, 0}) Hit(&player.At(0, y), Damage(player.game, DamageType::Explosion, 1));
    player.Run(800);
    ASSERT_TRUE(dart.IsDead());
    ASSERT_FALSE(dart.IsReleased());
    EXPECT_EQ(dart.Owner(), &player.At(0, 1));
    player.Run(10'000);
    EXPECT_TRUE(player.board.GetComponent<IShootingRangeBoardComponent>()->Groups().empty());
}

TEST(ShootingRange, TargetsAreGroupedInTheEditor) {
    Game game(MakeRules(), ReadLevelText("board\n.....\n.....\n"), {.IsEditorMode = true});
    auto& range = *game.Board().GetComponent<IShootingRangeBoardComponent>();
    const auto cell = [&](int x, int y) -> Cell& { return *game.Board().GetCell(CellPosition{x, y}); };
    range.SetCurrentPriority(3);
    range.TryMakeGroup(cell(0, 0), cell(1, 0));
    range.SetCurrentPriority(2);
    range.TryMakeGroup(cell(4, 0), cell(3, 0));
    EXPECT_EQ(range.Groups().size(), 2u);
    int joined = 0;
    Base::Connection joining = range.GroupDeleted.Subscribe([&](int group, auto&) {
        EXPECT_FALSE(range.Groups().contains(group)) << "the group has to be removed before its signal";
        ++joined;
    });
    // Joins the groups {0, 1} and {3, 4} and fills the gap at (2, 0), which gives 5 cells. Cell
    // (4, 0) had priority 2, and 2 is still the current priority, but it takes over the 3 of the
    // group where the call starts.
    range.TryMakeGroup(cell(1, 0), cell(4, 0));
    EXPECT_EQ(joined, 1);
    EXPECT_EQ(range.Groups().size(), 1u);
    EXPECT_EQ(range.FindGroup({4, 0})->CellPositions().size(), 5u);
    EXPECT_EQ(range.FindGroup({4, 0})->GetPriority({4, 0}), 3);
    // Ends the subscription, so that the lambda watches only the joining and not the split that
    // follows.
    joining = {};
    // Releasing the middle target cuts the row into {0, 1} and {3, 4}, which must become separate
    // groups again.
    cell(2, 0).GetFirstObject<IShootingRangeCellObject>()->Release();
    EXPECT_EQ(range.Groups().size(), 2u);
    EXPECT_NE(range.FindGroup({0, 0}), range.FindGroup({4, 0}));
    EXPECT_TRUE(range.Groups().contains(4)) << "the new group gets the number after those already used";

    range.TryMakeGroup(cell(0, 1), cell(4, 1));
    cell(1, 1).GetFirstObject<IShootingRangeCellObject>()->Release();
    // The cut leaves {0} and {2, 3, 4}. The positions of the longer part are expected from the far
    // end back to the gap.
    EXPECT_EQ(range.FindGroup({2, 1})->CellPositions(), (TileGroup::Positions{{4, 1}, {3, 1}, {2, 1}}));
}

TEST(ShootingRange, TargetsNeedAFreeCell) {
    Game game(MakeRules(), ReadLevelText("t = tile, box\nboard\n.#.t.\n"), {.IsEditorMode = true});
    auto& range = *game.Board().GetComponent<IShootingRangeBoardComponent>();
    // The line runs over x = 0 to 4 but skips the gap at 1 and the box at 3.
    range.TryMakeGroup(*game.Board().GetCell({0, 0}), *game.Board().GetCell({4, 0}));
    EXPECT_EQ(range.FindGroup({0, 0})->CellPositions(), (TileGroup::Positions{{0, 0}, {2, 0}, {4, 0}}));

    const auto levelWithHole = ReadLevelText("moves 9\ngoal 9 red\nt = target\nboard\n...\nt#.\n");
    const auto group = std::make_shared<ShootingRangeBoardComponentData>();
    // The stored group names three cells, but only (0, 0) holds a target: (1, 0) is a gap and (2,
    // 0) has no target in the level text. The count must therefore be 1.
    group->Dictionary[1] = TileGroup(1, {{0, 0}, {1, 0}, {2, 0}});
    levelWithHole->GameData->BoardData->BoardComponents.push_back(group);
    EXPECT_EQ(Player(levelWithHole).board.GetComponent<IShootingRangeBoardComponent>()->ShootingRangeCount(), 1);
}

TEST(MigratoryVoid, PiecesFallAcrossAHole) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nr = chip Red\ng = chip Green\nh = hole, void\n. = chip\n"
                                "board\nr\nh\nh\n.\n"));
    player.Settle();
    const auto* chip = player.At(0, 0).GetFirstObject<IChipCellObject>();
    ASSERT_TRUE(chip);
    EXPECT_EQ(chip->Color(), Color(ColorEnum::Red));
    const auto [points, length] =
        player.board.GetComponent<IMigratoryVoidBoardComponent>()->GetTrajectory(player.At(0, 3), player.At(0, 0));
    // The way from row 3 to row 0 is 3 cells long, though it is described by 6 points.
    EXPECT_EQ(points.size(), 6u);
    EXPECT_EQ(length, Fixed(3));
}

TEST(MigratoryVoid, MustEndOnTheBoard) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nh = hole, void\n. = chip\nboard\nh.\n.."));
    EXPECT_TRUE(player.board.GetComponent<IMigratoryVoidBoardComponent>()->BuildRoutes().empty());
    // With the cell below the hole switched off, the void has no exit, and building the routes
    // must fail with an exception instead of leaving the hole out.
    player.At(0, 0).SetActive(false);
    EXPECT_THROW(player.board.GetComponent<IMigratoryVoidBoardComponent>()->BuildRoutes(), std::runtime_error);
}

TEST(MigratoryVoid, CircularFlowHasNoRoute) {
    // The two holes point at each other, so a piece entering from (0, 1) would go back and forth
    // between (1, 1) and (2, 1) for ever. Such a flow must give no route, and the chip has to stay
    // in front of it.
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nr = hole, void, flow right\nl = hole, void, flow left\n"
                                "> = chip, flow right\n. = chip\nboard\n....\n>rl.\n....\n"));
    player.Settle();
    EXPECT_TRUE(player.board.GetComponent<IMigratoryVoidBoardComponent>()->BuildRoutes().empty());
    EXPECT_TRUE(player.At(0, 1).GetFirstObject<IChipCellObject>());
}
