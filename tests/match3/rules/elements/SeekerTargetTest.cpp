/*
 * Checks how seekers' reservations are counted against the object in a cell, and that an object of
 * several cells behaves as one. The fixture tests follow a crate's reservations until hits, a
 * replaced object, a lost target or a stable board end them. Another manager is then tested with
 * the reservation type set per element, and the last test damages the crate itself.
 */
#include "match3/rules/elements/CellReservation.h"
#include "tests/match3/rules/elements/Things.h"

#include <gtest/gtest.h>

namespace {

using namespace Things;

// The crate at {1, 1} also covers {1, 2}, {2, 2} and {2, 1}. The board has to be declared first,
// since the members below are initialised from it.
struct Reservations : testing::Test {
    TestBoard testBoard;
    RichCellReservationManager manager{testBoard.game};
    Crate& crate = testBoard.Put<Crate>(1, 1, CrateData());
    IRichSeekerTargetCellObjectComponent& target = *crate.GetComponent<IRichSeekerTargetCellObjectComponent>();
};

TEST_F(Reservations, CloseAnObjectThatWillNotTakeMoreHits) {
    EXPECT_EQ(target.Layer(), 2);
    EXPECT_EQ(manager.ReserveCell({1, 1}), &crate);
    EXPECT_NE(manager.ReserveCell({2, 2}), nullptr);
    // Reservations through different cells add up for the one object: layer 2 minus 2 hits is 0.
    // The third one below uses up the last layer and closes all four cells.
    EXPECT_EQ(manager.CalculateReservedLayer(target, 2), 0) << "this has to be the layer after both hits";
    EXPECT_TRUE(manager.IsCanReserve({2, 1}));
    EXPECT_NE(manager.ReserveCell({2, 1}), nullptr);
    for (const CellPosition cell : {CellPosition{1, 1}, {1, 2}, {2, 1}, {2, 2}})
        EXPECT_FALSE(manager.IsCanReserve(cell));
    EXPECT_FALSE(manager.ReserveCell({1, 2}));
    EXPECT_FALSE(manager.IsSimpleReserved({1, 2}));

    crate.Release();
    testBoard.Put(1, 2, 0, {With<IRichSeekerTargetCellObjectComponent>()});
    // The order of these checks matters: IsCanReserve() drops the outdated reservation and so
    // changes the answer of IsNotAvailable().
    EXPECT_TRUE(manager.IsNotAvailable({1, 2})) << "the old reservation counts until the cell is checked";
    EXPECT_TRUE(manager.IsCanReserve({1, 2})) << "the new object in the cell can be reserved";
    EXPECT_FALSE(manager.IsNotAvailable({1, 2}));
    EXPECT_FALSE(manager.IsCanReserve({2, 2})) << "an empty cell can't be reserved";
}

TEST_F(Reservations, EndWithTheirHitsOrWhenTheBoardIsStable) {
    manager.ReserveCell({1, 1});
    manager.ReserveCell({2, 2});
    manager.DamageCell({1, 1});
    EXPECT_TRUE(manager.IsSimpleReserved({1, 1}));
    manager.DamageCell({1, 1});
    EXPECT_FALSE(manager.IsSimpleReserved({1, 1}));
    EXPECT_FALSE(manager.IsSimpleReserved({2, 2})) << "all cells of an object share its reservations";

    int losses = 0;
    Thing& thing = testBoard.Put(4, 4, 0, {With<IRichSeekerTargetCellObjectComponent>()});
    // The callbacks add 1 and 10, so a sum of 11 shows that each ran once and that ReleaseCell()
    // in between did not drop the first.
    manager.ReserveCell({4, 4}, [&] { ++losses; });
    EXPECT_FALSE(manager.IsDead({4, 4}));
    manager.ReleaseCell({4, 4}); // by another seeker
    manager.ReserveCell({4, 4}, [&] { losses += 10; });
    thing.Portal();
    EXPECT_EQ(losses, 11) << "both seekers have to learn that their target is lost";
    EXPECT_TRUE(manager.IsDead({4, 4}));

    // The reservation is made under the lock, so that the board becomes stable only after it.
    auto* stabilityLock = testBoard.stability.CreateLock(nullptr);
    stabilityLock->Lock();
    manager.ReserveCell({2, 1});
    stabilityLock->Unlock();
    testBoard.Settle();
    EXPECT_FALSE(manager.IsSimpleReserved({2, 1}));
}

TEST(CellReservation, DependsOnTheTypeOfTheElement) {
    const auto withType = [](CellReservationType type) {
        return std::make_shared<SeekerTargetFeatureParameter>(SeekerPriorities{.CellReservationType = type});
    };
    Rules rules;
    rules.Box.AddParameter(withType(CellReservationType::HealthBased));
    rules.Crate.AddParameter(withType(CellReservationType::BigObject));
    TestBoard testBoard(rules);
    CellReservationManager manager(testBoard.game);
    testBoard.Put(0, 0, BoxCellObjectData(2));
    manager.ReserveCell({0, 0});
    EXPECT_FALSE(manager.IsReserved({0, 0}));
    manager.ReserveCell({0, 0});
    EXPECT_TRUE(manager.IsReserved({0, 0}));

    testBoard.Put(1, 1, CrateData());
    // {2, 2} itself is only queried. It stays free at 0, 1 and 2 reservations and closes at 3, the
    // crate's health.
    for (const CellPosition cell : {CellPosition{1, 1}, {1, 2}, {2, 1}}) {
        EXPECT_FALSE(manager.IsReserved({2, 2}));
        manager.ReserveCell(cell);
    }
    EXPECT_TRUE(manager.IsReserved({2, 2})) << "an object is reserved when as many seekers fly to it as it has health";
    manager.ReleaseCell({1, 1});
    EXPECT_FALSE(manager.IsReserved({2, 2}));

    testBoard.Put(0, 3, BoxCellObjectData(3));
    for (int hit = 0; hit < 2; ++hit) manager.ReserveCell({0, 3});
    testBoard.At(0, 3).Destroy(*testBoard.At(0, 3).FindTopObject());
    testBoard.Put(0, 3, ThingData());
    // If the two reservations of the box still counted, one release would leave 3 - 1 = 2 and not
    // free the cell.
    manager.ReserveCell({0, 3});
    EXPECT_TRUE(manager.IsReserved({0, 3}));
    manager.ReleaseCell({0, 3});
    EXPECT_FALSE(manager.IsReserved({0, 3})) << "reservations of the old object must not count for the new one";

    manager.ReserveCell({0, 3});
    testBoard.At(0, 3).Destroy(*testBoard.At(0, 3).FindTopObject());
    testBoard.Put(0, 3, BoxCellObjectData(3));
    for (int hit = 0; hit < 2; ++hit) manager.ReserveCell({0, 3});
    manager.ReleaseCell({0, 3});
    EXPECT_FALSE(manager.IsReserved({0, 3})) << "one release has to end the reservation";

    Rules rulesWithUnknownType;
    rulesWithUnknownType.Box.AddParameter(withType(static_cast<CellReservationType>(3)));
    TestBoard otherBoard(rulesWithUnknownType);
    otherBoard.Put(0, 0, BoxCellObjectData(2));
    EXPECT_THROW(CellReservationManager(otherBoard.game).ReserveCell({0, 0}), std::out_of_range);
}

TEST(WideElement, IsOneObjectInSeveralCells) {
    TestBoard testBoard;
    Crate& crate = testBoard.Put<Crate>(1, 1, CrateData());
    auto& health = *crate.GetComponent<IHealthCellObjectComponent>();
    const Damage blast(testBoard.game, DamageType::Explosion, 1);
    int hits = 0;
    // The same Damage goes over 16 cells, four of them the crate's, yet costs it one health: 3
    // becomes 2.
    for (int x = 0; x < 4; ++x)
        for (int y = 0; y < 4; ++y) hits += Hit(&testBoard.At(x, y), blast);
    EXPECT_EQ(hits, 1);
    EXPECT_EQ(health.Health(), 2);
    EXPECT_EQ(crate.GetComponent<IRichSeekerTargetCellObjectComponent>()->Layer(), 1);

    const auto& flow = *testBoard.At(2, 2).GetComponent<IGravityFlowCellComponent>();
    EXPECT_TRUE(flow.IsPinned());
    ICellObject& intruder = *testBoard.game.Factory().Build(ThingData());
    EXPECT_FALSE(testBoard.At(2, 2).CanAttach(intruder));
    EXPECT_TRUE(testBoard.At(3, 3).CanAttach(intruder));
    // A second crate at {0, 0} would also need {1, 1}, which is taken.
    EXPECT_FALSE(testBoard.At(0, 0).CanAttach(*testBoard.game.Factory().Build(CrateData())));

    while (!crate.IsDead()) testBoard.Hit(2, 2, DamageType::Explosion);
    // The dead crate holds its cells for its DeathDuration of 150: they are still pinned after 140
    // and free after 140 + 10.
    testBoard.Run(140);
    EXPECT_TRUE(flow.IsPinned());
    testBoard.Run(10);
    EXPECT_TRUE(crate.IsReleased());
    EXPECT_FALSE(flow.IsPinned());
    EXPECT_TRUE(testBoard.At(2, 2).CanAttach(intruder));
}

} // namespace
