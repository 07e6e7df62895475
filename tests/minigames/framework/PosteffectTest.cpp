/*
 * Renders a white square in a small hidden window and reads back one pixel beside it to see how
 * far the glow of the bloom reaches. The same pixel is read after each change of the settings and
 * of the simulated frame rate, so the order of the steps matters.
 */
#include "minigames/framework/Posteffect.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "tests/minigames/CraftOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;

TEST_F(CraftOnScreen, BrightPartsGlowOnFastDevices) {
    window.emplace(app, Engine::WindowSettings{.width = 64, .height = 64, .hidden = true});
    app.drawing.isOn = true;
    auto& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    camera.orthographicSize = 32;
    auto& lamp = app.scenes.Add("lamp").Add<Engine::SpriteRenderer>();
    const auto white = std::make_shared<Engine::Texture>(16, 16);
    std::ranges::fill(white->ChangePixels(), 255);
    lamp.sprite = std::make_shared<Engine::Sprite>(white, 1);
    const auto lightBeside = [&](double seconds) {
        app.RunFrame(seconds);
        // The pixel lies 12 to the right of the centre, outside the lamp. The first check finds it
        // black without the effect, so light found there later comes from the glow.
        return window->Device().Read()->Pixel(32 + 12, 32).r;
    };
    EXPECT_EQ(lightBeside(1 / 60.0), 0);

    // A reference, so it follows the static counter, while the next line keeps a copy of its old
    // value.
    const int& active = Posteffect::ACTIVE_POSTEFFECTS_COUNT;
    const int before = active;
    const PosteffectConfig config{.posteffectRef = "minigames/posteffects/Embers"};
    auto* bloom = dynamic_cast<PosteffectFastMobileBloom*>(config.Create(camera));
    ASSERT_TRUE(bloom);
    EXPECT_EQ(active, before + 1);
    EXPECT_GT(lightBeside(1 / 60.0), 0.02f);
    bloom->blurIterations = 1;
    EXPECT_EQ(lightBeside(1 / 60.0), 0) << "with little blur, the light must not reach this far";
    bloom->blurIterations = 4;
    // White has a brightness of 1, which does not exceed this threshold, so nothing is left to
    // glow.
    bloom->threshold = 1;
    EXPECT_EQ(lightBeside(1 / 60.0), 0);
    bloom->threshold = 0.5f;
    EXPECT_GT(lightBeside(1 / 60.0), 0.02f);

    for (int i = 0; i < 10; ++i) app.RunFrame(0.1); // frames of a slow device
    EXPECT_EQ(lightBeside(1 / 60.0), 0);
    // The frame rate recovers here, yet the effect must not switch itself on again.
    for (int i = 0; i < 20; ++i) app.RunFrame(1 / 60.0);
    EXPECT_FALSE(bloom->IsEnabled()) << "on a slow device, the effect has to stay off";
    EXPECT_EQ(active, before);
    EXPECT_TRUE(config.Create(camera, false));
    for (int i = 0; i < 10; ++i) app.RunFrame(0.1);
    EXPECT_GT(lightBeside(0.1), 0.02f) << "an effect without a check of the frame rate has to stay on";
}
