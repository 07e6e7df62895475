/*
 * Tests two ways to reuse copies of a template: pools that PoolManager finds for ObjectPoolHelper,
 * and ObjectPoolController, which takes its settings from a PoolableObject on the template. The
 * tests take a copy, give it back, take another and compare addresses to see whether the same
 * object returned. Listener and Witness append a mark to a string at each callback, so one
 * comparison checks both which events came and their order. Witness::calls is static and keeps its
 * content between copies and tests, so it has to be cleared before use.
 */
#include "spare/sdk/pools/ObsoletePool.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/RegisterObsolete.h"
#include "spare/sdk/pools/ObjectPoolController.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;
using Engine::SceneObject;

namespace {

// Each copy has a string of its own, so the events of an object can be told apart from those of
// its child.
struct Listener : Engine::Component, Obsolete::IPoolCallback {
    std::string calls;
    void OnCreateFromPool() override { calls += "C"; }
    void OnReturnToPool() override { calls += "R"; }
    void OnPop() override { calls += "+"; }
    void OnPush() override { calls += "-"; }
};

struct Spark : HelperClasses::RegisteredComponent {};

/// Stores its position at the time of Created(), and the events of its pool.
struct Witness : Engine::Component, HelperClasses::IPoolableListener {
    inline static std::string calls;
    Base::Vector3 initialPosition;
    HelperClasses::PoolableReference<Witness> self;

    // Runs again when an idle copy is reused with the default message settings, so position and
    // reference are renewed for each use.
    void Created() override {
        initialPosition = Object().Position();
        self.Set(this, true);
    }
    void OnPoolableInstanceAwake() override { calls += "new "; }
    void OnPoolableInstanceDestroy() override { calls += "gone "; }
    void OnPoolableObjectActivated() override { calls += "work "; }
    void OnPoolableObjectDeactivated() override { calls += "rest "; }
};

} // namespace

TEST(ObsoletePool, ReusesTheLastReturnedCopyUnchanged) {
    using namespace Obsolete;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("star");
    prefab->Add<Listener>();
    prefab->AddChild("ray").Add<Listener>();

    SceneObject& star = ObjectPoolHelper::Clone(*prefab, true);
    const Engine::Ref<SceneObject> held = &star;
    EXPECT_EQ(star.Name(), "star");
    const ObjectPool* pool = PoolManager::Instance()->FindPool(*prefab);
    ASSERT_TRUE(pool);
    EXPECT_EQ(pool->Object().Name(), "starPool");

    // Cleared on the star alone: its record then begins with the return, while that of the ray
    // still shows the "C" of the first Clone(). The ray gets no "+" or "-", because those two go
    // to the root of the copy.
    star.Get<Listener>()->calls.clear();
    // The second return must change nothing. Otherwise the record would be "R-R-", or the pool
    // would count the same star twice and could hand it out to two users.
    for (int i = 0; i < 2; ++i) ObjectPoolHelper::ReturnToPool(star);
    EXPECT_EQ(star.Get<Listener>()->calls, "R-");
    EXPECT_EQ(star.FindChild("ray")->Get<Listener>()->calls, "CR");
    EXPECT_FALSE(star.IsActive());
    EXPECT_EQ(star.Position(), Base::Vector3(0, 0, -1000));
    EXPECT_EQ(pool->GetObjectsCount(), 1u);

    const SceneObject* prepared = nullptr;
    // A reused copy passes through the callback as well, so callers can prepare new and old copies
    // in the same way.
    EXPECT_EQ(&ObjectPoolHelper::Clone(*prefab, true, [&](SceneObject& copy) { prepared = &copy; }), &star);
    EXPECT_EQ(prepared, &star);
    EXPECT_EQ(star.Get<Listener>()->calls, "R-C+");
    EXPECT_TRUE(held);

    SceneObject& stranger = app.scenes.Add("stranger");
    // An object that came from no pool is destroyed instead of being kept.
    ObjectPoolHelper::ReturnToPool(stranger);
    EXPECT_TRUE(stranger.IsDestroyed());
}

TEST(ObsoletePool, CanBePlacedInAScene) {
    using namespace Obsolete;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("star");
    auto& manager = app.scenes.Add("pools");
    // The tree stays inactive until the prefabs and the count are set, so that the pools start
    // with complete settings.
    manager.SetActive(false);
    auto& pool = manager.AddChild("first").Add<ObjectPool>();
    auto& duplicate = manager.AddChild("second").Add<ObjectPool>();
    pool.prefab = duplicate.prefab = prefab.get();
    pool.preInstantiateCount = 3;
    manager.Add<PoolManager>();
    manager.SetActive(true);
    app.RunFrame(0.1);
    // Both pools have the same prefab; the first one is used.
    EXPECT_EQ(PoolManager::Instance()->FindPool(*prefab), &pool);
    EXPECT_EQ(pool.GetObjectsCount(), 3u);
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(pool.Pop());
    EXPECT_FALSE(pool.Pop()) << "the pool is empty, and autoExtend is off";
}

TEST(ObsoletePool, SurvivesTheEndOfItsScene) {
    using namespace Obsolete;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("star");
    auto& first = app.scenes.Add("pools").Add<PoolManager>();
    EXPECT_EQ(PoolManager::Instance().Get(), &first);
    first.Object().DestroyNow();
    // The manager placed in the scene is gone, so Clone() has to bring up a new one. Its object is
    // called "PoolManager" and not "pools", which shows that it is not the old one.
    EXPECT_EQ(ObjectPoolHelper::Clone(*prefab, true).Name(), "star");
    EXPECT_EQ(PoolManager::Instance()->Object().Name(), "PoolManager");
}

TEST(ObjectPoolController, CopiesCanSurviveTheirScene) {
    using namespace HelperClasses;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("spark");
    auto& settings = prefab->Add<PoolableObject>();
    settings.sendAwakeStartOnDestroyMessage = false;
    settings.doNotDestroyOnLoad = true;
    prefab->Add<Spark>();
    auto& room = app.scenes.Create("room");
    SceneObject& spark = ObjectPoolController::Instantiate(*prefab);
    const Engine::Ref<Spark> held = spark.Get<Spark>();
    ObjectPoolController::Destroy(spark);
    app.scenes.Unload(room);
    // A frame passes before the check, so that a destruction put off to the next frame would show.
    app.RunFrame(0.1);
    EXPECT_TRUE(held) << "the idle copy survives the end of its scene";
    EXPECT_EQ(&ObjectPoolController::Instantiate(*prefab), &spark);
}

TEST(ObjectPoolController, ReusesCopiesUpToALimit) {
    using namespace HelperClasses;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("spark");
    prefab->Add<PoolableObject>().maxPoolSize = 1;
    prefab->Add<Spark>();

    SceneObject& first = ObjectPoolController::Instantiate(*prefab, Engine::Pose{{1, 2, 3}, {}});
    SceneObject& second = ObjectPoolController::Instantiate(*prefab);
    EXPECT_EQ(first.Position(), Base::Vector3(1, 2, 3));
    EXPECT_FALSE(second.Get<PoolableObject>()) << "copies beyond the limit are not pooled";
    EXPECT_EQ(RegisteredComponentController::InstanceCountOfType<Spark>(), 2);
    // Such a reference belongs to one use of the copy. It is empty once the copy is returned, and
    // stays empty below although the same object is in use again.
    const PoolableReference<Spark> held(first.Get<Spark>());

    ObjectPoolController::Destroy(first);
    ObjectPoolController::Destroy(second);
    EXPECT_TRUE(second.IsDestroyed());
    EXPECT_FALSE(held.Get());
    app.RunFrame(0.1);
    // The idle copy still exists, but is not counted as an instance: 2 before, 0 now.
    EXPECT_EQ(RegisteredComponentController::InstanceCountOfType<Spark>(), 0);
    EXPECT_EQ(&ObjectPoolController::Instantiate(*prefab), &first);
    EXPECT_EQ(first.Get<PoolableObject>()->GetUsageCount(), 2);
    EXPECT_FALSE(held.Get());

    SceneObject& cloud = app.scenes.Add("cloud");
    // The copy now hangs below an object without a pool, so destroying the cloud must first take
    // it out.
    first.SetParent(&cloud, Engine::Keep::World);
    ObjectPoolController::Destroy(cloud);
    EXPECT_TRUE(cloud.IsDestroyed());
    EXPECT_FALSE(first.IsDestroyed()) << "a pooled copy below a destroyed object returns to its pool";
}

TEST(ObjectPoolController, ReportsEachUseOfACopy) {
    using namespace HelperClasses;
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("spark");
    auto& settings = prefab->Add<PoolableObject>();
    // Instantiate() does not preload by itself: the record below has a single "new" until
    // Preload() is called.
    settings.preloadCount = 2;
    settings.sendPoolableActivateDeactivateMessages = true;
    prefab->Add<Witness>();
    Witness::calls.clear();
    SceneObject& first = ObjectPoolController::Instantiate(*prefab, Engine::Pose{{1, 0, 0}, {}});
    ObjectPoolController::Destroy(first);
    EXPECT_EQ(&ObjectPoolController::Instantiate(*prefab, Engine::Pose{{2, 0, 0}, {}}), &first);
    EXPECT_EQ(first.Get<Witness>()->initialPosition, Base::Vector3(2, 0, 0));
    EXPECT_EQ(first.Get<Witness>()->self.Get(), first.Get<Witness>());
    // "new" is the first use, which sends no "work"; "rest" is the return, and "work" the second
    // use.
    EXPECT_EQ(Witness::calls, "new rest work ");

    ObjectPoolController::Preload(*prefab); // creates one more copy, which is idle
    SceneObject& second = ObjectPoolController::Instantiate(*prefab);
    EXPECT_EQ(second.Get<PoolableObject>()->GetUsageCount(), 2) << "the preloading counts as a use";
    ObjectPoolController::Destroy(second);
    first.DestroyNow();
    // Preload() adds "new rest", the second copy adds "work rest" as it is used and returned, and
    // DestroyNow() adds "gone" for the first.
    EXPECT_EQ(Witness::calls, "new rest work new rest work rest gone ");
    // The idle second copy lacks doNotDestroyOnLoad, so it ends with its scene and adds the last
    // "gone".
    app.scenes.Unload(app.scenes.Active());
    app.RunFrame(0);
    EXPECT_EQ(Witness::calls, "new rest work new rest work rest gone gone ");
}

TEST(ObsoletePool, CanBeDefinedInATemplate) {
    using namespace Obsolete;
    TestApplication app;
    RegisterObsolete(app.content);
    const std::string templates = app.settings.contentFolder + "/templates/";
    Engine::Files::Write(templates + "Star.json", "{}");
    Engine::Files::Write(templates + "Pools.json", R"({"PoolManager": {}, "children": {
        "Stars": {"ObjectPool": {"prefab": "@Star", "preInstantiateCount": 2}}}})");
    Engine::Copy(*app.content.Load<SceneObject>("Pools"));
    app.RunFrame(0.1);
    // The lookup goes by the template, so loading "Star" here must give the one that "@Star" stood
    // for in the pool.
    const ObjectPool* pool = PoolManager::Instance()->FindPool(*app.content.Load<SceneObject>("Star"));
    ASSERT_TRUE(pool);
    EXPECT_EQ(pool->GetObjectsCount(), 2u);
}
