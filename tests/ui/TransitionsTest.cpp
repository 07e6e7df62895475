#include "ui/transitions/Transitions.h"

#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/TransitionCover.h"
#include "ui/widgets/Widgets.h"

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
    void Hide() {
        routine = app.scenes.routines.Start([this] { return transitions.Hide(); });
    }

    Transitions transitions{*this};
    Engine::RoutineHandle routine;
};

} // namespace

TEST_F(Covers, WhatThePlayerLeavesGoesOutOfFocusAndComesBack) {
    Wait();
    const Seen scene = LookClosely();
    Show("BlurBackground");
    Look("going out of focus", 0.5);
    EXPECT_TRUE(routine.IsRunning());
    Wait(0.7);
    EXPECT_FALSE(routine.IsRunning());
    const Seen blurred = LookClosely();
    EXPECT_NEAR(blurred.brightness, scene.brightness, 0.03);
    EXPECT_LT(blurred.detail, scene.detail / 3);

    Show("FadeBlack");
    Wait(1.2);
    EXPECT_LT(LookClosely().brightness, 0.01);

    Show("ReversedBlurBackground");
    Look("blurred", 0.1);
    EXPECT_LT(LookClosely().detail, scene.detail / 3);
    Hide();
    Look("coming into focus", 0.5);
    EXPECT_GT(LookClosely().detail, blurred.detail * 1.2);
    Wait(0.5);
    EXPECT_NEAR(LookClosely().detail, scene.detail, scene.detail * 0.1) << "as it was left";
    EXPECT_TRUE(routine.IsRunning());
    Wait(0.3);
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(Covers, TellHowFarItIsStepByStepAndThatATouchGoesOn) {
    Show("QuonLogo");
    Wait(1);
    TransitionCover& cover = *transitions.Current();
    const auto bar = [&] { return cover.Object().GetBelow<PaddingProgressBar>()->Value(); };
    cover.SetStepProgress(1, 0.5f, 0.2f);
    cover.SetStepProgress(2, 0.5f, 0.5f); // the first one is done
    Wait(0.6);
    EXPECT_FLOAT_EQ(bar(), 0.75f);
    cover.SetStepProgress(2, 0.5f, 0.2f);
    Wait(0.2);
    EXPECT_FLOAT_EQ(bar(), 0.75f) << "it never goes back";
    cover.ForceFillForTime(2);
    Wait(0.3);
    EXPECT_FALSE(cover.IsFull());
    Wait(0.3);
    EXPECT_TRUE(cover.IsFull());

    cover.SetTapToContinueText();
    Look("tap to continue", 0.5);
    const auto& label = *cover.Object().FindChild("tapToContinueText")->Get<Engine::Text>();
    EXPECT_EQ(label.GetText(), "Tap to continue");
    Wait(1);
    EXPECT_LT(label.GetColor().a, 0.1f);
    cover.SetNoTapToContinueText();
    EXPECT_EQ(label.GetText(), "");
}
