/*
 * Draws small scenes into a hidden window and compares the pixels that the graphics device reads
 * back. The fixture sets up a camera under which one unit of the world is one pixel, so that Row()
 * can run a frame and describe a line of the screen as text like "rrgggg..". Tests that need exact
 * colours, other devices or offscreen targets read the pixels themselves. Each call of Row()
 * advances the game by a frame, and changes to the scene last until the end of the test.
 */
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Shape.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/time/FramePatience.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/window/Surface.h"
#include "engine/window/Window.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <unistd.h>
#include <utility>

using namespace Engine;
using Base::Color;

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

/// A screen of 8 x 8 pixels, each a unit of the world, with the lower left corner at the origin.
struct Pictures : testing::Test {
    // Comes first, because the window and the camera are created from it and must be destroyed
    // before it.
    TestApplication app{"content"};
    std::unique_ptr<Surface> newContext; // must outlive the window
    Window window{app, {.width = 8, .height = 8, .hidden = true}};
    Camera& camera = app.scenes.Add("camera").Add<Camera>();
    std::shared_ptr<Texture> white = std::make_shared<Texture>(1, 1);

    Pictures() {
        camera.Object().SetPosition({4, 4, 0});
        // Half the height of the view: around 4,4 the camera shows 0 to 8 in both directions.
        camera.orthographicSize = 4;
        white->SetPixel(0, 0, Color::White);
    }

    /// Adds a rectangle of one colour.
    SpriteRenderer& Add(Base::Rect rect, Color color) {
        auto& renderer = app.scenes.Add("block").Add<SpriteRenderer>();
        Place(renderer.Object(), rect);
        renderer.sprite = Block();
        renderer.color = color;
        return renderer;
    }
    // One pixel at one pixel per unit makes a sprite of 1 x 1 units. Place() can therefore use the
    // size of a rectangle as the scale, and its centre as the position.
    std::shared_ptr<Sprite> Block() { return std::make_shared<Sprite>(white, 1); }
    static void Place(SceneObject& object, Base::Rect rect) {
        object.SetPosition(rect.Center());
        object.SetLocalScale({rect.width, rect.height, 1});
    }

    /// Runs a frame and returns one row of its pixels from left to right, with a letter for each colour.
    std::string Row(int y) {
        app.RunFrame(0.1);
        const auto picture = window.Device().Read();
        std::string row;
        for (int x = 0; x < picture->width; ++x) {
            const Color color = picture->Pixel(x, y);
            // White has to be tested before red and green, whose conditions it also meets; yellow
            // counts as 'w' too. A dot needs exact black, the default background, while mixed
            // colours become '?'. Row 0 is the lowest.
            row += color.r > 0.9f && color.g > 0.9f   ? 'w'
                   : color.r > 0.9f                   ? 'r'
                   : color.g > 0.9f                   ? 'g'
                   : color.b > 0.9f                   ? 'b'
                   : color.r + color.g + color.b == 0 ? '.'
                                                      : '?';
        }
        return row;
    }
};

} // namespace

TEST_F(Pictures, ShowLaterAndNearerObjectsInFront) {
    Add({0, 0, 4, 8}, Red);
    Add({2, 0, 4, 8}, Green);
    EXPECT_EQ(Row(3), "rrgggg..");
    camera.background = Blue;
    camera.part = {0, 0, 0.5f, 1};
    camera.SetAspect(1);
    // The left half of the screen has four pixels for eight units, so each pixel shows two units:
    // red, green, green and the background.
    EXPECT_EQ(Row(3), "rggb....");
    // Both sprites use the same texture and go into one call, with four corners each.
    EXPECT_EQ(window.Device().GetStatistics().calls, 1);
    EXPECT_EQ(window.Device().GetStatistics().vertices, 8);
    app.drawing.isOn = false;
    camera.background = Red;
    EXPECT_EQ(Row(3), "rggb....") << "nothing may be drawn while drawing is off";
}

TEST_F(Pictures, TakeFewDrawCallsForAdjacentSprites) {
    const auto otherTexture = std::make_shared<Texture>(1, 1);
    otherTexture->SetPixel(0, 0, Color::White);
    for (int x = 0; x < 8; ++x)
        if (x % 2)
            Add({float(x), 0, 1, 8}, Red).sprite = std::make_shared<Sprite>(otherTexture, 1);
        else
            Add({float(x), 0, 1, 8}, Green);
    EXPECT_EQ(Row(3), "grgrgrgr");
    // The columns alternate between two textures but don't overlap, so their order doesn't matter
    // and each texture needs one call.
    EXPECT_EQ(window.Device().GetStatistics().calls, 2);
    Add({1, 0, 2, 8}, Blue);
    EXPECT_EQ(Row(3), "gbbrgrgr") << "the new block must lie above two old ones";
    // The blue block shares its texture with the green ones but can't join their call: it overlaps
    // a red column, which is drawn after them or before them, and must come after both.
    EXPECT_EQ(window.Device().GetStatistics().calls, 3);
}

TEST_F(Pictures, AreNotRedrawnWhileNothingChanges) {
    auto& block = Add({0, 0, 4, 8}, Red);
    const auto target = std::make_shared<Texture>(1, 1, Texture::Format::Target);
    // Draws nothing but the clear colour, which fills the target without touching any object of
    // the scene.
    const auto paint = [&](Color color) {
        window.Device().Draw(Painter(View::Overlay({1, 1})), target.get(), Clear::Color, color, {});
    };
    // Runs a frame. Returns whether it was drawn.
    const auto drawsNextFrame = [&] {
        app.RunFrame(0.1);
        return window.Device().TakeNewFrame();
    };
    // Allows four frames for the picture to settle; after that, two in a row must not be drawn.
    const auto stopsRedrawing = [&] {
        for (int i = 0; i < 4; ++i) drawsNextFrame();
        return !drawsNextFrame() && !drawsNextFrame();
    };
    // Each change is applied on top of the earlier ones and has to appear in the very next frame,
    // whether it concerns an object, a texture, a material, the camera or a painted target.
    const std::pair<std::function<void()>, std::string> changes[] = {
        {[] {}, "rrrr...."},
        {[&] {
             block.Object().SetPosition({4, 4, 0});
         },
         "..rrrr.."},
        {[&] { white->SetPixel(0, 0, Color::Black); }, "........"},
        {[&] { white->SetPixel(0, 0, Color::White); }, "..rrrr.."},
        {[&] { block.OwnMaterial().SetColor("_Color", Color::Black); }, "........"},
        {[&] { block.OwnMaterial().SetColor("_Color", Color::White); }, "..rrrr.."},
        {[&] { camera.background = Blue; }, "bbrrrrbb"},
        {[&] {
             paint(Green);
             block.color = Color::White;
             // At 0.25 pixels per unit the single pixel is 4 units wide; scaled by 4 and 8 it
             // covers the whole screen.
             block.sprite = std::make_shared<Sprite>(target, 0.25f);
         },
         "gggggggg"},
        {[&] { paint(Blue); }, "bbbbbbbb"},
    };
    for (auto& [change, row] : changes) {
        // The row is compared again after the pause, because frames that are not drawn must leave
        // the picture as it was.
        change();
        EXPECT_EQ(Row(3), row);
        EXPECT_TRUE(stopsRedrawing()) << row;
        EXPECT_EQ(Row(3), row);
    }
    block.Object().SetPosition({4, 0, 0});
    EXPECT_TRUE(drawsNextFrame());
    EXPECT_FALSE(drawsNextFrame()) << "one change must cause only one new frame";

    for (int i = 0; i < 9; ++i) { // moves in each frame; below, only in every second one
        block.Object().SetPosition({float(i % 2), 0, 0});
        drawsNextFrame();
    }
    int redrawnFrames = 0;
    for (int i = 0; i < 20; ++i) {
        // i / 2 % 2 changes at every even i, so the block moves in ten of the 20 frames. The first
        // movement counts as well, since the loop above ended at 0. The limit of 12 allows for two
        // superfluous frames.
        block.Object().SetPosition({float(1 - i / 2 % 2), 0, 0});
        redrawnFrames += drawsNextFrame();
    }
    EXPECT_LE(redrawnFrames, 12) << "the ten frames without a movement must not be drawn";
}

TEST_F(Pictures, LoadCompressedTexturesAlsoWithoutHardwareSupport) {
    Texture flag(200, 8);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 200; ++x) flag.SetPixel(x, y, x < 100 ? Red : Green);
    // The process number keeps test runs at the same time from sharing the file.
    const std::string path = testing::TempDir() + std::to_string(getpid()) + ".blocks", file = ToBlocksFile(flag);
    const auto open = [&](const std::string& content) {
        Files::Write(path, content);
        return OpenBlocksFile(path);
    };
    const auto opened = open(file);
    ASSERT_TRUE(opened);
    // The opened texture keeps no unpacked pixels; ReadPart() has to get them from the blocks.
    EXPECT_TRUE((*opened)->Pixels().empty());
    // The part starts at column 99, the last red one, so its second column is the first green one.
    EXPECT_EQ(ReadPart(**opened, 99, 3, 2, 5)->Pixel(0, 4), Red);
    EXPECT_EQ(ReadPart(**opened, 99, 3, 2, 5)->Pixel(1, 0), Green);
    EXPECT_TRUE(IsBlocksFileOf(path, flag));
    // A texture of the same size but with other pixels must not pass for the source of the file.
    EXPECT_FALSE(IsBlocksFileOf(path, Texture(200, 8)));

    auto& renderer = app.scenes.Add("flag").Add<SpriteRenderer>();
    renderer.Object().SetPosition({4, 4, 0});
    const auto drawn = [&](const std::shared_ptr<Texture>& texture, GraphicsDevice& device) {
        // 200 pixels at 25 per unit are 8 units, the width of the view.
        renderer.sprite = std::make_shared<Sprite>(texture, 25);
        app.drawing.SetDevice(&device);
        app.RunFrame(0.1);
        return device.Read()->Pixels();
    };
    const auto plain = std::make_shared<Texture>(200, 8);
    std::ranges::copy(flag.Pixels(), plain->ChangePixels().begin());
    GraphicsDevice withBlocks, withoutBlocks(false); // with and without support for compressed textures
    // The uncompressed copy sets the standard for all later comparisons.
    const auto expected = drawn(plain, withBlocks);
    // Taken with the uncompressed copy already on the device, so that the difference below is what
    // the compressed texture adds.
    const std::size_t memory = withBlocks.Memory();
    EXPECT_EQ(drawn(*opened, withBlocks), expected);
    EXPECT_LT(withBlocks.Memory() - memory, plain->Pixels().size() / 2);
    // Draws the other texture again, so that the compressed one is no longer in use when unused
    // ones are unloaded.
    drawn(plain, withBlocks);
    app.content.UnloadUnused();
    EXPECT_GT(withBlocks.Memory(), memory) << "a texture that was just used must stay in memory";
    // A single long frame of 20 seconds makes the last use old enough.
    app.RunFrame(20);
    app.content.UnloadUnused();
    EXPECT_EQ(withBlocks.Memory(), memory);
    withBlocks.ReadAhead(**opened);
    EXPECT_EQ(drawn(*opened, withBlocks), expected);
    // Returns how much memory is freed when the game goes on with another texture.
    const auto freedAfterLeaving = [&](const std::shared_ptr<Texture>& nextPlace) {
        drawn(*opened, withBlocks);
        app.content.UnloadUnused();
        drawn(nextPlace, withBlocks);
        const std::size_t before = withBlocks.Memory();
        for (int i = 0; i < 60; ++i) app.RunFrame(0.1);
        return before - withBlocks.Memory();
    };
    EXPECT_EQ(freedAfterLeaving(plain), 0) << "the texture must stay in memory: the player may soon come back";
    // 2400 x 2400 pixels of four bytes are about 23 million bytes, far more than the small copy
    // needs.
    EXPECT_GT(freedAfterLeaving(std::make_shared<Texture>(2400, 2400)), 0)
        << "the texture must be freed: both places need too much memory";
    EXPECT_EQ(drawn(*opened, withBlocks), expected);
    // This device was created without support for compressed textures, yet has to give the same
    // pixels.
    EXPECT_EQ(drawn(*opened, withoutBlocks), expected);

    app.drawing.SetDevice(&window.Device());
    app.The<FramePatience>().waits = false;
    // Runs a frame. Returns whether it was drawn.
    const auto drawsNextFrame = [&] {
        app.RunFrame(0.1);
        return window.Device().TakeNewFrame();
    };
    if (!drawsNextFrame()) app.RunUntil(drawsNextFrame, 0.1); // frames don't wait for the texture
    EXPECT_EQ(window.Device().Read()->Pixels(), expected);

    // Four characters alone are not accepted as a file, whereas the cut files below still open.
    EXPECT_FALSE(open("BLK2"));
    for (const std::size_t size : {file.size() / 4, file.size() - 1}) {
        const auto broken = open(file.substr(0, size));
        ASSERT_TRUE(broken);
        // The red of the first pixel in row 3.
        EXPECT_EQ(drawn(*broken, withBlocks)[3 * 8 * 4], 0) << "a broken texture must be invisible";
    }
    Files::Delete(path);
    // The device in use is a local variable of this test, while the application lives on in the
    // fixture, so it has to be detached before it is destroyed.
    app.drawing.SetDevice(nullptr);
}

TEST_F(Pictures, AreTheSameInANewGraphicsContext) {
    const auto painting = std::make_shared<Texture>(4, 8, Texture::Format::Target);
    Add({0, 0, 4, 8}, Green);
    camera.target = painting;
    // Paints the target just this once. The camera sees units 2 to 6 in it, so its left half is
    // green and its right half black.
    app.RunFrame(0.1);
    camera.target = nullptr;
    auto& picture = app.scenes.Add("picture").Add<SpriteRenderer>();
    picture.sprite = std::make_shared<Sprite>(painting, 1);
    picture.Object().SetPosition({6, 4});
    Add({0, 0, 2, 8}, Blue);
    ASSERT_EQ(Row(3), "bbgggg..");

    // The device is replaced only while the game is paused. As nobody paints the target again, its
    // pixels must be carried over to the new device; columns 4 to 7 show them.
    app.Pause();
    newContext = MakeHiddenSurface();
    window.RenewDevice();
    app.Resume();
    EXPECT_EQ(Row(3), "bbgggg..");
    EXPECT_EQ(Row(3), "bbgggg..") << "the next frame has to look the same";
}

TEST_F(Pictures, MeasureTheirTimeOnTheGraphicsChip) {
    GraphicsDevice& device = *app.drawing.Device();
    Add({0, 0, 8, 8}, Red);
    std::optional<double> seconds;
    // The time of a frame is known only some frames later, so this asks again until there is one,
    // at most 100 times.
    for (int frame = 0; frame < 100 && !seconds; ++frame) {
        seconds = device.TakeFrameTime();
        app.RunFrame(0.01);
        device.Read(); // waits until the graphics chip has finished the frame
    }
    ASSERT_TRUE(seconds);
    EXPECT_GT(*seconds, 0);
    EXPECT_LT(*seconds, 10);
}

TEST_F(Pictures, TargetsCanHaveFewerBitsAndMipmaps) {
    const auto painting = std::make_shared<Texture>(8, 8, Texture::Format::Target);
    painting->surface = {Texture::Surface::Colors::Rgba4, 16, 3};
    Add({0, 0, 4, 8}, Red);
    Add({4, 0, 4, 8}, Green);
    camera.target = painting;
    app.RunFrame(0.1);
    camera.target = nullptr;
    auto& picture = app.scenes.Add("picture").Add<SpriteRenderer>();
    picture.sprite = std::make_shared<Sprite>(painting, 4); // at a quarter of its size
    picture.Object().SetPosition({1, 7});
    // 8 pixels at 4 per unit make a picture of 2 x 2 units in the upper left corner, each screen
    // pixel standing for 4 x 4 of its own. Without the picture, the row would begin with "rr" from
    // the red block. Only the two pixels it covers are compared.
    EXPECT_EQ(Row(7).substr(0, 2), "rg");
}

TEST_F(Pictures, BlendColorsMultipliedByAlpha) {
    const auto at = [&](int x) {
        app.RunFrame(0.1);
        return window.Device().Read()->Pixel(x, 0);
    };
    Add({0, 0, 8, 8}, Red);
    SpriteRenderer& veil = Add({0, 0, 8, 8}, {0, 0, 1, 0.5f});
    // Half of the red below remains, and blue contributes its full value times 0.5.
    EXPECT_NEAR(at(0).r, 0.5f, 0.01f);
    EXPECT_NEAR(at(0).b, 0.5f, 0.01f);
    veil.OwnMaterial().SetInt("_BlendDst", 1); // adds its colour to the one below
    // With this setting the red below is kept whole instead of being reduced by the veil's alpha.
    EXPECT_EQ(at(0).r, 1);
    veil.OwnValues().SetColor("_Color", {1, 1, 1, 0});
    // The colour is multiplied by alpha before it is added, so an alpha of 0 adds nothing, even in
    // this mode.
    EXPECT_EQ(at(0).b, 0);
}

TEST_F(Pictures, NearerMeshesHideOthersAndCanBeReadBack) {
    const auto add = [&](float left, float depth, Color glow) {
        auto& body = app.scenes.Add("body").Add<MeshRenderer>();
        body.mesh = std::make_shared<Mesh>();
        for (const float x : {0.0f, 4.0f})
            for (const float y : {0.0f, 8.0f}) body.mesh->ChangeVertices().push_back({{x, y, 0}, {0, 0, -1}, {}, {}});
        body.mesh->ChangeTriangles() = {0, 1, 2, 2, 1, 3};
        body.Object().SetPosition({left, 0, depth});
        // With a black surface only the glow remains, so the result doesn't depend on any light.
        body.OwnMaterial().SetColor("_Color", Color::Black);
        body.OwnMaterial().SetColor("_EmissionColor", glow);
        body.SetOrder(depth < 5 ? 0 : 1); // the far mesh is drawn last
        return &body;
    };
    MeshRenderer* near = add(0, 2, Red);
    add(2, 8, Green);
    // The green mesh is drawn last but lies further away: in columns 2 and 3, where both are, red
    // must win by depth and not by order.
    EXPECT_EQ(Row(3), "rrrrgg..");
    // Halves the width to two units, so the green columns 2 and 3 come into view.
    for (auto& corner : near->mesh->ChangeVertices()) corner.position.x /= 2;
    EXPECT_EQ(Row(3), "rrgggg..") << "the device has to get the changed mesh";
    near->OwnValues().SetFloat("_HidesNothing", 1);
    EXPECT_EQ(Row(3), "rrgggg..");
    // Now both meshes overlap again. The nearer one leaves no trace in the depth, so the far mesh,
    // drawn later, covers it.
    near->Object().SetPosition({2, 0, 2});
    EXPECT_EQ(Row(3), "..gggg..") << "a mesh that hides nothing must be covered by later ones";
    near->Object().SetPosition({0, 0, 2});

    camera.target = std::make_shared<Texture>(8, 8);
    app.RunFrame(0.1);
    // Reads the camera's target instead of the screen; column 7 is covered by neither mesh.
    const auto copy = window.Device().Read(*camera.target);
    EXPECT_GT(copy->Pixel(1, 3).r, 0.9f);
    EXPECT_GT(copy->Pixel(5, 3).g, 0.9f);
    EXPECT_EQ(copy->Pixel(7, 3), Color::Black);
}

TEST_F(Pictures, MeshesCastShadowsOnEachOther) {
    const auto add = [&](Base::Rect rect, float depth) -> MeshRenderer& {
        auto& body = app.scenes.Add("body").Add<MeshRenderer>();
        body.mesh = std::make_shared<Mesh>();
        for (const float x : {0.0f, rect.width})
            for (const float y : {0.0f, rect.height})
                body.mesh->ChangeVertices().push_back({{x, y, 0}, {0, 0, -1}, {}, {0.4f, 0.4f, 0.4f, 1}});
        body.mesh->ChangeTriangles() = {0, 1, 2, 2, 1, 3};
        body.Object().SetPosition({rect.x, rect.y, depth});
        return body;
    };
    // The light falls from the left at 45 degrees: an object four units in front of the wall has its shadow four units
    // further right.
    app.drawing.forAllShaders.SetVector("_LightDirection", {-1, 0, -1});
    // Without light from the sky and the ground, a shadow is fully black and clearly below the
    // limit of 0.1 in row().
    app.drawing.forAllShaders.SetColor("_SkyColor", Color::Black);
    app.drawing.forAllShaders.SetColor("_GroundColor", Color::Black);
    MeshRenderer& wall = add({0, 0, 8, 8}, 8);
    MeshRenderer& board = add({0, 0, 2, 4}, 4);
    // The board itself stays invisible, so a dark pixel can only be its shadow.
    board.castsShadows = ShadowCasting::ShadowsOnly;
    const auto row = [&](int y = 1) {
        app.RunFrame(0.1);
        const auto picture = window.Device().Read();
        std::string lightness;
        for (int x = 0; x < 8; ++x) lightness += picture->Pixel(x, y).g > 0.1f ? 'l' : '.';
        return lightness;
    };
    EXPECT_EQ(row(), "llllllll");
    const std::size_t memory = window.Device().Memory();
    for (const auto quality : {ShadowSettings::Quality::Hard, ShadowSettings::Quality::Soft}) {
        app.drawing.shadows = {.ShadowQuality = quality};
        // The board covers 0 to 2 and stands four units before the wall, so its shadow falls on 4
        // to 6. It is four units high: row 1 is in the shadow, row 6 is above it.
        EXPECT_EQ(row(), "llll..ll");
        EXPECT_EQ(row(6), "llllllll")
            << "the shadow must not be higher than the board, and the wall must not shade itself";
    }
    // The board at depth 4 and the wall at depth 8 are both beyond a distance of 3.
    app.drawing.shadows.ShadowDistance = 3;
    EXPECT_EQ(row(), "llllllll") << "beyond ShadowDistance there must be no shadows";
    app.drawing.shadows.ShadowDistance = 50;
    wall.receivesShadows = false;
    EXPECT_EQ(row(), "llllllll");
    wall.receivesShadows = true;
    // A mesh that hides nothing casts no shadow either; clearing the value brings the shadow back.
    board.OwnValues().SetFloat("_HidesNothing", 1);
    EXPECT_EQ(row(), "llllllll");
    board.OwnValues().Clear();
    EXPECT_EQ(row(), "llll..ll");
    app.drawing.shadows = {};
    EXPECT_EQ(row(), "llllllll");
    // Switching the shadows off must also release the memory they took on the device.
    EXPECT_EQ(window.Device().Memory(), memory);
}

TEST(Shadows, KeepTheirEdgesWhileAnObjectTurns) {
    TestApplication app{"content"};
    Mesh mesh;
    MeshBuilder(mesh).AddBox({3, 1, 0.2f}, 0);
    const Material material("Lit");
    // Records a single turned box in a painter and returns the view from which the lamp would draw
    // its shadows. Nothing is drawn on a device.
    const auto lightViewAt = [&](float angle) {
        Painter painter{View{}};
        const auto transform =
            Base::Matrix::Place({0, 0, 5}, Base::Quaternion::About(Base::Vector3::Up, angle), {2, 2, 2});
        painter.Draw(mesh, transform, material, nullptr, {.casts = ShadowCasting::On});
        return ViewOfLamp(painter, {-1, 1, -1}, {.ShadowQuality = ShadowSettings::Quality::Soft});
    };
    const auto first = lightViewAt(0);
    ASSERT_TRUE(first);
    for (const float angle : {20.0f, 45.0f, 90.0f, 200.0f}) {
        const auto view = lightViewAt(angle);
        // A view fitted tightly to the box would grow, shrink and move with the angle, and the
        // shadow's edges would flicker. Size and position must therefore be exactly equal, not
        // just close.
        EXPECT_EQ(view->halfHeight, first->halfHeight);
        EXPECT_EQ(view->position, first->position);
    }
}

TEST_F(Pictures, KeepTheirTexturesWhenAnotherOneChanges) {
    SpriteRenderer& block = Add({0, 0, 8, 8}, Color::White);
    block.SetMaterial(std::make_shared<Material>("Masked"));
    block.OwnMaterial().SetFloat("_MaskMapFlag", 1);
    const auto mask = std::make_shared<Texture>(8, 8);
    block.OwnMaterial().SetTexture("_MaskMap", mask);
    // The new mask is still transparent everywhere, so it hides the whole block.
    EXPECT_EQ(Row(0), "........");
    // Changes the mask after it was drawn once. Sending it to the device again must leave the
    // block's own white texture in use, and only the mask's alpha may count.
    for (int x = 0; x < 4; ++x) mask->SetPixel(x, 0, Red);
    EXPECT_EQ(Row(0), "wwww....") << "the mask's colour must not tint the picture";
}

TEST_F(Pictures, RespectSpriteMasks) {
    auto& mask = app.scenes.Add("mask").Add<SpriteMask>();
    mask.sprite = Block();
    Place(mask.Object(), {2, 0, 3, 8});
    Add({0, 0, 7, 4}, Red).masks = SpriteMasks::ShowInside;
    Add({0, 4, 7, 4}, Green).masks = SpriteMasks::ShowOutside;
    Add({7, 0, 1, 8}, Blue);
    // The mask covers columns 2 to 4. The lower block shows only there, the upper one only
    // elsewhere, and the blue one ignores the mask.
    EXPECT_EQ(Row(0), "..rrr..b");
    EXPECT_EQ(Row(4), "gg...ggb");
    mask.SetEnabled(false);
    // Without a mask there is no inside, so the red block vanishes completely.
    EXPECT_EQ(Row(0), ".......b");
}

TEST_F(Pictures, SupportNestedMasks) {
    // Draws columns 0 to 6 in green inside of nested masks, then column 7 in blue without them. A mask covers the
    // columns between `from` and `to`.
    struct Masked : Renderer {
        struct Mask {
            float from, to;
            MaskSide side;
        };
        std::vector<Mask> masks;
        int stencil = 3;

        static void Fill(Painter& painter, float from, float to, Color color, const Material& material) {
            Shape shape;
            shape.AddRect({from, 0, to - from, 8}, {}, color);
            painter.Draw(shape.vertices, shape.triangles, nullptr, material);
        }
        void Draw(Painter& painter) override {
            OwnMaterial().SetInt("_StencilComp", stencil);
            // The masks are pushed from the outermost to the innermost. Their red shape only marks
            // an area and must never appear in the row.
            for (const Mask& mask : masks)
                painter.PushMask([&] { Fill(painter, mask.from, mask.to, Red, *App().drawing.StandardMaterial()); },
                                 mask.side);
            Fill(painter, 0, 7, Green, OwnMaterial());
            // Takes back as many masks as were pushed; otherwise the blue column would be cut off
            // too.
            for (std::size_t i = 0; i < masks.size(); ++i) painter.PopMask();
            Fill(painter, 7, 8, Blue, *App().drawing.StandardMaterial());
        }
    };
    auto& masked = app.scenes.Add("masked").Add<Masked>();
    // Inside masks leave the area they share: 1 to 5 and 3 to 7 give columns 3 and 4. Outside
    // masks take their columns away, whatever the order. In the case with 4 to 8, blue at column 7
    // shows that no mask is left over.
    const struct {
        std::vector<Masked::Mask> masks;
        int stencil;
        const char* row;
    } cases[] = {
        {{}, 3, "gggggggb"},
        {{{1, 5, MaskSide::Inside}}, 3, ".gggg..b"},
        {{{1, 5, MaskSide::Inside}, {3, 7, MaskSide::Inside}}, 3, "...gg..b"},
        {{{1, 5, MaskSide::Outside}}, 3, "g....ggb"},
        {{{1, 6, MaskSide::Inside}, {3, 4, MaskSide::Outside}}, 3, ".gg.gg.b"},
        {{{3, 4, MaskSide::Outside}, {1, 6, MaskSide::Inside}}, 3, ".gg.gg.b"},
        {{{1, 6, MaskSide::Outside}, {4, 8, MaskSide::Outside}}, 3, "g......b"},
        {{{1, 5, MaskSide::Inside}}, 6, "g....ggb"}, // only outside of the mask
        {{{1, 5, MaskSide::Inside}}, 8, "gggggggb"}, // ignores the mask
    };
    for (auto& test : cases) {
        masked.masks = test.masks;
        masked.stencil = test.stencil;
        EXPECT_EQ(Row(3), test.row) << "case " << &test - cases;
    }
}

TEST_F(Pictures, ShowChangedTexturesAndTargets) {
    auto texture = std::make_shared<Texture>(2, 1, Texture::Format::Alpha);
    // Keeps the border between the two pixels sharp when they are enlarged to two units each.
    texture->smooth = false;
    auto& block = Add({0, 0, 4, 4}, Red);
    block.sprite = std::make_shared<Sprite>(texture, 2);
    // Two pixels at 2 per unit make a sprite of 1 x 0.5 units; this scale turns it into 4 x 4.
    block.Object().SetLocalScale({4, 8, 1});
    EXPECT_EQ(Row(0), "........");
    texture->SetPixel(1, 0, Color::White);
    EXPECT_EQ(Row(0), "..rr....");

    auto& other = app.scenes.Add("other").Add<Camera>();
    // A lower depth is drawn first, so the target is ready when the main camera shows it in the
    // same frame.
    other.depth = -1;
    other.background = Green;
    other.target = std::make_shared<Texture>(4, 4);
    block.sprite = std::make_shared<Sprite>(other.target, 4);
    block.color = Color::White;
    // The camera sees no objects, only its background. This also keeps it from drawing the block
    // that shows its own target.
    other.layers = 0;
    EXPECT_EQ(Row(0), "gggg....");
}

TEST_F(Pictures, OfSomeCamerasAreInFrontOfCanvases) {
    Add({0, 0, 2, 8}, Red);
    auto& image = AddChild<Image>(AddCanvas("ui").Object(), "image", {});
    image.Rectangle().Stretch();
    image.SetColor(Green);
    EXPECT_EQ(Row(3), "gggggggg");
    auto& front = app.scenes.Add("front").Add<Camera>();
    front.Object().SetPosition({4, 4, 0});
    front.orthographicSize = 4;
    // Keeps the picture below: the red block is drawn once more over the canvas, and the green
    // remains around it.
    front.clear = Clear::Nothing;
    front.depth = -1;
    front.isOverCanvases = true;
    EXPECT_EQ(Row(3), "rrgggggg");
}

TEST_F(Pictures, PassThroughTheImageEffectsOfTheirCamera) {
    struct Filter final : ImageEffect {
        Material glass;
        bool isNeeded = true;
        bool IsNeeded() const override { return isNeeded; }
        void Process(const std::shared_ptr<Texture>& source, const Surface& destination) override {
            Blit(*source, destination, glass);
        }
    };
    Add({0, 0, 4, 8}, Color::White);
    camera.background = Blue;
    camera.part = {0, 0, 0.5f, 1};
    camera.SetAspect(1);
    auto& beside = app.scenes.Add("beside").Add<Camera>();
    beside.part = {0.5f, 0, 0.5f, 1};
    beside.layers = 0;
    beside.background = Red;
    beside.depth = -1;
    EXPECT_EQ(Row(3), "wwbbrrrr");

    auto &yellow = camera.Object().Add<Filter>(), &green = camera.Object().Add<Filter>();
    yellow.glass.SetColor("_Color", {1, 1, 0, 1});
    green.glass.SetColor("_Color", Green);
    green.SetEnabled(false);
    // White becomes yellow, which Row() writes as 'w', and blue times yellow is black. The camera
    // beside it must stay red.
    EXPECT_EQ(Row(3), "ww..rrrr");
    green.SetEnabled(true);
    // Both effects run one after the other: white times yellow times green is green.
    EXPECT_EQ(Row(3), "gg..rrrr");
    // An effect that isn't needed is skipped although it is enabled, so the original colours
    // return.
    yellow.isNeeded = green.isNeeded = false;
    EXPECT_EQ(Row(3), "wwbbrrrr");

    auto borrowed = window.Device().Borrow(4, 8);
    // The first texture is still held here, so a second request has to get another one.
    EXPECT_NE(window.Device().Borrow(4, 8), borrowed);
    // Gives the texture back but keeps watching it. The next request for this size should get the
    // same one again.
    const std::weak_ptr<Texture> target = std::exchange(borrowed, nullptr);
    EXPECT_EQ(window.Device().Borrow(4, 8), target.lock());
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_TRUE(target.expired()) << "a borrowed texture must be released after a frame without use";
}

TEST_F(Pictures, UseEveryShader) {
    std::string warnings;
    const auto listening = Log::Written().Subscribe([&](LogKind kind, const std::string& text, const std::string&) {
        // Collects warnings and errors; ordinary messages don't count.
        if (kind != LogKind::Message) warnings += text;
    });
    std::vector<std::string> names;
    for (const Shader& shader : Shader::All()) names.push_back(shader.name);
    // Adds the shaders that exist as files, named without their extension. The path is relative,
    // so the test has to run in the folder that contains "content".
    for (auto& file : std::filesystem::recursive_directory_iterator("content/shaders"))
        if (file.is_regular_file()) names.push_back(file.path().stem().string());
    // Brings the shadows into the frame as well, so that the shaders are also used with them.
    app.drawing.shadows.ShadowQuality = ShadowSettings::Quality::Soft;
    const auto mesh = std::make_shared<Mesh>();
    MeshBuilder(*mesh).AddBox({4, 4, 4}, 0);
    for (auto& name : names) {
        const auto material = std::make_shared<Material>(name);
        Add({0, 0, 8, 8}, Color::White).SetMaterial(material);
        if (!material->Has("eye")) continue; // no shader for meshes
        auto& body = app.scenes.Add("body").Add<MeshRenderer>();
        body.mesh = mesh;
        body.SetMaterial(material);
    }
    // Materials are only prepared above; this one frame draws them all, and any problem shows up
    // as a warning.
    app.RunFrame(0.1);
    EXPECT_EQ(warnings, "");
}
