/*
 * Tests visual helpers in a running scene: the tutorial overlay, movement between two end points,
 * screenshots and blend modes. Effects that take time are advanced by running frames of 0.1
 * seconds, and clicks go through the input as a player's would.
 */
#include "engine/drawing/BlendMode.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "sdk/effects/DynamicObjectMovement.h"
#include "sdk/effects/TutorialStepOverlay.h"
#include "sdk/log/ScreenshotMaker.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"
#include "tests/engine/UiFixture.h"

using namespace Modules::General;
using namespace Engine;

namespace {

struct EffectsTest : UiTest {};

TEST_F(EffectsTest, TutorialOverlayLeavesTheTargetLit) {
    Button& button = AddButton(root, "Tap", {50, 20}, [] {});
    SceneObject& shade = root.AddChild("shade");
    shade.Add<Image>();
    shade.Add<CanvasGroup>().SetAlpha(0);
    auto& overlay = shade.Add<TutorialStepOverlay>();
    overlay.foregroundObjects = {{&button.Object()}};
    shade.SetActive(false);

    int completed = 0, clicks = 0;
    const auto clicking = button.Clicked.Subscribe([&] { ++clicks; });
    overlay.Show([&] { ++completed; });
    Click({1, 1});
    EXPECT_EQ(completed, 0) << "the player can't have seen the overlay yet";
    // Half a second is enough for the shade to fade in. Only then does a click complete the step.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_EQ(shade.Get<CanvasGroup>()->Alpha(), 1);
    ASSERT_TRUE(button.Object().Get<Canvas>());
    // An own order lets the target be drawn above the shade. The canvas is added for the step and
    // must be removed after it.
    EXPECT_TRUE(button.Object().Get<Canvas>()->HasOwnOrder());
    Click(PointOf(button));
    // The click must both reach the button and finish the step.
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(completed, 1);
    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    EXPECT_FALSE(shade.IsActive());
    EXPECT_FALSE(button.Object().Get<Canvas>());
    Click({1, 1});
    EXPECT_EQ(completed, 1);

    overlay.Show([&] { overlay.Show([&] { ++completed; }); }); // the end of one step shows the next
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    Click({1, 1});
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    // Ending the first step must not hide the shade or take the canvas from the target, since the
    // second step already uses both.
    EXPECT_TRUE(shade.IsActive());
    EXPECT_TRUE(button.Object().Get<Canvas>());
    EXPECT_EQ(shade.Get<CanvasGroup>()->Alpha(), 1);
    Click({1, 1});
    EXPECT_EQ(completed, 2);
}

TEST_F(EffectsTest, DynamicObjectMovementFollowsItsEndPoints) {
    SceneObject &begin = app.scenes.Add("begin"), &end = app.scenes.Add("end"), &moved = app.scenes.Add("moved");
    auto& movement = moved.Add<DynamicObjectMovement>();
    end.SetPosition({10, 0, 5});
    movement.moveBeginPoint = &begin;
    movement.moveEndPoint = &end;
    movement.normalizedPosition = {0.5f, 0.2f};
    app.RunFrame(0.1);
    EXPECT_EQ(moved.Position(), Base::Vector3(0, 0, 0));
    movement.needUpdate = true;
    app.RunFrame(0.1);
    // x is half of the distance, 10 * 0.5 = 5, and y is 10 * 0.2 = 2. The z of the end point
    // counts for neither. `needUpdate` stays on, so the next change needs no new request.
    EXPECT_EQ(moved.Position(), Base::Vector3(5, 2, 0));
    movement.invertY = true;
    app.RunFrame(0.1);
    EXPECT_EQ(moved.Position(), Base::Vector3(5, -2, 0));
}

TEST_F(EffectsTest, ScreenshotMakerSavesPictures) {
    Window window(app, {.width = 8, .height = 8, .hidden = true});
    const std::string folder = OwnFolder("pictures");
    auto& maker = root.Add<Dodi::ScreenshotMaker>();
    maker.path = folder;
    app.RunFrame(0.1);
    EXPECT_TRUE(Files::List(folder).empty());
    app.input.PressKey(Engine::Key(maker.keyCode));
    app.RunFrame(0.1);
    // The key is still held in this second frame, yet only one picture may be saved.
    app.RunFrame(0.1);
    EXPECT_EQ(Files::List(folder, ".png").size(), 1u);
    Files::Delete(folder);
}

TEST(BlendMode, CanBeReadBackFromTheMaterial) {
    Material material;
    // SoftAdditive must be the last mode for this loop to cover them all.
    for (int i = 0; i <= int(PsBlendMode::SoftAdditive); ++i) {
        SetBlendingMode(material, PsBlendMode(i));
        EXPECT_EQ(GetBlendingMode(material), PsBlendMode(i));
    }
    // The material still has the settings of SoftAdditive. With another operation they match no
    // known mode, and Normal is the fallback.
    material.SetInt("_BlendOp", 2);
    EXPECT_EQ(GetBlendingMode(material), PsBlendMode::Normal);
}

} // namespace
