/*
 * Checks the life of scene objects and their components: when hooks run, what a destroyed object
 * still allows, how objects are found and placed, and what a new life in a pool resets. Recorder
 * components append their hooks to the shared string calls; a test changes the scene or runs a
 * frame, then takes the text, which empties it for the next comparison. Destroy() empties
 * references at once, but the object is removed when the frame ends. A tree built as a template
 * runs no hooks until it is placed in a scene.
 */
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace Engine;
using Base::Vector3;

namespace {

std::string calls;

/// Records its hooks in `calls`, each with the name of the object: + created, ! enabled, s started, u updated,
/// ? disabled, - destroyed.
struct Recorder : Component {
    std::string Tag() const { return Object().Name(); }
    void Created() override { calls += Tag() + "+ "; }
    void Enabled() override { calls += Tag() + "! "; }
    void Started() override { calls += Tag() + "s "; }
    void Update() override { calls += Tag() + "u "; }
    void Disabled() override { calls += Tag() + "? "; }
    void Destroyed() override { calls += Tag() + "- "; }
};

// The lower order moves only the update to the front; the other hooks keep the order of the tree,
// parent first.
struct Early : Recorder {
    int UpdateOrder() const override { return -1; }
};

std::string TakeCalls() { return std::exchange(calls, {}); }

struct SceneTest : testing::Test {
    // The string outlives the fixture, so hooks that ran after the last TakeCalls() of an earlier
    // test could leave their text in it.
    SceneTest() { calls.clear(); }
    TestApplication app{"content"};

    /// Returns an object "a" with a child "b", which is updated before it.
    std::unique_ptr<SceneObject> MakeTree() {
        auto a = Scenes::MakeTemplate("a");
        a->Add<Recorder>();
        a->AddChild("b").Add<Early>();
        return a;
    }
};

} // namespace

TEST_F(SceneTest, HooksRunInOrder) {
    SceneObject& a = app.scenes.Place(MakeTree());
    EXPECT_EQ(TakeCalls(), "a+ b+ a! b! ");
    // Started() waits for the first frame, and both objects are started before either is updated.
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "as bs bu au ");
    a.SetActive(false);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "a? b? ");
    // Becoming active enables both components again, but doesn't start them a second time.
    // Disabling the one of "a" leaves "b" below it running.
    a.SetActive(true);
    a.Get<Recorder>()->SetEnabled(false);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "a! b! a? bu ");
}

TEST_F(SceneTest, DestroyedObjectsStayUntilTheFrameEnds) {
    SceneObject& a = app.scenes.Place(MakeTree());
    const Ref<SceneObject> b = a.FindChild("b");
    TakeCalls();
    a.Destroy();
    // The second call changes nothing: the hooks are recorded once.
    a.Destroy();
    EXPECT_FALSE(b);
    // The reference already counts as empty, yet the object can be used through it until the frame
    // ends. After that, access throws.
    EXPECT_EQ(b->Name(), "b");
    EXPECT_EQ(app.scenes.FindObject("a"), nullptr);
    EXPECT_EQ(a.ChildCount(), 1u);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "a? b? a- b- ");
    EXPECT_THROW(b->Name(), std::logic_error);
}

TEST_F(SceneTest, NothingBelowADestroyedObjectBecomesLive) {
    SceneObject& a = app.scenes.Add("a");
    a.Destroy();
    a.AddChild("b").Add<Recorder>();
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "");
}

TEST_F(SceneTest, ObjectsAddedToAnUnloadedSceneEndWithIt) {
    Scene& scene = app.scenes.Create("scene");
    // Unload() doesn't remove the scene at once, so it can still be filled. The added object goes
    // through a whole life, with one update, before it ends with the scene.
    app.scenes.Unload(scene);
    auto tree = Scenes::MakeTemplate("tree");
    tree->AddChild("a").Add<Recorder>();
    app.scenes.Fill(scene, std::move(tree));
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "a+ a! as au a? a- ");
}

TEST_F(SceneTest, HookMayDestroyItsOwnObjectImmediately) {
    struct SelfDestroying : Component {
        std::string text = "still here";
        void Update() override {
            Object().DestroyNow();
            // Reads a member after DestroyNow(), so the component's memory has to last until its
            // hook returns.
            calls += text;
        }
    };
    app.scenes.Add("a").Add<SelfDestroying>();
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(TakeCalls(), "still here");
}

TEST_F(SceneTest, HookMayDestroyWhatIsRemovedWithItsObject) {
    struct Owner : Component {
        Ref<SceneObject> part;
        void Destroyed() override { part->Destroy(); }
    };
    auto& owner = app.scenes.Add("owner").Add<Owner>();
    owner.Object().Destroy();
    const Ref<SceneObject> part = &owner.Object().AddChild("part"); // Destroy() has not marked it
    owner.part = part;
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_THROW(part->Name(), std::logic_error);
}

TEST_F(SceneTest, ErrorInAHookEndsOnlyThatCall) {
    struct Broken : Component {
        int updates = 0;
        void Created() override { throw std::runtime_error("created"); }
        void Update() override {
            ++updates;
            throw std::runtime_error("update");
        }
    };
    int logged = 0;
    const auto listening =
        Log::Written().Subscribe([&](LogKind kind, auto&, auto&) { logged += kind == LogKind::Exception; });
    auto& broken = app.scenes.Add("a").Add<Broken>();
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(broken.updates, 2);
    // One from Created() and two from Update(): a failed creation doesn't keep the component from
    // being updated.
    EXPECT_EQ(logged, 3);
}

TEST_F(SceneTest, FindsByClassInterfaceNameAndOrder) {
    SceneObject& a = app.scenes.Place(MakeTree());
    SceneObject& b = a.Child(0);
    SceneObject& c = b.AddChild("c");
    c.Add<Recorder>();
    // Early derives from Recorder, so asking "b" for a Recorder yields the same component.
    EXPECT_EQ(a.GetBelow<Early>(), b.Get<Recorder>());
    EXPECT_EQ(c.GetAbove<Early>(), b.Get<Early>());
    EXPECT_EQ(a.GetAllBelow<Recorder>().size(), 3u);
    EXPECT_EQ(a.FindChild("b/c"), &c);
    EXPECT_EQ(a.FindDescendant("C", true), &c);
    b.SetActive(false);
    EXPECT_EQ(a.GetAllBelow<Recorder>().size(), 1u);
    // The object "c" is active itself, but the inactive "b" above it hides it from the search.
    EXPECT_EQ(c.GetBelow<Recorder>(), nullptr);
    EXPECT_EQ(a.GetAllBelow<Recorder>(Inactive::Too).size(), 3u);
}

TEST_F(SceneTest, PositionsFollowTheParents) {
    SceneObject& parent = app.scenes.Add("parent");
    SceneObject& child = parent.AddChild("child");
    child.SetLocalPosition({1, 0, 0});
    EXPECT_EQ(child.Position(), Vector3(1, 0, 0));
    parent.SetLocalPosition({0, 5, 0});
    parent.SetLocalScale({2, 0, 1});
    // Scaled first, then moved: x is 1 * 2 + 0 = 2 and y is 0 * 0 + 5 = 5.
    EXPECT_EQ(child.Position(), Vector3(2, 5, 0));
    EXPECT_EQ(parent.WorldToLocal({4, 7, 3}), Vector3(2, 0, 3)); // doesn't divide by the scale of 0

    parent.SetLocalScale({2, 2, 2});
    // The world position and scale become the local ones. Keep::Local below then leaves these
    // numbers as they are, though under the parent they mean another place.
    child.SetParent(nullptr, Keep::World);
    EXPECT_EQ(child.LocalPosition(), Vector3(2, 5, 0));
    EXPECT_EQ(child.LocalScale(), Vector3(2, 2, 2));
    child.SetParent(&parent, Keep::Local);
    EXPECT_EQ(child.LocalPosition(), Vector3(2, 5, 0));
    EXPECT_THROW(parent.SetParent(&child, Keep::Local), std::invalid_argument);
}

TEST_F(SceneTest, ReferencesWorkForInterfacesAndEndWithTheLifeInAPool) {
    struct Speaks {
        virtual ~Speaks() = default;
        virtual int Speak() = 0;
    };
    struct Dog : Component, Speaks {
        int Speak() override { return 7; }
    };
    SceneObject& object = app.scenes.Add("dog");
    object.Add<Dog>();
    const Ref<Speaks> speaks = object.Get<Speaks>();
    EXPECT_EQ(speaks->Speak(), 7);
    object.BeginNewLifeOfTree();
    EXPECT_FALSE(speaks);
    EXPECT_THROW(speaks->Speak(), std::logic_error);
    EXPECT_TRUE(Ref<Speaks>(object.Get<Speaks>()));
}

TEST_F(SceneTest, NewLifeInAPoolNotifiesComponentsAndKeepsInnerConnections) {
    struct Bell : Component {
        Base::Signal<> Rung;
    };
    struct Door : Component {
        Ref<Bell> bell;
        int created = 0, started = 0, destroyed = 0, rung = 0;
        // Listing the reference here lets it survive a new life of the tree; the second Created()
        // needs it again.
        void Describe(Base::Fields& f) override { f("bell", bell); }
        void Created() override {
            ++created;
            connections += bell->Rung.Subscribe([this] { ++rung; });
        }
        void Started() override { ++started; }
        void Destroyed() override { ++destroyed; }
    };
    SceneObject& object = app.scenes.Add("door");
    // Created() uses bell, so the object stays inactive until bell is set.
    object.SetActive(false);
    Door& door = object.Add<Door>();
    Bell& bell = object.AddChild("bell").Add<Bell>();
    door.bell = &bell;
    object.SetActive(true);
    app.RunFrame(0.1);

    object.SetActive(false);
    object.BeginNewLifeOfTree();
    EXPECT_EQ(door.destroyed, 1);
    EXPECT_EQ(door.created, 1) << "a pooled object must be created again only when it is used";
    // The connection made in Created() ended with the old life. After the second Created(), a ring
    // counts once, not twice.
    bell.Rung.Raise();
    EXPECT_EQ(door.rung, 0);

    object.SetActive(true);
    app.RunFrame(0.1);
    EXPECT_EQ(door.created, 2);
    EXPECT_EQ(door.started, 2);
    bell.Rung.Raise();
    EXPECT_EQ(door.rung, 1);
}

TEST_F(SceneTest, NewLifeInAPoolKeepsInnerReferences) {
    struct Holder : Component {
        std::vector<Ref<SceneObject>> parts;
        void Describe(Base::Fields& f) override { f("parts", parts); }
    };
    SceneObject& outside = app.scenes.Add("outside");
    auto& holder = app.scenes.Add("holder").Add<Holder>();
    SceneObject& inside = holder.Object().AddChild("inside");
    holder.parts = {&inside, &outside};
    const Ref<SceneObject> fromOutside = &inside;
    holder.Object().BeginNewLifeOfTree();
    // A reference held outside the tree ends with the old life. Those listed by Describe() go on,
    // whether they point into the tree or beyond it.
    EXPECT_FALSE(fromOutside);
    EXPECT_EQ(holder.parts[0], &inside);
    EXPECT_EQ(holder.parts[1], &outside);
}
