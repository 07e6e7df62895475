/*
 * Checks a turning wheel, a button that repeats while held, a guard against low frame rates, a
 * springy value, texts with places for values and a random choice of sounds. Where time matters,
 * the tests pass it in as steps of chosen length. Within a test the same object is used further
 * on, so an added or moved step changes what the later expectations see.
 */
#include "engine/content/JsonFields.h"
#include "engine/ui/LayoutPart.h"
#include "minigames/framework/QualityFPSHelper.h"
#include "minigames/framework/ui/RepeatAction.h"
#include "sdk/sound/RandomSoundList.h"
#include "tests/TestApplication.h"
#include "tests/minigames/PotteryOnScreen.h"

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
    EXPECT_LT(rotor.Angle(), before) << "a drag to the right turns it the other way";
    rotor.OnUserTouchUp();
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    const float later = rotor.Angle();
    rotor.UpdateSelf(0.05f);
    EXPECT_LT(rotor.Angle(), later) << "it goes on as it was pushed";

    rotor.SetAngle(0);
    rotor.SetAngleRestrictions(10);
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    EXPECT_NEAR(rotor.Angle(), -10, 1);

    rotor.SetAngle(350);
    rotor.Apply({.FixAngle = true, .FixedAngle = 10, .RestrictAngle = true, .AngleRestrictionsDelta = 5});
    // From 350 the short way to 10 is 20 degrees upwards, to 370, as the angle is not wrapped. At
    // 1.1 seconds for a half turn, 20 degrees take about 0.122, and half of that time reaches 360.
    rotor.UpdateSelf(0.55f * 20 / 180);
    EXPECT_NEAR(rotor.Angle(), 360, 0.1f) << "the short way, and sooner than half a turn";
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    EXPECT_NEAR(rotor.Angle(), 370, 6);

    Rotor::Config slow, fast;
    slow.DefaultSpeed = 0.1f;
    fast.DefaultSpeed = 3;
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.3f) << "as before";
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    // This replaces the config that the wheel returns to, so leaving the custom one must now give
    // 0.1 and not bring back the earlier 0.3.
    rotor.SetConfig(slow); // the next step has one of its own
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.1f);

    EXPECT_TRUE(rotor.Set("one", {.UseCustomRotorConfig = true, .customRotorConfig = fast}));
    EXPECT_FALSE(rotor.Set("two", {}));
    rotor.Free("two");
    EXPECT_FALSE(rotor.Set("two", {})) << "the first one still has it";
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    rotor.Free("one");
    EXPECT_TRUE(rotor.Set("two", {}));
}

TEST(RepeatAction, GoesOnFasterAndFaster) {
    std::vector<int> numbers;
    RepeatAction repeated([&](int number) { numbers.push_back(number); }, Base::Curve::Linear({0, 0.5f}, {2, 0.1f}));
    const auto hold = [&](float seconds) {
        for (float time = 0; time < seconds; time += 0.01f) repeated.Update(0.01f);
        return numbers.size();
    };
    EXPECT_EQ(hold(1), 0u);
    repeated.StartCalling();
    repeated.CallAction();
    EXPECT_EQ(hold(0.45f), 1u) << "the press itself takes no pause";
    EXPECT_EQ(hold(0.1f), 2u);
    EXPECT_EQ(hold(0.3f), 3u);
    EXPECT_EQ(hold(0.25f), 5u);
    EXPECT_EQ(numbers, (std::vector<int>{1, 2, 3, 4, 5}));
    // With false, the pace is kept: the next call comes within 0.15 seconds, while after a plain
    // stop even 0.45 seconds are too short. The number passed to the action starts again from 1
    // nevertheless.
    repeated.StopCalling(false);
    EXPECT_EQ(hold(1), 5u);
    repeated.StartCalling();
    EXPECT_EQ(hold(0.15f), 6u) << "at the pace of the last hold";
    EXPECT_EQ(numbers.back(), 1);
    repeated.StopCalling();
    repeated.StartCalling();
    EXPECT_EQ(hold(0.45f), 6u);
}

TEST(QualityFPSHelper, FailsWhenADeviceIsSlowForLonger) {
    QualityFPSHelper helper({});
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    helper.UpdateSelf(0.5f);
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    EXPECT_TRUE(helper.QualityLevelPassed) << "a moment does not count";
    // Eight frames make only 0.4 seconds, less than the single frame of 0.5 above, so it takes
    // several slow frames and not just lost time.
    for (int i = 0; i < 8; ++i) helper.UpdateSelf(1 / 20.0f);
    EXPECT_FALSE(helper.QualityLevelPassed);
}

TEST(QualityFPSHelper, SaysHowMuchADeviceCanShow) {
    FPSMeter meter;
    // A straight line through 10 at 25 frames per second and 45 at 60, so one more frame adds 1.
    // It is not cut off below 25: the meter starts at 0, which gives -15.
    const FPSDependingFloat drops{meter, 10, 45};
    EXPECT_FLOAT_EQ(drops.Value(), 10 - 25) << "nothing was measured yet";
    meter.UpdateSelf(1 / 60.0f);
    EXPECT_NEAR(meter.AverageFPS, 30, 0.3f);
    for (const auto& [rate, value] : std::map<float, float>{{25, 10}, {60, 45}}) {
        meter.AverageFPS = rate;
        EXPECT_FLOAT_EQ(drops.Value(), value);
    }
}

TEST(QualityFPSHelper, TakesExtrasAwayOneAfterTheOther) {
    TestApplication app{"content"};
    auto& smoke = app.scenes.Add("smoke").Add<Engine::ParticleEffect>();
    smoke.Play();
    auto& guard = smoke.Object().Add<QualityFPSHelperObject>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"onLevelPassedActions": [
        {"action": "StopEmission"}, {"action": "DeactivateObjects", "pauseBeforeAction": 0.5}]})",
                                     guard));
    const auto play = [&app](int frames, double seconds) {
        for (int i = 0; i < frames; ++i) app.RunFrame(seconds);
    };
    play(20, 1 / 60.0);
    EXPECT_TRUE(smoke.IsEmitting());
    // The slow frames set off the first action only; the second still waits for its pause. The
    // quick frames that follow must not call it off.
    play(9, 0.1);
    EXPECT_FALSE(smoke.IsEmitting());
    EXPECT_TRUE(smoke.Object().IsActive());
    play(60, 1 / 60.0);
    EXPECT_FALSE(smoke.Object().IsActive());
}

TEST(PhysicalValue, SwingsUnlessItIsHeldBack) {
    PhysicalValue value(0, 0, 0, 0);
    value.MoveTo(1);
    std::vector<float> way;
    for (int i = 0; i < 7; ++i) {
        value.UpdateSelf();
        way.push_back(value.CurrentValue());
    }
    // Each update adds the distance to the target to the speed, then the speed to the value. From
    // 0 the speed becomes 1 and the value 1; it runs on to 2, turns, and repeats after six
    // updates, as nothing brakes it.
    EXPECT_EQ(way, (std::vector<float>{1, 2, 2, 1, 0, 0, 1}));
    value.ResetPhysics();
    value.UpdateSelf();
    EXPECT_EQ(value.CurrentValue(), 1) << "it has stopped there";
    value.Threshold = 0.1f;
    value.MoveTo(1.05f);
    value.UpdateSelf();
    EXPECT_EQ(value.CurrentValue(), 1) << "too little to be felt";
    PhysicalValue pushed(3, 1, 1, 0, 4);
    pushed.UpdateSelf();
    EXPECT_EQ(pushed.CurrentValue(), 5);
}

TEST(ExternalServices, FillTranslationsWhateverTheirPlacesAreCalled) {
    EXPECT_EQ(ChectPastingValues("{FROM} of {ALL} balls", {3, 5}), "3 of 5 balls");
    EXPECT_EQ(ChectPastingValues("Fewer than {COUNT} balls", {}), "Fewer than {COUNT} balls");
    EXPECT_EQ(ChectPastingValues("{0}, and no more {", {3}), "{0}, and no more {")
        << "as every text with a stray brace";
}

TEST(RandomSoundList, NeverPlaysOneTwiceInARow) {
    TestApplication app{"content"};
    EXPECT_EQ(Modules::Sound::RandomSoundList().Get(), "");
    Modules::Sound::RandomSoundList three({"a", "b", "c"});
    std::map<std::string, int> heard;
    // The first check looks up the empty name and so adds it with a count of 0; this is the fourth
    // entry expected below. The loop ends when one sound has come 40 times, after 118 plays at
    // most.
    for (std::string last; heard[last] < 40;) {
        const std::string next = three.Get();
        ASSERT_NE(next, last);
        ++heard[last = next];
    }
    EXPECT_EQ(heard.size(), 4u) << "with the one before the first";
}
