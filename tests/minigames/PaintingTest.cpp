/*
 * Plays three painting crafts from entry to result, steered by screen touches and button clicks
 * alone. The fixture turns floor coordinates into screen points through the craft's own camera, so
 * a touch lands where a player would see that floor point. The pattern is to wait with Await for a
 * named step, act, let time pass with Play, and take pictures with Look. The order matters,
 * because a touch made before its step has begun would meet another one. A test ends when the
 * result is set.
 */
#include "minigames/painting/pendulum/GameplayState.h"
#include "minigames/painting/strings/RopeController.h"
#include "tests/minigames/CraftOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;
using Base::Vector2;
using Base::Vector3;

namespace {

// Both Controller and PointAt read through the running craft, so they can be used only after Enter
// has set it.
struct PaintingOnScreen : CraftOnScreen {
    PaintingMinigames::MinigameController& Controller() const {
        return *minigame->Object().Get<PaintingMinigames::MinigameController>();
    }
    /// The point of the screen that shows a point of the floor.
    Vector2 PointAt(float x, float z) const {
        // The points lie in the plane y = 1, so (0, 0) stands for the world point (0, 1, 0).
        return Controller().camera->CameraObject().WorldToScreen({x, 1, z}).XY();
    }
    // Two equal points make a drag that does not move.
    void Touch(Vector2 point) { Drag({point, point}, 0.02); }
};

} // namespace

TEST_F(PaintingOnScreen, BecomesAPictureUnderThePendulum) {
    OpenWindow();
    Enter("Pendulum", "Sunset");
    Await("background");
    Look("start");
    Touch(PointAt(-6, 8));
    Play(0.4);
    Look("flying");
    Play(1.2);
    Choose(1);
    Touch(PointAt(8, -4));
    Choose(2);
    Touch(PointAt(-3, -12));
    Play(1.5);
    Look("background");
    Click(*minigame->Panel().buttonApply);
    Await("swing");
    Play(0.3);
    Look("bucket");
    Drag({PointAt(0, 0), PointAt(-11, 12), PointAt(-8, 13)}, 0.3);
    Play(1);
    Look("swinging");
    Play(5);
    Look("painted");
    Click(minigame->Panel().Group(2).Button(1));
    Play(6);
    Look("sea");
    Click(minigame->Panel().Group(2).Button(2));
    Play(4);
    Look("pearls");
    Click(*minigame->Panel().buttonApply);
    Await("final");
    Play(1);
    Look("signing");
    Play(1.4);
    Look("coming");
    Play(1.4);
    Look("hanging");
    // At most 20 waits of 0.5 seconds, so a craft that does not end fails the assertion after 10
    // seconds instead of hanging.
    for (int i = 0; i < 20 && !result; ++i) Play(0.5);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    ASSERT_EQ(result->FinalRenderedResult.size(), 1u);
    if (!Folder().empty()) {
        const auto& made = result->FinalRenderedResult[0][0];
        Engine::Files::Write(Folder() + "/result.png", ToPng(*made.Subject->Image));
        Engine::Files::Write(Folder() + "/shadow.png", ToPng(*made.Shadow->Image));
    }
}

TEST_F(PaintingOnScreen, PaintsThroughAStencilAndPrintsOverIt) {
    OpenWindow();
    Enter("Pendulum", "Night");
    Await("background");
    Click(*minigame->Panel().buttonSkip); // only this step: balls all over the canvas
    Play(0.8);
    Look("bursts");
    Play(3);
    Look("skipped");
    for (int i = 0; i < 40 && !result; ++i) Play(0.5);
    ASSERT_TRUE(result);
}

TEST_F(PaintingOnScreen, LetsAStringLeaveItsColours) {
    OpenWindow();
    Enter("StringPull", "Petals");
    Play(1.5);
    Look("pencil");
    Await("place rope");
    Play(0.2);
    Look("choosing");
    Choose(2);
    Click(*minigame->Panel().buttonApply);
    Play(0.2);
    std::vector<Vector2> way;
    Drag({PointAt(0, -17), PointAt(8, -14), PointAt(12, -4)}, 0.5);
    Look("laying");
    Click(*minigame->Panel().buttonSkip);
    Play(0.7);
    Look("skipping");
    for (int i = 0; i < 40 && State() != "final"; ++i) {
        Play(0.4);
        // With 0.4 seconds in a round, pictures of rounds 0, 3, 6 and so on lie 1.2 seconds apart.
        if (i % 3 == 0) Look("on");
    }
    Play(5);
    Look("final");
    for (int i = 0; i < 40 && !result; ++i) Play(0.5);
    ASSERT_TRUE(result);
    if (!Folder().empty())
        Engine::Files::Write(Folder() + "/result.png", ToPng(*result->FinalRenderedResult[0][0].Subject->Image));
}
