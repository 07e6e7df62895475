/*
 * Checks the hints of the move search on boards small enough to verify by hand, and compares it on
 * larger random boards with a second search. The tests build a Player from rows of letters and ask
 * its board components for hints, which name two cells, a pattern, a bonus and a priority. The
 * last row of text is y = 0, so on a board of two rows the cell (2, 1) is in the first string. The
 * final test covers the locks that suppress hints.
 */
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MoveHint.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

#include <random>
#include <set>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

using Move = std::pair<CellPosition, CellPosition>;

std::vector<Move> MovesOf(const std::vector<MatchHint>& hints) {
    std::vector<Move> moves;
    for (const MatchHint& hint : hints) moves.emplace_back(hint.From, hint.To);
    return moves;
}

TEST(MoveSearchTest, FindsTheMoveThatCompletesALine) {
    Player player({"ygrb", "rrgy"});
    auto& match = *player.board.GetComponent<MatchBoardComponent>();
    const auto hints = match.GetMoveHints(MatchHintHalt::Any);
    ASSERT_THAT(hints, SizeIs(1));
    // The red chip at (2, 1) moves down beside the reds at (0, 0) and (1, 0). The line therefore
    // starts at (0, 0) and has three cells.
    EXPECT_EQ(hints[0].From, (CellPosition{2, 1}));
    EXPECT_EQ(hints[0].To, (CellPosition{2, 0}));
    EXPECT_EQ(hints[0].PatternPosition, (CellPosition{0, 0}));
    EXPECT_THAT(hints[0].Pattern, SizeIs(3));
    EXPECT_EQ(hints[0].Bonus, nullptr);

    const auto lock = std::make_shared<ReleasableLock>();
    // A lock on one end of the only move is enough to remove the hint.
    player.At(2, 0).TryLock(lock);
    EXPECT_THAT(match.GetMoveHints(MatchHintHalt::None), IsEmpty());
}

TEST(MoveSearchTest, RanksMatchesAndPiecesThatCanBeTapped) {
    Player player({"gygyg", "!!ggy"});
    const auto& match = *player.board.GetComponent<MatchBoardComponent>();
    const auto hints = match.GetMoveHints(MatchHintHalt::None);
    ASSERT_FALSE(hints.empty());
    // Moving the green chip at (4, 1) to the left completes a square in columns 2 and 3, while
    // moving it down gives only a line of three.
    EXPECT_EQ(hints[0].Priority, 2000) << "the best move has to make a square";
    ASSERT_TRUE(hints[0].Bonus);
    EXPECT_EQ(hints[0].Bonus->Id, "ColorlessSeeker");
    const auto isFusion = [](const MatchHint& hint) { return hint.Pattern.empty() && !hint.IsSimpleSwap; };
    EXPECT_THAT(MovesOf(match.GetMoveHints(MatchHintHalt::None, isFusion)),
                ElementsAre(Move({0, 0}, {1, 0}), Move({1, 0}, {0, 0})));
    for (const MatchHint& hint : hints) EXPECT_EQ(hint.Priority < 3, hint.Pattern.empty());
    for (const MatchHint& hint : match.GetMoveHints(MatchHintHalt::Priority)) EXPECT_FALSE(hint.Pattern.empty());

    // Behind all matches (up to 2101) come fusions, swaps of special pieces, and taps.
    const auto all = match.GetAllMoveHints();
    // The two lists number their moves differently: a swap of a special piece has priority 2 in
    // GetMoveHints, below the matches, but 2103 here, behind them.
    EXPECT_EQ(std::ranges::count(all, 2102, &MatchHint::Priority), 2);
    EXPECT_EQ(std::ranges::count(all, 2103, &MatchHint::Priority), std::ranges::count(hints, 2, &MatchHint::Priority));
    EXPECT_EQ(std::ranges::count(all, 2104, &MatchHint::Priority), 2) << "both crackers can be tapped";
}

TEST(MoveSearchTest, TapsAreTheLastResort) {
    Player player({"!"});
    const auto hints = player.board.GetComponent<MatchBoardComponent>()->GetMoveHints(MatchHintHalt::None);
    // A tap is a hint whose two cells are the same.
    EXPECT_THAT(MovesOf(hints), ElementsAre(Move({0, 0}, {0, 0})));
}

TEST(MoveSearchTest, FindsTheSameMovesAsTryingAllSwaps) {
    // The standard fixes the output of mt19937 for a given seed, so the boards are the same on
    // every platform.
    std::mt19937 random(3);
    std::size_t count = 0;
    for (const auto& [width, height] :
         {std::pair<std::size_t, std::size_t>{8, 9}, {9, 11}, {30, 4}, {3, 20}, {20, 20}}) {
        std::vector<std::string> rows(height, std::string(width, ' '));
        for (std::string& row : rows)
            for (char& cell : row) cell = "rygbv"[random() % 5];
        Player player(rows);
        const auto& match = *player.board.GetComponent<MatchBoardComponent>();
        const auto sorted = [](std::vector<Move> moves) {
            // A set makes the comparison independent of the order of the moves and of duplicates.
            std::set<std::array<int, 4>> result;
            for (const auto& [from, to] : moves) result.insert({from.X, from.Y, to.X, to.Y});
            return result;
        };
        const auto found = sorted(MovesOf(match.GetAllMoveHints()));
        EXPECT_EQ(found, sorted(MovesOf(match.GetMoveHint_OLD()))) << player.Rows();
        count += found.size();
    }
    // Without this check, two searches that both find nothing would pass.
    EXPECT_GT(count, 100u);
}

TEST(MoveSearchTest, KnowsWhereAPatternCreatesItsPiece) {
    Player player({"ygrb", "rrgy"});
    const auto& match = *player.board.GetComponent<MatchBoardComponent>();
    std::set<bool> createsPiece;
    for (const auto category : {PatternCategory::Default, PatternCategory::InsertableOnReshuffle})
        for (const MatchInfo* info : match.GetMatchesForCategory(category)) {
            const auto cells = info->GetCellPositions({1, 1}, true);
            const auto cell = match.TryToGetBoosterSpawnCellPosition({1, 1}, info->Bits);
            // The special piece appears in the first cell of the pattern, and a pattern without
            // such cells has to yield nothing.
            EXPECT_EQ(cell, cells.empty() ? std::nullopt : std::optional(cells[0]));
            createsPiece.insert(cell.has_value());
            // An equal copy of the bits is not found, so callers have to pass the Bits of a
            // registered MatchInfo itself.
            EXPECT_EQ(match.TryToGetBoosterSpawnCellPosition({1, 1}, BitPattern(info->Bits)), std::nullopt);
        }
    EXPECT_THAT(createsPiece, SizeIs(2)) << "lines of three make no special piece, others do";
}

TEST(MoveHintTest, IsBlockedWhileALockHolds) {
    Player player({"rgb"});
    const auto& hints = *player.board.GetComponent<IMoveHintBoardComponent>();
    EXPECT_THAT(hints.BonusTypes(), SizeIs(4));
    const auto lock = std::make_shared<ReleasableLock>();
    hints.BlockHints(lock);
    // Blocking twice with the same lock counts once, as the single RemoveBlock below has to lift
    // it.
    hints.BlockHints(lock);
    EXPECT_TRUE(hints.IsBlock());
    hints.RemoveBlock(*lock);
    EXPECT_FALSE(hints.IsBlock());
}

} // namespace
} // namespace Play
