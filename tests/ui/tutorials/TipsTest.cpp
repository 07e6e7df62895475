/*
 * Checks tutorial tips on a simulated screen: which touches reach the buttons, where bubble and
 * hand stand, and how tips follow each other. The fixture opens the tips, puts real buttons beside
 * them and presses these with the mouse, so the string `pressed` records which clicks got through.
 * Targets are passed as spots, callables that yield a rectangle when they are called. Tips appear
 * and move over time, so the checks depend on the waits before them. The search for a free place
 * is also tested directly, without a screen.
 */
#include "ui/tutorials/Tips.h"

#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/window/Screen.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/tutorials/TutorialWindow.h"

using namespace Dodi;
using Base::Rect;
using Base::Vector2;

namespace {

bool Overlap(Rect a, Rect b) { return a.Overlaps(b); }

struct TipsOnScreen : UiOnScreen {
    Tips& tips = *Open("ui/Tips").Get<Tips>();
    std::string pressed;

    /// Adds a button. `position` is given as fractions of the screen.
    Engine::SceneObject& AddTarget(const char* name, Vector2 position, Vector2 size = {200, 160}) {
        auto& image = Engine::AddChild<Engine::Image>(ui.Screens->Root(), name, size);
        image.SetSprite(app.content.Load<Engine::Sprite>("ui/ButtonGreen"));
        image.Rectangle().Place(position, {}, size);
        auto& button = image.Object().Add<Engine::Button>();
        // The lambda keeps the pointer `name`, not its text, so callers must pass a string that
        // outlives the button, such as a literal.
        button.Clicked.Subscribe([this, name] { pressed += name; }).Release();
        return image.Object();
    }
    void Press(const Engine::SceneObject& part) {
        // The spot is read at the moment of the press, so the part must have a rectangle by then.
        // The waits let press and release be handled separately; one Press() therefore takes 0.08
        // seconds, which counts in the timings of the tests.
        const Vector2 at = SpotOf(part)()->Center();
        app.input.MoveMouse(at);
        app.input.PressMouse();
        Wait(0.04);
        app.input.ReleaseMouse();
        Wait(0.04);
    }
    Rect BubbleOnScreen() { return *SpotOf(tips.Object().GetBelow<Puzzle::Match3::TutorialBubble>()->Object())(); }
};

TEST_F(TipsOnScreen, OnlyTheirTargetsCanBeTouched) {
    auto &a = AddTarget("a", {0.3f, 0.5f}), &b = AddTarget("b", {0.7f, 0.5f});
    int touchesBeside = 0;
    // The argument is true for a touch beside the target, so adding it counts just those: Press(a)
    // adds 0, Press(b) adds 1.
    const auto touched = tips.Touched.Subscribe([&](bool isBesideTarget) { touchesBeside += isBesideTarget; });
    Wait();
    tips.Show({.text = "merge_tutor_tap", .spots = {SpotOf(a)}});
    Wait(0.5);
    Press(a);
    Press(b);
    EXPECT_EQ(pressed, "a");
    EXPECT_EQ(touchesBeside, 1);
    tips.HideHandAndArrow();
    Press(a);
    EXPECT_EQ(pressed, "a") << "after HideHandAndArrow() the button must not be pressed any more";
    tips.Show({.text = "merge_tutor_tap", .spots = {SpotOf(b)}});
    Wait(0.5);
    Press(b);
    // Hide() must free the whole screen again. Together with the tips for `a` and `b` this gives
    // "a", "ab" and finally "aba".
    tips.Hide();
    Wait(0.5);
    Press(a);
    EXPECT_EQ(pressed, "aba");
}

TEST_F(TipsOnScreen, NeverCoverTheirTargetsAndStayOnTheScreen) {
    // Near the edges, keeping off the target and staying on the screen pull the bubble in
    // different directions.
    for (const Vector2 position : {Vector2(0.5f, 0.97f), {0.9f, 0.9f}, {0.1f, 0.5f}, {0.5f, 0.45f}, {0.92f, 0.06f}}) {
        auto& part = AddTarget("part", position);
        for (const auto hand : {TutorialHandAnimationType::None, TutorialHandAnimationType::Tap}) {
            tips.Show({.text = "merge_tutor_energy",
                       .spots = {SpotOf(part)},
                       .look = {.Hand = hand, .Arrow = TutorialArrowDirection::Down}});
            // Gives each combination its own name, for example "tip-50-97" and "tip-50-97-hand"
            // for the first position.
            Look("tip-" + std::to_string(int(position.x * 100)) + "-" + std::to_string(int(position.y * 100)) +
                 (hand == TutorialHandAnimationType::None ? "" : "-hand"));
            const Rect bubble = BubbleOnScreen(), target = *SpotOf(part)();
            EXPECT_FALSE(Overlap(bubble, target)) << position.x << " " << position.y;
            EXPECT_GE(bubble.y, 0);
            EXPECT_LE(bubble.Max().y, app.screen.Size().y);
        }
        part.DestroyNow();
    }
}

TEST_F(TipsOnScreen, HandFollowsItsTargetAndDisappearsWhenTouched) {
    auto &a = AddTarget("a", {0.2f, 0.3f}), &b = AddTarget("b", {0.7f, 0.6f});
    // Two spots give the hand a start and an end. It travels from 0.2 to 0.7 of the width, so
    // during the 4 * 0.33 = 1.32 seconds of the loop its x may stand still but must not fall.
    tips.Show({.spots = {SpotOf(a), SpotOf(b)}, .look = {.Hand = TutorialHandAnimationType::Move}});
    auto& hand = *tips.Object().GetBelow<Puzzle::Match3::TutorialHand>();
    const auto isVisible = [&] { return hand.Object().Get<Engine::CanvasGroup>()->Alpha() > 0.5f; };
    Vector2 lastPosition = hand.Object().Position().XY();
    for (int i = 0; i < 4; ++i) {
        Look("drag-" + std::to_string(i), 0.33);
        EXPECT_GE(hand.Object().Position().x, lastPosition.x);
        lastPosition = hand.Object().Position().XY();
    }
    EXPECT_TRUE(isVisible());
    app.input.PressMouse();
    Wait(0.1);
    EXPECT_FALSE(isVisible());
    app.input.ReleaseMouse();
    Wait(0.4);
    // At 0.4 seconds after the release the hand must still be hidden; at 0.9 it must be back.
    EXPECT_FALSE(isVisible());
    Wait(0.5);
    EXPECT_TRUE(isVisible());
    EXPECT_LT((hand.Object().Position().XY() - SpotOf(a)()->Center()).Length(), 5)
        << "after a touch, the movement must begin again";
    a.SetActive(false);
    Wait();
    EXPECT_FALSE(hand.Object().IsActive()) << "without its first target the hand must disappear";
    a.SetActive(true);
    hand.Tap({});
    EXPECT_FALSE(isVisible()) << "the hand must fade in again, even if it is drawn before its next update";
}

TEST_F(TipsOnScreen, AreShownOneAfterAnother) {
    auto& a = AddTarget("a", {0.5f, 0.5f});
    std::string closedTips;
    tips.StartRoutine([&]() -> Engine::Routine {
        for (const char* text : {"merge_tutor_tap", "merge_tutor_energy"}) {
            // The routine is suspended here until the tip is closed, so each 'x' stands for one
            // closed tip.
            co_await tips.Tell({.text = text, .spots = {SpotOf(a)}});
            closedTips += 'x';
        }
    });
    Wait(0.2);
    Press(a); // too early for somebody who has read the tip
    EXPECT_EQ(closedTips, "");
    // The next press comes about 0.2 + 0.08 + 0.4 = 0.68 seconds after the start, late enough to
    // be accepted.
    Wait(0.4);
    Press(a);
    EXPECT_EQ(closedTips, "x");
    EXPECT_TRUE(tips.IsShown());
    Press(a);
    EXPECT_EQ(closedTips, "x") << "the second half of a double tap must not close the next tip";
    Wait(0.7);
    Press(a);
    Wait(0.4);
    EXPECT_EQ(closedTips, "xx");
    EXPECT_FALSE(tips.IsShown());
    // The presses all landed on `a`, yet no click arrived: a tip shown by Tell() uses the touch to
    // close itself.
    EXPECT_EQ(pressed, "");
}

TEST_F(TipsOnScreen, CanSkipAnimationsAndKeepTextOrDimming) {
    auto &a = AddTarget("a", {0.3f, 0.3f}), &b = AddTarget("b", {0.7f, 0.7f});
    const TutorialLook withoutAnimations{.needShowAnimation = false, .needMoveAnimation = false};
    // The first pass tests appearing, the second the move from `a` to `b`. In both, the bubble
    // must have its final place after 0.04 seconds.
    for (const auto* part : {&a, &b}) {
        tips.Show({.text = "merge_tutor_tap", .spots = {SpotOf(*part)}, .look = withoutAnimations});
        Wait(0.04);
        const Rect expected = BubbleOnScreen();
        Wait(0.6);
        EXPECT_EQ(BubbleOnScreen(), expected);
    }
    const auto& text = tips.Object().GetBelow<Puzzle::Match3::TutorialBubble>(Engine::Inactive::Too)->Object();
    // The first argument keeps the text, the second the dimming, which goes on blocking touches.
    // The last check compares with exactly "b", so it also shows that the press made under the
    // dimming was swallowed; otherwise `pressed` would be "bb".
    tips.HideHandAndArrow(false, true);
    Wait(0.6);
    Press(b);
    EXPECT_FALSE(text.IsActive() || pressed == "b");
    tips.Show({.text = "merge_tutor_tap", .spots = {SpotOf(b)}});
    tips.HideHandAndArrow(true, false);
    Wait(0.6);
    Press(b);
    EXPECT_TRUE(text.IsActive() && pressed == "b");
}

TEST_F(TipsOnScreen, TutorialWindowsOfDesignersTakeTurnsWithThem) {
    TutorialWindow* window = nullptr;
    ui.Tutorials->Show<TutorialWindow>("TutorialWindow", [&](TutorialWindow* shown) { window = shown; });
    Wait();
    auto& content = window->Object().AddChild("Mess");
    content.Add<TutorialWindowContent>().Type = 78;
    content.SetActive(false);
    window->ShowTutorial(TutorialType::Cleanup);
    window->ShowTutorial(TutorialType::CleanupWin); // has no content of its own, so nothing changes
    EXPECT_TRUE(content.IsActive() && window->HasActiveTutorial());
    // A tap tutorial puts the designers' content away, and the next ShowTutorial() hides the tips
    // in turn.
    window->ShowTapTutorial({}, "skip", false);
    EXPECT_FALSE(content.IsActive());
    const Tips& windowTips = *window->Object().GetBelow<Tips>();
    EXPECT_TRUE(windowTips.IsShown());
    window->ShowTutorial(TutorialType::Cleanup);
    EXPECT_TRUE(content.IsActive());
    EXPECT_FALSE(windowTips.IsShown());
    window->HideTutorial();
    EXPECT_FALSE(window->HasActiveTutorial());
}

TEST(TutorialBubble, FindsRoomBesideItsTargets) {
    const Rect area{0, 0, 1000, 2000};
    // With 900 of 1000 units in width, the centre can only lie between x 450 and 550, so the
    // bubble cannot pass these targets sideways and must change its y.
    const Vector2 size(900, 200);
    struct Case {
        Vector2 wanted;
        std::vector<Rect> targets;
        Vector2 position;
    };
    // Positions are centres; half the height is 100 and the gap 10. In the third case the target
    // reaches from y 950 to 1070, which allows 950 - 110 = 840 or 1070 + 110 = 1180, and 840 is
    // nearer to 1000. In the last case 840 would cover y 740 to 940 and hit the second target, so
    // 1050 + 110 = 1160 is taken.
    const Case cases[] = {
        {{500, 1000}, {}, {500, 1000}},
        {{0, 1990}, {}, {450, 1900}}, // moved inside the area
        {{500, 1000}, {{400, 950, 100, 120}}, {500, 840}},
        {{500, 1980}, {{400, 1900, 100, 100}}, {500, 1790}},
        {{500, 1000}, {{400, 950, 100, 100}, {0, 700, 1000, 220}}, {500, 1160}}, // above both: no room between them
    };
    for (const auto& [wanted, targets, position] : cases) {
        const Vector2 found = Puzzle::Match3::FindFreePlace(size, wanted, targets, area, 10);
        EXPECT_EQ(found, position) << wanted.x << " " << wanted.y << ": " << found.x << " " << found.y;
    }
}

TEST_F(TipsOnScreen, TouchesOnATutorialScreenAreReported) {
    int touches = 0;
    auto& hidder = ui.Screens->Root().AddChild("Tutorial").Add<TutorialHidder>();
    // Before Initialize() there is no callback; such a touch must do no harm and must not be
    // counted later.
    Tap({0.5f, 0.5f});
    hidder.Initialize([&] { ++touches; });
    Tap({0.2f, 0.8f});
    EXPECT_EQ(touches, 1) << "each touch must be reported, wherever it is";
    hidder.Object().SetActive(false);
    Tap({0.2f, 0.8f});
    EXPECT_EQ(touches, 1);
}

} // namespace
