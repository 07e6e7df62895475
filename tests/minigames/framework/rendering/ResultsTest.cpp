/*
 * Follows a finished craft from its last state to its display. MultistateItem parts switch between
 * their places and materials, a rendered sprite carries its place in a frame through a PNG file, a
 * mask shapes a painting, and the preview shows pictures and shadows in the right order. The
 * sprite tests share one helper whose position and size are chosen so that the expected numbers
 * can be worked out by hand.
 */
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"
#include "minigames/framework/rendering/MultistateItem.h"
#include "tests/TestApplication.h"
#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;

TEST(MultistateItem, HasDifferentPlacesInPicturesAndAtTheEnd) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("thing");
    auto& lid = object.AddChild("lid").Add<MultistateItemTransform>();
    // Each state has its own x, so the position alone tells which state is active.
    lid.mainPosition = {1, 0, 0};
    lid.secondaryPosition = {2, 0, 0};
    lid.finalScenePosition = {3, 0, 0};
    const auto place = [&lid] { return lid.Object().LocalPosition().x; };
    // Each frame lasts 0.05 seconds: 12 frames are 0.6 seconds, and 10 more make 1.1 seconds.
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    const auto plain = std::make_shared<Engine::Material>("Solid"),
               golden = std::make_shared<Engine::Material>("Solid");
    auto& body = lid.Object().Add<Engine::MeshRenderer>();
    auto& material = lid.Object().Add<MultistateItemMaterial>();
    material.mainMaterial = plain;
    material.finalSceneMaterial = golden;
    body.SetMaterial(plain);
    // The call gets the parent object and reaches the parts on its child.
    MultistateItemBase::SwitchToSecondary(object);
    EXPECT_EQ(body.SharedMaterial(), plain) << "without a second material, the first one stays";
    EXPECT_EQ(place(), 2);
    MultistateItemBase::SwitchToFinalScene(object);
    // After 0.6 seconds the final state must not have come yet, and after 1.1 seconds it must be
    // there.
    play(12);
    EXPECT_EQ(place(), 2) << "the finale has a delay";
    play(10);
    EXPECT_EQ(place(), 3);
    EXPECT_EQ(body.SharedMaterial(), golden);
    MultistateItemBase::SwitchToFinalScene(object);
    // Going back has to cancel the finale that is still waiting. Otherwise it would take over
    // during the 1.1 seconds below and move the lid to 3.
    MultistateItemBase::SwitchToMain(object);
    play(22);
    EXPECT_EQ(place(), 1) << "going back has to restore the first state";
    EXPECT_EQ(body.SharedMaterial(), plain);
}

namespace {
/// Returns a sprite that covers the pixels from 100 to 299 and from 50 to 149 of a frame.
FinalRenderedResult::RenderedSprite SpriteOfAFrame() {
    // The centre lies between the first and last pixel: (100 + 299) / 2 = 199.5 and (50 + 149) / 2
    // = 99.5. The frame measures 1024 by 1024.
    return {{199.5f, 99.5f}, {200, 100}, {1024, 1024}, std::make_shared<Engine::Texture>(200, 100)};
}
} // namespace

TEST(FinalRenderedResult, StoresItsPlaceInItsFiles) {
    for (const float number : {1.5f, -1.5f, 0.0f, -0.4975f, 127.25f})
        EXPECT_NEAR(FinalRenderedResult::Color32ToFloat(FinalRenderedResult::FloatToColor32(number)), number, 0.0001f);
    // The first byte holds 128 for the minus sign plus the whole part 1, and the second holds the
    // fraction as 128 / 256 = 0.5. This leaves 7 bits for the whole part, so 127.25 is near the
    // limit.
    EXPECT_EQ(FinalRenderedResult::FloatToColor32(-1.5f), (FinalRenderedResult::Color32{129, 128, 0, 0}));

    const auto made = SpriteOfAFrame();
    // The values travel inside the pixels of the file, so the picture has to be read back exactly
    // as it was stored.
    const auto saved = Engine::ReadPictureAsStored(ToPng(*made.ImageForFile()), "vase");
    const auto found = FinalRenderedResult::ReadTileOffsetFromTexture2D(**saved);
    ASSERT_TRUE(found);
    // The scale is the frame divided by the sprite: 1024 / 200 = 5.12 and 1024 / 100 = 10.24. The
    // offset is the negative lower edge in sprite sizes: (199.5 - 100) / 200 = 0.4975 and (99.5 -
    // 50) / 100 = 0.495.
    EXPECT_NEAR(found->scale.x, 5.12f, 0.0001f);
    EXPECT_NEAR(found->scale.y, 10.24f, 0.0001f);
    EXPECT_NEAR(found->offset.x, -0.4975f, 0.0001f);
    EXPECT_NEAR(found->offset.y, -0.495f, 0.0001f);
    // A picture without stored values gives an empty result instead of a wrong place.
    EXPECT_FALSE(FinalRenderedResult::ReadTileOffsetFromTexture2D(Engine::Texture(1, 1)));
}

TEST_F(CraftOnScreen, MaskDefinesSizeAndVisiblePartOfAPainting) {
    struct Painted final : Engine::Component, IDrawableSurface {
        std::shared_ptr<Engine::Texture> DrawedTexture() const override {
            auto half = std::make_shared<Engine::Texture>(2, 1);
            half->SetPixel(0, 0, {1, 0, 0, 1});
            half->SetPixel(1, 0, {0, 0, 1, 1});
            return half;
        }
        void HideCanvas() override {}
    };
    OpenWindow();
    const auto mask = std::make_shared<Engine::Texture>(8, 4);
    // Row 0 stays transparent, row 1 is half transparent and the two rows above are opaque.
    for (int x = 0; x < 8; ++x)
        for (int y = 1; y < 4; ++y) mask->SetPixel(x, y, {1, 1, 1, y == 1 ? 0.5f : 1});
    FinalRenderer renderer;
    renderer.kind = FinalRenderer::Kind::PaintingTexture;
    renderer.maskTexture = std::make_shared<Engine::Sprite>(mask);
    auto& painting = app.scenes.Add("painting");
    painting.Add<Painted>();
    const auto results = renderer.RenderResult(painting);
    ASSERT_EQ(results.size(), 1u);
    // This reference points into the results, which have to live until the last check.
    const Engine::Texture& picture = *results[0].at(0).Subject->Image;
    EXPECT_EQ(picture.Size(), Base::Vector2(8, 4));
    EXPECT_EQ(picture.Pixel(0, 0).a, 0);
    EXPECT_NEAR(picture.Pixel(0, 1).a, 0.5f, 0.01f);
    EXPECT_EQ(picture.Pixel(0, 3), Base::Color(1, 0, 0, 1));
    EXPECT_EQ(picture.Pixel(7, 3), Base::Color(0, 0, 1, 1));
    // The size still comes from the mask, but pixel (0, 0), which was cut away before, now shows
    // the painting.
    renderer.MaskShader = "Sprite"; // a shader without masks
    const auto unmasked = renderer.RenderResult(painting)[0].at(0).Subject->Image;
    EXPECT_EQ(unmasked->Size(), Base::Vector2(8, 4));
    EXPECT_EQ(unmasked->Pixel(0, 0), Base::Color(1, 0, 0, 1));
    // The painting has 2 pixels for 8 columns. Column 3 lies at 3.5 / 8 * 2 = 0.875, between the
    // pixel centres 0.5 and 1.5, so smooth sampling mixes in 0.375 of blue. Without smoothing it
    // would be pure red.
    EXPECT_GT(picture.Pixel(3, 3).b, 0.2f) << "the mask has to be smooth";
}

TEST_F(CraftOnScreen, ResultIsShownAboveAllShadows) {
    auto& output = Engine::Copy(*app.content.Load<FinalRenderingResultUIOutput>("minigames/ResultPreview"));
    const auto shown = [&] {
        std::vector<const Engine::Texture*> textures;
        for (auto* image : output.Object().GetAllBelow<Engine::TextureImage>())
            textures.push_back(image->GetTexture().get());
        return textures;
    };
    const auto a = SpriteOfAFrame(), b = SpriteOfAFrame(), shadow = SpriteOfAFrame();
    // Showing the results twice has to replace the pictures and not add to them. The shadow
    // belongs to the second result and still comes before both subjects.
    for (int i = 0; i < 2; ++i) {
        output.Show({{.Shadow = {}, .Subject = a}, {.Shadow = shadow, .Subject = b}});
        EXPECT_EQ(shown(), (std::vector<const Engine::Texture*>{shadow.Image.get(), a.Image.get(), b.Image.get()}));
    }
    const auto& place = output.Object().GetBelow<Engine::TextureImage>()->Rectangle();
    // The sprite is 200 pixels wide, so this is the size of one frame pixel on the screen. Its
    // centre is 200 pixels from the left edge of the frame, whose middle is at 512, which gives
    // the expected 200 - 512. The height works the same way with 100 - 512.
    const float pixel = place.Width() / 200;
    EXPECT_NEAR(place.AnchoredPosition().x, (200 - 512) * pixel, 0.01f);
    EXPECT_NEAR(place.AnchoredPosition().y, (100 - 512) * pixel, 0.01f);
    output.Show(a.Image);
    EXPECT_EQ(shown(), std::vector<const Engine::Texture*>{a.Image.get()});
    output.Hide();
    EXPECT_TRUE(shown().empty());
}
