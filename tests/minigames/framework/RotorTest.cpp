/*
 * Checks the motion of the turning table and the value with inertia, both advanced by explicit
 * updates without a scene. One Rotor passes through all the stages of its test, so each stage
 * starts with the angle, direction and config that the one before has left. The table can be
 * steered by touch, by settings given to Apply(), or by a named owner through Set() and Free().
 */
#include "minigames/framework/Rotor.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(Rotor, SpinsByItselfAndFollowsTheFinger) {
    Rotor rotor;
    for (int i = 0; i < 100; ++i) rotor.UpdateSelf(0.02f);
    EXPECT_NEAR(rotor.GetCurrentRotationSpeed(), 0.3f, 0.01f);
    for (int i = 0; i < 60; ++i) {
        rotor.OnUserTouchMove({40, 0}, 1 / 60.0f);
        rotor.UpdateSelf(1 / 60.0f);
    }
    const float before = rotor.Angle();
    rotor.UpdateSelf(0.05f);
    EXPECT_LT(rotor.Angle(), before) << "a drag to the right has to lower the angle";
    rotor.OnUserTouchUp();
    // Twenty seconds are enough for the speed of the drag to fade, so the next check sees the
    // steady turning and not the last of the swing.
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    const float later = rotor.Angle();
    rotor.UpdateSelf(0.05f);
    EXPECT_LT(rotor.Angle(), later) << "after the release, the table has to go on turning in the same direction";

    rotor.SetAngle(0);
    rotor.SetAngleRestrictions(10);
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    // The table still turns towards lower angles after the drag, so it comes to rest near the
    // lower limit of 0 - 10.
    EXPECT_NEAR(rotor.Angle(), -10, 1);

    rotor.SetAngle(350);
    rotor.Apply({.FixAngle = true, .FixedAngle = 10, .RestrictAngle = true, .AngleRestrictionsDelta = 5});
    rotor.UpdateSelf(0.55f * 20 / 180); // half of the time that a turn by 20 degrees takes
    // From 350 to 10 the short way is 20 degrees upwards, through 360 to 370. The angle is not
    // wrapped, so half of the way reads 360.
    EXPECT_NEAR(rotor.Angle(), 360, 0.1f) << "the table has to turn the shorter way";
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    // The restriction of 5 degrees counts from the fixed angle, which leaves 365 to 375; the
    // tolerance of 6 adds a little for overshoot.
    EXPECT_NEAR(rotor.Angle(), 370, 6);

    Rotor::Config slow, fast;
    slow.DefaultSpeed = 0.1f;
    fast.DefaultSpeed = 3;
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.3f) << "without its own config, the old one counts again";
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    // SetConfig() replaces the config that lies beneath the custom one, so it shows once the
    // custom one is withdrawn.
    rotor.SetConfig(slow); // config of the next step
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.1f);

    EXPECT_TRUE(rotor.Set("one", {.UseCustomRotorConfig = true, .customRotorConfig = fast}));
    EXPECT_FALSE(rotor.Set("two", {}));
    rotor.Free("two");
    EXPECT_FALSE(rotor.Set("two", {})) << "only the owner can free the table";
    // The refused calls of "two" must not have touched the settings of "one" either.
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    rotor.Free("one");
    EXPECT_TRUE(rotor.Set("two", {}));
}

TEST(PhysicalValue, SwingsUnlessDamped) {
    // Without mass and viscosity nothing slows the value: each update adds the distance to the
    // target to the speed, and the speed to the value. Towards 1 the speeds are 1, 1, 0, -1, -1,
    // 0, 1, which gives the values listed below.
    PhysicalValue value(0, 0, 0, 0); // start, mass, viscosity, threshold
    value.MoveTo(1);
    std::vector<float> values;
    for (int i = 0; i < 7; ++i) {
        value.UpdateSelf();
        values.push_back(value.CurrentValue());
    }
    EXPECT_EQ(values, (std::vector<float>{1, 2, 2, 1, 0, 0, 1}));
    value.ResetPhysics();
    // The value is at its target with a speed of 1, so without the reset this update would carry
    // it on to 2.
    value.UpdateSelf();
    EXPECT_EQ(value.CurrentValue(), 1) << "ResetPhysics() has to stop the value";
    value.Threshold = 0.1f;
    value.MoveTo(1.05f);
    value.UpdateSelf();
    EXPECT_EQ(value.CurrentValue(), 1) << "changes below the threshold are ignored";
    PhysicalValue pushed(3, 1, 1, 0, 4);
    // No MoveTo() comes before this. The fifth argument, 4, sets the value in motion, and with
    // mass and viscosity of 1 the first update moves it by 2.
    pushed.UpdateSelf();
    EXPECT_EQ(pushed.CurrentValue(), 5);
}
