/*
 * Tests the object pools, old and new, together with two small registries: components listed by
 * type and callbacks kept by key. Most tests take a copy of one template, give it back and take it
 * again, then compare addresses to see whether the same object was reused. Counters and strings in
 * the test components record what a copy was told. A returned copy still exists in memory but
 * isn't live, and the tests rely on that when they look at it after its return.
 */
#include "engine/scene/Scenes.h"
#include "sdk/pools/CallbackCache.h"
#include "sdk/pools/ObjectPool.h"
#include "sdk/pools/ObjectPoolController.h"
#include "sdk/pools/PoolManager.h"
#include "sdk/pools/RegisteredComponent.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;
using Engine::Ref;
using Engine::SceneObject;

namespace {

// Counts what happens to a copy over all its lives, since the counters aren't reset when it is
// returned.
struct Blot : Engine::Component, IPoolRestorable {
    int created = 0, restored = 0, heard = 0;
    inline static Base::Signal<> rain;

    void Created() override {
        ++created;
        // Made anew in every life. The connection has to end with that life, or a reused copy
        // would hear each rain twice.
        connections += rain.Subscribe([this] { ++heard; });
    }
    void Restore() override { ++restored; }
};

struct PoolTest : testing::Test {
    TestApplication app;
    // Must stay ahead of `blot`, which is initialized from it.
    std::unique_ptr<SceneObject> prefab = Engine::Scenes::MakeTemplate("blot");
    Blot& blot = prefab->Add<Blot>();
    Pool& pool = PoolManager::Instance().DefaultPool();
};

} // namespace

TEST_F(PoolTest, AReturnedCopyBeginsANewLife) {
    Blot& first = pool.TakeObject(blot);
    const Ref<Blot> held = &first;
    EXPECT_TRUE(first.IsLive());
    EXPECT_EQ(first.Object().Parent(), &PoolManager::Instance().WorkAnchor());

    EXPECT_TRUE(pool.Restore(first));
    // A reference belongs to one life of the copy. It becomes empty on return and stays empty when
    // the same object is taken again.
    EXPECT_FALSE(held);
    EXPECT_FALSE(first.IsLive());
    EXPECT_EQ(first.restored, 1);
    Blot::rain.Raise();
    EXPECT_EQ(first.heard, 0);
    EXPECT_TRUE(pool.Restore(first)) << "a second time changes nothing";
    EXPECT_EQ(first.restored, 1);

    EXPECT_EQ(&pool.TakeObject(blot), &first);
    // Created() runs at the beginning of each life, not once per object.
    EXPECT_EQ(first.created, 2);
    EXPECT_FALSE(held);
    Blot::rain.Raise();
    EXPECT_EQ(first.heard, 1);
    // An object that didn't come from the pool is refused.
    EXPECT_FALSE(pool.Restore(app.scenes.Add("stranger")));
}

TEST_F(PoolTest, CopiesAreHandedOutInTheOrderOfTheirReturnAndClearedByGroup) {
    Blot &one = pool.TakeObject(blot), &two = pool.TakeObject(blot), &three = pool.TakeObject(blot);
    // From here on, returning a copy of this template doesn't call Restore() on its components.
    pool.SetRestoreComponentsForObject(*prefab, false);
    pool.Restore(two);
    pool.Restore(one);
    EXPECT_EQ(two.restored, 0);
    // `two` was returned first and so is taken first.
    EXPECT_EQ(&pool.TakeObject(blot), &two);

    // Removes just the copies that wait in the pool. Of three, `one` is waiting while `two` and
    // `three` are in use, so 2 remain.
    pool.Clear(false);
    EXPECT_EQ(pool.CreatedCount(), 2u);
    EXPECT_FALSE(three.IsDestroyed());
    // With true the copies in use go as well, but the pool itself can still be found by its name.
    PoolManager::Instance().ClearPool("Pool", true);
    EXPECT_EQ(pool.CreatedCount(), 0u);
    EXPECT_EQ(PoolManager::Instance().GetPool("Pool"), &pool);
    EXPECT_EQ(PoolManager::Instance().GetPool("Other"), nullptr);
}

TEST_F(PoolTest, AnEndedSceneTakesItsCopiesAlong) {
    auto& scene = app.scenes.Create("room");
    // The copy lies unused in the pool when its scene ends. The pool has to forget it, or the next
    // TakeObject would hand out a destroyed object.
    pool.Restore(pool.TakeObject(blot));
    app.scenes.Unload(scene);
    app.RunFrame(0.1);
    EXPECT_EQ(pool.CreatedCount(), 0u);
    EXPECT_TRUE(pool.TakeObject(blot).IsLive());
}

TEST_F(PoolTest, TemplatesSayHowManyOfTheirCopiesArePooled) {
    auto& poolable = prefab->Add<PoolableObject>();
    // With a limit of 1 the preloaded copy is the only pooled one. The second Instantiate goes
    // beyond the limit and gives an ordinary object without PoolableObject.
    poolable.maxPoolSize = 1;
    poolable.preloadCount = 1;
    ObjectPoolController::Preload(*prefab);
    const Engine::Pose pose{{1, 2, 3}, {}};
    SceneObject& pooled = ObjectPoolController::Instantiate(*prefab, &pose);
    EXPECT_EQ(pooled.Position(), Base::Vector3(1, 2, 3));
    SceneObject& ordinary = ObjectPoolController::Instantiate(*prefab);
    EXPECT_EQ(ordinary.Get<PoolableObject>(), nullptr);
    EXPECT_EQ(pooled.Get<PoolableObject>()->GetAllPoolableObjectsOfMyKind(true).size(), 1u);

    // What is destroyed with a pooled copy below it gives that back.
    const Ref<SceneObject> held = &pooled;
    pooled.SetParent(&ordinary, Engine::Keep::World);
    ObjectPoolController::Destroy(ordinary);
    EXPECT_TRUE(ordinary.IsDestroyed());
    EXPECT_FALSE(held);
    // Lets the destruction of the parent run its course before the pooled copy is asked for again.
    app.RunFrame(0.1);
    EXPECT_EQ(&ObjectPoolController::Instantiate(*prefab), &pooled);
    // Returns how many copies were given back, here the single one in use.
    EXPECT_EQ(pooled.Get<PoolableObject>()->DeactivateAllPoolableObjectsOfMyKind(), 1);
    EXPECT_FALSE(pooled.IsLive());
}

TEST_F(PoolTest, OlderPoolsTellTheirCopies) {
    struct Listener : Engine::Component, Obsolete::IPoolCallback {
        std::string heard;
        void OnCreateFromPool() override { heard += "create "; }
        void OnPop() override { heard += "pop "; }
        void OnReturnToPool() override { heard += "return "; }
        void OnPush() override { heard += "push "; }
    };
    prefab->Add<Listener>();
    SceneObject& copy = Obsolete::ObjectPoolHelper::Clone(*prefab, true);
    EXPECT_EQ(copy.Name(), "blot");
    EXPECT_EQ(Obsolete::PoolManager::Instance()->FindPool(*prefab)->Object().Name(), "blotPool");
    Obsolete::ObjectPoolHelper::ReturnToPool(copy);
    // The second return changes nothing, so "return push " is heard once.
    Obsolete::ObjectPoolHelper::ReturnToPool(copy);
    EXPECT_EQ(copy.Get<Listener>()->heard, "create pop return push ");
    EXPECT_FALSE(copy.IsLive());
    EXPECT_EQ(&Obsolete::ObjectPoolHelper::Clone(*prefab, true), &copy);

    // Made without a pool, so returning it destroys it.
    SceneObject& plain = Obsolete::ObjectPoolHelper::Clone(*prefab, false);
    Obsolete::ObjectPoolHelper::ReturnToPool(plain);
    EXPECT_TRUE(plain.IsDestroyed());

    SceneObject& holder = app.scenes.Add("placed");
    // Inactive while its fields are set, so that the pool wakes up with its template and count in
    // place.
    holder.SetActive(false);
    auto& placed = holder.Add<Obsolete::ObjectPool>();
    placed.prefab = prefab.get();
    placed.preInstantiateCount = 2;
    holder.SetActive(true);
    app.RunFrame(0.1);
    EXPECT_EQ(placed.GetObjectsCount(), 2u);
    EXPECT_TRUE(placed.Pop());
    EXPECT_TRUE(placed.Pop());
    // Both prepared copies are out, and this pool gives null instead of making a third.
    EXPECT_FALSE(placed.Pop()) << "it does not extend itself";
}

TEST_F(PoolTest, RegisteredComponentsAreListedWhileTheyLive) {
    struct Lamp : RegisteredComponent {};
    struct RedLamp : Lamp {};
    app.scenes.Add("lamp").Add<Lamp>();
    SceneObject& red = app.scenes.Add("red");
    red.Add<RedLamp>();
    // A type's count includes the types derived from it: the plain lamp and the red one make 2.
    EXPECT_EQ(RegisteredComponentController::InstanceCountOfType<Lamp>(), 2u);
    EXPECT_EQ(RegisteredComponentController::InstanceCountOfType<RedLamp>(), 1u);
    red.Destroy();
    // The destroyed component leaves the list at once, without a frame in between.
    EXPECT_EQ(RegisteredComponentController::InstanceCountOfType<Lamp>(), 1u);
}

TEST(CallbackCache, CallsOnceInOrder) {
    CallbackCache<int> cache;
    std::string heard;
    // Only the addresses matter: they tell the two owners of callbacks apart.
    const int a = 0, b = 0;
    cache.AddCallback("key", &a, [&](int n) { heard += "a" + std::to_string(n); });
    cache.AddCallback("key", &b, [&](int n) {
        heard += "b" + std::to_string(n);
        // Added during a call, so it is kept for the next one. If it ran at once, "later" would
        // already follow "b1".
        cache.AddCallback("key", &b, [&](int) { heard += "later"; });
    });
    EXPECT_TRUE(cache.Call("key", 1));
    EXPECT_EQ(heard, "a1b1");
    EXPECT_TRUE(cache.Call("key", 2));
    EXPECT_EQ(heard, "a1b1later");
    // Each callback is used up by its call, so the third finds none and returns false.
    EXPECT_FALSE(cache.Call("key", 3));
}
