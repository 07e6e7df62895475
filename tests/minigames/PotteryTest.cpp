/*
 * Plays one vase through shaping, firing, glazing, brushes and stencils to the finished picture.
 * Shaping is a control loop that compares the clay with the wanted contour, while the later steps
 * follow a fixed script of choices, strokes and pauses. Firing leads on by itself, whereas
 * glazing, brushes and stencils are left with the apply button.
 */
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

TEST_F(PotteryOnScreen, IsPlayedFromClayToThePictureOfAVase) {
    OpenWindow();
    Enter("Vase");
    EXPECT_EQ(State(), "Sculpting");
    Look("clay");
    // Returns as soon as the state is no longer Sculpting, or after 12 rounds; Await then covers
    // the way to Firing.
    ShapeAsWanted();
    Look("shaped");
    Await("Firing");
    Play(1.3);
    Look("fired");

    Await("Painting");
    Play(0.5);
    Look("biscuit");
    Choose(1);
    Play(0.45);
    Look("glazing");
    Play(1);
    Choose(3);
    Play(1.5);
    Look("glazed");
    Click(*minigame->Panel().buttonApply);

    Await("Brushes");
    Play(0.5);
    Choose(1);
    Drag({PointAt(-0.2f, 0.4f), PointAt(-0.05f, 0.5f), PointAt(0.1f, 0.4f), PointAt(0.25f, 0.5f)});
    Choose(2);
    Drag({PointAt(-0.2f, 0.25f), PointAt(0.2f, 0.25f)}, 1);
    Look("painted");
    Play(0.5);
    Click(*minigame->Panel().buttonApply);

    Await("Stencils");
    Play(0.5);
    Choose(0);
    Drag({PointAt(0, 0.7f)});
    Play(1);
    Look("printed");
    Click(*minigame->Panel().buttonApply);
    Await("Final");
    Play(1);
    Look("final");
    Play(2);

    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    ASSERT_EQ(result->FinalRenderedResult.size(), 1u);
    const FinalRenderedResult& picture = result->FinalRenderedResult[0].at(0);
    // Checks just the height; what the picture shows is not compared here.
    EXPECT_GT(picture.Subject->Size.y, 400);
    if (!Folder().empty()) {
        Engine::Files::Write(Folder() + "/90-subject.png", ToPng(*picture.Subject->Image));
        Engine::Files::Write(Folder() + "/91-shadow.png", ToPng(*picture.Shadow->Image));
    }
}
