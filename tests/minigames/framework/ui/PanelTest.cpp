/*
 * Plays the user interface of the minigames frame by frame and checks what the player would see:
 * animations, buttons, touches, announcements, hints, the main panel and its settings. Simple
 * parts are tested alone in a TestApplication, while the others run in a pottery minigame that the
 * fixture enters. Changes on the panel mostly start an animation, so the tests let time pass
 * before they look at the outcome. Checks made without such a pause are about what has to happen
 * at once. Private settings of components are set by field name.
 */
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/ui/AnnouncersScreen.h"
#include "minigames/framework/ui/CommonButton.h"
#include "minigames/framework/ui/RoundProgressBar.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

/// Sets a field of a component by its name.
template <class T>
static void SetField(Engine::Component& part, const char* field, const T& value) {
    *static_cast<T*>(Base::FindField(part, field).field) = value;
}

TEST(UIAnimator, ChangesSmoothlyToAnotherAnimation) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("button");
    auto& part = object.Add<UIAnimator>();
    // The component has no animation set yet, so the call has to leave the size alone.
    part.SetImmediately(&UIAnimationSet::Hide);
    EXPECT_EQ(object.LocalScale().x, 1) << "without an animation, nothing changes";
    auto set = std::make_shared<UIAnimationSet>();
    const auto size = [](float seconds, const Base::Curve& curve) {
        return UIAnimationPreset{.FullDuration = seconds, .ScaleXCurve = curve, .ScaleYCurve = curve};
    };
    // Appearing overshoots to 1.1 after 60 percent of the time, which is 0.18 seconds, and then
    // settles at 1.
    set->Show = size(0.3f, Base::Curve({{0, 0, 0, 4}, {0.6f, 1.1f, 0, 0}, {1, 1, 0, 0}}));
    set->Hide = size(0.16f, Base::Curve({{0, 1, 0, 0}, {1, 0, -2, 0}}));
    // The value must have exactly the type of the field, because SetField casts the address of the
    // field to a pointer to this type.
    SetField(part, "animationSet", set);
    // Jumps to the end of the curve, where the size is 0, without playing it.
    part.SetImmediately(&UIAnimationSet::Hide);
    const float hidden = object.LocalScale().x;
    EXPECT_LT(hidden, 0.1f);
    float last = hidden;
    // Compares each frame with the one before. The exchange hands out the old size and keeps the
    // new one for the next frame.
    const auto play = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            app.RunFrame(1 / 60.0);
            EXPECT_LT(std::abs(object.LocalScale().x - std::exchange(last, object.LocalScale().x)), 0.25f)
                << "the size must not jump";
        }
    };
    part.Play(&UIAnimationSet::Show);
    // The animations are interrupted on purpose: 8 frames are 0.13 of 0.3 seconds and 5 frames are
    // 0.08 of 0.16 seconds. Each new animation has to start from the current size, or the limit of
    // 0.25 per frame is broken.
    play(8);
    EXPECT_GT(last, hidden);
    part.Play(&UIAnimationSet::Hide);
    play(5);
    part.Play(&UIAnimationSet::Show);
    play(60);
    EXPECT_FLOAT_EQ(last, 1);
    EXPECT_FALSE(part.IsInAnimationProgress());
}

TEST(UIAnimator, AnimationsCanBeDelayedAndRepeated) {
    TestApplication app{"content"};
    auto set = std::make_shared<UIAnimationSet>();
    // The three animations use different ranges, so the height alone tells which one is playing
    // and how far it is. Hide would show itself by a height from 5 to 6.
    const auto rise = [](float from, float to) {
        return UIAnimationPreset{.FullDuration = 0.5f, .ScaleYCurve = Base::Curve::Linear({0, from}, {1, to})};
    };
    set->Show = rise(1, 2);
    set->Hide = rise(5, 6);
    set->Press = rise(2, 3);
    auto& object = app.scenes.Add("flag");
    auto& part = object.Add<UIAnimator>();
    SetField(part, "animationSet", set);
    SetField(part, "waitForPlayedAnimationFinished", true);
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    part.SetImmediately(&UIAnimationSet::Show);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1) << "the animation doesn't set the width";
    // The animation lasts 0.5 seconds and 0.25 of them are left, so the height is halfway between
    // 1 and 2.
    part.SetImmediately(&UIAnimationSet::Show, 0.25f);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 1.5f)
        << "with a delay of half its duration, half of the animation is still to come";
    part.Play(&UIAnimationSet::Hide);
    // Press has to wait for the rest of Show, 0.25 seconds, and then for its own delay of 0.5. It
    // therefore starts after 0.75 seconds, which are the 6 + 9 frames of 0.05 below.
    part.Play(&UIAnimationSet::Press, 0.5f); // replaces Hide
    play(6);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
    play(9);
    EXPECT_NEAR(object.LocalScale().y, 2, 0.01f) << "the second animation begins after its delay";
    // These 0.6 seconds are longer than the animation, so Press reaches its end value 3.
    play(12);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 3);
    // Replay puts the animation played last, Press, back to its start value 2 without waiting for
    // a frame.
    part.Replay();
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
    // From 350 to 10 the shorter way is 20 degrees across the zero point. A quarter of it leads to
    // 355, which is returned as -5.
    EXPECT_EQ(UIPose{.rotation = 350}.Towards({.rotation = 10}, 0.25f).rotation, -5)
        << "the object has to turn the shorter way";
}

TEST(FadeImageCurved, ReportsWhenItIsTransparent) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("cover");
    auto& cover = object.Add<FadeImageCurved>();
    int calls = 0;
    // The picture fades from opaque to transparent in half a second, so after the first quarter
    // the alpha is 0.5. The callback may only come at the end of the curve.
    cover.MakeFade(Base::Curve::Linear({0, 1}, {0.5f, 0}), [&calls] { ++calls; });
    app.RunFrame(0.25);
    EXPECT_FLOAT_EQ(object.Get<Engine::Image>()->Alpha(), 0.5f);
    EXPECT_EQ(calls, 0);
    app.RunFrame(0.25);
    EXPECT_FALSE(cover.IsImageEnabled());
    EXPECT_EQ(calls, 1);
}

TEST_F(CraftOnScreen, ButtonsShrinkWhenPressed) {
    OpenWindow();
    Enter("Pottery", "Vase");
    auto& button = *minigame->Panel().buttonClose->Object().GetBelow<CommonButton>();
    // Declared before the subscriptions, so the text outlives the handlers that write to it.
    std::string presses;
    const auto pressed = button.OnPress.Subscribe([&presses] { presses += "down "; });
    const auto released = button.OnRelease.Subscribe([&presses] { presses += "up "; });
    const auto size = [&button] { return button.Object().LocalScale().x; };
    EXPECT_FLOAT_EQ(size(), 1);
    // Points the mouse at the middle of the button, with its position converted from the button's
    // own coordinates.
    app.input.MoveMouse(button.Object().LocalToWorld(button.Object().Rectangle()->OwnRect().Center()).XY());
    app.input.PressMouse();
    Play(0.1);
    // The button shrinks gradually: after 0.1 seconds it is on its way, and later it rests at 0.9.
    EXPECT_LT(size(), 0.97f);
    Play(0.5);
    EXPECT_FLOAT_EQ(size(), 0.9f);
    minigame->Panel().UnpressAllButtons();
    Play(0.6);
    EXPECT_FLOAT_EQ(size(), 1) << "the button has to be released although the finger is still down";
    // The release comes from UnpressAllButtons and is reported once, just like a real one.
    EXPECT_EQ(presses, "down up ");

    minigame->Panel().buttonClose->Hide();
    app.input.ReleaseMouse();
    Play(0.1);
    // The button is still on its way out here, so there is something to press, but it must not
    // react.
    app.input.PressMouse();
    Play(0.1);
    EXPECT_FALSE(button.IsPressed()) << "a button that disappears can't be pressed";

    int timesShown = 0;
    HidingPart& part = *minigame->Panel().buttonBack;
    part.HideAtOnce();
    const auto shown = part.OnShown.Subscribe([&timesShown] { ++timesShown; });
    part.Show();
    // A second call for a part that is already shown must not raise the event again.
    part.Show();
    Play(0.5);
    part.Hide();
    part.Show(); // the part is still disappearing
    // Neither the repeated call nor the return from an unfinished disappearance counts. Only the
    // first appearance did.
    EXPECT_EQ(timesShown, 1);
    part.Hide();
    // The part has to be gone completely, so that the next call to Show counts as a new
    // appearance.
    Play(0.5);
    // Plays 60 frames, a whole second, and keeps the largest width. A single look could hit the
    // pulse at its small end. Calling it moves the time forward for the checks that follow.
    const auto pulsatesWithinASecond = [&](const Engine::SceneObject& object) {
        float largest = 0;
        for (int i = 0; i < 60; ++i) {
            Play(1 / 60.0);
            largest = std::max(largest, object.LocalScale().x);
        }
        return largest > 1.05f;
    };
    part.SetPulsating(true);
    part.Show();
    EXPECT_EQ(timesShown, 2);
    Play(0.5);
    EXPECT_FALSE(pulsatesWithinASecond(part.Object())) << "a part that is only appearing must not pulsate yet";
    part.Hide();
    Play(0.5);
    // Unlike SetPulsating, this takes effect without a further pause after the part appears.
    part.ForcePulsate(true);
    part.Show();
    EXPECT_TRUE(pulsatesWithinASecond(part.Object()));
    Engine::SceneObject& icon = *part.Object().FindDescendant("Icon");
    // The list replaces the part itself as the thing that pulsates, so the icon has to move and
    // the part has to stand still.
    SetField(part, "scalingObjects", std::vector{Engine::Ref(&icon)});
    EXPECT_TRUE(pulsatesWithinASecond(icon));
    EXPECT_FALSE(pulsatesWithinASecond(part.Object())) << "only the chosen objects may pulsate";
}

TEST_F(CraftOnScreen, DistinguishesShortAndLongClicks) {
    using enum MainPanelEvent::TypeOfEvent;
    OpenWindow();
    auto& listener = app.scenes.Add("Background").Add<UIBackgroundListener>();
    std::vector<MainPanelEvent::TypeOfEvent> reported;
    const auto listening = listener.OnTouch.Subscribe([&reported](const MainPanelEvent& event) {
        // The comparison relies on the order of the enum: the click events lie between these two
        // values, and the others are left out.
        if (event.EventType >= TouchClick && event.EventType <= TouchDoubleDown) reported.push_back(event.EventType);
    });
    Engine::PointerEvent finger;
    // The listener is called directly, without a button below the mouse. The time passes between
    // down and up, so it is the length of the press, and the movement also falls between them.
    const auto click = [&](double seconds, Base::Vector2 movement = {}) {
        app.input.MoveMouse({50, 50});
        app.RunFrame(0.01);
        listener.OnPointerDown(finger);
        app.input.MoveMouse(Base::Vector2(50, 50) + movement);
        Play(seconds);
        listener.OnPointerUp(finger);
    };
    click(0.1);
    // Only a frame of 0.01 seconds lies between the two clicks, so the second one becomes a double
    // click and is already reported as such when the finger goes down.
    click(0.1);
    // A pause of a second keeps the next click from counting as the second half of a double click.
    Play(1);
    click(0.4);
    Play(1);
    // Moving by 100 pixels makes this a drag, so it adds nothing to the list although it is short.
    click(0.1, {100, 0});
    EXPECT_EQ(reported, (std::vector{TouchFastClick, TouchDoubleDown, TouchDoubleClick, TouchClick}));
}

TEST_F(CraftOnScreen, SmallMovementsAreIgnoredInRepairs) {
    using enum MainPanelEvent::TypeOfEvent;
    OpenWindow();
    auto& listener = app.scenes.Add("Background").Add<UIBackgroundListener>();
    *static_cast<bool*>(Base::FindField(listener, "isPatient").field) = true;
    std::vector<MainPanelEvent> reported;
    const auto listening = listener.OnTouch.Subscribe([&reported](const MainPanelEvent& event) {
        // TouchActive is left out, so that the lists contain only the events that mark a change.
        if (event.EventType != TouchActive) reported.push_back(event);
    });
    // Empties the list while reading it, so each check sees only the events since the one before.
    const auto takeReported = [&reported] {
        std::vector<MainPanelEvent::TypeOfEvent> types;
        for (const MainPanelEvent& event : std::exchange(reported, {})) types.push_back(event.EventType);
        return types;
    };
    Engine::PointerEvent finger;
    // Distances are fractions of the screen width, which keeps the test independent of the window
    // size.
    const float width = app.screen.Size().x;
    const auto moveTo = [&](float fraction) {
        app.input.MoveMouse({width * fraction, 50});
        app.RunFrame(0.01);
    };
    moveTo(0.5f);
    listener.OnPointerDown(finger);
    moveTo(0.55f);
    // Moving by 5 percent of the width stays below the limit, so only the touch itself is
    // reported.
    EXPECT_EQ(takeReported(), std::vector{TouchDown});
    moveTo(0.57f);
    ASSERT_EQ(reported.size(), 2u);
    // The finger went from 0.5 to 0.57. Counted from its last place, 0.55, the movement would be
    // only 0.02 of the width.
    EXPECT_NEAR(reported[0].TouchDelta.x, 0.07f * width, 0.01f) << "the first drag counts from the place of the touch";
    // The finger stays where it is, but once a drag has begun, the frame still reports a
    // TouchMove.
    moveTo(0.57f);
    listener.OnPointerUp(finger);
    EXPECT_EQ(takeReported(), (std::vector{TouchMove, TouchMoveBegin, TouchMove, TouchUp, TouchMoveEnd}));
    moveTo(0.5f);
    listener.OnPointerDown(finger);
    // The new touch follows within a few hundredths of a second, so it counts as the second one
    // even after a drag.
    EXPECT_EQ(takeReported(), std::vector{TouchDoubleDown});
}

TEST_F(CraftOnScreen, AnnouncementsCloseByThemselvesOrByATap) {
    const auto original = app.content.Load<Announcer>("minigames/Announcer");
    const auto tap = [](const Engine::Ref<Announcer>& announcer) {
        announcer->Object().GetBelow<Engine::Button>()->Clicked.Raise();
    };
    // Shows a copy of the template, checks that it is fully visible after half a second and waits
    // another second. The returned reference becomes false once the announcer has been destroyed.
    const auto announce = [&](bool isTapped) {
        Engine::Ref announcer = &Engine::Copy(*original, &app.scenes.Add("screen"));
        announcer->Init({.texts = {"Done"}, .stayTime = 0.5f}, false, isTapped, {});
        Play(0.5);
        EXPECT_EQ(announcer->Object().Get<Engine::CanvasGroup>()->Alpha(), 1);
        Play(1);
        return announcer;
    };
    // Without waiting for a tap, the text is gone 1.5 seconds after it was started.
    EXPECT_FALSE(announce(false));
    const auto waiting = announce(true);
    ASSERT_TRUE(waiting) << "the text has to wait for a tap";
    tap(waiting);
    Play(0.05);
    EXPECT_FALSE(waiting) << "the text has to disappear at once";

    Engine::Ref delayed = &Engine::Copy(*original, &app.scenes.Add("screen"));
    int calls = 0;
    // This text has a delay of a second and slow transitions, so each phase can be observed on its
    // own.
    delayed->Init({.texts = {"Done"}, .inTime = 0.5f, .outTime = 1, .appearDelay = 1}, false, true, [&] { ++calls; });
    const auto alpha = [&delayed] { return delayed->Object().Get<Engine::CanvasGroup>()->Alpha(); };
    // The checks lie closely around the delay: at 0.95 seconds nothing is visible, and at 1.05
    // seconds the text is complete.
    Play(0.95);
    EXPECT_EQ(alpha(), 0);
    Play(0.1);
    EXPECT_EQ(alpha(), 1) << "the text has to appear at once after its delay";
    Play(0.15);
    tap(delayed);
    // A second tap during the fading must not run the callback again.
    tap(delayed);
    Play(0.1);
    EXPECT_EQ(calls, 1);
    // The callback has already come while the text is still fading out.
    EXPECT_LT(alpha(), 0.8f);
    Play(0.8);
    EXPECT_FALSE(delayed);
}

TEST_F(CraftOnScreen, PraiseAppearsInTheMiddleAndProgressRingsClose) {
    OpenWindow();
    Enter("Pottery", "Vase");
    MainPanel& panel = minigame->Panel();
    int calls = 0;
    panel.ShowAnnouncer([&calls] { ++calls; });
    Play(0.5);
    TakePicture("praise");
    const auto* words = panel.Object().FindChild("WellDone")->FindChild("Words");
    EXPECT_TRUE(words->IsLive());
    // Hides the words in the same moment, but leaves the running time alone, so the callback is
    // still to come.
    panel.HideAnnouncer();
    EXPECT_FALSE(words->IsLive());
    EXPECT_EQ(calls, 0);
    Play(1.5);
    EXPECT_EQ(calls, 1) << "the callback has to come although the text is hidden";

    RoundProgressBar& ring = *panel.roundProgressBar;
    const auto* cap = ring.Object().FindChild("End")->FindChild("Cap");
    ring.SetShown(true);
    ring.SetProgress(0.25f, true);
    Play(0.5);
    TakePicture("ring");
    // A quarter of the ring ends on its right side, so the cap has to be clearly to the right of
    // the centre.
    EXPECT_GT(cap->Position().x, ring.Object().Position().x + 10) << "the cap has to be at a quarter of the ring";
    ring.SetProgress(1);
    Play(1);
    EXPECT_FALSE(cap->IsLive()) << "a full ring has no cap";

    // Counts the announcers that still exist, so a finished one has to be destroyed and not just
    // become invisible.
    const auto announcerCount = [&panel] { return panel.announcersScreen->Object().GetAllBelow<Announcer>().size(); };
    panel.announcersScreen->PlayWinAnnouncer();
    // This text starts after 0.3 seconds and stays for 3. It outlasts the praise and is the one
    // left at 2.2 seconds.
    panel.announcersScreen->PlayTutorialAnnouncer({.texts = {"Turn it"},
                                                   .color = Base::Color::White,
                                                   .placementType = AnnouncerData::PlacementType::Bottom,
                                                   .textPlacement = {0, 700, 0},
                                                   .stayTime = 3,
                                                   .appearDelay = 0.3f});
    panel.announcersScreen->PlayWinFx();
    Play(0.7);
    TakePicture("said");
    EXPECT_EQ(announcerCount(), 2u);
    Play(1.5);
    EXPECT_EQ(announcerCount(), 1u);
}

TEST_F(CraftOnScreen, SkippedHintsAreNotShown) {
    // Both stages use the same widget, so the visibility of this one widget shows whether either
    // of them was started.
    const std::vector<TutorialStage> stages = {{.id = "a", .widget = "Pull"}, {.id = "b", .widget = "Pull"}};
    Enter("Pottery", "Bowl");
    EXPECT_FALSE(MinigameTutorial(*minigame, stages).IsActive());
    EXPECT_FALSE(minigame->Targets().Result().IsAllTasksCompleted())
        << "without a tutorial, targets have to be reached all the same";
    minigame->Abort();
    Play(0.5);
    result->DestroyAction();
    // The first minigame has ended, so the pointer to it is cleared before the next one is
    // entered.
    minigame = nullptr;
    Enter("Pottery", "Bowl", {.TutorialEnabled = true});
    MinigameTutorial hints(*minigame, stages);
    // With a tutorial the targets count as reached from the start, so they can't hold up the
    // player during the hints.
    EXPECT_TRUE(minigame->Targets().Result().IsAllTasksCompleted());
    const auto* hand = minigame->Panel().Object().FindDescendant("Pull")->Get<Engine::CanvasGroup>();
    hints.SetSkipped("a");
    EXPECT_FALSE(hints.Start("a"));
    // A skipped stage counts as complete, so steps that wait for it can go on.
    EXPECT_TRUE(hints.IsStageComplete("a"));
    Play(0.5);
    EXPECT_EQ(hand->Alpha(), 0);
    EXPECT_TRUE(hints.Start("b"));
    Play(0.5);
    EXPECT_EQ(hand->Alpha(), 1);
    hints.InCompleteStage("a");
    EXPECT_FALSE(hints.Start("a")) << "a completed hint must not be shown again";
    // Clearing the completion alone was not enough above, because the stage was still marked as
    // skipped. Here the skip is lifted first and the completion is cleared after it, so the hint
    // can start.
    hints.UnskipAll();
    hints.InCompleteStage("a");
    EXPECT_TRUE(hints.Start("a"));
}

TEST_F(CraftOnScreen, IconOfATargetIsBeforeItsText) {
    OpenWindow();
    Enter("Pottery", "Vase");
    const auto* target = minigame->Panel().Object().FindChild("Target");
    // Shows a target, lets the animation settle and returns the place of the icon box. The longer
    // text needs more room, so the box has to move to the left.
    const auto boxPositionFor = [&](const std::string& words) {
        minigame->Panel().ShowTarget(words);
        Play(0.5);
        TakePicture("target");
        return target->FindChild("Box")->LocalPosition().x;
    };
    // Measured in a statement of its own, so the short text is certainly shown before the long
    // one.
    const float before = boxPositionFor("A low vase");
    EXPECT_LT(boxPositionFor("A low vase with a wide belly"), before - 50);
}

TEST_F(CraftOnScreen, LeavingButtonsKeepTheirLookAndNewOnesStartFresh) {
    Enter("Pottery", "Vase");
    MainPanel& panel = minigame->Panel();
    const auto* icon = panel.buttonBack->Object().FindDescendant("Icon")->Get<Engine::Image>();
    panel.ShowBack(true);
    panel.ChooseBackIcon(true);
    panel.ShowTarget("Two balls");
    panel.MarkTarget(true);
    // Lets everything appear completely, so that the changes below meet parts that are visible.
    Play(1);
    const auto restartIcon = icon->GetSprite();
    panel.ChooseBackIcon(false);
    panel.ShowBack(false);
    panel.ShowTarget("A circle");
    // After 0.05 seconds the old button is still disappearing. It has to keep its picture until it
    // is gone, while the new target must not take over the mark of the old one.
    Play(0.05);
    EXPECT_EQ(icon->GetSprite(), restartIcon);
    EXPECT_FALSE(panel.Object().FindDescendant("Mark")->Get<HidingPart>()->IsOnScreen());
    Play(1);
    // The new picture was chosen before the button was hidden and takes effect once it is out of
    // sight.
    EXPECT_NE(icon->GetSprite(), restartIcon);
    panel.ApplyPreset(MainPanel::Preset::HideAll);
    Play(1);
    panel.ApplyPreset(MainPanel::Preset::Close); // of a step that ends at once
    // Showing and hiding within the same frame has to cancel out before anything is drawn.
    panel.ApplyPreset(MainPanel::Preset::HideAll);
    Frame();
    EXPECT_EQ(panel.buttonClose->Object().LocalScale().x, 0) << "the button must not flash up";
}

TEST_F(CraftOnScreen, PanelAvoidsNotchesAndShowsConfiguredParts) {
    OpenWindow();
    const Base::Vector2 screen = app.screen.Size();
    // The notch takes 90 / 2400 = 0.0375 of the width. Two thirds of it are the 0.025 expected
    // below.
    const float notch = 90 / 2400.0f;
    const Base::Rect besideNotch{screen.x * notch, 0, screen.x * (1 - notch), screen.y};
    app.screen.SetSafeArea(besideNotch);
    Enter("Pottery", "Vase");
    MainPanel& panel = minigame->Panel();
    const auto& back = *panel.buttonBack->Object().Rectangle();
    const float besideX = back.AnchoredPosition().x;
    // Gives the panel the whole screen while it is open, so it has to follow a change of the safe
    // area and not read it just once.
    app.screen.SetSafeArea({0, 0, screen.x, screen.y});
    Play(0.1);
    EXPECT_NEAR((besideX - back.AnchoredPosition().x) / panel.Object().Rectangle()->Width(), 0.025f, 0.0001f)
        << "the panel has to move by two thirds of the notch";
    app.screen.SetSafeArea(besideNotch);
    Play(0.1);
    EXPECT_NEAR(back.AnchoredPosition().x, besideX, 0.01f);

    panel.SetSkipButtonToCenter();
    // Three of the seven values are true, and they stand for the close button, the skip button and
    // the progress bar.
    panel.ApplyPreset(true, false, false, true, false, false, true);
    EXPECT_TRUE(panel.buttonClose->IsShown() && panel.buttonSkip->IsShown() && panel.progressBar->IsShown());
    EXPECT_FALSE(panel.buttonApply->IsShown() || panel.buttonBack->IsShown());
    // The list has fewer values than the panel has parts. The skip button also has to keep its
    // place in the centre from above.
    const bool tooFew[] = {true, true};
    panel.ApplyShowHideComponents(tooFew);
    EXPECT_FALSE(panel.buttonApply->IsShown());
    EXPECT_EQ(panel.buttonSkip->Object().Rectangle()->AnchorMin().x, 0.5f)
        << "values that are missing in the list leave the part as it is";
    panel.SetSkipButtonTiRight();
    EXPECT_EQ(panel.buttonSkip->Object().Rectangle()->AnchorMin().x, 1);
}

TEST_F(CraftOnScreen, ContinueButtonAppearsWithItsSoundWhenNoCoverHidesIt) {
    Modules::General::ServiceRoot services;
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    // Looks for a playing source whose clip has a name ending in "Ready". The clip is tested
    // first, as a source may have none.
    const auto isHeard = [this] {
        return std::ranges::any_of(app.scenes.FindAll<Engine::SoundSource>(), [](const auto* source) {
            return source->IsPlaying() && source->clip && source->clip->Name().ends_with("Ready");
        });
    };
    isCovered = true;
    // The environment asks this function again each time, so the test can lift the cover later by
    // changing the variable.
    QuonEnvironment hostWithSounds({.SoundManager = &sounds, .IsCovered = [this] { return isCovered; }});
    hostWithSounds.EnterMinigame({.minigameId = "Pottery",
                                  .environmentId = "Vase",
                                  .onLoaded = [this](Minigame* loaded) { minigame = loaded; }});
    // Loading takes several frames. The limit of 200 ends the test with a failure instead of
    // waiting forever.
    for (int i = 0; i < 200 && !minigame; ++i) Frame();
    ASSERT_TRUE(minigame);
    for (int i = 0; i < 60; ++i) {
        Frame();
        ASSERT_FALSE(isHeard()) << "the button is still below the cover";
    }
    const HidingPart& button = *minigame->Panel().buttonApply;
    // IsShown tells what was requested and not what can be seen: the button is already due, but
    // its size is still 0.
    EXPECT_TRUE(button.IsShown());
    EXPECT_EQ(button.Object().LocalScale().x, 0) << "the player has to see how it appears";
    isCovered = false;
    Play(0.05);
    EXPECT_TRUE(isHeard());
    Play(0.5);
    EXPECT_EQ(button.Object().LocalScale().x, 1);
}

TEST_F(CraftOnScreen, StarsFollowTheFinger) {
    OpenWindow();
    Enter("Pottery", "Vase");
    minigame->Panel().TouchResponseActivity = MainPanel::ActivityType::Auto;
    const auto& trail = minigame->Panel().FingerTrail().Object();
    // Turns a fraction of the width into a point at 40 percent of the screen height.
    const auto finger = [this](float fraction) { return app.screen.Size() * Base::Vector2(fraction, 0.4f); };
    app.input.MoveMouse(finger(0.2f));
    app.input.PressMouse();
    // Moves the finger from 0.2 to 0.2 + 20 * 0.02 = 0.6 of the width, one step per frame, so that
    // stars are left along the way.
    for (int i = 0; i <= 20; ++i) {
        app.input.MoveMouse(finger(0.2f + 0.02f * float(i)));
        Play(1 / 60.0);
    }
    TakePicture("stars");
    const auto* stars = trail.GetBelow<Engine::ParticleEffect>();
    ASSERT_TRUE(stars);
    // The effect has to be at the last place of the finger.
    EXPECT_NEAR(stars->Object().Position().x, finger(0.6f).x, 1);
    EXPECT_GT(stars->Count(), 5u);
    app.input.ReleaseMouse();
    Play(0.1);
    EXPECT_GT(stars->Count(), 0u) << "the stars have to fade after the release";
    Play(1);
    // When the last star has faded, the effect itself has to be removed. The pointer to it must
    // not be used after this.
    EXPECT_TRUE(trail.Children().empty());
}

TEST_F(CraftOnScreen, BadgeHasAPictureForEachType) {
    using enum BadgeIcon::TypeOfWidget;
    auto& object = app.scenes.Add("badge");
    // The badge has no pictures for its types here, so the coin given directly is the only picture
    // it can show.
    auto& badge = object.Add<BadgeIcon>();
    const auto coin = app.content.Load<Engine::Sprite>("ui/Coin");
    badge.Set(coin);
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(object.Get<Engine::Image>()->GetSprite(), coin);
    badge.Set(New);
    EXPECT_TRUE(object.IsActive());
    // The coin from before has to disappear, or the badge would show a wrong kind.
    EXPECT_FALSE(object.Get<Engine::Image>()->GetSprite()) << "there is no picture for this kind";
    badge.Set(Off);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(CraftOnScreen, SettingsCanBeShown) {
    OpenWindow();
    // The storage is declared before the settings and the environment, so it outlives both.
    Dodi::StorageManager storage{Dodi::SaveFile(testing::TempDir() + "/crafts-storage.json", "key")};
    Dodi::RegisterStorageTypes(storage);
    Dodi::SettingsManager settings;
    // Sets a known start, so that the click on the button below has to switch the music off,
    // whatever was stored before.
    settings.SetMusicActive(true);
    QuonEnvironment withSettings({.Settings = &settings});
    withSettings.EnterMinigame({.minigameId = "Pottery", .environmentId = "Vase", .onLoaded = [this](Minigame* loaded) {
                                    minigame = loaded;
                                }});
    for (int i = 0; i < 200 && !minigame; ++i) app.RunFrame(1 / 60.0);
    ASSERT_TRUE(minigame);
    Play(1);
    const auto part = [this](const char* name) {
        return minigame->Panel().Object().FindChild("SettingsPlate")->FindDescendant(name)->Get<HidingPart>();
    };
    // Asks whether the part is live in the scene, which changes with the animation. IsShown would
    // already be true when the part is only requested.
    const auto isSeen = [&part](const char* name) { return part(name)->Object().IsLive(); };
    EXPECT_FALSE(isSeen("Music"));
    Click(*part("Settings"));
    // After 0.12 seconds the first button is there and a later one isn't.
    Play(0.12);
    EXPECT_TRUE(isSeen("Music") && !isSeen("Vibration")) << "the buttons have to appear one after the other";
    Play(0.5);
    EXPECT_TRUE(isSeen("Vibration") && isSeen("Quit"));
    TakePicture("settings");
    Click(*part("Music"));
    Play(0.2);
    EXPECT_FALSE(settings.IsMusicActive());
    TakePicture("silent");
    // This short drag near the left edge is away from the buttons, so it reaches only the
    // background.
    Drag({{10, 200}, {12, 200}}, 0.1);
    Play(0.5);
    EXPECT_FALSE(isSeen("Music")) << "a touch beside the buttons has to close them";
    minigame->Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Play(0.5);
    EXPECT_TRUE(part("Settings")->IsShown()) << "the settings have to be available in each step";
    minigame->Panel().ShowSettings(false);
    // The request takes effect at once, so no pause is needed before this check.
    EXPECT_FALSE(part("Settings")->IsShown());
}
