#include "ui/transitions/Transitions.h"

#include "engine/drawing/Sprite.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/TransitionCover.h"

#include <cmath>

using namespace Dodi;

namespace {

struct Covers : UiOnScreen {
    Covers() { app.content.components.Add<TransitionCover, BlurredPicture>(); }

    struct Seen {
        double brightness = 0, detail = 0; // in the middle, and how much neighbours differ
    };
    Seen LookClosely() const {
        const auto picture = window.Device().Read();
        const auto at = [&](int x, int y) { return double(picture->Pixel(x, y).g); };
        Seen seen;
        int count = 0;
        for (int y = picture->height / 4; y < picture->height * 3 / 4; ++y)
            for (int x = 1; x < picture->width; ++x, ++count) {
                seen.brightness += at(x, y);
                seen.detail += std::abs(at(x, y) - at(x - 1, y));
            }
        return {seen.brightness / count, seen.detail / count};
    }
    void Show(const char* cover) {
        routine = app.scenes.routines.Start([this, cover] { return transitions.Show(cover); });
    }

    Transitions transitions{*this};
    Engine::RoutineHandle routine;
};

} // namespace

TEST_F(Covers, WhatThePlayerLeavesGoesOutOfFocus) {
    Wait();
    const Seen scene = LookClosely();
    Show("ReversedBlurBackground");
    Look("blurred", 0.1);
    const Seen blurred = LookClosely();
    EXPECT_NEAR(blurred.brightness, scene.brightness, 0.03);
    EXPECT_LT(blurred.detail, scene.detail / 3);

    Show("BlurBackground");
    Look("going out of focus", 0.5);
    EXPECT_TRUE(routine.IsRunning());
    Wait(0.7);
    EXPECT_FALSE(routine.IsRunning());

    Show("FadeBlack");
    Wait(1.2);
    EXPECT_LT(LookClosely().brightness, 0.01);
    routine = app.scenes.routines.Start([this] { return transitions.Hide(); });
    Wait(1.2);
    EXPECT_NEAR(LookClosely().brightness, scene.brightness, 0.01);
}
