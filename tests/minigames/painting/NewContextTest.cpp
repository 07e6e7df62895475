/*
 * Paints one ball, renews the device of the window and checks that the canvas still holds the same
 * pixels. The canvas is read before the ball, after it and after the renewal, through lambdas that
 * fetch the current render target and device anew at each call.
 */
#include "engine/window/Surface.h"
#include "minigames/painting/PaintingController.h"
#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;

namespace {

struct PaintingInTwoContexts : CraftOnScreen {
    std::unique_ptr<Engine::Surface> newContext;
    ~PaintingInTwoContexts() override { window.reset(); } // needs newContext, which is destroyed next
};

} // namespace

TEST_F(PaintingInTwoContexts, KeepsItsPaint) {
    OpenWindow();
    Enter("Pendulum", "Sunset");
    Await("background");
    const auto& controller = *minigame->Object().Get<PaintingMinigames::MinigameController>();
    const auto canvas = [&] { return controller.Data.CanvasAsset->Canvases().front()->Surface().CurrentRT(); };
    const auto painting = [&] { return window->Device().Read(*canvas())->Pixels(); };
    const auto empty = painting();
    const Base::Vector2 middle = controller.camera->CameraObject().WorldToScreen({0, 1, 5}).XY();
    Drag({middle, middle}, 0.02);
    Play(1.5);
    const auto painted = painting();
    // Without this check, two empty canvases would pass the comparison at the end.
    ASSERT_FALSE(painted == empty);
    app.Pause();
    newContext = Engine::MakeHiddenSurface();
    window->RenewDevice();
    EXPECT_TRUE(painting() == painted);
}
