#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/Image.h"
#include "merge/board/MergeCameraPipeline.h"
#include "tests/merge/board/MergeOnScreen.h"

using namespace MergeGame;

TEST_F(MergeOnScreen, DrawsByWayOfPictures) {
    log.Disconnect(); // a warning says which layer it takes
    auto& master = Engine::Copy(*app.content.Load<MergeCameraPipeline>("merge/CameraPipeline"));
    const auto size = [&] {
        app.RunFrame(0.02);
        const auto cameras = master.Object().FindChild("Pipeline")->GetAllBelow<Engine::Camera>();
        EXPECT_EQ(cameras.size(), 1u);
        EXPECT_EQ(cameras[0]->target, master.Object().GetBelow<Engine::TextureImage>()->GetTexture());
        EXPECT_TRUE(cameras[0]->layers.Has(0));
        EXPECT_LT(cameras[0]->depth, master.Object().Get<Engine::Camera>()->depth);
        return cameras[0]->target->Size();
    };
    EXPECT_EQ(size(), app.screen.Size());
    master.Setup(1, {{"Back", false}});
    EXPECT_EQ(size().x, std::floor(app.screen.Size().x / 2));
    EXPECT_FALSE(master.Object().FindChild("Pipeline")->Child(0).Get<Engine::Camera>()->IsEnabled());
    app.screen.SetSize({800, 600});
    EXPECT_EQ(size(), Base::Vector2(400, 300));
    master.SetEnabled(false);
    EXPECT_EQ(master.Object().Get<Engine::Camera>()->layers, Engine::LayerSet::All);
}
