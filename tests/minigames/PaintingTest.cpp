#include "minigames/painting/pendulum/GameplayState.h"
#include "minigames/painting/strings/RopeController.h"
#include "tests/minigames/CraftOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;
using Base::Vector2;
using Base::Vector3;

namespace {

struct PaintingOnScreen : CraftOnScreen {
    PaintingMinigames::MinigameController& Controller() const {
        return *minigame->Object().Get<PaintingMinigames::MinigameController>();
    }
    /// The point of the screen that shows a point of the floor.
    Vector2 PointAt(float x, float z) const {
        return Controller().camera->CameraObject().WorldToScreen({x, 1, z}).XY();
    }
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
