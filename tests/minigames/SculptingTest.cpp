/*
 * Plays two sculptures from the stone to the result, one with a choice of material and decor, the
 * other with a single stone and a coat of paint. The helpers steer by feedback: BreakStone taps
 * and PolishFigure rubs until the stage index of the stone or the sculpture moves on, within a
 * fixed number of tries. The step after each helper is then awaited by name.
 */
#include "minigames/sculpting/MinigameController.h"
#include "tests/minigames/CraftOnScreen.h"

namespace QuonMinigames::DigIt {

namespace {

struct SculptingOnScreen : CraftOnScreen {
    MinigameController& Controller() const { return *minigame->Object().Get<MinigameController>(); }
    Base::Vector2 PointAt(float beside, float height) const {
        return Controller().camera->WorldToScreen({beside, height, 0}).XY();
    }
    // The press lasts 0.05 seconds, and the pause after the release keeps two taps from running
    // together.
    void Tap(Base::Vector2 point) {
        app.input.MoveMouse(point);
        app.input.PressMouse();
        Play(0.05);
        app.input.ReleaseMouse();
        Play(0.1);
    }
    /// From the top down, wherever the table turns.
    void BreakStone() {
        const StoneController& stone = *Controller().stone;
        for (int taps = 0; taps < 120 && stone.CurrentSculptingStageIndex() >= 0; ++taps) {
            // Stage 0 is tapped at heights from 0.95 to 1.6, later ones from 0.15 to 0.8.
            const float low = stone.CurrentSculptingStageIndex() == 0 ? 0.95f : 0.15f;
            // The sine spreads the taps sideways within 0.45, and the remainder climbs through
            // five heights. Tap 2 in stage 0 lands at x = 0.45 * sin(4.2) = -0.39 and height 0.95
            // + 0.65 * 2 / 4 = 1.275.
            Tap(PointAt(0.45f * std::sin(float(taps) * 2.1f), low + 0.65f * float(taps % 5) / 4));
            if (taps % 8 == 3) Look("blow");
        }
    }
    /// `beside`: the upper half is not in the middle.
    void PolishFigure(float beside = 0) {
        const MainSculptureObject& sculpture = *Controller().sculpture;
        for (int side = 0; side < 2; ++side) {
            Play(1.2);
            Look("rough");
            // Rubs in rows 0.12 apart until the index leaves this side. With beside = 1, rows
            // above 0.8 start at x = -0.3 on the first side and at 0.3 on the second.
            for (float y = 0.1f; y < 1.6f && sculpture.CurrentPolishingStageIndex() == side; y += 0.12f)
                Drag({PointAt(y > 0.8f ? -0.3f * float(1 - 2 * side) * beside : 0, y), PointAt(0.4f, y),
                      PointAt(-0.4f, y + 0.06f)},
                     0.4);
            Look("polished");
        }
    }
};

} // namespace

TEST_F(SculptingOnScreen, FreesACatFromAStone) {
    OpenWindow();
    Enter("Sculpting", "Cat");
    EXPECT_EQ(State(), "MaterialChoosing");
    Look("stone");
    Choose(1);
    Play(1);
    Look("onyx");
    Choose(0);
    Play(1);
    Click(*minigame->Panel().buttonApply);
    Await("Sculpting");
    Play(1.2);
    BreakStone();
    Look("free");
    Await("Polishing");
    PolishFigure();
    Await("DecorChoosing");
    Play(1.5);
    Look("bow");
    Choose(1);
    Play(1);
    Look("crown");
    Choose(2);
    Play(1);
    Look("wreath");
    Click(*minigame->Panel().buttonApply);
    Await("Finalization");
    Play(1);
    Look("final");
    Play(2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    // The onyx of choice 1 was replaced by choice 0 before applying, so the material is 0.
    EXPECT_EQ(result->GetData(), R"({"material":"0","decor":"2"})");
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!Folder().empty()) Engine::Files::Write(Folder() + "/90-cat.png", ToPng(*subject->Image));
}

TEST_F(SculptingOnScreen, WashesAndPaintsASwan) {
    OpenWindow();
    Enter("Sculpting", "Swan");
    EXPECT_EQ(State(), "Sculpting") << "there is only one stone";
    Click(*minigame->Panel().buttonSkip);
    Play(1);
    Look("skipped");
    Await("Polishing");
    // The skip button was pressed during the stone step, and the polishing below is to be done by
    // touches.
    Controller().GameplaySkipped = false; // he changes his mind
    PolishFigure(1);
    Await("Painting");
    Play(1);
    Look("plain");
    Choose(1);
    Play(0.45);
    Look("painting");
    Choose(2);
    Click(*minigame->Panel().buttonApply);
    Await("Finalization");
    Play(1);
    Look("final");
    Play(2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->GetData(), R"({"material":"2"})") << "the last press counts";
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!Folder().empty()) Engine::Files::Write(Folder() + "/91-swan.png", ToPng(*subject->Image));
}

} // namespace QuonMinigames::DigIt
