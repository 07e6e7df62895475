/*
 * Checks how the board's targets component ranks cells for pieces that seek a target, and how
 * reservations and earlier hits change the ranking. Targets are computed at intervals while the
 * board is unstable, so the tests hold a stability lock and run the clock before they ask for any.
 * The fixture covers lists, reservations and scheduling on a board of chips; the later tests read
 * the raw weights of blockers.
 */
#include "match3/rules/objectives/TargetsManager.h"

#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

class TargetsManagerTest : public testing::Test {
protected:
    // Rows are given from the top, so the first string is y = 1. With the default rows the red
    // chips of the goal lie at (0, 1) and (1, 0).
    explicit TargetsManagerTest(std::vector<std::string> rows = {"rbg", "brb"})
        : player(MakeLevel(rows, {Collect(9, ColorEnum::Red)})) {}

    /// Keeps the board unstable, so that the targets are computed again and again, and waits for the first time.
    void ComputeTargets() {
        stabilityLock->Lock();
        player.Run(310);
    }

    Player player;
    // This reference and the lock below come from the player, so they have to be declared after
    // it.
    ITargetsManagerBoardComponent& targets = *player.board.GetComponent<ITargetsManagerBoardComponent>();
    ILockToken* stabilityLock = player.stability.CreateLock(nullptr);
};

TEST_F(TargetsManagerTest, PrefersGoalsAndSkipsReservedCells) {
    EXPECT_THAT(targets.GetPrioritizedTargetsList(3, {}, false), IsEmpty())
        << "there are no targets before the first computation";
    EXPECT_EQ(targets.GetTarget({}, true), CellPosition());
    ComputeTargets();
    // Both red chips come first because the goal wants red; a blue chip fills the third place.
    EXPECT_THAT(targets.GetPrioritizedTargetsList(3, {}, false),
                ElementsAre(CellPosition{0, 1}, CellPosition{1, 0}, CellPosition{0, 0}));
    const CellPosition ignored[] = {{0, 1}};
    EXPECT_EQ(targets.GetTarget(ignored, true), (CellPosition{1, 0}));
    EXPECT_THAT(targets.GetPrioritizedTargetsList(1, {}, true), ElementsAre(CellPosition{0, 1}))
        << "the last of equal targets must not be chosen";

    bool isLost = false;
    // Reserving takes the cell out of the choice but leaves its piece alive. The callback runs
    // once that piece has died, which tells the holder that the target is gone. Only then does the
    // cell count as a target that died, and so does a null cell.
    targets.ReserveCell({0, 1}, [&] { isLost = true; });
    EXPECT_TRUE(targets.IsReserved({0, 1}));
    EXPECT_EQ(targets.GetTarget({}, false), (CellPosition{1, 0}));
    EXPECT_FALSE(targets.IsDieTarget(&player.At(0, 1)));
    player.At(0, 1).FindTopObject()->Die();
    EXPECT_TRUE(isLost);
    EXPECT_TRUE(targets.IsDieTarget(&player.At(0, 1)));
    EXPECT_TRUE(targets.IsDieTarget(nullptr));
}

TEST_F(TargetsManagerTest, FindsTheBestCentreOfAnArea) {
    const CellNeighbours row(Offsets2D(std::vector<CellOffset>{{-1, 0}, {0, 0}, {1, 0}}));
    EXPECT_EQ(targets.GetPrioritizedTarget(ITargetsManagerBoardComponent::RangeOf(row), {}), CellPosition::Invalid);
    ComputeTargets();
    const CellPosition ignored[] = {{0, 1}};
    // With (0, 1) ignored the other red chip is at (1, 0). A row of three centred at any x from 0
    // to 2 covers column 1, so Y is all that the best centre determines.
    EXPECT_EQ(targets.GetPrioritizedTarget(ITargetsManagerBoardComponent::RangeOf(row), ignored).Y, 0)
        << "the lower row has a red chip that isn't ignored";
}

TEST_F(TargetsManagerTest, CustomListComesFirst) {
    // Each call takes one entry, so a cell listed twice is returned twice. Nothing has been
    // computed in this test, so once the list is used up the result is the default position.
    targets.CustomPriorityList = {{2, 1}, {2, 1}};
    targets.UseCustomPriorityList = true;
    EXPECT_EQ(targets.GetTarget({}, false), (CellPosition{2, 1}));
    EXPECT_EQ(targets.GetTarget({}, false), (CellPosition{2, 1}));
    EXPECT_EQ(targets.GetTarget({}, false), CellPosition());
}

TEST_F(TargetsManagerTest, LimitsSearchesPerTickWhileTheBoardMoves) {
    ComputeTargets();
    // The board needs time to come to rest after the lock is gone. Searches scheduled at rest stay
    // queued.
    stabilityLock->Unlock();
    player.Run(700);
    int runs = 0;
    for (int i = 0; i < 7; ++i) targets.Schedule([&] { ++runs; });
    player.Run(20);
    EXPECT_EQ(runs, 0) << "no search may run while the board is at rest";
    stabilityLock->Lock();
    player.Run(10);
    // Five of the seven queued searches run in the first step and the remaining two in the next,
    // so none is lost.
    EXPECT_EQ(runs, 5);
    player.Run(10);
    EXPECT_EQ(runs, 7);
}

TEST(Seekers, ConsiderHitsAlreadyOnTheirWay) {
    struct {
        const char* element;
        int hits; // before the search
        CellPosition reserved, measured;
        // Weight expected at the measured cell after the hits and the reservation.
        int weight;
    } const cases[] = {
        {"clock", 0, {1, 1}, {1, 1}, 50},          {"artifact", 4, {1, 1}, {2, 2}, 60},
        {"tesla", 6, {1, 1}, {2, 2}, 60},          {"bombstones 3 1", 3, {1, 1}, {1, 1}, 62},
        {"bombstones 3 1", 3, {1, 1}, {2, 1}, 53}, {"shop", 2, {1, 1}, {2, 2}, 60},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.element);
        // The name without its arguments goes into the goal, while the full text, such as
        // "bombstones 3 1", describes the element on the board.
        const std::string element = c.element, name = element.substr(0, element.find(' '));
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 1 " + name + "\nx = " + element +
                                    "\nboard\n.....\n.....\n.x...\n.....\n"));
        auto& targets = *player.board.GetComponent<ITargetsManagerBoardComponent>();
        player.stability.CreateLock(nullptr)->Lock();
        for (int i = 0; i < c.hits; ++i)
            for (const int x : {1, 2, 3})
                if (x == 1 || name == "bombstones")
                    Hit(&player.At(x, 1), Damage(player.game, DamageType::Explosion, 1));
        player.Run(310); // targets are computed every 300 ms
        // Reserved between two computations, so that the weights read below take the reservation
        // into account.
        targets.ReserveCell(c.reserved);
        player.Run(310);
        // The weights are listed by columns of 4 cells.
        EXPECT_EQ(targets.Weights()[static_cast<std::size_t>(c.measured.X * 4 + c.measured.Y)].Value, c.weight);
    }
}

TEST(Seekers, OnlyTheFirstTakesTheColumnOfAnArtifact) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 1 birdartifact\na = birdartifact, tile 2\n"
                                "board\n...\n.a.\n...\n...\n"));
    auto& targets = *player.board.GetComponent<ITargetsManagerBoardComponent>();
    player.stability.CreateLock(nullptr)->Lock();
    const auto weightBelow = [&] {
        player.Run(310);
        // Cell (1, 1), directly below the artifact at (1, 2), in a list ordered by columns of four
        // cells.
        return targets.Weights()[1 * 4 + 1].Value;
    };
    const int before = weightBelow();
    // Reserving the artifact's cell lowers the weight of the cell below by 40, yet the reserved
    // cell itself is still in the list, which asks for all 3 * 4 = 12 cells.
    targets.ReserveCell({1, 2});
    EXPECT_EQ(weightBelow(), before - 40);
    EXPECT_THAT(targets.GetPrioritizedTargetsList(12, {}, false), testing::Contains(CellPosition{1, 2}))
        << "the cell has to stay a target: its hits don't damage the artifact";
}

} // namespace
} // namespace Play
