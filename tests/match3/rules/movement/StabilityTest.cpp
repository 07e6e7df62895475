/*
 * Tests tokens that lock a group, and what keeps a board from being stable. Stability ends as soon
 * as a token locks, but returns only after a countdown of a few ticks without locks, which
 * RunUntilStable() measures. Tokens, dying objects and locked flows are checked against that
 * countdown, while a pinned flow is shown not to hold it up.
 */
#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

namespace Stones {
namespace {

using testing::ElementsAre;

TEST(LockGroup, IsLockedWhileAnyTokenIsLocked) {
    IntBasedLockGroup group;
    int changes = 0;
    group.Changed.Subscribe([&] { ++changes; }).Release();
    ILockToken* a = group.CreateLock(nullptr);
    ILockToken* b = group.CreateLock(nullptr);
    EXPECT_FALSE(group.IsLocked());

    a->Lock();
    a->Lock();
    b->Lock();
    // A token is either locked or not: one Unlock() undoes both calls of Lock(), so from here only
    // b holds the group.
    a->Unlock();
    EXPECT_TRUE(group.IsLocked());
    b->Release();
    EXPECT_FALSE(group.IsLocked());
    // The group signals its own transitions, not those of its tokens: locked by a, then unlocked
    // by the release of b.
    EXPECT_EQ(changes, 2);

    b->Lock();
    b->Release();
    EXPECT_FALSE(group.IsLocked()) << "a released token must not lock the group";
    // Token a is unlocked by now, so an active lock means one that hasn't been released.
    EXPECT_THAT(group.GetActiveLocks(), ElementsAre(a));

    IntBasedLockGroup other;
    EXPECT_THROW(other.ReleaseLock(*a), std::invalid_argument);
}

class GhostData : public CellObjectData<GhostData> {
public:
    static constexpr std::string_view Name = "Ghost", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A21";
};

/// Object that stays on the board after its death, and keeps the board unstable until it is released.
class Ghost : public CellObject<GhostData> {
public:
    explicit Ghost(const Origin& origin) : CellObject(origin) { Add<StabilityLockOnDie>(); }

protected:
    // Doesn't call the base, so the ghost outlasts Die() and the test can choose the moment of its
    // release.
    void OnDie() override {}
};

class GhostFeature : public CellObjectFeature<GhostFeature, Ghost> {};

class StabilityTest : public testing::Test {
protected:
    StabilityTest() : testBoard(std::vector<std::string_view>{"."}) {
        testBoard.stability.BoardStabilityChanged.Subscribe([this](bool isStable) { changes.push_back(isStable); })
            .Release();
    }

    /// Runs the game until the board is stable. Returns the number of ticks.
    int RunUntilStable() {
        int ticks = 0;
        // The limit of 100 ticks, or 1 s, ends the loop on a board that stays locked; the result
        // of 100 then fails the comparison.
        for (; !testBoard.stability.IsStable() && ticks < 100; ++ticks) testBoard.Run(10);
        return ticks;
    }

    TestBoard testBoard;
    std::vector<bool> changes;
};

TEST_F(StabilityTest, ReturnsSomeTicksAfterTheLastLock) {
    EXPECT_EQ(RunUntilStable(), 2);
    ILockToken* token = testBoard.stability.CreateLock(nullptr);
    EXPECT_TRUE(testBoard.stability.IsStable());

    token->Lock();
    EXPECT_FALSE(testBoard.stability.IsStable()) << "a lock has to end the stability at once";
    token->Unlock();
    EXPECT_EQ(RunUntilStable(), 3);

    token->Lock();
    testBoard.Run(100);
    token->Unlock();
    // Two of the three ticks pass here, so a countdown that merely went on would need just one
    // more.
    testBoard.Run(20);
    token->Lock();
    token->Unlock();
    EXPECT_EQ(RunUntilStable(), 3) << "each lock has to restart the countdown";
    // The second lock of the last round adds no entry, because the board was still unstable when
    // it came.
    EXPECT_THAT(changes, ElementsAre(true, false, true, false, true));
}

TEST(StabilityLockOnDie, LocksTheBoardUntilDestroyedObjectsAreGone) {
    const auto rules = MakeRules();
    rules->Add<StabilityLockOnDieCellObjectComponentFeature>();
    rules->Add<GhostFeature>();
    Game game(rules, MakeLevel({"."}));
    game.Start();
    const auto& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
    ICellObject* ghost = game.Factory().Build(GhostData());
    game.Board().GetCell(CellPosition{0, 0})->Attach(*ghost);
    const auto run = [&](int ticks) {
        for (int i = 0; i < ticks; ++i) game.Tick(DeltaTime(10));
        return stability.IsStable();
    };
    EXPECT_TRUE(run(10));
    ghost->Die();
    EXPECT_FALSE(stability.IsStable());
    EXPECT_FALSE(run(100));
    ghost->Release();
    // The countdown is the same three ticks as after the unlocking of a token.
    EXPECT_FALSE(run(2));
    EXPECT_TRUE(run(1));
}

TEST_F(StabilityTest, LockedFlowsPreventIt) {
    RunUntilStable();
    auto& flow = *testBoard.At(0, 0).GetComponent<IGravityFlowCellComponent>();
    const int start = testBoard.game.CurrentTime().Milliseconds;
    flow.Lock(DeltaTime(300));
    // The shorter lock neither replaces the first nor adds to it: the flow stays locked for 300
    // ms.
    flow.Lock(DeltaTime(200));
    testBoard.Run(290);
    EXPECT_TRUE(flow.IsLocked());
    EXPECT_FALSE(testBoard.stability.IsStable());
    testBoard.Run(10);
    EXPECT_FALSE(flow.IsLocked());
    RunUntilStable();
    // The tick that ends the lock at 300 ms is already the first of the countdown, so two more
    // lead to 320.
    EXPECT_EQ(testBoard.game.CurrentTime().Milliseconds, start + 320);

    const auto lock = std::make_shared<ReleasableLock>();
    flow.Lock(lock);
    testBoard.Run(1000);
    EXPECT_FALSE(testBoard.stability.IsStable());
    lock->Release();
    EXPECT_EQ(RunUntilStable(), 3);

    const auto pin = std::make_shared<ReleasableLock>();
    flow.Pin(pin);
    testBoard.Run(100);
    EXPECT_TRUE(flow.IsLocked());
    EXPECT_TRUE(testBoard.stability.IsStable()) << "a pinned cell counts as being at rest";
}

} // namespace
} // namespace Stones
