#include "tests/match3/rules/elements/Things.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using namespace Things;
using testing::ElementsAre;

TEST(Explosion, SpreadsOutwardsAndKeepsTheBoardUnstable) {
    Table table;
    table.Settle();
    const int start = table.game.CurrentTime().Milliseconds;
    std::string rows = "...../...../...../...../....."; // the tenth of a second in which each cell is hit
    Base::Connections connections;
    for (Cell& cell : table.game.Board().AllCells())
        connections += cell.GetComponent<IHealthCellComponent>()->DamageReceived.Subscribe([&](const Damage& hit) {
            const int time = (table.game.CurrentTime().Milliseconds - start) / 100;
            const auto [x, y] = cell.Position();
            rows[static_cast<std::size_t>(x + 6 * (4 - y))] = static_cast<char>('0' + time);
            EXPECT_EQ(hit.Type, time < 2 ? DamageType::Explosion : DamageType::ExplosionSibling);
            EXPECT_EQ(hit.Inflictor.Damaged->size(), time == 0 ? 1u : time == 1 ? 8u : 12u);
        });

    Thing& bomb = table.Put(0, 4, 0, {With<IExplosionComponent>()});
    auto& explosion = *bomb.GetComponent<IExplosionComponent>();
    explosion.Launch({.Pattern = Offsets2D::FromSquare(1),
                      .TimePerCell = DeltaTime(100),
                      .ReleaseDelay = DeltaTime(50),
                      .Center = &table.At(2, 2)});
    table.Run(240);
    EXPECT_EQ(rows, ".222./21112/21012/21112/.222.");
    const auto& flow = *table.At(2, 2).GetComponent<IGravityFlowCellComponent>();
    EXPECT_TRUE(flow.IsLocked());
    EXPECT_FALSE(table.stability.IsStable());
    EXPECT_FALSE(explosion.IsDone());

    table.Run(10);
    EXPECT_TRUE(explosion.IsDone());
    EXPECT_FALSE(flow.IsLocked());
    EXPECT_LT(table.Settle(), 1000);
}

TEST(Explosion, SkipsObjectsAlreadyHitAndEndsWithItsOwner) {
    Table table;
    DamageOnceAoeDamageContext context;
    context.RegisterDamageTo(table.At(2, 1));
    Thing& target = table.Put(2, 1, 0, {With<IHealthCellObjectComponent>(1, DamageApplicator())});
    Thing& bomb = table.Put(1, 1, 0, {With<IExplosionComponent>()});
    bomb.GetComponent<IExplosionComponent>()->Launch(
        {.Pattern = Offsets2D::FromSquare(1),
         .ReleaseDelay = DeltaTime(1000),
         .DamageContext = &context,
         .OnCellDamage = [&](Cell& cell) { context.RegisterDamageTo(cell); }});
    table.Run(20);
    EXPECT_FALSE(target.IsDead());
    EXPECT_FALSE(context.CanDamage(table.At(1, 1)));
    EXPECT_TRUE(table.At(1, 1).GetComponent<IGravityFlowCellComponent>()->IsLocked());
    bomb.Release();
    EXPECT_FALSE(table.At(1, 1).GetComponent<IGravityFlowCellComponent>()->IsLocked());
}

TEST(Projectile, ReportsEachCellItPasses) {
    ProjectileCellObjectComponentData data;
    data.Direction = Direction::Right;
    data.Lifetime = DeltaTime(250);
    data.DamageSpeed = 20;
    data.ShakeDelay = DeltaTime(120);
    data.ShakeSpeed = 10;
    data.OffsetSpeed = 10;
    Table table;
    Thing& bullet = table.Put(1, 3, 0, {With<IProjectileCellObjectComponent>(data), With<IMoveCellObjectComponent>()});
    auto& projectile = *bullet.GetComponent<IProjectileCellObjectComponent>();
    std::vector<int> hits, shakes;
    int ends = 0;
    const auto a = projectile.Damage.Subscribe([&](CellPosition cell) { hits.push_back(cell.X); });
    const auto b = projectile.Shake.Subscribe([&](CellPosition cell) { shakes.push_back(cell.X); });
    const auto c = projectile.Timeout.Subscribe([&] { ++ends; });

    projectile.SetEnabled(false);
    table.game.Tick(DeltaTime(100));
    EXPECT_TRUE(hits.empty());
    projectile.SetEnabled(true);
    table.game.Tick(DeltaTime(100));
    EXPECT_THAT(hits, ElementsAre(1, 2, 3));
    EXPECT_TRUE(shakes.empty());
    EXPECT_EQ(bullet.GetComponent<IMoveCellObjectComponent>()->Offset(), FixedVector2(1, 0));
    EXPECT_TRUE(table.At(3, 3).GetComponent<IGravityFlowCellComponent>()->IsLocked());
    table.game.Tick(DeltaTime(100));
    EXPECT_THAT(hits, ElementsAre(1, 2, 3, 4, 5)) << "the projectile has to fly on beyond the board";
    EXPECT_THAT(shakes, ElementsAre(1));
    EXPECT_EQ(ends, 0);
    table.game.Tick(DeltaTime(100)); // only 50 ms of its lifetime are left
    table.game.Tick(DeltaTime(100));
    EXPECT_THAT(hits, ElementsAre(1, 2, 3, 4, 5, 6));
    EXPECT_THAT(shakes, ElementsAre(1, 2));
    EXPECT_EQ(ends, 1);
}

TEST(Shake, PassesDownACellToTheFirstBlockingObject) {
    for (const bool isBlocking : {false, true}) {
        Rules rules;
        rules.Box.AddParameter(std::make_shared<ShakableParameter>(isBlocking, true));
        Table table(rules);
        Thing& below = table.Put(1, 1, 1, {With<IShakableCellObjectComponent>()});
        IBoxCellObject& box = table.Put<IBoxCellObject>(1, 1, BoxCellObjectData());
        Thing& above = table.Put(1, 1, 20, {With<IShakableCellObjectComponent>()});

        std::vector<std::pair<const ICellObject*, const ICellObject*>> shaken; // with the master it is told of
        Base::Connections connections;
        for (const ICellObject* object :
             {static_cast<ICellObject*>(&below), static_cast<ICellObject*>(&box), static_cast<ICellObject*>(&above)})
            connections += object->GetComponent<IShakableCellObjectComponent>()->Shaked.Subscribe(
                [&, object](const ShakeInfo& shake) { shaken.emplace_back(object, shake.MasterObject); });

        auto& cell = *table.At(1, 1).GetComponent<IShakerCellComponent>();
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
