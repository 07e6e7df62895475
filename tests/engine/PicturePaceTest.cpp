/*
 * Checks how many of 60 frames per second are shown as pictures, depending on whether the game
 * waits for the player and what still moves. The steps share one application, and settle() lets
 * three quiet seconds pass so that earlier activity no longer counts.
 */
#include "engine/time/PicturePace.h"

#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(PicturePace, IsSlowWhileTheGameWaitsForThePlayer) {
    TestApplication app{"content"};
    auto& pace = app.The<PicturePace>();
    const auto pictures = [&](bool waits) { // in a second
        int count = 0;
        for (int frame = 0; frame < 60; ++frame) {
            app.RunFrame(1 / 60.0);
            if (waits) pace.Wait();
            // IsDue() counts as 1 or 0 for this frame.
            count += pace.IsDue();
        }
        return count;
    };
    const auto settle = [&] { pictures(true), pictures(true), pictures(true); };
    EXPECT_EQ(pictures(false), 60);
    settle();
    EXPECT_NEAR(pictures(true), 20, 1);

    auto& bird = app.scenes.Add("bird");
    MoveLocalTo(bird, {1, 1}, 0.5f).SetLoops(Tween::Endless, Loop::BackAndForth);
    EXPECT_NEAR(pictures(true), 20, 1) << "it only flutters";
    MoveLocalTo(bird, {9, 9}, 0.5f);
    // Half a second at full pace gives 30 pictures, the other half at a third of it 10.
    EXPECT_NEAR(pictures(true), 40, 2) << "it flies half a second";

    app.input.PressMouse();
    EXPECT_GE(pictures(true), 59);
    app.input.ReleaseMouse();
    EXPECT_GE(pictures(true), 59) << "what was touched still moves";
    settle();
    EXPECT_NEAR(pictures(true), 20, 1);
}
