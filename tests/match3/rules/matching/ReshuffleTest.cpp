/*
 * Checks what happens on a board without moves, first with the rules that move pieces to new
 * places and then with rules that only recolour them. StuckPlayer starts the gameplay and records
 * the plan that the reshuffle announces, and the tests then advance the game clock and compare the
 * board with that plan. Measured from the plan, input is free again after 400, colours change
 * after 500 and pieces change places after 1000. The tests run to just before such a moment and
 * then 10 further, so changed durations break them.
 */
#include "match3/rules/matching/Reshuffle.h"

#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/ShuffleIgnore.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/playing/UserInputLock.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

/// Rows in which no swap makes a match.
const std::vector<std::string> Stuck = {"rgbry", "bygvr", "vrbgy", "gyvrb"};

// Player that keeps the latest reshuffle plan and the game time at which it came. The handler
// captures this, so the object must stay where it was constructed.
class StuckPlayer : public Player {
public:
    explicit StuckPlayer(const std::shared_ptr<LevelData>& level) : Player(level) {
        // The members with initializers below are set before this body runs, so reshuffle is
        // already bound here.
        board.StartGameplay();
        connections += reshuffle.Shuffled.Subscribe([this](const auto& plan, auto) {
            Plan = plan;
            PlannedAt = game.CurrentTime();
        });
    }
    explicit StuckPlayer(const std::vector<std::string>& rows = Stuck) : StuckPlayer(MakeLevel(rows)) {}

    // Advances in steps of 10, so it returns close to the moment of the plan. It gives up at game
    // time 10,000 with Plan still empty, and returns at once if a plan has already been stored.
    void WaitForPlan() {
        while (Plan.empty() && game.CurrentTime() < Time(10'000)) Run(10);
    }
    bool HasMoves() { return !board.GetComponent<MatchBoardComponent>()->GetMoveHints(MatchHintHalt::Any).empty(); }

    PatternBasedReshuffle& reshuffle = *board.GetComponent<PatternBasedReshuffle>();
    IUserInputLockBoardComponent& input = *board.GetComponent<IUserInputLockBoardComponent>();
    PieceShuffle::Plan Plan;
    Time PlannedAt;

private:
    // Declared last and so destroyed first, before the Plan and PlannedAt that the handler writes
    // to.
    Base::Connections connections;
};

TEST(ReshuffleTest, CreatesAPossibleMoveWithoutAView) {
    StuckPlayer player;
    ASSERT_FALSE(player.HasMoves());
    const Time start = player.game.CurrentTime();
    player.Run(20);
    EXPECT_TRUE(player.input.IsLocked());
    player.WaitForPlan();
    // The plan does not come at once, although input is already locked after 20.
    EXPECT_GT(player.PlannedAt - start, DeltaTime(1000));
    ASSERT_FALSE(player.Plan.empty());

    const auto areAtOldPlaces = [&] {
        return std::ranges::all_of(player.Plan, [&](const ShuffleObjectData& move) {
            return player.board.GetCell(move.From)->Objects().Contains(move.CellObjectFrom);
        });
    };
    // The steps add up from the plan: 390, 400, 990 and 1000.
    player.Run(390);
    EXPECT_TRUE(player.input.IsLocked());
    player.Run(10);
    EXPECT_FALSE(player.input.IsLocked());
    player.Run(590);
    EXPECT_TRUE(areAtOldPlaces());
    player.Run(10);
    EXPECT_FALSE(areAtOldPlaces());
    player.Settle();
    EXPECT_TRUE(player.HasMoves());
}

TEST(ReshuffleTest, PiecesTakeNewColorsHalfway) {
    // There are at most two chips of each colour, too few for a line.
    StuckPlayer player({"rgby", "vrgb"});
    player.WaitForPlan();
    // A colourless ColorTo marks a piece that keeps its colour.
    const auto isRecolored = [](const ShuffleObjectData& move) { return !move.ColorTo.IsColorless(); };
    const auto recolored = std::ranges::find_if(player.Plan, isRecolored);
    ASSERT_NE(recolored, player.Plan.end());
    const auto& color = *recolored->CellObjectFrom->GetComponent<IColorCellObjectComponent>();
    player.Run(490);
    EXPECT_NE(color.Color(), recolored->ColorTo);
    player.Run(10);
    EXPECT_EQ(color.Color(), recolored->ColorTo);
    const auto counted = player.board.GetComponent<IColorCounterBoardComponent>()->GetObjectsWithColor(color.Color());
    EXPECT_THAT(counted, testing::Contains(recolored->CellObjectFrom))
        << "the piece has to be counted with its new colour";
}

TEST(ReshuffleTest, PiecesSwapPlacesAsPlanned) {
    StuckPlayer player;
    player.WaitForPlan();
    ASSERT_GE(player.Plan.size(), 2u);
    const ShuffleObjectData &first = player.Plan[0], &second = player.Plan[1];
    // Each piece of the plan goes to wherever its CellObjectTo stands at the time of the swap, not
    // to the recorded To. After this exchange the first piece therefore ends at second.To, and the
    // second at first.To.
    Cell::Swap(*first.CellObjectTo, *second.CellObjectTo); // pieces may be moved meanwhile
    player.Run(1000);
    EXPECT_EQ(first.CellObjectFrom->Owner()->Position(), second.To);
    EXPECT_EQ(second.CellObjectFrom->Owner()->Position(), first.To);
}

TEST(ReshuffleTest, CanBeRequestedAndWaitsForLocks) {
    StuckPlayer player({"ygrb", "rrgy", "gbyg"});
    ASSERT_TRUE(player.HasMoves());
    player.Run(3000);
    EXPECT_THAT(player.Plan, IsEmpty());
    const auto lock = std::make_shared<ReleasableLock>();
    player.reshuffle.Lock(lock);
    // The request made under the lock is not lost: it takes effect after the release, again with a
    // delay, which the 1100 below allows for.
    player.reshuffle.Force();
    player.Run(3000);
    EXPECT_THAT(player.Plan, IsEmpty());
    lock->Release();
    player.Run(1100);
    EXPECT_FALSE(player.Plan.empty());
}

TEST(ReshuffleTest, KeepsSomePiecesInPlace) {
    auto level = MakeLevel(Stuck);
    // The level data has to be changed before the player is built from it.
    level->GameData->BoardData->GetCellDataAt(1, 1).Components.push_back([] {
        auto modifiers = std::make_shared<CellModifierCellComponentData>();
        modifiers->Modifiers = {CellModifier::NoReshuffle};
        return modifiers;
    }());
    StuckPlayer player(level);
    player.game.Action(std::make_shared<ShuffleIgnoreCommand>(ColorEnum::Red, true));
    player.WaitForPlan();
    ASSERT_FALSE(player.Plan.empty());
    // Both ends of a move are checked, because a piece that is kept must neither leave its cell
    // nor be pushed out of it.
    for (const ShuffleObjectData& move : player.Plan)
        for (const ICellObject* piece : {move.CellObjectFrom, move.CellObjectTo}) {
            EXPECT_NE(piece->GetComponent<IColorCellObjectComponent>()->Color(), Color(ColorEnum::Red));
            EXPECT_NE(piece->Owner()->Position(), (CellPosition{1, 1}));
        }
}

TEST(ReshuffleTest, UnplayableBoardIsLost) {
    // Two cells cannot hold a line of three, so no reshuffle can succeed, whatever the colours.
    StuckPlayer player({"rg"});
    int shuffles = 0;
    const Base::Connection counting = player.reshuffle.Shuffle.Subscribe([&] { ++shuffles; });
    std::vector<GameStateChangeSource> losses;
    const Base::Connection losing = player.state.Lose.Subscribe([&](auto source) { losses.push_back(source); });
    player.Run(60'000);
    EXPECT_EQ(shuffles, 11); // the level is lost after so many failures
    // The single element also shows that the loss is reported only once, although the clock runs
    // on.
    EXPECT_THAT(losses, ElementsAre(GameStateChangeSource::Reshuffle));
}

/// Returns rules that reshuffle by new colours instead of new places.
std::shared_ptr<GameRules> RecoloringRules() {
    // The standard reshuffle is left out so that only the recolouring one acts on a stuck board.
    auto rules = RulesWithout(ReshuffleBoardComponentData::Name);
    rules->Add<RecoloringReshuffleBoardComponentFeature>().PieceType =
        ChipCellObjectData(ColorEnum::Red).EntityTypeId();
    return rules;
}

TEST(RecoloringReshuffleTest, RecoloursPiecesExceptToColoursOfGoals) {
    Player player(MakeLevel(Stuck, {Collect(3, ColorEnum::Violet)}), RecoloringRules());
    player.board.StartGameplay();
    const std::string before = player.Rows();
    const auto& match = *player.board.GetComponent<MatchBoardComponent>();
    ASSERT_THAT(match.GetMoveHints(MatchHintHalt::Any), IsEmpty());
    player.Run(3200);
    const std::string after = player.Rows();
    EXPECT_NE(after, before);
    EXPECT_THAT(match.GetMoveHints(MatchHintHalt::Any), SizeIs(1));
    EXPECT_FALSE(match.HasMatchOnBoard());
    // Violet is the colour of the goal, so no chip may become violet and no violet chip may
    // change. Both strings have the same layout, so equal indices mean equal cells.
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_EQ(after[i] == 'v', before[i] == 'v') << "character " << i << " of " << after;
}

} // namespace
} // namespace Play
