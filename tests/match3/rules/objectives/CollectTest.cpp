/*
 * Kills pieces and queues locks on a small simulated board to check who collects a removed piece
 * and how long equal pieces wait before leaving. The fixture registers stub collectors and locks
 * with the board's collect component, and the tests read the stubs' counters and the locks'
 * validity. Time passes only through the player's runs, so the order of registering, killing and
 * running decides each result.
 */
#include "match3/rules/objectives/Collect.h"

#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre;

class TestCollector final : public IPriorityCollectObject {
public:
    explicit TestCollector(int priority, bool isOpen = true) : priority(priority), isOpen(isOpen) {}

    int UpdatePriority() const override { return priority; }
    const IEntity* GetObserver() const override { return nullptr; }
    bool IsNeedCollect(const IEntityData&) const override { return isOpen; }
    bool TryCollectCellObject(ICellObject&) override {
        Collected += isOpen;
        return isOpen;
    }

    int Collected = 0;

private:
    const int priority;
    const bool isOpen;
};

class CollectTest : public testing::Test {
protected:
    // Queues one more piece of the colour. The caller keeps the shared lock to see when the
    // component lets the piece go.
    std::shared_ptr<ReleasableLock> Lock(ColorEnum color = ColorEnum::Red) {
        auto lock = std::make_shared<ReleasableLock>();
        collect.RegisterCollectLock(std::make_shared<ChipCellObjectData>(color), lock);
        return lock;
    }
    int Delay() const { return collect.GetDelay(ChipCellObjectData(ColorEnum::Red)); }

    Player player{std::vector<std::string>{"rgr"}};
    ICollectBoardComponent& collect = *player.board.GetComponent<ICollectBoardComponent>();
};

TEST_F(CollectTest, GivesEachPieceToTheFirstCollectorThatWantsIt) {
    TestCollector closed(3, false), best(2), second(1);
    // Registration order differs from priority order: closed has the highest priority, 3, but
    // refuses, so best with 2 comes before second with 1.
    for (TestCollector* collector : {&second, &closed, &best}) collect.Register(*collector);
    EXPECT_EQ(collect.TryCollect(ChipCellObjectData(ColorEnum::Red)), &best);
    player.At(0, 0).FindTopObject()->Die();
    collect.Unregister(best);
    player.At(1, 0).FindTopObject()->Die();
    EXPECT_EQ(best.Collected, 1);
    EXPECT_EQ(second.Collected, 1);
}

TEST_F(CollectTest, EqualPiecesLeaveOneAfterAnother) {
    EXPECT_FALSE(Lock()->IsValid()) << "without a goal for it, the piece must not wait";
    TestCollector collector(1);
    collect.Register(collector);

    std::vector<std::shared_ptr<ReleasableLock>> locks;
    locks.push_back(Lock());
    std::vector<int> shortenedDelays; // of the first piece
    std::vector<int> delays{
        collect.GetDelay(ChipCellObjectData(ColorEnum::Red), [&](int delay) { shortenedDelays.push_back(delay); })};
    for (int i = 1; i < 8; ++i) {
        locks.push_back(Lock());
        delays.push_back(Delay());
    }
    EXPECT_THAT(delays, ElementsAre(100, 200, 300, 400, 500, 570, 630, 680));
    // The first piece was told 100 at first; the callback then moves its departure forward in
    // steps of 5.
    EXPECT_THAT(shortenedDelays, ElementsAre(95, 90, 85));
    const auto blueLock = Lock(ColorEnum::Blue);

    const auto waiting = [&] { return std::ranges::count_if(locks, [](auto& lock) { return lock->IsValid(); }); };
    player.Run(90);
    EXPECT_EQ(waiting(), 8);
    EXPECT_TRUE(blueLock->IsValid());
    // After 100 ms one red piece has left. The blue one leaves too, since it doesn't queue behind
    // the eight reds.
    player.Run(10);
    EXPECT_EQ(waiting(), 7);
    EXPECT_FALSE(blueLock->IsValid());
    player.Run(90);
    EXPECT_EQ(waiting(), 6);
    player.Run(10);
    EXPECT_EQ(Delay(), 0) << "the old group takes no more pieces, so a new one must not wait";
    player.Run(1000);
    EXPECT_EQ(waiting(), 0);
}

} // namespace
} // namespace Play
