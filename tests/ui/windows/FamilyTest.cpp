#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Window.h"
#include "tests/sdk/TestApplication.h"

#include <cstdlib>

namespace {

/// Shows the parts that windows are made of side by side. Set SHOWCASE to a folder to look at them.
TEST(WindowFamily, ShowsAllItsParts) {
    TestApplication app("build/content");
    Engine::Window window(app, {.hidden = true});
    auto& camera = app.scenes.Add("Camera").Add<Engine::Camera>();
    auto& canvas = Engine::AddCanvas("UI", &camera, {1125, 2436}, 1);
    const auto family = app.content.Load<Engine::SceneObject>("ui/Family");
    ASSERT_TRUE(family);
    Engine::Copy(*family, &canvas.Object());
    for (int frame = 0; frame < 20; ++frame) app.RunFrame(0.05);
    if (const char* folder = std::getenv("SHOWCASE"))
        Engine::Files::Write(std::string(folder) + "/Family.png", ToPng(*window.Device().Read()));
}

} // namespace
