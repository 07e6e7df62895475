/*
 * Checks how a list scrolls by code, by finger, by its own speed and by a tween, and when a press
 * goes to a button instead. The fixture counts clicks and changes; the tests press, move and
 * release in pixels and run frames to let time pass. Two pixels are one unit, and 100 of the 200
 * units of the content are hidden, so a drag of 20 pixels changes the position by 0.1. Position
 * and speed carry over from step to step, so they are reset where a case needs a fresh start.
 */
#include "engine/ui/Slider.h"
#include "engine/ui/UiMoves.h"
#include "tests/engine/UiFixture.h"

using namespace Engine;
using Base::Vector2;

namespace {

/// A list that shows 100 units of ten buttons of 20 units each.
struct ScrollViewTest : UiTest {
    ScrollView& list = AddList(root, "list", {100, 100});
    std::vector<Button*> buttons;
    int clicks = 0, changes = 0;

    ScrollViewTest() {
        for (int i = 0; i < 10; ++i)
            buttons.push_back(&AddButton(list.Content()->Object(), "button", {100, 20}, [this] { ++clicks; }));
        Ui::LayOut(list.Object());
        // Subscribed after the layout, so that nothing raised while building the list is counted.
        list.Changed.Subscribe([this](Vector2) { ++changes; }).Release();
    }
    /// Returns the vertical position of the list: 1 at the top, 0 at the bottom.
    float Y() const { return list.Position(Axis::Vertical); }
};

} // namespace

TEST_F(ScrollViewTest, StartsAtTheTopAndCanBeScrolledByCode) {
    EXPECT_EQ(list.Content()->Height(), 200);
    EXPECT_EQ(list.Position(), Vector2(0, 1));
    list.SetPosition(Axis::Vertical, 0.25f);
    EXPECT_FLOAT_EQ(Y(), 0.25f);
    EXPECT_EQ(changes, 1);
    // 25 units are hidden below: the pointer in the middle is over the unit 125, counted from the top.
    EXPECT_EQ(events.HitAt(PointOf(list)).object, &buttons[6]->Object());
    // 110 pixels are 55 units above the middle, and the visible part ends at 50.
    EXPECT_FALSE(events.HitAt(PointOf(list) + Vector2(0, 110)).object); // hidden by the mask

    for (int i = 0; i < 8; ++i) buttons[static_cast<std::size_t>(i)]->Object().SetActive(false);
    // The two remaining buttons take 40 units, less than the view, and the position is then 1. The
    // point tested next is 45 units above the middle, 5 below the top, and so within the first of
    // them.
    Ui::LayOut(list.Object());
    EXPECT_EQ(Y(), 1);
    EXPECT_EQ(events.HitAt(PointOf(list) + Vector2(0, 90)).object, &buttons[8]->Object());
}

TEST_F(ScrollViewTest, TakesTheDragFromThePressedButton) {
    Click(*buttons[2]);
    EXPECT_EQ(clicks, 1);
    // Button 2 spans the units 40 to 60, so its middle is also the middle of the list.
    Press(PointOf(*buttons[2]));
    Move(PointOf(list) + Vector2(0, 40));
    EXPECT_NE(buttons[2]->GetState(), Control::State::Pressed);
    EXPECT_LT(Y(), 1);
    EXPECT_GT(changes, 0);
    Release();
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViewTest, LeavesTheButtonToAFingerThatSlips) {
    const struct {
        double restingSeconds;
        Vector2 movement; // pixels
        int clicks;
        const char* reason;
    } cases[] = {
        {0, {0, 10}, 0, "a quick movement must scroll"},
        {0.2, {0, 10}, 1, "a finger that has rested must press the button"},
        {0.2, {0, 30}, 0, "a long movement must scroll"},
        {0, {10, 0}, 1, "a list that does not scroll sideways must leave the press to the button"},
        {0, {30, 0}, 0, "a swipe must not press the button"},
    };
    for (const auto& test : cases) {
        clicks = 0;
        list.SetPosition(Axis::Vertical, 1);
        const Vector2 start = PointOf(*buttons[2]);
        Press(start);
        if (test.restingSeconds > 0) app.RunFrame(test.restingSeconds);
        Move(start + test.movement);
        // The list moves just in the cases where the finger went up and the button got no click; a
        // sideways swipe causes neither a click nor scrolling.
        EXPECT_EQ(Y() < 1, test.clicks == 0 && test.movement.y > 0) << test.reason;
        Release();
        EXPECT_EQ(clicks, test.clicks) << test.reason;
        // Ends a glide left by this case, so that the next press isn't taken as one that stops a
        // moving list.
        list.Stop();
        app.RunFrame(0.5);
    }

    clicks = 0;
    for (std::size_t i = 3; i < buttons.size(); ++i) buttons[i]->Object().SetActive(false);
    Ui::LayOut(list.Object());
    Press(PointOf(*buttons[2]));
    Move(PointOf(*buttons[2]) + Vector2(0, 10));
    Release();
    EXPECT_EQ(clicks, 1) << "if there is nothing to scroll, the button must be pressed";
}

TEST_F(ScrollViewTest, TakesTheDragFromAProgressBar) {
    auto& slider = AddChild<Image>(buttons[2]->Object(), "progress", {100, 20}).Object().Add<Slider>();
    // The interactive slider comes first: it keeps the drag, so the list is still at the top when
    // the progress bar leaves the drag to it.
    for (const bool isProgressBar : {false, true}) {
        slider.SetInteractable(!isProgressBar);
        Press(PointOf(slider));
        Move(PointOf(list) + Vector2(0, 40));
        Release();
        EXPECT_EQ(Y() < 1, isProgressBar);
    }
}

TEST_F(ScrollViewTest, DragContinuesAfterTheContentIsShifted) {
    list.SetPosition(Axis::Vertical, 0.5f);
    const Vector2 start = PointOf(list);
    Press(start);
    Move(start + Vector2(0, 20)); // 10 of the 100 units that are hidden
    EXPECT_FLOAT_EQ(Y(), 0.4f);
    SceneObject& content = list.Content()->Object();
    // Moving the content down by 20 units raises the position from 0.4 to 0.6, and the next 20
    // pixels take off 0.1. Measured from the start of the drag, the result would be 0.3.
    content.SetLocalPosition(content.LocalPosition() - Base::Vector3(0, 20));
    Move(start + Vector2(0, 40));
    EXPECT_FLOAT_EQ(Y(), 0.5f);
}

TEST_F(ScrollViewTest, KeepsGlidingAndReturnsFromBeyondItsEnd) {
    const Vector2 start = PointOf(list);
    Press(start);
    for (int i = 1; i <= 4; ++i) Move(start + Vector2(0, static_cast<float>(i) * 10));
    Release();
    const float atRelease = Y();
    app.RunFrame(0.1);
    EXPECT_LT(Y(), atRelease);
    list.Stop();
    app.RunFrame(0.1);
    const float stopped = Y();
    app.RunFrame(0.1);
    EXPECT_EQ(Y(), stopped);

    Press(start);
    Move(start - Vector2(0, 500));
    EXPECT_GT(Y(), 1); // pulled beyond its end
    Release();
    for (const bool isStopped : {true, false}) { // stopped for a while, as in tabs while a finger rests on them
        // While vertical scrolling is off, the list stays where it was pulled. The second pass
        // turns it on again, which lets the list return and the drag below work.
        list.vertical = !isStopped;
        for (int i = 0; i < 20; ++i) app.RunFrame(0.05);
        EXPECT_EQ(Y() > 1, isStopped);
    }

    list.ends = ScrollView::Ends::Clamped;
    Press(start);
    Move(start - Vector2(0, 500));
    EXPECT_FLOAT_EQ(Y(), 1);
}

TEST_F(ScrollViewTest, FingerStopsAGlidingList) {
    // With 110 buttons, 2100 units are hidden, so even the fastest case, 12 units in its frame of
    // 0.02 seconds, stays far from the end.
    for (int i = 0; i < 100; ++i) AddButton(list.Content()->Object(), "button", {100, 20}, [this] { ++clicks; });
    Ui::LayOut(list.Object());
    const struct {
        float speed; // units per second, in a viewport of 100 units
        int clicks;
        const char* reason;
    } cases[] = {
        {600, 0, "a finger that stops the list must press no button"},
        {30, 0, "a finger that stops the list must press no button"},
        {3, 1, "the list seems to rest, so the button must be pressed"},
        {0, 1, "the list rests, so the button must be pressed"},
    };
    for (const auto& test : cases) {
        clicks = 0;
        list.SetVelocity({0, test.speed});
        app.RunFrame(0.02);
        Press(PointOf(list));
        const float pressed = Y();
        app.RunFrame(0.3);
        EXPECT_EQ(Y(), pressed) << test.speed << ": the list has to stop below the finger";
        Release();
        app.RunFrame(0.3);
        EXPECT_EQ(Y(), pressed) << test.speed;
        EXPECT_EQ(clicks, test.clicks) << test.speed << ": " << test.reason;
    }

    list.SetVelocity({0, 600});
    Press(PointOf(list));
    const float pressed = Y();
    Move(PointOf(list) + Vector2(0, 40));
    EXPECT_LT(Y(), pressed) << "the finger that has stopped the list must be able to drag it";
    Release();
}

TEST_F(ScrollViewTest, FingerTakesTheListFromATween) {
    const auto scroll = [this] {
        list.SetPosition(Axis::Vertical, 1);
        // The tween takes one second to the bottom, so after three frames it is still under way.
        ScrollTo(list, Axis::Vertical, 0, 1);
        for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
        EXPECT_LT(Y(), 1);
    };
    scroll();
    Press(PointOf(list));
    const float pressed = Y();
    app.RunFrame(0.1);
    EXPECT_EQ(Y(), pressed);
    Move(PointOf(list) - Vector2(0, 20));
    const float dragged = Y();
    EXPECT_GT(dragged, pressed);
    app.RunFrame(0.1);
    EXPECT_EQ(Y(), dragged);
    Release();

    scroll();
    // This click stops the tween without reaching the button; the next one finds the list at rest.
    Click(PointOf(list));
    EXPECT_EQ(clicks, 0) << "a button that has just moved under the finger must not be pressed";
    Click(PointOf(list));
    EXPECT_EQ(clicks, 1);

    // With dragging off, the finger doesn't take the list: the click reaches the button, and the
    // tween runs on to the bottom.
    list.dragEnabled = false;
    scroll();
    Click(PointOf(list));
    EXPECT_EQ(clicks, 2);
    for (int i = 0; i < 10; ++i) app.RunFrame(0.1);
    EXPECT_EQ(Y(), 0);
}

TEST_F(ScrollViewTest, ListAtItsEndCanBePressedAtOnce) {
    for (const auto ends : {ScrollView::Ends::Clamped, ScrollView::Ends::Elastic}) {
        clicks = 0;
        list.ends = ends;
        list.SetPosition(Axis::Vertical, 0.1f);
        // Only 10 units are left, so the list soon hits its end. The click below counts only if no
        // speed remains there that would make it a stop of a gliding list.
        list.SetVelocity({0, 2000});
        for (int i = 0; i < 20; ++i) app.RunFrame(0.05);
        EXPECT_NEAR(Y(), 0, 0.001f);
        Click(PointOf(list));
        EXPECT_EQ(clicks, 1);
    }

    // The loop leaves the list elastic, so it can be pulled beyond its end.
    Press(PointOf(list));
    Move(PointOf(list) + Vector2(0, 500));
    Release();
    EXPECT_LT(Y(), 0);
    Press(PointOf(list)); // while the list returns
    for (int i = 0; i < 20; ++i) app.RunFrame(0.05);
    EXPECT_NEAR(Y(), 0, 0.001f) << "a finger must not hold the list beyond its end";
    Release();
}
