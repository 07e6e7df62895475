/*
 * Renders small crafted objects to pictures and checks sizes, colours and shadows of the results.
 * The fixture opens a window, and each test hangs coloured boxes below one shared object,
 * configures a FinalRenderer and calls RenderResult. The results are indexed first by view or
 * place and then by item, and each one holds a subject and a shadow. The checks mostly compare two
 * results with each other, so they don't depend on exact pixel counts.
 */
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Sprite.h"
#include "minigames/framework/rendering/FinalRenderer.h"
#include "tests/minigames/CraftOnScreen.h"

#include <algorithm>
#include <map>

using namespace QuonMinigames;
using Base::Color;
using Base::Vector2;
using Base::Vector3;
using Engine::Texture;

namespace {

// The scene object is created from the app of the base class, which C++ constructs before the
// members of this struct.
struct ResultsOnScreen : CraftOnScreen {
    Engine::SceneObject& craftedObject = app.scenes.Add("Thing");

    ResultsOnScreen() { OpenWindow(); }

    Engine::MeshRenderer& AddBox(const char* name, Vector3 size, Color color) {
        auto& body = craftedObject.AddChild(name).Add<Engine::MeshRenderer>();
        body.mesh = std::make_shared<Engine::Mesh>();
        Engine::MeshBuilder(*body.mesh).AddBox(size, 0);
        // Raises the box by half its height, so that boxes of different heights stand on the same
        // level.
        body.Object().SetLocalPosition({0, size.y / 2, 0});
        body.OwnMaterial().SetColor("_Color", color);
        return body;
    }
    // Small pictures keep the tests quick, and without a contour correction the measured sizes
    // come from the object alone.
    static FinalRenderer SmallRenderer() {
        FinalRenderer renderer;
        renderer.resultImageSize = {64, 64};
        renderer.contourCorrection = 0;
        return renderer;
    }
    // Needs a result whose subject and image exist. In a picture of 64 by 64 it reads pixel (32,
    // 32).
    static Color MiddleColor(const FinalRenderedResult& result) {
        const Texture& image = *result.Subject->Image;
        return image.Pixel(image.width / 2, image.height / 2);
    }
    static std::shared_ptr<Engine::Sprite> WhiteSprite(int width, int height) {
        const auto texture = std::make_shared<Texture>(width, height);
        std::ranges::fill(texture->ChangePixels(), 255);
        return std::make_shared<Engine::Sprite>(texture, 1);
    }
};

} // namespace

TEST(TextureContentBounds, AreInvertedForEmptyPictures) {
    Texture picture(512, 4);
    // The search starts with inverted limits and goes through this width in steps of 4: 512 - 4 =
    // 508 for the minimum and 4 - 1 = 3 for the maximum. Limits that are still inverted mean that
    // nothing was found.
    const auto nothing = TextureContentBounds::FindContentRect(picture);
    EXPECT_EQ(nothing.MinX, 508);
    EXPECT_EQ(nothing.MaxX, 3);
    EXPECT_FALSE(nothing.IsValide());
    EXPECT_EQ(nothing.OrWhole(picture).Width(), 512);
    // Byte 3 is the alpha of the first pixel, and 1 is the smallest value that isn't fully
    // transparent. The found width is then a whole step of 4 and not 1.
    picture.ChangePixels()[3] = 1;
    const auto corner = TextureContentBounds::FindContentRect(picture);
    EXPECT_TRUE(corner.IsValide());
    EXPECT_EQ(corner.Width(), 4);
}

TEST_F(ResultsOnScreen, ShowEachVariantFromEachSide) {
    AddBox("Wide", {2, 1, 0.5f}, {0, 0, 1, 1}).Object().Add<FinalRenderedItem>();
    auto& tall = AddBox("Tall", {1, 2, 0.5f}, {0, 0, 1, 1}).Object();
    tall.Add<FinalRenderedItem>().ShadowIndex = 1;
    tall.Add<FinalRendererMaterialMarker>().target = "Target_1";

    FinalRenderer renderer = SmallRenderer();
    // The first view looks from the front and the second from the side, where the wide box shows
    // its depth of 0.5 instead of its width of 2.
    renderer.views = {{}, {.pitch = 12, .yaw = 90}};
    // Matches the marker on the tall box by its target. The wide box has no marker and has to stay
    // blue, although both boxes have the same colour in the scene.
    renderer.customIndividualRenderingMaterialSettings = {
        {.target = "Target_1", .SetAlbedo = true, .AlbedoColor = {1, 0, 0, 1}}};
    // The two sprites differ in shape, so the size of a shadow tells which one was chosen: index 0
    // is 8 by 4 and index 1 is 4 by 8.
    renderer.shadowReplacements = {WhiteSprite(8, 4), WhiteSprite(4, 8)};
    renderer.customShadowDistance = 20;
    renderer.selfShadow = true;
    const auto results = renderer.RenderResult(craftedObject);
    ASSERT_EQ(results.size(), 2u);
    ASSERT_EQ(results[0].size(), 2u);
    ASSERT_EQ(results[1].size(), 2u);
    const auto sizeOf = [&](std::size_t view, std::size_t item) { return results[view][item].Subject->Size; };
    EXPECT_GT(sizeOf(0, 0).x, 1.5f * sizeOf(1, 0).x) << "the object is narrower from its side";
    EXPECT_GT(sizeOf(0, 1).y, 1.5f * sizeOf(0, 0).y);
    EXPECT_GT(MiddleColor(results[0][0]).b, MiddleColor(results[0][0]).r);
    EXPECT_GT(MiddleColor(results[0][1]).r, MiddleColor(results[0][1]).b)
        << "the picture has to use the material for pictures";
    EXPECT_EQ(results[0][0].Shadow->ParentRectSize, Vector2(8, 4)) << "the picture has to use the prepared shadow";
    EXPECT_EQ(results[0][1].Shadow->ParentRectSize, Vector2(4, 8));
}

TEST_F(ResultsOnScreen, WorkWithAnyLayout) {
    AddBox("Box", {1, 1, 1}, {0, 0, 1, 1});
    // The children are added to the loaded template itself and not to a copy. The renderer finds
    // them because it loads the same path.
    const auto layout = app.content.Load<Engine::SceneObject>("minigames/Rays"); // any template can be a layout
    const auto add = [&](const char* name, Vector3 place) -> Engine::SceneObject& {
        auto& object = layout->AddChild(name);
        object.SetLocalPosition(place);
        return object;
    };
    add("first", {0, 0, 0}).Add<FinalRenderedInstance>();
    add("second", {20, 0, 0}).Add<FinalRenderedInstance>();
    // The cameras stand 4 and 12 units in front of their places. With a perspective view the
    // nearer box looks about three times as large, and the check asks for more than twice. The 20
    // units between the places keep each object out of the other picture.
    for (const Vector3 place : {Vector3(0, 0.5f, -4), Vector3(20, 0.5f, -12)}) {
        // No camera is added here by hand: it comes with the helper, and [0] only dereferences the
        // pointer to it.
        auto& camera = add("camera", place).Add<FinalCameraHelper>().Object().Get<Engine::Camera>()[0];
        camera.orthographic = false;
        camera.fieldOfView = 40;
    }
    // Only the first place has a wall behind it, on which a shadow can fall.
    auto& wall = add("wall", {0, 0.5f, 1}).Add<Engine::MeshRenderer>();
    wall.mesh = std::make_shared<Engine::Mesh>();
    Engine::MeshBuilder(*wall.mesh).AddBox({8, 8, 0.1f}, 0);

    FinalRenderer renderer = SmallRenderer();
    renderer.layout = "minigames/Rays";
    renderer.shadowLight = {-1, 0.3f, -1};
    const auto results = renderer.RenderResult(craftedObject);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_GT(results[0].at(0).Subject->Size.x, 2 * results[1].at(0).Subject->Size.x)
        << "the second camera is further away";
    // Finds the highest alpha of the shadow picture. An entirely transparent shadow gives 0.
    const auto darkest = [](const FinalRenderedResult& result) {
        float alpha = 0;
        const Texture& shadow = *result.Shadow->Image;
        for (int x = 0; x < shadow.width; ++x)
            for (int y = 0; y < shadow.height; ++y) alpha = std::max(alpha, shadow.Pixel(x, y).a);
        return alpha;
    };
    EXPECT_GT(darkest(results[0][0]), 0.1f);
    EXPECT_LT(darkest(results[1][0]), 0.02f) << "without a wall there is no shadow";

    // In a layout without a FinalRenderedInstance, the object takes the place of the FinalRenderedItem.
    for (const char* place : {"first", "second"}) layout->FindChild(place)->Get<FinalRenderedInstance>()->Destroy();
    layout->FindChild("first")->Add<FinalRenderedItem>();
    const auto single = renderer.RenderResult(craftedObject);
    ASSERT_EQ(single.size(), 1u);
    // The object stands in the same place before the same camera as in the first run, so its size
    // has to be identical.
    EXPECT_EQ(single[0].at(0).Subject->Size, results[0][0].Subject->Size);
    // Halving the place has to halve the object in the picture, while the crafted object in the
    // scene keeps its scale.
    layout->FindChild("first")->SetLocalScale(Vector3::One / 2);
    EXPECT_LT(renderer.RenderResult(craftedObject)[0].at(0).Subject->Size.y, single[0][0].Subject->Size.y * 0.6f);
    EXPECT_EQ(craftedObject.LocalScale(), Vector3::One);
}

TEST_F(ResultsOnScreen, HaveShadowsOfTheConfiguredSize) {
    AddBox("Box", {1, 1, 1}, {0, 0, 1, 1});
    FinalRenderer renderer = SmallRenderer();
    // Each step after the first halves the shadow: 64, 32, 16. With 4 steps the size is 64 again,
    // but the picture is empty.
    for (const auto& [steps, size] : std::map<int, float>{{1, 64}, {2, 32}, {3, 16}, {4, 64}}) {
        renderer.shadowSteps = steps;
        // Copies the shadow, because the list returned by RenderResult is gone at the end of this
        // statement.
        const auto shadow = *renderer.RenderResult(craftedObject)[0].at(0).Shadow;
        EXPECT_EQ(shadow.ParentRectSize, Vector2(size, size));
        const auto pixels = shadow.Image->Pixels();
        EXPECT_EQ(std::ranges::any_of(pixels, [](auto value) { return value > 0; }), steps < 4)
            << "there must be a shadow for up to 3 steps, and none for 4";
    }
}

TEST_F(ResultsOnScreen, ColoursCanBeCorrected) {
    AddBox("Box", {1, 1, 1}, {0, 0, 1, 1});
    FinalRenderer renderer = SmallRenderer();
    const Color before = MiddleColor(renderer.RenderResult(craftedObject)[0].at(0));
    EXPECT_LT(before.r, 0.3f);
    // This curve runs from 1 down to 0 and so inverts red: 0.2 becomes 0.8. Blue has no curve of
    // its own here and has to stay.
    renderer.gammaCorrectionSettings.red = Base::Curve::Linear({0, 1}, {1, 0});
    const Color after = MiddleColor(renderer.RenderResult(craftedObject)[0].at(0));
    EXPECT_NEAR(after.r, 1 - before.r, 0.02f);
    EXPECT_NEAR(after.b, before.b, 0.01f);
}

TEST_F(ResultsOnScreen, MaskHidesTheCanvas) {
    // Stands in for a canvas that can be drawn on. It has no picture and only remembers whether
    // the renderer asked it to hide.
    struct Painted final : Engine::Component, IDrawableSurface {
        bool isHidden = false;
        std::shared_ptr<Texture> DrawedTexture() const override { return nullptr; }
        void HideCanvas() override { isHidden = true; }
    };
    const Painted& canvas = AddBox("Canvas", {4, 4, 0.1f}, {0, 1, 0, 1}).Object().Add<Painted>();
    const auto half = std::make_shared<Texture>(2, 1);
    // Only the left of the two mask pixels becomes opaque. Stretched over 64 pixels, the mask
    // shows x from 0 to 31, so 15 is visible and 48 is cut away.
    half->SetPixel(0, 0, Color::White);
    FinalRenderer renderer = SmallRenderer();
    renderer.kind = FinalRenderer::Kind::CutByMask;
    renderer.maskTexture = std::make_shared<Engine::Sprite>(half, 1);
    const auto shown = renderer.RenderResult(craftedObject)[0].at(0);
    EXPECT_FALSE(canvas.isHidden);
    EXPECT_EQ(shown.Subject->Size, Vector2(64, 64)) << "the picture has to include the edges";
    EXPECT_GT(shown.Subject->Image->Pixel(15, 32).a, 0.9f);
    EXPECT_EQ(shown.Subject->Image->Pixel(48, 32).a, 0);
    // The picture cut by the mask gets only a tiny shadow of 1 by 1.
    EXPECT_EQ(shown.Shadow->Size, Vector2(1, 1));
    // The flag is never set back, so the run with a visible canvas has to come before this one.
    renderer.drawCanvas = false;
    renderer.RenderResult(craftedObject);
    EXPECT_TRUE(canvas.isHidden);
}
