/*
 * Paints half of a surface and follows the measured share of paint through refreshes with two
 * shaders, then checks the picture made by a demo component. The steps build on each other, as
 * they share one surface.
 */
#include "spare/minigames/painting/StainTools.h"

#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;
using namespace QuonMinigames::PaintingMinigames;

TEST_F(CraftOnScreen, PaintSpreadsAndItsAreaIsMeasured) {
    if (!window) OpenWindow();
    app.drawing.isOn = true;
    DrawableSurface surface(256, 256);
    surface.Clear();
    CalculatedFillTexture filling("Filling", surface, 0.1f);
    const auto measure = [&] {
        // Updating after each of two frames lets a measurement begun in the first be finished in
        // the second.
        for (int i = 0; i < 2; ++i) app.RunFrame(1 / 60.0), filling.UpdateSelf();
        return filling.Filling();
    };
    EXPECT_EQ(measure(), 0);
    // The corners of the left half in coordinates from 0 to 1, joined by two triangles along the
    // edge 1-2.
    const Engine::Vertex half[] = {{{0, 0}, {}, {}}, {{0.5f, 0}, {}, {}}, {{0, 1}, {}, {}}, {{0.5f, 1}, {}, {}}};
    const std::uint16_t triangles[] = {0, 1, 2, 1, 3, 2};
    surface.Draw(half, triangles);
    EXPECT_NEAR(measure(), 0.5f, 0.02f);
    SpreadingBlots blots;
    blots.blotSpeed = 20;
    blots.spreadingBlotsShader = "Sprite"; // a shader that does not spread the paint
    // Shows that 60 passes by themselves neither add nor lose paint, so the growth measured later
    // comes from the other shader.
    for (int i = 0; i < 60; ++i) blots.CheckRefresh(surface, 1 / 30.0f);
    EXPECT_NEAR(measure(), 0.5f, 0.001f);
    blots.spreadingBlotsShader = "Spread";
    for (int i = 0; i < 60; ++i) blots.CheckRefresh(surface, 1 / 30.0f);
    EXPECT_GT(measure(), 0.505f);

    auto& demo = app.scenes.Add("demo").Add<SpreadingBlotsDemo>();
    demo.visualizationMaterial = std::make_shared<Engine::Material>();
    demo.blotTexture = surface.CurrentRT();
    demo.position = {0.25f, 0.25f}, demo.size = {0.5f, 0.5f}, demo.draw = true;
    for (int i = 0; i < 3; ++i) app.RunFrame(1 / 30.0);
    EXPECT_FALSE(demo.draw);
    const auto shown = app.drawing.Device()->Read(*demo.visualizationMaterial->GetTexture("_MainTex"));
    // The blot begins at a quarter of the picture's width and only its left half is painted.
    // Column 160 lies in this paint, column 20 before the blot.
    EXPECT_GT(shown->Pixel(160, 256).a, 0.5f);
    EXPECT_EQ(shown->Pixel(20, 256).a, 0);
}
