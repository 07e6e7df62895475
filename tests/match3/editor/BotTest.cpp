/*
 * Checks the bot that plays levels by itself: how it values and chooses moves, when it stops, and
 * what its reports say. Small boards written as text make the expected values countable by hand,
 * and fixed seeds make the random choices repeatable. Whole attempts go through `PlayAttempt`,
 * whose results are gathered in a `BotSummary` or written to a file. One test does this with all
 * the levels of the game, in parallel, to find cells that stay empty.
 */
#include "match3/editor/bot/Bot.h"

#include "base/Parallel.h"
#include "engine/files/Files.h"
#include "match3/editor/bot/MoveChoice.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Seeker.h"
#include "tests/TestApplication.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

#include <limits>

using namespace Play;

TEST(Bot, KnowsTheCellsHitBySpecialPieces) {
    using enum BoosterDamagePatternType;
    // The sizes fit together: the crossed rockets hit 23 + 19 - 1 = 41 cells, because the middle
    // counts once. Three columns and three rows make 3 * 23 + 3 * 19 - 9 = 117 for a bomb with a
    // rocket.
    const std::pair<BoosterDamagePatternType, int> sizes[] = {{None, 0},        {RocketV, 23},   {RocketH, 19},
                                                              {Bomb, 25},       {Seeker, 5},     {RocketCross, 41},
                                                              {BombDouble, 81}, {BombCross, 117}};
    for (auto& [pattern, size] : sizes)
        EXPECT_EQ(GetPattern(pattern).Length(), size) << "pattern " << static_cast<int>(pattern);
    EXPECT_EQ(GetSuperPattern(RocketV, RocketH), RocketCross);
    EXPECT_EQ(GetSuperPattern(Bomb, RocketH), BombCross);
    EXPECT_EQ(GetSuperPattern(Seeker, Bomb), None);
}

/// A bomb among pieces of the goal is worth more than any match.
TEST(Bot, PrefersMovesThatServeTheGoals) {
    const auto level = MakeLevel({"vvvgr", "vbvrg", "gvgbb", "rgrgb"}, {Collect(9, ColorEnum::Violet)});
    // Rows are counted from the bottom, so (1, 2) is the "b" in the second line of text. The bomb
    // put there has all six violet pieces of the board close by.
    level->GameData->BoardData->GetCellDataAt(1, 2).Objects = {std::make_shared<ColorlessBombCellObjectData>()};
    Player player(level);
    const auto moves = player.board.GetComponent<MatchBoardComponent>()->GetAllMoveHints();
    // With a single possible move, the choice would prove nothing.
    ASSERT_GT(moves.size(), 1u);
    std::mt19937 random(1);
    const MatchHint* best = ChooseMove(player.board, moves, random);
    ASSERT_TRUE(best);
    EXPECT_TRUE(best->From == CellPosition(1, 2) || best->To == CellPosition(1, 2)) << best->From.ToString();
}

/// A move is worth its two pieces, and the pieces of goals around the cell where a special piece goes off.
TEST(Bot, RatesMoves) {
    // Five violet pieces, all within reach of the bomb at (1, 2) whether it goes off there or one
    // cell below. Both swipes therefore come to 12.
    const auto level = MakeLevel({"vgvgr", "vbvrg", "gvgbb", "rgrgb"}, {Collect(9, ColorEnum::Violet)});
    level->GameData->BoardData->GetCellDataAt(1, 2).Objects = {std::make_shared<ColorlessBombCellObjectData>()};
    level->GameData->BoardData->GetCellDataAt(4, 0).Objects = {std::make_shared<ColorlessSeekerCellObjectData>()};
    const Player player(level);
    const auto worth = [&](CellPosition from, CellPosition to) {
        MatchHint move;
        move.From = from;
        move.To = to;
        return WeightOf(player.board, move);
    };
    EXPECT_EQ(worth({1, 2}, {1, 1}), 5 + 1 + 5 + 1)
        << "bomb 5, chip 1, 5 goals in the area, and the bomb itself, which lies there, too";
    EXPECT_EQ(worth({1, 1}, {1, 2}), 1 + 5 + 5 + 1) << "the bomb explodes in the cell to which it moves";
    EXPECT_EQ(worth({4, 0}, {4, 0}), 2 + 3) << "a tap on a seeker: the seeker 2, and always 3 for what it hits";
}

TEST(Bot, ReportsGoalsWithoutAnEnd) {
    BotAttemptResult lost;
    lost.Status = {{.Name = "coin", .IsForWin = true, .Progress = std::numeric_limits<int>::max(), .InitialValue = 0}};
    BotSummary summary;
    // Two losses are needed: their sum exceeds the range of int, and the mean must still be the
    // same number as for one.
    for (int attempt = 0; attempt < 2; ++attempt) summary.Process(lost);
    EXPECT_TRUE(summary.ToText().ends_with("missing goals per loss: 2147483647.0 coin")) << summary.ToText();
}

/// The goals are reached, but a lock delays the win.
TEST(Bot, StopsMovingWhenTheGoalsAreReached) {
    Player player(MakeLevel({"rgrgb", "grgbg", "rgbgr"}));
    int moves = 0;
    Bot bot(player.game,
            [&](const auto& command) { moves += dynamic_cast<const SwipeCommand*>(command.get()) != nullptr; }, 1,
            {.TickInterval = 1});
    bot.Tick();
    EXPECT_EQ(moves, 1);
    // The lock must be set before the goal is reached, or the game would be won at once and the
    // bot would have a result.
    player.state.WinLock(std::make_shared<ReleasableLock>());
    player.objectives.ObjectivesToWin().front()->SetProgressExternal(0, false);
    // Lets the board come to rest, so that the bot can't be idle merely because pieces are still
    // moving.
    player.Settle();
    bot.Tick();
    EXPECT_EQ(moves, 1);
    EXPECT_FALSE(bot.Result());
}

/// In no level of the game may a cell stay empty because pieces can't get there. The first level here has such a cell.
TEST(Bot, FindsNoPermanentlyEmptyCellsInTheGame) {
    const auto play = [](const std::shared_ptr<const LevelData>& level) {
        constexpr std::uint32_t Attempts = 5;
        BotSummary summary;
        for (std::uint32_t seed = 1; seed <= Attempts; ++seed)
            summary.Process(PlayAttempt(GameLevelRules(), level, seed, {.Hand = BotHand::Casual}));
        return summary.OftenEmptyCells();
    };
    // Proves that the search can find something before the levels of the game are expected to have
    // nothing. Walls lie under the first two cells of the middle row. Below the first one, at (0,
    // 1), pieces can neither fall straight down nor slide in from the neighbour above, which has a
    // wall too.
    EXPECT_THAT(play(ReadLevelText("_ = chip, wall down\nmoves 15\ngoal 99 red\ncolors red green blue\nboard\n"
                                   "******\n......\n__....\n......\n......\n")),
                testing::Contains("0 1"));

    const auto levelsByName = GameLevelsAndRounds();
    // A vector lets the parallel jobs reach a level by its index.
    const std::vector<std::pair<std::string, std::shared_ptr<const LevelData>>> levels(levelsByName.begin(),
                                                                                       levelsByName.end());
    // Has its full size from the start, and each job writes only its own element, so no lock is
    // needed. The results are checked afterwards in one thread.
    std::vector<std::vector<std::string>> found(levels.size());
    Base::InParallel(levels.size(), [&](std::size_t i) { found[i] = play(levels[i].second); });
    for (std::size_t i = 0; i < levels.size(); ++i) EXPECT_THAT(found[i], testing::IsEmpty()) << levels[i].first;
}

TEST(Bot, PlaysALevelToItsEndAndReports) {
    TestApplication app{"build/content"};
    const auto level =
        MakeLevel({"RGRGRG", "rgrgrg", "grgrgr", "rgrgrg", "grgrgr"}, {Collect(12, ColorEnum::Red)}, {Moves(12)});
    BotSummary summary;
    CsvBotAttemptProcess file(TestApplication::Folder() + "/bot");
    for (int attempt = 1; attempt <= 5; ++attempt) {
        auto result = PlayAttempt(MakeRules(), level, static_cast<std::uint32_t>(attempt));
        // One entry is for the goal, which comes first, and one for the limit of moves.
        EXPECT_EQ(result.Status.size(), 2u);
        EXPECT_EQ(result.Win, result.Status[0].Progress == 0);
        result.Attempt = attempt;
        summary.Process(result);
        file.Process(result);
    }
    EXPECT_GT(summary.Wins(), 0);
    const std::string lines = Engine::Files::Read(file.File()).value();
    // One line of headings and one for each of the five attempts.
    EXPECT_EQ(std::ranges::count(lines, '\n'), 6) << lines;
    EXPECT_TRUE(lines.starts_with("session_id,level_index,attempt,result\n"));
}
