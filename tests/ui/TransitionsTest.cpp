/*
 * Shows and hides transition covers over a picture of the garden and checks what the player would
 * see. The fixture starts Show() and Hide() as routines and keeps their handle, while Wait() and
 * Look() advance the application in frames of 0.02 s, so each expectation belongs to a point of
 * simulated time. Blurring and fading are judged by pixels read back from the window, the rest by
 * the current cover, its progress bar or the state of the routine. Some tests change the loaded
 * original of a cover, which has to happen before Show().
 */
#include "ui/transitions/Transitions.h"

#include "engine/drawing/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/text/Text.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/transitions/ImageTransition.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/TransitionCover.h"
#include "ui/transitions/TransitionProgressBar.h"

#include <cmath>

using namespace Dodi;

namespace {

struct Covers : UiOnScreen {
    Covers() { app.content.components.Add<TransitionCover, BlurredPicture>(); }

    struct Measured {
        // Both are means of the middle half of the screen: the green of its pixels, and how much neighbours differ.
        double brightness = 0, detail = 0;
    };
    // Reads the rows from a quarter to three quarters of the height and compares each pixel with
    // its left neighbour, which is why x starts at 1. A screen of 281 by 609 gives rows 152 to 455
    // and 280 columns, so both sums are divided by 304 * 280 = 85120.
    Measured Measure() const {
        const auto screen = window.Device().Read();
        const auto at = [&](int x, int y) { return double(screen->Pixel(x, y).g); };
        Measured sum;
        int count = 0;
        for (int y = screen->height / 4; y < screen->height * 3 / 4; ++y)
            for (int x = 1; x < screen->width; ++x, ++count) {
                sum.brightness += at(x, y);
                sum.detail += std::abs(at(x, y) - at(x - 1, y));
            }
        return {sum.brightness / count, sum.detail / count};
    }
    void Show(const char* cover, GameState from = GameState::Design) {
        // The name and the state are captured by value, so that the routine does not refer to
        // parameters that end with this call.
        routine = app.scenes.routines.Start([=, this] { return transitions.Show(cover, -1, from); });
    }
    void Hide(std::function<void()> onHalf = {}) {
        routine = app.scenes.routines.Start([this, onHalf] { return transitions.Hide(onHalf); });
    }

    // Members are destroyed in reverse order and before those of the base class, so the handle
    // goes first, then the transitions, and the application last.
    Transitions transitions{*this};
    Engine::RoutineHandle routine;
};

} // namespace

TEST_F(Covers, BlurCoverBlursTheHomeScreenAndRestoresIt) {
    Wait();
    const Measured scene = Measure();
    Show("BlurBackground");
    Look("going out of focus", 0.5);
    EXPECT_TRUE(routine.IsRunning());
    Wait(0.7);
    EXPECT_FALSE(routine.IsRunning());
    const Measured blurred = Measure();
    // A blur mixes neighbouring pixels: their mean stays about the same while the differences
    // between them shrink. Brightness therefore shows that the picture is still there, and detail
    // that it is out of focus.
    EXPECT_NEAR(blurred.brightness, scene.brightness, 0.03);
    EXPECT_LT(blurred.detail, scene.detail / 3);
    Hide();
    // At 0.9 s after Hide() the blur must still be complete, and at 1.1 s the scene must be sharp,
    // so the change has to happen within the last 0.2 s.
    Wait(0.9);
    EXPECT_NEAR(Measure().detail, blurred.detail, blurred.detail * 0.1)
        << "the blurred picture must stay whole until the end";
    Wait(0.2);
    EXPECT_NEAR(Measure().detail, scene.detail, scene.detail * 0.1);

    Show("FadeBlack");
    Wait(1.2);
    EXPECT_LT(Measure().brightness, 0.01);
    // Coming from a level, the same cover must replace the black one without darkening the screen.
    Show("BlurBackground", GameState::Match3);
    Wait(1.2);
    EXPECT_NEAR(Measure().brightness, scene.brightness, 0.03) << "only the home screen may be blurred";
    Show("FadeBlack");
    Wait(1.2);
    bool isHalfOver = false;
    // The callback must arrive between 0.4 and 0.6 s after Hide(). It writes to a local variable,
    // which outlives that moment because the test itself runs the frames.
    Hide([&] { isHalfOver = true; });
    Wait(0.4);
    EXPECT_FALSE(isHalfOver);
    Wait(0.2);
    EXPECT_TRUE(isHalfOver);
    Wait();
    Show("BlurBackground");
    Wait(1.2);

    // The screen is already blurred by the cover before this one and must still be so 0.1 s after
    // the change. Unlike BlurBackground, this cover sharpens gradually: halfway through Hide() the
    // detail must already exceed that of the full blur by a fifth.
    Show("ReversedBlurBackground");
    Look("blurred", 0.1);
    EXPECT_LT(Measure().detail, scene.detail / 3);
    Hide();
    Look("coming into focus", 0.5);
    EXPECT_GT(Measure().detail, blurred.detail * 1.2);
    Wait(0.5);
    EXPECT_NEAR(Measure().detail, scene.detail, scene.detail * 0.1)
        << "at the end the scene must be as sharp as before";
    Wait(0.1);
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(Covers, ShowProgressInStepsAndAHintToTap) {
    Show("QuonLogo");
    Wait(1);
    // Current() is dereferenced without a check, so the cover needs the second of waiting above to
    // be there.
    TransitionCover& cover = *transitions.Current();
    GUITransitionProgressBar& bar = *cover.bar;
    // The arguments are the step, its share of the bar and the progress within it. Step 2 at a
    // half gives 0.5 + 0.5 * 0.5 = 0.75, as step 1 then counts in full although it was last
    // reported at 0.2.
    bar.SetStepProgress(1, 0.5f, 0.2f);
    bar.SetStepProgress(2, 0.5f, 0.5f); // completes step 1
    Wait(0.6);
    EXPECT_FLOAT_EQ(bar.Shown(), 0.75f);
    // This would be 0.5 + 0.5 * 0.2 = 0.6, less than the 0.75 already shown, so it must be
    // ignored.
    bar.SetStepProgress(2, 0.5f, 0.2f);
    Wait(0.2);
    EXPECT_FLOAT_EQ(bar.Shown(), 0.75f) << "the bar must never go back";
    // The rest from 0.75 to 1 must take more than 0.3 s and at most about 0.6 s.
    bar.ForceFillForTime(2);
    Wait(0.3);
    EXPECT_LT(bar.Shown(), 1);
    Wait(0.3);
    EXPECT_FLOAT_EQ(bar.Shown(), 1);

    cover.SetTapToContinueText();
    Look("tap to continue", 0.5);
    const auto& label = *cover.Object().FindChild("tapToContinueText")->Get<Engine::Text>();
    EXPECT_EQ(label.GetText(), "Tap to continue");
    // The opacity of the hint changes with time: about 1.5 s after it appeared, it must be almost
    // transparent.
    Wait(1);
    EXPECT_LT(label.GetColor().a, 0.1f);
    cover.SetNoTapToContinueText();
    EXPECT_EQ(label.GetText(), "");
    cover.ShowProgressBar(false);
    EXPECT_FALSE(bar.Object().IsActive());
}

TEST_F(Covers, SurviveTheSceneInWhichTheyWereShown) {
    Engine::Scene& home = app.scenes.Active();
    Engine::Scene& craft = app.scenes.Create("Craft");
    app.scenes.SetActive(craft);
    Show("QuonLogo");
    Wait(1);
    // The other scene becomes active first, so the unloaded scene is no longer the active one. The
    // cover was shown while Craft was active and must not go with it.
    app.scenes.SetActive(home);
    app.scenes.Unload(craft);
    Wait();
    EXPECT_TRUE(transitions.IsShown());
}

TEST_F(Covers, DisappearWithTheirGame) {
    {
        Transitions gameTransitions{*this};
        routine = app.scenes.routines.Start([&] { return gameTransitions.Show("FadeBlack"); });
        Wait(1.2);
        routine = app.scenes.routines.Start([&] { return gameTransitions.Hide(); });
        Wait(0.2);
        EXPECT_TRUE(app.scenes.Find<TransitionCover>());
        // The routine refers to gameTransitions, which ends with this block, so it is stopped
        // first. That leaves a cover that is only partly hidden, and the destruction of its owner
        // must remove it.
        routine.Stop();
    }
    Wait();
    EXPECT_FALSE(app.scenes.Find<TransitionCover>());
}

TEST_F(Covers, DisappearAsConfigured) {
    const auto showCover = [this](TransitionCover::Leaving leaving) {
        // The test relies on Show() using this loaded original, so that the changed settings reach
        // the cover on the screen.
        const auto original = app.content.Load<TransitionCover>("Transitions/QuonLogo");
        original->leaving = leaving;
        original->animator->SetPlan(nullptr); // without a plan, the animator plays each state that it is asked for
        // Each state gets a clip of 0.5 s, and the first two name the action that reports their
        // end. Only the first pair spells out its type; the braces of the others are converted to
        // it.
        for (auto& [state, action] :
             {std::pair("appear", "OnShowAnimationFinished"), {"disappear", "OnHideAnimationFinished"}, {"idle", ""}})
            original->animator->AddStandInClip(state, 0.5f, action);
        Show("QuonLogo");
    };
    showCover(TransitionCover::Leaving::AtOnce);
    Wait(0.2);
    // Hide() comes 0.2 s into an appearance of 0.5 s. The routine must still run at 0.6 s and be
    // over by 1.6 s.
    Hide();
    Wait(0.4);
    EXPECT_TRUE(routine.IsRunning()) << "the cover must finish its appearance before it disappears";
    Wait(1);
    EXPECT_FALSE(routine.IsRunning());

    showCover(TransitionCover::Leaving::Moves);
    Wait(0.6);
    EXPECT_FALSE(routine.IsRunning());
    // The cover has fully appeared by now, so only the disappearing clip of 0.5 s is left: running
    // after 0.3 s, finished after 0.6 s.
    Hide();
    Wait(0.3);
    EXPECT_TRUE(routine.IsRunning());
    Wait(0.3);
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(Covers, DisappearAlsoWithoutAnAnimation) {
    for (const auto leaving : {TransitionCover::Leaving::AtOnce, TransitionCover::Leaving::Moves}) {
        const auto original = app.content.Load<TransitionCover>("Transitions/QuonLogo");
        original->leaving = leaving;
        const auto plan = std::make_shared<Engine::AnimatorPlan>();
        // The plan knows only the state for appearing and has no clip for it, so no animation can
        // report its end. Hide() must finish within 0.2 s instead of waiting for such a report.
        plan->layers.emplace_back().states = {{"appear"}};
        original->animator->SetPlan(plan);
        Show("QuonLogo");
        Wait(0.2);
        Hide();
        Wait(0.2);
        EXPECT_FALSE(routine.IsRunning());
    }
}

TEST_F(Covers, CanShowADifferentPictureForEachState) {
    struct Pictures final : ImageTransitionSettings {
        std::shared_ptr<Engine::Sprite> home, away;
        std::shared_ptr<Engine::Sprite> GetImage(GameState, GameState to, const std::any&) const override {
            // Only the state that the game goes to decides, so the loop below gets the star for
            // Design and the gardener for Match3.
            return to == GameState::Design ? home : away;
        }
        void Describe(Base::Fields& f) override { FIELDS(f, home, away); }
    };
    app.content.components.Add<ImageTransition>();
    const auto pictures = std::make_shared<Pictures>();
    pictures->home = app.content.Load<Engine::Sprite>("ui/Star");
    pictures->away = app.content.Load<Engine::Sprite>("ui/Gardener 0");
    const auto original = app.content.Load<TransitionCover>("Transitions/FadeBlack");
    auto& transition = original->Object().Add<ImageTransition>();
    transition.image = original->Object().Get<Engine::Image>();
    transition.settings = pictures;
    for (const GameState to : {GameState::Design, GameState::Match3}) {
        routine = app.scenes.routines.Start([&] { return transitions.Show("FadeBlack", 0, GameState::None, to); });
        Wait();
        const auto& shown = transitions.Current()->Object().Get<Engine::Image>()->GetSprite();
        EXPECT_EQ(shown, to == GameState::Design ? pictures->home : pictures->away);
    }
}

TEST_F(Covers, ShowTheProgressOfDownloads) {
    Show("QuonLogo");
    Wait(1);
    TransitionCover& cover = *transitions.Current();
    auto& bar = *cover.bar;
    const auto& fill = *bar.Object().FindChild("Room/Fill")->Rectangle();
    // A megabyte is 1048576 bytes here: 1258291 / 1048576 is 1.2 and 3565158 / 1048576 is 3.4.
    // With a million bytes the text would read 1.3 / 3.6.
    bar.SetAssetBundlesProgress(1'258'291, 3'565'158);
    Look("downloading", 0.1);
    // During a download the bar is full although only a third has arrived; the text alone tells
    // the progress.
    EXPECT_EQ(fill.Width(), fill.ParentRectangle()->Width());
    EXPECT_EQ(bar.Object().GetBelow<Engine::Text>()->GetText(), "Downloading 1.2 / 3.4 MB");
    bar.SetStepProgress(1, 1, 0.5f);
    Wait(1);
    EXPECT_EQ(bar.Object().GetBelow<Engine::Text>()->GetText(), "50%")
        << "after the download, the bar must show the steps again";
    // Progress above 1 must be limited, so 1.7 reads as 100%.
    cover.SetProgress(1.7f, "");
    Wait(1);
    EXPECT_EQ(bar.Object().GetBelow<Engine::Text>()->GetText(), "100%");
}

TEST_F(Covers, ProgressBarIsProportional) {
    Show("QuonLogo");
    Wait(1);
    GUITransitionProgressBar& bar = *transitions.Current()->bar;
    const auto part = [&](const char* path) -> auto& { return *bar.Object().FindChild(path); };
    const auto &room = part("Room"), &end = part("Mask/End");
    // Room holds the part that grows with the progress. Short bars use the filler under the mask
    // instead, which keeps its shape and is moved.
    const auto &fill = *part("Room/Fill").Rectangle(), &filler = *part("Mask/Filler").Rectangle();
    const float fullWidth = room.Rectangle()->Width();
    EXPECT_EQ(bar.Object().GetBelow<Engine::Text>()->GetText(), "0%");
    EXPECT_TRUE(filler.Object().IsActive() && !end.IsActive() && !room.IsActive())
        << "an empty bar must show neither its end nor the part that grows";
    bar.SetProgress(0.03f);
    Look("a short bar", 0.1);
    EXPECT_TRUE(filler.Object().IsActive() && end.IsActive() && !room.IsActive());
    // The filler is shifted left by the missing part: with a full width of 100, a progress of 0.03
    // puts it at 3 - 100 = -97.
    EXPECT_FLOAT_EQ(filler.AnchoredPosition().x, fullWidth * 0.03f - fullWidth);
    bar.SetProgress(0.5f);
    Look("half a bar", 0.5);
    EXPECT_TRUE(!filler.Object().IsActive() && !end.IsActive() && room.IsActive());
    EXPECT_FLOAT_EQ(fill.Width(), fullWidth / 2);
    // A smaller value must leave the bar at a half, also when it is set directly and not by steps.
    bar.SetProgress(0.3f);
    Wait(0.5);
    EXPECT_FLOAT_EQ(fill.Width(), fullWidth / 2);
    Hide();
    Wait(0.1);
    EXPECT_FLOAT_EQ(fill.Width(), fullWidth) << "the bar must be full before the cover has faded";
}
