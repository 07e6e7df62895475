/*
 * Checks three small screen components: a limit on the width of a text, an anchor that keeps an
 * object within a range, and a button that counts quick taps. Time and layout move only through
 * the frames the tests run, so the number and length of these frames decide the results.
 */
#include "spare/minigames/framework/ui/ScreenParts.h"

#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <map>

using namespace QuonMinigames;

TEST(UIMaxWidthLimiter, LimitsTheWidthOfTexts) {
    TestApplication app{"content"};
    auto& canvas = app.scenes.Add("canvas").Add<Engine::Canvas>().Object();
    auto& text = canvas.AddChild("words");
    text.Add<Engine::RectTransform>();
    auto& layout = text.Add<Engine::LayoutElement>();
    text.Add<UIMaxWidthLimiter>().maxWidth = 200;
    // 500 is cut to 200, while 120 and 80 stay as they are. The narrow case at the end shows that
    // a limit once applied does not stick.
    for (const auto& [wanted, expected] : {std::pair(120.0f, 120.0f), {500.0f, 200.0f}, {80.0f, 80.0f}}) {
        layout.SetPreferredSize({wanted, 40});
        // With two frames, a change made by the limiter in the first can reach the layout in the
        // second.
        for (int i = 0; i < 2; ++i) app.RunFrame(1 / 60.0);
        EXPECT_EQ(text.Rectangle()->Width(), expected);
    }
}

TEST(UIFloatingAnchor, StaysWithinItsLimits) {
    TestApplication app{"content"};
    auto& other = app.scenes.Add("other");
    auto& part = app.scenes.Add("part").Add<UIFloatingAnchor>();
    part.anchored = &other;
    part.limitLeft = part.limitRight = true;
    part.leftRange = 10;
    part.rightRange = 20;
    // Distances count from `other` at x = 0. leftRange bounds the positive side, so 50 becomes 10,
    // and rightRange the negative one, so -50 becomes -20; y is left alone.
    for (const auto& [from, to] : std::map<float, float>{{50, 10}, {5, 5}, {-5, -5}, {-50, -20}}) {
        part.Object().SetPosition({from, 7, 0});
        app.RunFrame(0.01);
        EXPECT_EQ(part.Object().Position(), Base::Vector3(to, 7, 0));
    }
}

TEST(DebugPanelLauncher, CountsQuickTaps) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("corner");
    // Inactive until both references are set, so that the launcher does not start without them.
    object.SetActive(false);
    auto& image = object.Add<Engine::Image>();
    auto& button = object.Add<Engine::Button>();
    auto& launcher = object.Add<DebugPanelLauncher>();
    *static_cast<Engine::Ref<Engine::Button>*>(Base::FindField(launcher, "ownButton").field) = &button;
    *static_cast<Engine::Ref<Engine::Image>*>(Base::FindField(launcher, "ownImage").field) = &image;
    object.SetActive(true);
    const auto tap = [&](double pause) {
        app.RunFrame(pause);
        button.Press();
    };
    // Each pause comes before its tap. The 0.6 breaks the first series, so the third tap begins a
    // new one and the fourth continues it.
    for (const double pause : {0.1, 0.4, 0.6, 0.4}) tap(pause);
    EXPECT_FALSE(launcher.IsSeriesFull()) << "one pause between the clicks was too long";
    app.RunFrame(0.1);
    EXPECT_FLOAT_EQ(image.Alpha(), 0.2f) << "the button flashes only when a series begins";
    // Together with the frame of 0.1 this pause is 0.5 s, still short enough, and the tap
    // completes the series begun by the third.
    tap(0.4);
    EXPECT_TRUE(launcher.IsSeriesFull());
}
