/*
 * Checks how ice, chains, tiles, grass and similar layers behave together with the pieces in their
 * cells. The tests build a small level from rows of characters or from level text, give it to a
 * Player, damage cells with Hit, and let game time pass with Run or Settle before they look at the
 * board. Rows are written from top to bottom while y counts from the bottom, so {0, 2} is the top
 * cell of a column with three rows. Where a delay matters, the board is checked shortly before and
 * shortly after its end.
 */
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/rules/blockers/IceAndChain.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/movement/GravityFlow.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

/// Returns a level of `rows` with another element in one cell. The element comes first, because chips can join ice, but
/// ice can't join chips.
std::shared_ptr<LevelData> LevelWith(std::shared_ptr<ICellObjectData> element, CellPosition position,
                                     const std::vector<std::string>& rows) {
    auto level = MakeLevel(rows);
    auto& objects = level->GameData->BoardData->GetCellDataAt(position.X, position.Y).Objects;
    // Inserting at the front also works for a "." cell, where the element becomes the first
    // object.
    objects.insert(objects.begin(), std::move(element));
    return level;
}

TEST(Layers, IceMovesWithItsPieceAndBreaksFirst) {
    // Ice and piece both start at y = 2. Finding the ice at y = 0 afterwards shows that it fell
    // along with the piece.
    Player player(LevelWith(Record<IceCellObjectData>(1), {0, 2}, {"r", ".", "."}));
    EXPECT_EQ(player.Rows(), "././r");
    ASSERT_TRUE(player.At(0, 0).GetFirstObject<IIceCellObject>());

    // The single point of damage is used up by the ice, so the red piece must still be there at
    // the end.
    Hit(&player.At(0, 0), Damage(player.game, DamageType::Match, 1));
    player.Run(190); // broken ice stays for 200 ms
    EXPECT_TRUE(player.At(0, 0).GetFirstObject<IIceCellObject>());
    player.Run(20);
    EXPECT_FALSE(player.At(0, 0).GetFirstObject<IIceCellObject>());
    EXPECT_EQ(player.Rows(), "././r");
}

TEST(Layers, ChainsHoldTheirPieceUntilTheyBreak) {
    // With two layers, the first hit leaves one and the piece stays at y = 2. The second hit
    // breaks the chain and the piece falls to y = 0.
    Player player(LevelWith(Record<ChainCellObjectData>(2), {0, 2}, {"r", ".", "."}));
    const auto hit = [&] {
        // Keeps the board unstable for a moment, because gravity rests on a stable board.
        player.At(0, 0).GetComponent<IGravityFlowCellComponent>()->Lock(DeltaTime(50));
        Hit(&player.At(0, 2), Damage(player.game, DamageType::Explosion, 1));
        player.Settle();
    };
    hit();
    EXPECT_EQ(player.Rows(), "r/./.");
    hit();
    EXPECT_EQ(player.Rows(), "././r");
}

TEST(Layers, LevelsNeedAPieceUnderIceAndChains) {
    const std::pair<std::shared_ptr<ICellObjectData>, const char*> covers[] = {
        {Record<IceCellObjectData>(1), "can't place ice to cell without object with mass"},
        {Record<ChainCellObjectData>(1), "can't place chain to cell without object with mass"},
    };
    for (auto& [cover, complaint] : covers) {
        Player player(LevelWith(cover, {0, 0}, {"."}));
        ProblemList problems;
        // The feature is looked up by the type of the cover, so the same loop body checks ice and
        // chains. Validate is called directly and adds its complaints to the list.
        const Feature* feature = player.game.Rules().CellObjectFeatures.Find(cover->TypeId());
        feature->Validate(player.game, feature, problems);
        ASSERT_EQ(problems.AllProblems().size(), 1U);
        EXPECT_EQ(problems.AllProblems()[0].Text, complaint);
    }
}

// Four scattered tiles glow, but a further goal or a fifth tile prevents it. Two tiles glow if
// they touch at a corner, but not if they are side by side.
TEST(Layers, LastTilesGlowWhenNoOtherGoalIsLeft) {
    struct {
        const char* rows;
        bool isOtherGoalLeft, glows;
    } const boards[] = {
        {"t.t\n...\nt.t\n", false, true},  {"t.t\n...\nt.t\n", true, false}, {"t.t\n.t.\nt.t\n", false, false},
        {"...\n.tt\n...\n", false, false}, {".t.\n..t\n...\n", false, true},
    };
    for (auto& board : boards) {
        SCOPED_TRACE(board.rows);
        // The red goal is the only difference between the first two boards, so it alone explains
        // why the second must not glow.
        const std::string goals = board.isOtherGoalLeft ? "goal 9 tile\ngoal 3 red\n" : "goal 9 tile\n";
        Player player(ReadLevelText("seeds 1\nmoves 9\n" + goals + "t = tile 2\nboard\n" + board.rows));
        player.Run(150);
        EXPECT_EQ(player.board.GetComponent<ITileGlowBoardComponent>()->IsActiveGlow(), board.glows);
    }
}

TEST(Layers, HitsWithoutDamageBreakTiles) {
    Player player(LevelWith(Record<TileCellObjectData>(2), {0, 0}, {"."}));
    // Even with an amount of 0, the hit takes one layer from the tile: its health goes from 2 to
    // 1.
    Hit(&player.At(0, 0), Damage(player.game, DamageType::Match, 0));
    EXPECT_EQ(player.At(0, 0).FindObjectComponent<IHealthCellObjectComponent>()->Health(), 1);
}

TEST(Layers, PiecesFallThroughGrassWhichStaysForAMomentAfterBreaking) {
    // The grass lies at y = 1, between the piece and the bottom. The piece must pass it and reach
    // y = 0, unlike with growing ice, which holds pieces up.
    Player player(LevelWith(Record<GrassCellObjectData>(1), {0, 1}, {"r", ".", "."}));
    EXPECT_EQ(player.Rows(), "././r");
    Hit(&player.At(0, 1), Damage(player.game, DamageType::MatchSibling, 1));
    player.Run(290); // broken grass stays for 300 ms
    EXPECT_TRUE(player.At(0, 1).GetFirstObject<IGrassCellObject>());
    // Broken grass keeps the board unstable for as long as it stays, so code that waits for a
    // stable board also waits for the grass.
    EXPECT_FALSE(player.stability.IsStable());
    player.Run(20);
    EXPECT_FALSE(player.At(0, 1).GetFirstObject<IGrassCellObject>());
}

TEST(Layers, CanHaveAPieceBelowThemFromTheStart) {
    for (const std::string element : {"ice 1", "chain 1", "tile 1", "grass 1", "flower 1", "ironchain"}) {
        SCOPED_TRACE(element);
        // The cover is listed before the chip, in the order that LevelWith also uses. The chip is
        // looked for right after the start, so a reader that drops the second object fails here.
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nx = " + element + ", chip\nboard\nx\n"));
        EXPECT_TRUE(player.At(0, 0).GetFirstObject<IChipCellObject>());
    }
}

TEST(Layers, AreCountedAsGoals) {
    const char* const elements[] = {"ice 2",      "chain 2",   "tile 2", "grass 2", "flower 3",
                                    "growingice", "ironchain", "gembox", "box 3"};
    for (const std::string element : elements) {
        SCOPED_TRACE(element);
        // The goal needs the bare name: "ice 2" becomes "ice". Names without a space stay whole,
        // because find returns npos and substr then takes everything.
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 2 " + element.substr(0, element.find(' ')) +
                                    "\nx = " + element + "\nboard\n...\n.x.\n..x\n"));
        // Four hits are more than the largest number of layers, 3. The surplus hits must not count
        // the element again. The second element at (2, 0) is never targeted, so the progress is 1
        // of 2 and the level isn't won.
        for (int hit = 0; hit < 4; ++hit) {
            Hit(&player.At(1, 1), Damage(player.game, DamageType::Explosion, 1));
            player.Run(10);
        }
        player.Run(400);
        EXPECT_EQ(player.objectives.ObjectivesToWin().front()->Progress(), 1);
    }
}

TEST(IronChains, MoveOneAfterAnotherWhenAPieceFallsBelowThem) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nc = ironchain, chip\nboard\n.\nc\nc\nc\n"));
    // Declared before the connections, so that the string outlives the handlers that write to it.
    std::string moved; // the rows of the chains, in the order in which these moved
    Base::Connections connections;
    for (int y = 0; y < 3; ++y)
        connections += player.At(0, y).GetFirstObject<IIronChainCellObject>()->ObjectFallThrough.Subscribe(
            [&, y] { moved += std::to_string(y); });
    // Reports a fall at the bottom cell by hand. The topmost chain, y = 2, answers at once. Those
    // below follow with a delay: none has moved after 90 ms, and both have after 210 ms, from top
    // to bottom.
    player.board.GetComponent<IIronChainBoardComponent>()->ObjectFall({0, 0});
    EXPECT_EQ(moved, "2");
    player.Run(90);
    EXPECT_EQ(moved, "2");
    player.Run(120);
    EXPECT_EQ(moved, "210");
}

TEST(IronChains, CanBeRemovedWithTheirPieces) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nc = ironchain, chip\nboard\nc\nc\n"));
    const auto& upperChain = *player.At(0, 1).GetFirstObject<IIronChainCellObject>();
    // IsHaveNeighbour takes an offset from the chain, not a position: {0, -1} is the cell below.
    bool isJoined = upperChain.IsHaveNeighbour({0, -1});
    EXPECT_TRUE(isJoined);
    // The answer is only read again when the chain reports a change. If removal by a command
    // didn't raise this signal, isJoined would stay true and the last check would fail.
    const Base::Connection neighbourChanged = upperChain.NeighbourChanged.Subscribe([&] {
        isJoined = upperChain.IsHaveNeighbour({0, -1});
    });
    player.game.Action(std::make_shared<CleanCellCommand>(CellPosition{0, 0}));
    player.Settle();
    EXPECT_FALSE(player.At(0, 0).GetFirstObject<IIronChainCellObject>());
    EXPECT_FALSE(isJoined);
}

TEST(IronChains, KnowTheirNeighbours) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nc = ironchain, chip\nboard\n.c\nc.\n"));
    const auto& chain = *player.At(0, 0).GetFirstObject<IIronChainCellObject>();
    // Chains that touch at a corner count as neighbours, too.
    EXPECT_TRUE(chain.IsHaveNeighbour({1, 1}));
    EXPECT_FALSE(chain.IsHaveNeighbour({0, 1}));
    // No time passes between this hit and the next check, so the answer must change within the hit
    // itself.
    Hit(&player.At(1, 1), Damage(player.game, DamageType::Explosion, 1));
    EXPECT_FALSE(chain.IsHaveNeighbour({1, 1})) << "a broken chain must not count, even while it is on the board";
}

TEST(GrowingIce, PiecesFallWhenItBreaksOnAStableBoard) {
    Player player(LevelWith(Record<GrowingIceCellObjectData>(), {0, 1}, {"r", ".", "."}));
    ASSERT_EQ(player.Rows(), "r/./.");
    // Lets the board come to rest first. The ice then has to wake gravity by itself when it
    // breaks, with no other movement to help.
    player.Run(500);
    Hit(&player.At(0, 1), Damage(player.game, DamageType::Explosion, 1));
    player.Run(20);
    player.Settle();
    EXPECT_EQ(player.Rows(), "././r");
}

TEST(GrowingIce, SpreadsAfterEachTurnWithoutAHit) {
    // Each of the three crackers in the top row pays for one move, and the test makes three.
    Player player(LevelWith(Record<GrowingIceCellObjectData>(), {2, 0}, {"!!!", "gbg", "bg."}));
    const auto& ice = *player.board.GetComponent<IGrowingIceBoardComponent>();
    const auto spendMove = [&] {
        // Searches anew for each move, because the crackers are used up and others may have moved.
        const auto cell = std::ranges::find_if(player.board.AllCells(),
                                               [](Cell& cell) { return cell.GetFirstObject<Cracker>() != nullptr; });
        player.Tap(cell->Position());
        player.Tap(cell->Position());
        player.Settle();
        player.Run(50);
    };
    spendMove();
    ASSERT_EQ(ice.IcePositions().size(), 2U);
    // The ice has taken the cell over: no chip is left in the place where it has grown.
    EXPECT_FALSE(player.board.GetCell(ice.IcePositions()[1])->GetFirstObject<IChipCellObject>());

    // This hit counts for the turn that the next move ends. One ice breaks and none grows, so the
    // count goes from 2 to 1. The turn after that has no hit and brings it back to 2.
    Hit(&player.At(2, 0), Damage(player.game, DamageType::Explosion, 1));
    spendMove();
    EXPECT_EQ(ice.IcePositions().size(), 1U);
    spendMove();
    EXPECT_EQ(ice.IcePositions().size(), 2U);
}

TEST(GrowingIce, RestsWhenEachOfTwoQuickMovesHitsIt) {
    const auto level = LevelWith(Record<GrowingIceCellObjectData>(), {4, 2},
                                 {"RRRRRRRR", "gbgbgyby", "bgbgvgyb", "rrbr.bbv", "yvrvybgb", ".yvyvyv."});
    for (const int x : {0, 7})
        level->GameData->BoardData->GetCellDataAt(x, 0).Objects.push_back(Record<GrowingIceCellObjectData>());
    Player player(level);
    const auto& ice = *player.board.GetComponent<IGrowingIceBoardComponent>();
    // Puts a red piece into row 2, which then starts with four reds. Their match lies next to the
    // ice at (4, 2) and breaks it, leaving two.
    player.Swipe({2, 2}, {2, 1});
    player.Run(500);
    ASSERT_EQ(ice.IcePositions().size(), 2U);
    ASSERT_FALSE(player.stability.IsStable()) << "the second move must be made during the cascade of the first";
    // Completes three blue pieces at x = 5 to 7 in row 1. The last one is right above the ice at
    // (7, 0), so only (0, 0) remains. Any growth would add a second position.
    player.Swipe({6, 1}, {6, 2});
    player.Run(20);
    player.Settle();
    EXPECT_EQ(player.MovesLeft(), 3);
    EXPECT_EQ(ice.IcePositions(), (std::vector{CellPosition{0, 0}}));
}

} // namespace
