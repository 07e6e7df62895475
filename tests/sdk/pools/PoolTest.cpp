/*
 * Checks how a pool lends out copies of a template, takes them back through Restore() and lends
 * them out again. The tests compare addresses to tell a reused copy from a new one, and read the
 * counters in Blot to see which callbacks ran on it. Restore settings belong to a template and
 * last until the pool or that template's group is cleared.
 */
#include "engine/scene/Scenes.h"
#include "sdk/pools/PoolManager.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;
using Engine::Ref;
using Engine::SceneObject;

namespace {

/// Component that counts what the pool does with it. Raise `anySignal` to find out whether it is still subscribed.
struct Blot : Engine::Component, IPoolRestorable {
    // The pool does not reset these counters, so they add up over all uses of one copy. The signal
    // is static and reaches every subscribed Blot, which is why the tests read the counter of a
    // single copy.
    int created = 0, restored = 0, signalCount = 0;
    inline static Base::Signal<> anySignal;

    // Runs again on the same object when a new life begins, and must then subscribe again, because
    // the connections of the former life are gone.
    void Created() override {
        ++created;
        connections += anySignal.Subscribe([this] { ++signalCount; });
    }
    void Restore() override { ++restored; }
};

struct PoolTest : testing::Test {
    TestApplication app;
    std::unique_ptr<SceneObject> prefab = Engine::Scenes::MakeTemplate("blot");
    // Refers to a component inside `prefab`, which must therefore be declared first.
    Blot& blot = prefab->Add<Blot>();
    Pool& pool = PoolManager::Instance().DefaultPool();
};

} // namespace

TEST_F(PoolTest, ReferencesToReturnedCopiesStayValidUnlessANewLifeBegins) {
    for (const bool beginsNewLife : {false, true}) {
        Blot& first = pool.TakeObject(blot);
        const Ref<Blot> held = &first;
        EXPECT_TRUE(first.IsLive());
        EXPECT_EQ(first.Object().Parent(), &PoolManager::Instance().WorkAnchor());

        EXPECT_TRUE(pool.Restore(first, beginsNewLife));
        EXPECT_NE(bool(held), beginsNewLife);
        EXPECT_FALSE(first.IsLive());
        EXPECT_EQ(first.restored, 1);
        Blot::anySignal.Raise();
        // Without a new life the waiting copy still hears the signal, so its count goes from 1
        // here to 2 after reuse. With a new life it goes from 0 to 1.
        EXPECT_EQ(first.signalCount, beginsNewLife ? 0 : 1);
        EXPECT_TRUE(pool.Restore(first, beginsNewLife)) << "a second Restore() must change nothing";
        EXPECT_EQ(first.restored, 1);

        EXPECT_EQ(&pool.TakeObject(blot), &first);
        EXPECT_EQ(first.created, beginsNewLife ? 2 : 1);
        // The address is the same, but a reference from the former life must not come back to life
        // with it.
        EXPECT_NE(bool(held), beginsNewLife);
        Blot::anySignal.Raise();
        EXPECT_EQ(first.signalCount, beginsNewLife ? 1 : 2);
        // Also removes the copy that is still lent out, so the second round starts with a new Blot
        // and counters at zero.
        pool.Clear(true);
    }
    EXPECT_FALSE(pool.Restore(app.scenes.Add("stranger")));
}

TEST_F(PoolTest, KeepsCopiesThatFailToRestore) {
    struct Broken : Engine::Component, IPoolRestorable {
        void Restore() override { throw std::runtime_error("broken"); }
    };
    const auto& broken = prefab->Add<Broken>();
    Broken& copy = pool.TakeObject(broken);
    EXPECT_THROW(pool.Restore(copy), std::runtime_error);
    // The exception reaches the caller, but the copy is back in the pool all the same and is lent
    // out next.
    EXPECT_EQ(&pool.TakeObject(broken), &copy);
}

TEST_F(PoolTest, ReusesCopiesInOrderOfReturnAndClearsThemByGroup) {
    Blot &first = pool.TakeObject(blot), &second = pool.TakeObject(blot), &third = pool.TakeObject(blot);
    pool.SetRestoreComponentsForObject(*prefab, false);
    pool.Restore(second);
    pool.Restore(first);
    EXPECT_EQ(second.restored, 0);
    // `second` was returned before `first`, so it leaves first.
    EXPECT_EQ(&pool.TakeObject(blot), &second);

    pool.Clear(false);
    // Only `first` was waiting. `second` and `third` are lent out, and Clear(false) spares them.
    EXPECT_EQ(pool.CreatedCount(), 2u);
    EXPECT_FALSE(third.IsDestroyed());
    PoolManager::Instance().ClearPool("Pool", true);
    EXPECT_EQ(pool.CreatedCount(), 0u);
    EXPECT_FALSE(pool.Restore(third)) << "a cleared pool must refuse its former copies";
    Blot& next = pool.TakeObject(blot);
    pool.Restore(next);
    EXPECT_EQ(next.restored, 1) << "clearing the pool must also clear the settings of the template";
    pool.SetRestoreComponentsByDefault(false, false);
    pool.Restore(pool.TakeObject(blot));
    EXPECT_EQ(next.restored, 2) << "new defaults must not change templates that the pool knows already";
    PoolManager::Instance().ClearPoolGroup("Pool", *prefab, true);
    Blot& last = pool.TakeObject(blot);
    pool.Restore(last);
    // Clearing the group makes the pool forget the template, which then takes on the new defaults:
    // no Restore() call.
    EXPECT_EQ(last.restored, 0);
    EXPECT_EQ(PoolManager::Instance().GetPool("Pool"), &pool);
    EXPECT_EQ(PoolManager::Instance().GetPool("Other"), nullptr);
}

TEST_F(PoolTest, ReusesPlainObjectsUnchanged) {
    struct Stroke {
        int length = 3;
    };
    const Stroke brush, pencil;
    Stroke &first = pool.TakeObject(brush), &second = pool.TakeObject(brush);
    first.length = 7;
    EXPECT_TRUE(pool.Restore(first) && pool.Restore(first));
    EXPECT_FALSE(pool.Restore(brush)) << "the pool must refuse the template itself";
    // Both templates have equal contents, but copies are grouped by the template object, not by
    // its value.
    EXPECT_NE(&pool.TakeObject(pencil), &first);
    EXPECT_EQ(pool.TakeObject(brush).length, 7);
    EXPECT_EQ(pool.CreatedCount(), 3u);
    pool.Restore(second);
    pool.ClearGroup(brush, false);
    // Of the three copies only `second` was waiting in the group of `brush`. `first` is lent out
    // again, and the copy of `pencil` belongs to another group.
    EXPECT_EQ(pool.CreatedCount(), 2u);
    pool.Clear(true);
    EXPECT_EQ(pool.CreatedCount(), 0u);
}

TEST_F(PoolTest, UnloadedScenesRemoveTheirCopies) {
    auto& scene = app.scenes.Create("room");
    pool.Restore(pool.TakeObject(blot));
    app.scenes.Unload(scene);
    app.RunFrame(0.1);
    EXPECT_EQ(pool.CreatedCount(), 0u);
    // With no copies left, the pool must make a new one instead of handing out the destroyed one.
    EXPECT_TRUE(pool.TakeObject(blot).IsLive());
}
