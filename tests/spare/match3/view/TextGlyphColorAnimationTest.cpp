/*
 * Plays a colour animation on one text for a quarter of its duration, then cancels it to get the
 * old colour back.
 */
#include "spare/match3/view/pieces/TextGlyphColorAnimation.h"

#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "tests/TestApplication.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

TEST(TextGlyphColorAnimation, ChangesColoursForAWhile) {
    TestApplication app{"content"};
    ColorAnimationSettings settings;
    settings.duration = 200;
    settings.r.curve = Base::Curve::Linear();
    settings.a = {Base::Curve::Constant(0.5f), true};
    auto& text = app.scenes.Add("text").Add<Engine::Text>();
    text.SetColor({1, 1, 1, 0.8f});
    TextGlyphColorAnimation fade(settings, {&text});
    for (const int time : {10, 20, 50}) fade.Execute(Time(time));
    // Red is read at 50 of 200, giving 0.25. Alpha is halved from its current value in each of the
    // three calls: 0.4, 0.2, 0.1.
    EXPECT_EQ(text.GetColor(), (Base::Color{0.25f, 1, 1, 0.1f}));
    fade.OnCancel();
    EXPECT_EQ(text.GetColor(), (Base::Color{1, 1, 1, 0.8f}));
}
