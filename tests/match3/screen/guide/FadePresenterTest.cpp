/*
 * Checks the dark layer that covers the screen except for its holes: which touches it takes, which
 * events it sends, and how dark it is while it fades. The first test works with frames, mouse
 * input and the alpha of the state colour. The tests with FadeOnScreen draw the canvas instead and
 * add up the triangles over a point, so they notice gaps and areas that are painted twice. A usual
 * fade takes half a second, which is where the frame times and the expected alpha values come
 * from.
 */
#include "match3/screen/guide/FadePresenter.h"

#include "engine/drawing/Painter.h"
#include "tests/TestApplication.h"
#include "tests/engine/UiFixture.h"

using Puzzle::Match3::FadePresenter;

TEST(FadePresenter, TakesTouchesOutsideItsHolesAndWhileItFades) {
    TestApplication app{"content"};
    auto& canvas = app.scenes.Add("canvas").Add<Engine::Canvas>();
    auto& fade = canvas.Object().AddChild("fade").Add<FadePresenter>();
    fade.Object().Rectangle()->Stretch();
    std::string events;
    const auto in = fade.FadeInFinished.Subscribe([&] { events += "in "; });
    const auto out = fade.FadeOutFinished.Subscribe([&] { events += "out "; });
    const auto click = fade.FadeClick.Subscribe([&](bool isBeside, bool isBlocked) {
        events += isBeside ? "beside " : "inside ";
        // With touches let through only in holes, a click beside them is blocked and one inside
        // isn't. Both are reported all the same.
        EXPECT_EQ(isBlocked, isBeside);
    });
    // In the hole and beside it.
    const auto takesTouches = [&] { return std::pair(fade.IsAt({10, 10}), fade.IsAt({50, 10})); };

    fade.SetHoles({{{0, 0, 20, 20}, 4}});
    // By default a point in the hole isn't taken, so the touch reaches what lies below, while the
    // point beside it is.
    EXPECT_EQ(takesTouches(), std::pair(false, false));
    fade.SetTouches(FadePresenter::Touches::None);
    EXPECT_EQ(takesTouches(), std::pair(true, true));
    fade.SetTouches(FadePresenter::Touches::OnlyInHoles);
    EXPECT_EQ(takesTouches(), std::pair(false, true));

    fade.FadeIn();
    EXPECT_EQ(fade.stateColor.a, 0);
    // The setting OnlyInHoles still applies, but during the fade even the hole takes touches. It
    // opens again once the alpha has reached 1.
    EXPECT_EQ(takesTouches(), std::pair(true, true));
    app.RunFrame(0.25);
    EXPECT_NEAR(fade.stateColor.a, 0.5f, 0.01f);
    app.RunFrame(0.3);
    EXPECT_EQ(fade.stateColor.a, 1);
    EXPECT_EQ(takesTouches(), std::pair(false, true));

    const Base::Vector3 middle = fade.Object().Position();
    for (const Base::Vector2 point : {Base::Vector2(10, 10), Base::Vector2(50, 10)}) {
        // The holes are given relative to the fade, the mouse in coordinates of the canvas, so the
        // position of the fade has to be added.
        app.input.MoveMouse(middle.XY() + point);
        app.input.PressMouse();
        app.RunFrame(0.01);
        app.input.ReleaseMouse();
        app.RunFrame(0.01);
    }
    EXPECT_EQ(events, "in inside beside ");

    fade.FadeOut();
    app.RunFrame(0.6);
    fade.Dispose();
    // A second fade-out after Dispose() must not send its event again: "out " appears only once
    // below.
    fade.FadeOut();
    app.RunFrame(0.6);
    EXPECT_EQ(events, "in inside beside out ");
    // Lasts one second instead of half a one, so a quarter of a second gives an alpha of 0.25
    // rather than 0.5. It also shows that the fade can be used again after Dispose().
    fade.FadeIn(/*atOnce*/ false, 1);
    app.RunFrame(0.25);
    EXPECT_NEAR(fade.stateColor.a, 0.25f, 0.01f);
}

struct FadeOnScreen : Engine::UiTest {
    FadePresenter& fade = Engine::AddChild<FadePresenter>(root, "fade", {200, 400});

    /// Returns the alpha values of all triangles at a point of the fade, added up.
    float DarknessAt(Base::Vector2 local) {
        // A point is inside a triangle if it lies on the same side of all three edges, whichever
        // way the triangle turns. A point exactly on an edge gives 0 and counts for no triangle,
        // so callers need points off the edges. The alpha is taken from the first corner only. Two
        // layers of 0.8 add up to 1.6, which reveals double painting.
        Engine::Painter painter(camera.GetView());
        canvas.Draw(painter);
        const Base::Vector2 point = fade.Object().LocalToWorld(Base::Vector3(local)).XY();
        const auto& indices = painter.Indices();
        float alpha = 0;
        for (std::size_t i = 0; i < indices.size(); i += 3) {
            const auto side = [&](std::size_t from, std::size_t to) { // its sign tells on which side of an edge it is
                const Base::Vector2 start = painter.Vertices()[indices[i + from]].position.XY(),
                                    end = painter.Vertices()[indices[i + to]].position.XY();
                return (end.x - start.x) * (point.y - start.y) - (end.y - start.y) * (point.x - start.x);
            };
            const float a = side(0, 1), b = side(1, 2), c = side(2, 0);
            if ((a > 0 && b > 0 && c > 0) || (a < 0 && b < 0 && c < 0)) alpha += painter.Vertices()[indices[i]].color.a;
        }
        return alpha;
    }
};

TEST_F(FadeOnScreen, ClosedHolesDarkenGradually) {
    fade.SetColor({0, 0, 0, 0.8f});
    fade.SetHoles({{{0, 0, 40, 40}, 4}});
    const auto darkness = [this] { return DarknessAt({20, 21}); }; // in the hole
    fade.FadeIn(); // takes half a second
    app.RunFrame(0.6);
    EXPECT_EQ(darkness(), 0);
    // Shutting takes half a second like the fade: 0.25 seconds give half of 0.8, which is 0.4.
    // Opening goes back the same way.
    fade.SetHolesShut(true);
    app.RunFrame(0.25);
    EXPECT_NEAR(darkness(), 0.4f, 0.01f);
    app.RunFrame(0.3);
    EXPECT_FLOAT_EQ(darkness(), 0.8f);
    fade.SetHolesShut(false);
    app.RunFrame(0.25);
    EXPECT_NEAR(darkness(), 0.4f, 0.01f);

    fade.Dispose();
    fade.SetHoles({{{0, 0, 40, 40}, 4}});
    fade.SetHolesShut(true); // before it is seen
    fade.FadeIn();
    app.RunFrame(0.6);
    EXPECT_FLOAT_EQ(darkness(), 0.8f);
}

TEST_F(FadeOnScreen, OverlappingHolesLookLikeOne) {
    fade.SetHoles({{{0, 0, 100, 100}, 40}, {{30, -10, 40, 40}, 20}});
    fade.FadeIn();
    app.RunFrame(0.6);
    Engine::Painter painter(camera.GetView());
    canvas.Draw(painter);
    for (const auto& vertex : painter.Vertices()) { // where both holes overlap, nothing may be dark
        const Base::Vector2 point = fade.Object().WorldToLocal(vertex.position).XY();
        // The holes cover x 0 to 100 and y 0 to 100, and x 30 to 70 and y -10 to 30. They share x
        // 30 to 70 and y 0 to 30, narrowed here by 1 so that vertices on the rim don't count.
        const bool isInBoth = point.x > 31 && point.x < 69 && point.y > 1 && point.y < 29;
        EXPECT_FALSE(isInBoth && vertex.color.a > 0) << point.x << " " << point.y;
    }

    fade.SetColor({0, 0, 0, 0.8f});
    fade.SetHoles({{{-90, 0, 180, 60}, 30}, {{-90, 0, 60, 60}, 30}, {{30, 0, 60, 60}, 20}});
    // Each point lies within the rectangles of two holes but outside their rounding. For (-88, 3),
    // the rounding of 30 has its centre at (-60, 30), about 39 away.
    for (const Base::Vector2 corner : {Base::Vector2(-88, 3), {-88, 57}, {88, 3}, {88, 57}})
        EXPECT_FLOAT_EQ(DarknessAt(corner), 0.8f) << "a corner of two holes must be as dark as everything around it";
}
