/*
 * Checks cameras that draw layers into textures, which images then show to the main camera. A
 * template written by the fixture describes two textures and two groups of cameras and images, one
 * for each quality. The tests load it, run a frame and look at the cameras, images and touches
 * that result, also after changes of screen size and group.
 */
#include "match3/view/board/CameraPipeline.h"

#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Collider2D.h"
#include "engine/input/ScreenPoint.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "match3/view/board/RegisterBoard.h"
#include "tests/TestApplication.h"

using namespace Puzzle::Match3;

namespace {

struct CameraPipelineTest : testing::Test {
    TestApplication app;

    // The screen size is set before this is called. Types are registered and the template is
    // written before Load(), which needs both.
    CameraPipeline& Make() {
        RegisterBoard(app.content);
        Engine::Files::Write(app.Folder() + "/content/templates/Camera.json", R"({
            "Camera": {"layers": "Default, UI", "depth": 5, "orthographicSize": 7},
            "CameraPipeline": {
                "textures": [{"name": "Glow", "scale": 2}, {"name": "Fog", "scale": 64, "format": "Rgba4", "depth": 20, "mipMaps": 3}],
                "cameraGroups": [
                    {"quality": "High", "cameras": [{"textureName": "Glow", "culling": "UI, 9", "raycaster": "Raycaster2D"},
                                                    {"textureName": "Fog", "culling": "8"}],
                     "images": [{"textureName": "Glow"}]},
                    {"quality": "Low", "images": [{"textureName": "Fog"}]}
                ]
            }
        })");
        return Engine::Copy(*app.content.Load<CameraPipeline>("Camera"));
    }
};

} // namespace

TEST_F(CameraPipelineTest, TouchesReachObjectsDrawnIntoTextures) {
    app.screen.SetSize({640, 960});
    CameraPipeline& pipeline = Make();
    app.RunFrame(0.1);
    auto& piece = app.scenes.Add("piece");
    // The main camera sees only Default and UI, so a touch can reach this piece only through the
    // camera that draws layer 9.
    piece.SetLayer(9);
    piece.SetPosition({2, 3});
    piece.Add<Engine::BoxCollider2D>();
    const auto countHits = [&] {
        std::vector<Engine::Hit> found;
        const auto& main = *pipeline.Object().Get<Engine::Camera>();
        Engine::Collider2D::FindHits(main.WorldToScreen({2, 3}).XY(), found);
        return found.size();
    };
    EXPECT_EQ(countHits(), 1u);
    // Entry 0 is the main camera and entry 1 the first one that draws into a texture. With its
    // colliders switched off the hit disappears, which proves that it came through the picture.
    pipeline.Object().GetAllBelow<Engine::Camera>()[1]->Object().Get<Engine::TouchedThroughPicture>()->colliders =
        false;
    EXPECT_EQ(countHits(), 0u);
}

TEST_F(CameraPipelineTest, DrawsLayersIntoTexturesBeforeTheMainCamera) {
    app.screen.SetSize({640, 960});
    CameraPipeline& pipeline = Make();
    // Selects the first group and switches off the camera for Fog.
    pipeline.Setup(0, {{"Fog", false}});
    app.RunFrame(0.1);
    auto cameras = pipeline.Object().GetAllBelow<Engine::Camera>();
    ASSERT_EQ(cameras.size(), 3u); // the main one first
    // The main camera has depth 5, so 3 and 4 place the others before it and their textures are
    // ready when it draws.
    EXPECT_EQ(cameras[1]->depth, 3);
    EXPECT_EQ(cameras[2]->depth, 4);
    EXPECT_EQ(cameras[1]->orthographicSize, 7);
    // The template asks for "UI, 9", but UI is left to the main camera.
    EXPECT_EQ(cameras[1]->layers.ToText(), "9") << "this camera may see only its own layer";
    EXPECT_TRUE(cameras[1]->IsEnabled());
    EXPECT_FALSE(cameras[2]->IsEnabled());
    EXPECT_EQ(cameras[1]->target->Size(), Base::Vector2(320, 480));
    // A scale of 64 counts as 32 at most: 640 / 32 = 20 and 960 / 32 = 30.
    EXPECT_EQ(cameras[2]->target->Size(), Base::Vector2(20, 30));
    // The template asks for a depth of 20, which becomes 16 bits.
    EXPECT_EQ(cameras[2]->target->surface.depthBits, 16);
    auto& picture = *pipeline.Object().GetBelow<Engine::TextureImage>();
    EXPECT_EQ(picture.GetTexture(), cameras[1]->target);
    EXPECT_EQ(picture.Object().Layer(), 1) << "the only picture has to be in layer 1";
    // Without this layer the main camera would not show the picture.
    EXPECT_TRUE(cameras[0]->layers.Has(1));

    app.screen.SetSize({1000, 500});
    app.RunFrame(0.1);
    // The cameras are fetched again after the change of size, so that no old pointers are used.
    cameras = pipeline.Object().GetAllBelow<Engine::Camera>();
    ASSERT_EQ(cameras.size(), 3u);
    EXPECT_EQ(cameras[1]->target->Size(), Base::Vector2(500, 250));

    // Index 2 lies beyond the two groups, so the last one is used. It has no cameras of its own,
    // only an image with Fog, whose size is rounded down: 1000 / 32 gives 31 and 500 / 32 gives
    // 15.
    pipeline.Setup(2, {});
    app.RunFrame(0.1);
    EXPECT_EQ(pipeline.Object().GetAllBelow<Engine::Camera>().size(), 1u);
    EXPECT_EQ(pipeline.Object().GetBelow<Engine::TextureImage>()->GetTexture()->Size(), Base::Vector2(31, 15));
}
