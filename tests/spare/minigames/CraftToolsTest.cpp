/*
 * Tests tools shared by the craft minigames: shake detection, animations by curves, components
 * that destroy or order others, stored transforms, and a timer. Most tests place objects in a
 * fresh application, set up the tool and then run frames or call it directly with a time. Frames
 * have fixed lengths, so the expected values follow from counting them. References to scene
 * objects turn false once the object is destroyed, which is how removals are checked.
 */
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "minigames/repair/PhysicalChain.h"
#include "spare/RegisterSpare.h"
#include "spare/minigames/framework/MultiTimer.h"
#include "spare/minigames/repair/CodeAnimation.h"
#include "spare/minigames/repair/CommonTools.h"
#include "spare/minigames/repair/DeviceGravityListener.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Minigames::Screws;
using Base::Vector3;

namespace {

struct CraftTools : testing::Test {
    TestApplication app{"content"};
};

/// Writes down its name at each update.
struct Scribe final : Minigames::OrderedBehaviour {
    std::string name, *book = nullptr;
    void OrderedUpdate() override { *book += name; }
    void OrderedLateUpdate() override { *book += name + "'"; }
};

} // namespace

TEST_F(CraftTools, ShakingTheDeviceIsReportedOnce) {
    // The configuration is made by its class name below, which has to be registered first.
    Dodi::RegisterSpare(app.content);
    Vector3 acceleration(0, -1, 0);
    app.device.acceleration = [&acceleration] { return acceleration; };
    const auto config = app.content.configs.Make("DeviceGravityListenerConfig");
    const auto* tuning = dynamic_cast<const DeviceGravityListenerConfig*>(config.get());
    ASSERT_TRUE(tuning);
    DeviceGravityListener listener(tuning->GetDeviceSettings());
    // The first reading has nothing to be compared with and must not count as a jump from zero.
    EXPECT_FALSE(listener.UpdateSelf().hasShake) << "the device does not move";
    acceleration.x = 0.5f;
    const auto shake = listener.UpdateSelf();
    // The shake is the change since the last reading, (0.5, -1, 0) minus (0, -1, 0). The
    // acceleration is reported with y and z exchanged, so gravity moves from y to z.
    EXPECT_EQ(shake.shakeVector, Vector3(0.5f, 0, 0));
    EXPECT_EQ(shake.acceleration, Vector3(0.5f, 0, -1));
    acceleration.x = 0.6f;
    EXPECT_FALSE(listener.UpdateSelf().hasShake) << "the end of the same shake does not count";
    EXPECT_EQ(listener.RecalculateMagnitude(2), 1);
    DeviceGravityListenerDebugOptions options(listener);
    // This option is in hundredths: 50 is stored as 0.5 and read back as 50. The options change
    // the existing listener, so the next calculation uses them.
    options.Set("AxisX_X", 50);
    options.Set("ShakesMaxY", 2);
    EXPECT_EQ(listener.settings.axisX.x, 0.5f);
    EXPECT_EQ(options.Get("AxisX_X"), 50);
    // The same input gave 1 before; the raised maximum now lets 2 through.
    EXPECT_EQ(listener.RecalculateMagnitude(2), 2);
}

TEST_F(CraftTools, AnimationInCodeCanBeShownAtAnyTime) {
    using enum Minigames::CodeAnimation::Transformation;
    auto& lid = app.scenes.Add("lid");
    lid.SetLocalPosition({5, 5, 5});
    const Base::Curve up = Base::Curve::Linear({0, 0}, {1, 2});
    const Minigames::CodeAnimation animation{.items = {{&lid, PositionX, up},
                                                       {&lid, PositionY, up},
                                                       {&lid, RotationZ, Base::Curve::Constant(30)},
                                                       {&lid, ScaleZ, Base::Curve::Constant(1)},
                                                       {&lid, ScaleZ, up}},
                                             .duration = 4};
    // One of 4 seconds is 0.25 on the curve, which rises to 2, so x and y become 0.5. No item
    // names z, so it keeps its 5.
    EXPECT_FALSE(animation.Apply(1));
    EXPECT_LT((lid.LocalPosition() - Vector3(0.5f, 0.5f, 5)).Length(), 0.001f);
    EXPECT_NEAR(lid.LocalEuler().z, 30, 0.01f);
    EXPECT_FLOAT_EQ(lid.LocalScale().z, 0.5f) << "the later item for the same value counts";
    // A time past the end is held at the last value and reported as finished; a negative one is
    // held at the first.
    EXPECT_TRUE(animation.Apply(9));
    EXPECT_FLOAT_EQ(lid.LocalPosition().x, 2);
    EXPECT_FALSE(animation.Apply(-1));
    EXPECT_FLOAT_EQ(lid.LocalPosition().x, 0);
}

TEST_F(CraftTools, CurvesMoveObjectsWhileTheGameIsPaused) {
    auto& door = app.scenes.Add("door");
    door.SetLocalEuler({0, 350, 0});
    // With the clock stopped, movement that used scaled time would not advance at all.
    app.clock.SetScale(0);
    int finished = 0;
    float farthest = 0;
    const auto finish = [&finished] { ++finished; };
    Minigames::ObjectRotatorCurved::StartRotate(door, {0, 10, 0}, Base::Curve::Linear({0, 0}, {1, 1}), finish);
    Minigames::ObjectShifterCurved::StartMove(
        door, {2, 0, 0}, Base::Curve::Linear({0, 0}, {1, 1.5f}), finish,
        [&farthest](Vector3 position) { farthest = std::max(farthest, position.x); });
    // After 31 frames, about 0.52 s, the turn of 20 degrees has covered 10.3 and passed 360. The
    // shift is at 2 * 1.5 * 0.52, about 1.55.
    for (int i = 0; i < 31; ++i) app.RunFrame(1 / 60.0);
    EXPECT_NEAR(std::remainder(door.LocalEuler().y, 360.0f), 0, 1) << "the door takes the shorter way, over 0 degrees";
    EXPECT_NEAR(door.Position().x, 1.5f, 0.1f);
    EXPECT_EQ(finished, 0);
    for (int i = 0; i < 40; ++i) app.RunFrame(1 / 60.0);
    app.clock.SetScale(1);
    EXPECT_EQ(finished, 2);
    EXPECT_NEAR(door.LocalEuler().y, 10, 0.3f);
    EXPECT_GT(farthest, 2.5f) << "the curve leads beyond the end";
    // The curve ends at 1.5, which would be x = 3. The last step must therefore set the exact
    // target, whatever the curve says.
    EXPECT_EQ(door.Position(), Vector3(2, 0, 0));
    // Both components have to remove themselves after their work.
    EXPECT_FALSE(door.Get<Minigames::ObjectRotatorCurved>() || door.Get<Minigames::ObjectShifterCurved>());

    // The classes of the same names in QuonMinigames: the rotator finishes smaller rotations sooner, and the shifter
    // moves its object relative to the parent.
    auto& table = app.scenes.Add("table");
    table.SetPosition({5, 0, 0});
    auto& cup = table.AddChild("cup");
    QuonMinigames::ObjectRotatorCurved::StartRotate(cup, {0, 90, 0}, Base::Curve::Linear({0, 0}, {1, 1}), finish);
    QuonMinigames::ObjectShifterCurved::StartMove(cup, {1, 0, 0}, Base::Curve::Linear({0, 0}, {1, 1}));
    // These 35 frames last 0.58 s, enough for the quarter turn. The shifter has no callback, so
    // the third call comes from the rotator.
    for (int i = 0; i < 35; ++i) app.RunFrame(1 / 60.0);
    EXPECT_EQ(finished, 3);
    EXPECT_NEAR(cup.LocalEuler().y, 90, 0.5f);
    for (int i = 0; i < 35; ++i) app.RunFrame(1 / 60.0);
    // The target is local: 1 from the table, which stands at 5.
    EXPECT_EQ(cup.Position(), Vector3(6, 0, 0));
}

TEST_F(CraftTools, SmallComponentsDestroyAndSortObjects) {
    using Minigames::AutodestroyableComponent;
    const Engine::Ref brief = &app.scenes.Add("brief"), eye = &app.scenes.Add("eye"), puff = &app.scenes.Add("puff");
    brief->Add<AutodestroyableComponent>();
    eye->Add<Engine::Camera>();
    // The object sleeps while the fields are set, so the component does not start with its default
    // action.
    eye->SetActive(false);
    auto& later = eye->Add<AutodestroyableComponent>();
    later.autodestroyAction = AutodestroyableComponent::AutodestroyAction::OnLateUpdate;
    later.destroingComponent = AutodestroyableComponent::DestroingComponent::Camera;
    eye->SetActive(true);
    // Waking the object must not remove the camera yet; that is left to the late update of the
    // next frame.
    EXPECT_TRUE(eye->Get<Engine::Camera>());
    auto &smoke = puff->Add<Dodi::ParticleCallbackListener>(), &dust = puff->Add<Dodi::ParticleCallbackListener>();
    // The object may go only after both listeners have reported their end, as checked below.
    puff->Add<Minigames::FxDestroyer>().listeners = {&smoke, &dust};

    std::string book;
    auto& desk = app.scenes.Add("desk");
    auto &a = desk.Add<Scribe>(), &b = desk.Add<Scribe>();
    a.name = "a";
    b.name = "b";
    for (Scribe* scribe : {&a, &b}) scribe->book = &book;
    // The list reverses the order in which the scribes were added, to show that the list decides.
    // Both updates come before both late updates.
    desk.Add<Minigames::OrderedBehavioursController>().orderedBehaviours = {&b, &a};
    app.RunFrame(1 / 60.0);
    EXPECT_EQ(book, "bab'a'");
    EXPECT_FALSE(brief);
    ASSERT_TRUE(eye);
    // Here just the camera and the component itself are removed, while the object stays.
    EXPECT_FALSE(eye->Get<Engine::Camera>() || eye->Get<AutodestroyableComponent>());
    smoke.OnParticleStopped.Raise();
    EXPECT_TRUE(puff);
    dust.OnParticleStopped.Raise();
    EXPECT_FALSE(puff);
}

TEST_F(CraftTools, StoredTransformsCanBeRestored) {
    using namespace Minigames::ObjectsTransformRestorer;
    auto& shelf = app.scenes.Add("shelf");
    auto& box = shelf.AddChild("box");
    auto &lid = box.AddChild("lid"), &hidden = shelf.AddChild("hidden");
    // Inactive objects are left out when transforms are stored and applied, so this one keeps its
    // changed position below.
    hidden.SetActive(false);
    lid.Add<PhysicalPendulum>();
    lid.SetLocalPosition({1, 2, 3});
    auto& keeper = shelf.Add<Minigames::ObjectsTransformRestorerComponent>();
    keeper.SaveState();
    // Must be taken before the loop below changes the objects.
    const TransformStates kept = GetTransformStates(shelf, ObjectsType::Transform);
    for (auto* object : {&shelf, &box, &lid, &hidden}) {
        object->SetLocalPosition({9, 9, 9});
        object->SetLocalEuler({0, 40, 0});
        object->SetLocalScale({2, 2, 2});
    }
    keeper.RestoreState();
    EXPECT_EQ(lid.LocalPosition(), Vector3(9, 9, 9)) << "the component itself restores nothing";
    ApplyTransformStates(shelf, ObjectsType::Transform, kept);
    EXPECT_EQ(lid.LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(box.LocalRotation(), Base::Quaternion());
    EXPECT_EQ(box.LocalScale(), Vector3::One);
    EXPECT_EQ(shelf.LocalPosition(), Vector3(9, 9, 9)) << "only objects below the root are restored";
    EXPECT_EQ(hidden.LocalPosition(), Vector3(9, 9, 9));

    // The lid was given the pendulum for this: it is the one object here with a physical
    // component.
    EXPECT_EQ(GetChildren(shelf, ObjectsType::PhysicsBody), std::vector{&lid});
    const auto isNoBox = [&box](const Engine::SceneObject& object) { return &object != &box; };
    // The filter drops the box itself but not what is below it, so the lid is still found.
    EXPECT_EQ(GetChildren(shelf, ObjectsType::Transform, isNoBox), std::vector{&lid});
    EXPECT_TRUE(GetChildren(shelf, ObjectsType::None).empty());
    // The given states do not match the two active objects below the shelf, box and lid, which
    // must end in an exception.
    EXPECT_THROW(ApplyTransformStates(shelf, ObjectsType::Transform, {{{}}}), std::out_of_range);
}

TEST(MultiTimer, CallsEachActionAtItsTime) {
    std::string calls;
    const auto record = [&calls](const char* name) { return [&calls, name] { calls += name; }; };
    // The times are deliberately unsorted, and the last entry has no function, which must be
    // skipped without a call.
    QuonMinigames::MultiTimer timer({{1, record("a")}, {0.5f, record("b")}, {1, record("c")}, {0.5f, {}}});
    timer.UpdateSelf(0.4f);
    EXPECT_EQ(calls, "");
    timer.UpdateSelf(0.2f);
    EXPECT_EQ(calls, "b");
    timer.UpdateSelf(5);
    timer.UpdateSelf(5);
    // One long update passes the time of both "a" and "c", which are called in the order of the
    // list. The further update must not repeat them.
    EXPECT_EQ(calls, "bac");
    std::optional<QuonMinigames::MultiTimer> show;
    // The first action destroys the timer while UpdateSelf() is still running and another action
    // is pending, so the timer must not touch its members after such a call.
    show.emplace(std::vector<QuonMinigames::MultiTimer::Action>{{1, [&show] { show.reset(); }}, {2, record("d")}});
    show->UpdateSelf(1);
    EXPECT_FALSE(show) << "an action may destroy the timer";
}
