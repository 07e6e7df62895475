/*
 * Runs explosions, projectiles and shakes on a test board and checks when, and in which order,
 * they reach cells and objects. The first two start from a component of an object and advance with
 * the game time, so the tests step the clock and look at the signals and gravity locks between the
 * steps. A shake starts from a component of the cell and passes through its objects within one
 * call.
 */
#include "tests/match3/rules/elements/Things.h"

#include <gmock/gmock.h>

namespace {

using namespace Things;
using testing::ElementsAre;

TEST(Explosion, SpreadsOutwardsAndKeepsTheBoardUnstable) {
    TestBoard testBoard;
    testBoard.Settle();
    const int start = testBoard.game.CurrentTime().Milliseconds;
    std::string rows = "...../...../...../...../....."; // the tenth of a second in which each cell is hit
    Base::Connections connections;
    for (Cell& cell : testBoard.game.Board().AllCells())
        connections += cell.GetComponent<IHealthCellComponent>()->DamageReceived.Subscribe([&](const Damage& hit) {
            const int time = (testBoard.game.CurrentTime().Milliseconds - start) / 100;
            const auto [x, y] = cell.Position();
            // The rows are written from the top (y = 4) down, and the slash after each five cells
            // makes the stride 6. Cell (2, 2) is therefore character 2 + 6 * 2 = 14, the middle of
            // the string. A cell that is not hit keeps its dot, and one that is hit again shows
            // the later time.
            rows[static_cast<std::size_t>(x + 6 * (4 - y))] = static_cast<char>('0' + time);
            // The 3 x 3 pattern is used up after two waves: the centre at 0 ms and its 8
            // neighbours at 100 ms. The 12 cells that share a side with the square follow at 200
            // ms with the sibling type, and the corners of the board stay untouched.
            EXPECT_EQ(hit.Type, time < 2 ? DamageType::Explosion : DamageType::ExplosionSibling);
            // The number of cells that the same wave hits.
            EXPECT_EQ(hit.Inflictor.Damaged->size(), time == 0 ? 1u : time == 1 ? 8u : 12u);
        });

    // The bomb stands in a corner that the blast does not reach. The waves must therefore count
    // from the Center given at the launch, not from the cell of the owner.
    Thing& bomb = testBoard.Put(0, 4, 0, {With<IExplosionComponent>()});
    auto& explosion = *bomb.GetComponent<IExplosionComponent>();
    explosion.Launch({.Pattern = Offsets2D::FromSquare(1),
                      .TimePerCell = DeltaTime(100),
                      .ReleaseDelay = DeltaTime(50),
                      .Center = &testBoard.At(2, 2)});
    // The last wave comes at 200 ms and the release delay adds 50 ms. At 240 ms the cells must
    // still be locked, and 10 ms later the explosion is over.
    testBoard.Run(240);
    EXPECT_EQ(rows, ".222./21112/21012/21112/.222.");
    const auto& flow = *testBoard.At(2, 2).GetComponent<IGravityFlowCellComponent>();
    EXPECT_TRUE(flow.IsLocked());
    EXPECT_FALSE(testBoard.stability.IsStable());
    EXPECT_FALSE(explosion.IsDone());

    testBoard.Run(10);
    EXPECT_TRUE(explosion.IsDone());
    EXPECT_FALSE(flow.IsLocked());
    EXPECT_LT(testBoard.Settle(), 1000);
}

TEST(Explosion, SkipsObjectsAlreadyHitAndEndsWithItsOwner) {
    TestBoard testBoard;
    DamageOnceAoeDamageContext context;
    // Marks the cell as hit before the launch. The target there has a health of 1, so it survives
    // only if the explosion asks the context first.
    context.RegisterDamageTo(testBoard.At(2, 1));
    Thing& target = testBoard.Put(2, 1, 0, {With<IHealthCellObjectComponent>(1, DamageApplicator())});
    Thing& bomb = testBoard.Put(1, 1, 0, {With<IExplosionComponent>()});
    bomb.GetComponent<IExplosionComponent>()->Launch(
        {.Pattern = Offsets2D::FromSquare(1),
         .ReleaseDelay = DeltaTime(1000),
         .DamageContext = &context,
         .OnCellDamage = [&](Cell& cell) { context.RegisterDamageTo(cell); }});
    testBoard.Run(20);
    EXPECT_FALSE(target.IsDead());
    EXPECT_FALSE(context.CanDamage(testBoard.At(1, 1)));
    EXPECT_TRUE(testBoard.At(1, 1).GetComponent<IGravityFlowCellComponent>()->IsLocked());
    // Just 20 of the 1000 ms of release delay have passed, so it is the release of the owner that
    // must free the cell.
    bomb.Release();
    EXPECT_FALSE(testBoard.At(1, 1).GetComponent<IGravityFlowCellComponent>()->IsLocked());
}

TEST(Projectile, ReportsEachCellItPasses) {
    ProjectileCellObjectComponentData data;
    data.Direction = Direction::Right;
    data.Lifetime = DeltaTime(250);
    data.DamageSpeed = 20;
    data.ShakeDelay = DeltaTime(120);
    data.ShakeSpeed = 10;
    data.OffsetSpeed = 10;
    TestBoard testBoard;
    Thing& bullet =
        testBoard.Put(1, 3, 0, {With<IProjectileCellObjectComponent>(data), With<IMoveCellObjectComponent>()});
    auto& projectile = *bullet.GetComponent<IProjectileCellObjectComponent>();
    std::vector<int> hits, shakes;
    int ends = 0;
    const auto a = projectile.Damage.Subscribe([&](CellPosition cell) { hits.push_back(cell.X); });
    const auto b = projectile.Shake.Subscribe([&](CellPosition cell) { shakes.push_back(cell.X); });
    const auto c = projectile.Timeout.Subscribe([&] { ++ends; });

    // The time spent disabled must not count towards the lifetime: the 250 ms are used up by the
    // enabled ticks alone, as 100 + 100 + 50.
    projectile.SetEnabled(false);
    testBoard.game.Tick(DeltaTime(100));
    EXPECT_TRUE(hits.empty());
    projectile.SetEnabled(true);
    testBoard.game.Tick(DeltaTime(100));
    // At 20 cells per second, 100 ms carry the damage two cells on from its start at x = 1. The
    // start cell itself is reported too.
    EXPECT_THAT(hits, ElementsAre(1, 2, 3));
    EXPECT_TRUE(shakes.empty());
    EXPECT_EQ(bullet.GetComponent<IMoveCellObjectComponent>()->Offset(), FixedVector2(1, 0));
    EXPECT_TRUE(testBoard.At(3, 3).GetComponent<IGravityFlowCellComponent>()->IsLocked());
    testBoard.game.Tick(DeltaTime(100));
    EXPECT_THAT(hits, ElementsAre(1, 2, 3, 4, 5)) << "the projectile has to fly on beyond the board";
    // The shake has its own clock: after 200 ms it has been under way for 80 ms, or 0.8 cells at
    // speed 10, and is still in the first cell. At 250 ms it has covered 1.3 cells and so reaches
    // x = 2.
    EXPECT_THAT(shakes, ElementsAre(1));
    EXPECT_EQ(ends, 0);
    testBoard.game.Tick(DeltaTime(100)); // only 50 ms of its lifetime are left
    testBoard.game.Tick(DeltaTime(100));
    EXPECT_THAT(hits, ElementsAre(1, 2, 3, 4, 5, 6));
    EXPECT_THAT(shakes, ElementsAre(1, 2));
    EXPECT_EQ(ends, 1);
}

TEST(Shake, PassesDownACellToTheFirstBlockingObject) {
    for (const bool isBlocking : {false, true}) {
        Rules rules;
        rules.Box.AddParameter(std::make_shared<ShakableParameter>(isBlocking, true));
        TestBoard testBoard(rules);
        Thing& below = testBoard.Put(1, 1, 1, {With<IShakableCellObjectComponent>()});
        IBoxCellObject& box = testBoard.Put<IBoxCellObject>(1, 1, BoxCellObjectData());
        Thing& above = testBoard.Put(1, 1, 20, {With<IShakableCellObjectComponent>()});

        std::vector<std::pair<const ICellObject*, const ICellObject*>> shaken; // with the master that the signal names
        Base::Connections connections;
        // The casts give the list a single element type, which a braced list in a range-based for
        // needs. The objects were put into the cell from the bottom up, so the expected order,
        // from the top down, cannot come from the order of insertion.
        for (const ICellObject* object :
             {static_cast<ICellObject*>(&below), static_cast<ICellObject*>(&box), static_cast<ICellObject*>(&above)})
            connections += object->GetComponent<IShakableCellObjectComponent>()->Shaked.Subscribe(
                [&, object](const ShakeInfo& shake) { shaken.emplace_back(object, shake.MasterObject); });

        auto& cell = *testBoard.At(1, 1).GetComponent<IShakerCellComponent>();
        EXPECT_TRUE(cell.HasMaster());
        cell.Shake({});
        if (isBlocking)
            EXPECT_THAT(shaken, ElementsAre(std::pair(&above, nullptr), std::pair(&box, nullptr)));
        else
            EXPECT_THAT(shaken,
                        ElementsAre(std::pair(&above, nullptr), std::pair(&box, nullptr), std::pair(&below, &box)));
    }
}

} // namespace
