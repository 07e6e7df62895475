/*
 * Checks that the merge board's camera pipeline draws a layer into a texture of the screen's size,
 * and that switching the layer or the pipeline off takes effect.
 */
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/Image.h"
#include "merge/board/MergeCameraPipeline.h"
#include "tests/merge/board/MergeOnScreen.h"

using namespace MergeGame;

TEST_F(MergeOnScreen, LayersAreDrawnIntoTextures) {
    auto& pipeline = *merge.Camera().Object().Get<MergeCameraPipeline>();
    const auto isLayerDrawnInNextFrame = [&] {
        app.RunFrame(0.02);
        // Inactive cameras are included, so the camera is still found after its layer has been
        // switched off.
        const auto cameras =
            pipeline.Object().FindChild("Pipeline")->GetAllBelow<Engine::Camera>(Engine::Inactive::Too);
        EXPECT_EQ(cameras.size(), 1u);
        EXPECT_EQ(cameras[0]->target,
                  pipeline.Object().FindChild("Pipeline")->GetBelow<Engine::TextureImage>()->GetTexture());
        EXPECT_TRUE(cameras[0]->layers.Has(0));
        EXPECT_LT(cameras[0]->depth, merge.Camera().depth);
        EXPECT_EQ(cameras[0]->target->Size(), app.screen.Size());
        return cameras[0]->IsEnabled();
    };
    EXPECT_TRUE(isLayerDrawnInNextFrame());
    app.screen.SetSize({800, 600});
    EXPECT_TRUE(isLayerDrawnInNextFrame());
    pipeline.Setup(0, {{"Board", false}});
    EXPECT_FALSE(isLayerDrawnInNextFrame());
    pipeline.SetEnabled(false);
    EXPECT_EQ(merge.Camera().layers, Engine::LayerSet::All);
    pipeline.SetEnabled(true);
    // Switching the pipeline off and on again must keep the last Setup, in which the layer is off.
    EXPECT_FALSE(isLayerDrawnInNextFrame());
    merge.Object().Destroy(); // also destroys the textures
    app.RunFrame(0.02);
}
