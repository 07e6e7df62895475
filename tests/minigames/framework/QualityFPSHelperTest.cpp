/*
 * Feeds frame times by hand to the classes that watch the frame rate, and then runs a guarded
 * particle effect in a real application. The frame lengths stand for devices: 1/60 s is a fast
 * one, 1/20 s and 0.1 s are slow ones.
 */
#include "minigames/framework/QualityFPSHelper.h"

#include "engine/content/JsonFields.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(QualityFPSHelper, ReportsLongSlowPeriods) {
    QualityFPSHelper helper({});
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    helper.UpdateSelf(0.5f);
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    EXPECT_TRUE(helper.QualityLevelPassed) << "a single slow frame must not count";
    // These frames last 0.4 s together, less than the single frame of 0.5 s above, but they are
    // slow one after another, and that is what counts.
    for (int i = 0; i < 8; ++i) helper.UpdateSelf(1 / 20.0f);
    EXPECT_FALSE(helper.QualityLevelPassed);
}

TEST(QualityFPSHelper, ValuesDependOnTheFrameRate) {
    FPSMeter meter;
    const FPSDependingFloat drops{meter, 10, 45};
    // The value follows the line through 10 at 25 FPS and 45 at 60 FPS and is not clamped: at 0
    // FPS it is 10 - 25 * 35 / 35 = -15.
    EXPECT_FLOAT_EQ(drops.Value(), 10 - 25) << "before the first frame, the rate counts as 0";
    meter.UpdateSelf(1 / 60.0f);
    // One frame at 60 FPS moves the average halfway up from 0.
    EXPECT_NEAR(meter.AverageFPS, 30, 0.3f);
    for (const auto& [rate, value] : std::map<float, float>{{25, 10}, {60, 45}}) {
        meter.AverageFPS = rate;
        EXPECT_FLOAT_EQ(drops.Value(), value);
    }
}

TEST(QualityFPSHelper, DisablesEffectsOneAfterAnother) {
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
    play(9, 0.1);
    EXPECT_FALSE(smoke.IsEmitting());
    EXPECT_TRUE(smoke.Object().IsActive());
    // The second action waits for its pause of 0.5 s and then runs although the frames are fast
    // again.
    play(60, 1 / 60.0);
    EXPECT_FALSE(smoke.Object().IsActive());
}
