/*
 * Plays whole matches on small boards and checks which pieces match, when, and where the special
 * piece appears. MatchPlayer adds a corner shape to the usual rules and records the signals of the
 * match component. A test then swipes or paints pieces, lets game time pass with Run or Settle,
 * and compares the records. Nothing is recorded until time runs, so the lengths of the runs are
 * part of what is tested. The last row of the board text is row 0.
 */
#include "match3/rules/matching/Match.h"

#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/matching/MatchDamage.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

class CrackerFactory : public OrderedSerializer::DataClass<CrackerFactory, BonusFactory> {
public:
    std::shared_ptr<ICellObjectData> Construct() const override { return std::make_shared<CrackerData>(); }
};

/// Returns rules in which three chips in a corner match, too, and make a cracker in one of the lower cells.
std::shared_ptr<GameRules> RulesWithCornerMatch() {
    // The corner covers (0, 1), (0, 0) and (1, 0). Its bonus pattern names both lower cells, so
    // the rules leave a choice that the tests below check.
    auto corner = std::make_shared<MatchPatternData>();
    corner->Pattern = Offsets2D({"*.", "**"});
    corner->BonusPattern = Offsets2D({"**"});
    corner->BonusFactory = std::make_shared<CrackerFactory>();
    auto rules = MakeRules();
    // FindFeature gives access for reading only, hence the cast. The shape is added before a
    // player gets the rules.
    const_cast<MatchBoardComponentFeature*>(rules->FindFeature<MatchBoardComponentFeature>())->AddMatches({corner});
    return rules;
}

/// Player who records matches, and the positions of the special pieces that they make.
class MatchPlayer : public Player {
public:
    explicit MatchPlayer(const std::shared_ptr<LevelData>& level) : Player(level, RulesWithCornerMatch()) {
        // The members are ready when this body runs, so match can be used here. The signals fill
        // the two lists in the order in which things happen.
        connections += match.Matched.Subscribe([this](const auto& cells) { Matches.push_back(cells); });
        connections += match.BonusCreated.Subscribe(
            [this](const MatchDamageCustomData& data) { BonusPositions.push_back(data.TryGetBonusPosition()); });
    }
    explicit MatchPlayer(const std::vector<std::string>& rows) : MatchPlayer(MakeLevel(rows)) {}

    void Paint(int x, int y, Color color) {
        At(x, y).GetFirstObject<IChipCellObject>()->ColorComponent().SetColor(color);
    }

    MatchBoardComponent& match = *board.GetComponent<MatchBoardComponent>();
    std::vector<std::vector<CellPosition>> Matches;
    std::vector<CellPosition> BonusPositions;

private:
    // Declared after the lists that the subscriptions write to, so it is destroyed before them.
    Base::Connections connections;
};

TEST(MatchTest, BestShapeTakesThePieces) {
    MatchPlayer player({"bgrbg", "rrgrr"});
    // Brings the red piece down into the gap of the lower row, which makes five in a line. One
    // match must take them all, rather than a shorter line leaving pieces behind.
    player.Swipe({2, 1}, {2, 0});
    player.Settle();
    ASSERT_THAT(player.Matches, SizeIs(1));
    EXPECT_THAT(player.Matches[0], SizeIs(5));
}

TEST(MatchTest, WaitsForFallingPieces) {
    MatchPlayer player({"gbr", "rrb"});
    // With this piece gone, the red one above falls and would complete the lower row. The loop
    // below stops as soon as a chip belongs to the cell, which is before it has landed.
    player.At(2, 0).GetFirstObject<IChipCellObject>()->Die();
    while (!player.At(2, 0).GetFirstObject<IChipCellObject>()) player.Run(10);
    EXPECT_FALSE(player.match.HasMatchOnBoard());
    EXPECT_THAT(player.Matches, IsEmpty());
    player.Run(40);
    EXPECT_THAT(player.Matches, IsEmpty());
    player.Settle();
    EXPECT_THAT(player.Matches, ElementsAre(ElementsAre(CellPosition{0, 0}, CellPosition{1, 0}, CellPosition{2, 0})));
}

TEST(MatchTest, BreaksBoxesBesideItAndIgnoresCoveredPieces) {
    auto level = MakeLevel({"bgv", "gbg", "rrr"});
    // The box covers the red piece at (2, 0), so the lower row is no match at the start.
    level->GameData->BoardData->GetCellDataAt(2, 0).Objects.push_back(std::make_shared<BoxCellObjectData>());
    MatchPlayer player(level);
    EXPECT_EQ(player.Rows(), "bgv/gbg/rrr");
    // Completes the green line in row 1. Its right end lies above the box, and once the box is
    // broken, the red line in row 0 matches as the second one.
    player.Swipe({1, 2}, {1, 1});
    player.Run(1000);
    ASSERT_GE(player.Matches.size(), 2u);
    EXPECT_EQ(player.Matches[0][0], (CellPosition{0, 1}));
    EXPECT_EQ(player.Matches[1][0], (CellPosition{0, 0}));
}

TEST(MatchTest, SpecialPieceAppearsAtTheMovedPiece) {
    // In the first case the moved piece ends in the right lower cell of the corner, in the second
    // in the left one. A rule that takes the same end each time would fail in one of them.
    const std::pair<std::vector<std::string>, CellPosition> cases[] = {{{"rbg", "rgr"}, {2, 0}},
                                                                       {{"brg", "rgr"}, {0, 0}}};
    for (const auto& [rows, from] : cases) {
        const CellPosition to{1, 0};
        MatchPlayer player(rows);
        player.Swipe(from, to);
        player.Run(250);
        EXPECT_THAT(player.BonusPositions, ElementsAre(to));
        ASSERT_FALSE(player.BonusPositions.empty());
        auto* bonus = player.At(to.X, to.Y).GetFirstObject<Cracker>();
        ASSERT_TRUE(bonus);
        // This really hits the piece, so the second call has to come after the waiting time.
        const auto takesDamage = [&] { return Hit(bonus->Owner(), Damage(player.game, DamageType::DoubleTap, 1)); };
        EXPECT_FALSE(takesDamage()) << "the match that makes a piece must not destroy it";
        player.Run(200);
        EXPECT_TRUE(takesDamage());
    }
}

TEST(MatchTest, SpecialPieceWaitsForALockedCell) {
    MatchPlayer player({"rbg", "rgr"});
    const auto lock = std::make_shared<ReleasableLock>();
    const Base::Connection locking = player.match.Matched.Subscribe([&](const auto& cells) {
        // Locks the cells during the signal of the match, before the special piece can appear in
        // them.
        for (const CellPosition cell : cells) player.At(cell.X, cell.Y).TryLock(lock);
    });
    player.Swipe({2, 0}, {1, 0});
    player.Run(1000);
    EXPECT_THAT(player.Matches, SizeIs(1));
    EXPECT_THAT(player.BonusPositions, IsEmpty());
    // The match must have kept the position while it waited: the piece comes to (1, 0) soon after
    // the release, without another match.
    lock->Release();
    player.Run(20);
    EXPECT_THAT(player.BonusPositions, ElementsAre(CellPosition{1, 0}));
}

TEST(MatchTest, ContinuesForAWhileAfterTheLevelEnds) {
    MatchPlayer player({"gbgbgb"});
    player.state.ForceLose();
    player.stability.CreateLock(nullptr)->Lock();
    player.Run(9'900); // matches end 10 seconds after the level
    // At 9.9 seconds the line is still in time, and the 10 that follow are enough to record it.
    for (const int x : {0, 1, 2}) player.Paint(x, 0, ColorEnum::Red);
    player.Run(10);
    EXPECT_THAT(player.Matches, SizeIs(1));
    player.Run(200);
    // By now 9,900 + 10 + 200 = 10,110 have passed, so this line must stay unmatched until the
    // play continues.
    for (const int x : {3, 4, 5}) player.Paint(x, 0, ColorEnum::Red);
    player.Run(100);
    EXPECT_THAT(player.Matches, SizeIs(1));
    player.state.ContinuePlay();
    player.Run(10);
    EXPECT_THAT(player.Matches, SizeIs(2));
}

TEST(MatchTest, KnowsColoursThatCompleteNoMatch) {
    MatchPlayer player({"r.r", "gbg"});
    // A red piece at (1, 1) would join the two beside it to a line, so red is the one colour left
    // out here.
    EXPECT_THAT(player.match.GetSafeColors({1, 1}), ElementsAre(ColorEnum::Orange, ColorEnum::Yellow, ColorEnum::Green,
                                                                ColorEnum::Blue, ColorEnum::Violet));
    EXPECT_FALSE(player.match.HasMatchOnBoard());
    // Makes the lower row green. The check sees this at once, without running the game.
    player.Paint(1, 0, ColorEnum::Green);
    EXPECT_TRUE(player.match.HasMatchOnBoard());
}

TEST(MatchTest, SpecialPieceAppearsAtTheMovedPieceWithAnySeed) {
    int wrong = 0;
    // Plays 20 seeds with 2 boards each, 40 games, and counts the failures instead of stopping at
    // the first.
    for (int seed = 1; seed <= 20; ++seed)
        for (const auto& [rows, from] :
             {std::pair<std::vector<std::string>, CellPosition>{{"rbg", "rgr"}, {2, 0}}, {{"brg", "rgr"}, {0, 0}}}) {
            auto level = MakeLevel(rows);
            level->GameData->SeedsList = {seed};
            MatchPlayer player(level);
            player.Swipe(from, {1, 0});
            player.Run(250);
            // Compares the whole list, so a missing or an additional special piece counts as
            // wrong, too.
            wrong += player.BonusPositions != std::vector<CellPosition>{{1, 0}};
        }
    EXPECT_EQ(wrong, 0) << "in so many games, the special piece appeared somewhere else";
}

} // namespace
} // namespace Play
