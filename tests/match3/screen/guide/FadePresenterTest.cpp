#include "match3/screen/guide/FadePresenter.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"

#include <gtest/gtest.h>

using Puzzle::Match3::FadePresenter;

TEST(FadePresenter, TakesTouchesBesideItsHolesAndWhileItFades) {
    Engine::Application app;
    auto& canvas = app.scenes.Add("canvas").Add<Engine::Canvas>();
    auto& fade = canvas.Object().AddChild("fade").Add<FadePresenter>();
    fade.Object().Rectangle()->Stretch();
    std::string told;
    const auto in = fade.FadeInFinished.Subscribe([&] { told += "in "; });
    const auto out = fade.FadeOutFinished.Subscribe([&] { told += "out "; });
    const auto click = fade.FadeClick.Subscribe([&](bool isBeside) { told += isBeside ? "beside " : "inside "; });
    const auto isHeld = [&] { return std::pair(fade.IsAt({10, 10}), fade.IsAt({50, 10})); };

    fade.SetHoles({{{0, 0, 20, 20}, 4}});
    EXPECT_EQ(isHeld(), std::pair(false, false));
    fade.SetTouches(FadePresenter::Touches::None);
    EXPECT_EQ(isHeld(), std::pair(true, true));
    fade.SetTouches(FadePresenter::Touches::OnlyInHoles);
    EXPECT_EQ(isHeld(), std::pair(false, true));

    fade.FadeIn();
    EXPECT_EQ(fade.stateColor.a, 0);
    EXPECT_EQ(isHeld(), std::pair(true, true));
    app.RunFrame(0.25);
    EXPECT_NEAR(fade.stateColor.a, 0.5f, 0.01f);
    app.RunFrame(0.3);
    EXPECT_EQ(fade.stateColor.a, 1);
    EXPECT_EQ(isHeld(), std::pair(false, true));

    const Base::Vector3 middle = fade.Object().Position();
    for (const Base::Vector2 point : {Base::Vector2(10, 10), Base::Vector2(50, 10)}) {
        app.input.MoveMouse(middle.XY() + point);
        app.input.PressMouse();
        app.RunFrame(0.01);
        app.input.ReleaseMouse();
        app.RunFrame(0.01);
    }
    EXPECT_EQ(told, "in inside beside ");

    fade.FadeOut();
    app.RunFrame(0.6);
    fade.Dispose();
    fade.FadeOut();
    app.RunFrame(0.6);
    EXPECT_EQ(told, "in inside beside out ");
}
