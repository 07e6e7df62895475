/*
 * Tests a movement along curves between two places, and a rotor that makes one object follow the
 * rotation of another. The movement is driven by explicit time steps and can be turned round or
 * reset, while the rotor works in frames of the dynamics. The expected numbers depend on the size
 * and the count of these steps.
 */
#include "spare/minigames/repair/CurvedMoves.h"

#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Minigames::Screws;
using Base::Vector3;

TEST(CurvedMoves, MoveObjectsThereAndBack) {
    TestApplication app{"content"};
    auto &box = app.scenes.Add("box"), &goal = app.scenes.Add("goal");
    goal.SetPosition({4, 2, 0});
    goal.SetEuler({0, 90, 0});
    goal.SetLocalScale({3, 3, 3});
    CurvedInterpolator::Config config{.xOffset = Base::Curve({{0, 7}}), // a single key adds nothing
                                      .yOffset = Base::Curve({{0, 0}, {0.5f, 1}, {1, 0}}),
                                      .durationForward = 2,
                                      .durationBackward = 0.5f};
    CurvedInterpolator movement(config, box, goal);
    const auto play = [&movement](float seconds) {
        // Steps of 0.125 are exact in binary, so their sums reach the durations without rounding
        // and IsDone() changes at exactly the expected step.
        for (float remaining = seconds; remaining > 0; remaining -= 0.125f) movement.Refresh(0.125f);
    };
    play(1);
    EXPECT_FALSE(movement.IsDone());
    // Half of the way to (4, 2, 0) is (2, 1, 0), and the y curve adds its peak of 1. Rotation and
    // scale are halfway, too.
    EXPECT_EQ(box.Position(), Vector3(2, 2, 0));
    EXPECT_NEAR(box.Euler().y, 45, 0.01f);
    EXPECT_EQ(box.LocalScale(), Vector3(2, 2, 2));
    play(1);
    EXPECT_TRUE(movement.IsDone());
    EXPECT_EQ(box.Position(), goal.Position());
    movement.ChangeDiraction(false);
    EXPECT_FALSE(movement.IsDone());
    // The way back has its own duration, so half a second is enough here.
    play(0.5f);
    EXPECT_TRUE(movement.IsDone());
    EXPECT_EQ(box.Position(), Vector3());
    movement.ChangeDiraction(true);
    play(1);
    // The box is halfway again. Reset() ends the movement at once and puts it back to its start,
    // including the scale.
    movement.Reset();
    EXPECT_TRUE(movement.IsDone());
    EXPECT_EQ(box.LocalScale(), Vector3::One);

    auto &leader = app.scenes.Add("leader"), &follower = app.scenes.Add("follower");
    leader.SetEuler({0, 80, 0});
    auto& rotor = leader.Add<CurvedRotor>();
    *static_cast<Engine::Ref<Engine::SceneObject>*>(Base::FindField(rotor, "rotatedTransform").field) = &follower;
    *static_cast<Base::Curve*>(Base::FindField(rotor, "lerpCurve").field) =
        Base::Curve({{0, 0.5f}, {39, 0.5f}, {40, 0.25f}, {180, 0.25f}});
    constexpr MinigameDynamicsSettings settings;
    settings.Apply();
    const auto step = [&] {
        // A frame of exactly one dynamics step moves the follower once; a longer one would spoil
        // the numbers below.
        app.RunFrame(settings.dynamicsUpdateDeltaTime);
        return follower.Euler().y;
    };
    // The difference to 80 degrees shrinks by about a quarter in each step, to 60.6, 45.7 and
    // 34.4. The last is below 40, so the curve gives a half and 17.2 remain.
    EXPECT_NEAR(step(), 19.4f, 0.1f);
    EXPECT_NEAR(step(), 34.3f, 0.1f);
    EXPECT_NEAR(step(), 45.6f, 0.1f);
    EXPECT_NEAR(step(), 62.8f, 0.1f)
        << "below 40 degrees, each step must close half of the difference instead of a quarter";
}
