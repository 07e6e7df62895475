#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

TEST_F(PotteryOnScreen, IsPlayedFromClayToThePictureOfAVase) {
    Engine::Window window(app, {.hidden = true});
    Enter("Vase");
    EXPECT_EQ(State(), "Sculpting");
    Look(window, "clay");
    Drag({PointAt(0.5f, 0.3f), PointAt(0.35f, 0.3f), PointAt(0.35f, 0.45f)});
    Drag({PointAt(0.2f, 0.55f), PointAt(0.2f, 0.95f)}, 1);
    Look(window, "shaped");
    Click(*minigame->Panel().buttonApply);
    Await("Firing");
    Play(1.3);
    Look(window, "fired");

    Await("Painting");
    Look(window, "biscuit");
    Choose(1);
    Play(0.45);
    Look(window, "glazing");
    Play(1);
    Choose(3);
    Play(1.5);
    Look(window, "glazed");
    Click(*minigame->Panel().buttonApply);

    Await("Brushes");
    Choose(1);
    Drag({PointAt(-0.2f, 0.4f), PointAt(-0.05f, 0.5f), PointAt(0.1f, 0.4f), PointAt(0.25f, 0.5f)});
    Choose(2);
    Drag({PointAt(-0.2f, 0.25f), PointAt(0.2f, 0.25f)}, 1);
    Look(window, "painted");
    Play(0.5);
    Click(*minigame->Panel().buttonApply);

    Await("Stencils");
    Choose(0);
    Drag({PointAt(0, 0.7f)});
    Play(1);
    Look(window, "printed");
    Click(*minigame->Panel().buttonApply);
    Await("Final");
    Play(1);
    Look(window, "final");
    Play(2);

    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    ASSERT_EQ(result->FinalRenderedResult.size(), 1u);
    const FinalRenderedResult& picture = result->FinalRenderedResult[0].at(0);
    EXPECT_GT(picture.Subject->Size.y, 400);
    if (!Folder().empty()) {
        Engine::Files::Write(Folder() + "/90-subject.png", ToPng(*picture.Subject->Image));
        Engine::Files::Write(Folder() + "/91-shadow.png", ToPng(*picture.Shadow->Image));
    }
}
