/*
 * Simulates fingers and the mouse on a screen of 1080 by 1920 and checks which gestures are
 * recognised. Both helpers press, run a frame, ask Check() and release again, so that one attempt
 * leaves nothing pressed for the next.
 */
#include "online/network/ResettingFlow.h"

#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "sdk/log/BuildInfo.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace ZephOnline;

TEST(ResettingFlowTest, RecognisesItsGestures) {
    TestApplication app{"content"};
    app.screen.SetSize({1080, 1920});
    const auto touch = [&](std::vector<Base::Vector2> points, ResetGesture gesture) {
        std::int64_t finger = 0;
        for (const auto point : points) app.input.BeginTouch(++finger, point);
        app.RunFrame(0.1);
        const bool isRecognised = ResettingFlow::Check(gesture);
        for (; finger > 0; --finger) app.input.EndTouch(finger, points[std::size_t(finger - 1)]);
        app.RunFrame(0.1);
        EXPECT_FALSE(ResettingFlow::Check(gesture));
        app.RunFrame(0.1);
        return isRecognised;
    };
    // Points need not be exact: 470 of 1920 pixels from an edge still counts as a corner.
    const Base::Vector2 corners[] = {{200, 1500}, {900, 1900}, {10, 10}, {1000, 470}};
    EXPECT_TRUE(touch({corners, corners + 4}, ResetGesture::FourCorners));
    EXPECT_FALSE(touch({corners, corners + 3}, ResetGesture::FourCorners));
    EXPECT_TRUE(touch({{100, 900}, {1000, 1000}}, ResetGesture::LeftRightCenters));
    EXPECT_FALSE(touch({{100, 900}, {1000, 1500}}, ResetGesture::LeftRightCenters));

    const auto hold = [&](Base::Vector2 point, ResetGesture gesture) {
        app.input.MoveMouse(point);
        app.input.PressMouse();
        app.RunFrame(0.1);
        const bool isRecognised = ResettingFlow::Check(gesture);
        app.input.ReleaseMouse();
        app.RunFrame(0.1);
        return isRecognised;
    };
    constexpr bool isDeveloper = Modules::General::BuildInfo::IsDebugBuild;
    // One mouse press replaces the whole gesture, but only in debug builds. The expectation
    // follows the build type, so the test holds in both.
    EXPECT_EQ(hold({10, 1900}, ResetGesture::FourCorners), isDeveloper);
    EXPECT_EQ(hold({10, 900}, ResetGesture::LeftRightCenters), isDeveloper);
    EXPECT_FALSE(hold({10, 900}, ResetGesture::FourCorners));
}
