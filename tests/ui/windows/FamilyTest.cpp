/*
 * Puts windows, tooltips, a title and a lock on the screen of the test fixture and checks what
 * becomes of them as time passes. A test opens something, waits or touches the screen, and then
 * looks at the active frames, at the state of objects, at the names of the sounds or at the
 * brightness of a single pixel. Waits are part of what is tested: the same check made a little
 * earlier or later meets another stage of an animation, so they can't be merged or moved freely.
 */
#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/transitions/StillPicture.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Tooltips.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/LingeringDark.h"
#include "widgets/ScreenTitle.h"

namespace Dodi {
namespace {

using WindowFamily = UiOnScreen;

TEST_F(WindowFamily, ShowsAllItsParts) {
    int loadingErrors = 0;
    // Must be subscribed before the window opens, or errors raised while it loads would not be
    // counted.
    const auto connection = app.content.LoadingFailed.Subscribe([&](auto&) { ++loadingErrors; });
    Engine::SceneObject& family = Open("ui/Family");
    Wait();
    auto* tooltip = family.GetBelow<TextTooltip>();
    tooltip->SetContent("Collect flowers in any level to win these.");
    tooltip->ShowTooltip(family.FindDescendant("Rewards")->FindChild("Coins")->Position(), TooltipAlign::Down, 125);
    Look("Family");
    EXPECT_EQ(loadingErrors, 0);
}

TEST_F(WindowFamily, TitlesAppearLetterByLetter) {
    auto& title = *Open("ui/Title").Get<ScreenTitleLocalize>();
    title.Localize("m3_victory");
    const auto& letters = *title.Object().GetBelow<Engine::Text>();
    const auto isVisible = [&](std::size_t letter) { return letters.PoseOf(letter).alpha == 1; };
    // Read after Localize has set the text, which must not be empty, as the subtraction would wrap
    // around.
    const std::size_t last = letters.GetText().size() - 1;
    title.PrepareAppearAnimation();
    Look("Title1");
    EXPECT_FALSE(isVisible(0));
    title.PlayAppearAnimation();
    Look("Title2", 0.5);
    EXPECT_TRUE(isVisible(0) && !isVisible(last)) << "the letters must appear one after the other";
    Look("Title3");
    EXPECT_TRUE(isVisible(last));
}

TEST_F(WindowFamily, TooltipListsRewards) {
    auto& tooltip = *Open("ui/RewardTooltip").Get<RewardListTooltip>();
    const auto reward = app.content.Load<Engine::SceneObject>("ui/Reward");
    // Runs twice on the same tooltip, so it clears the old rewards first, and sets the capacity
    // before the first item is created.
    const auto fill = [&](int count) {
        tooltip.ClearRewards();
        tooltip.SetItemsCapacity(count);
        for (int i = 0; i < count; ++i) {
            Engine::SceneObject& item = tooltip.CreateRewardItem(*reward);
            item.FindChild("Icon")->Get<Engine::Image>()->SetSprite(app.content.Load<Engine::Sprite>("ui/Coin"));
            item.FindChild("Text")->Get<Engine::Text>()->SetText(std::to_string(i + 1));
        }
        const Engine::RectTransform& list = *tooltip.Object().Parent()->Rectangle();
        // The target lies 300 units below the origin of the parent, in the parent's own
        // coordinates, and is converted because the tooltip is given a world position.
        const Base::Vector3 lowTarget = list.Object().LocalToWorld({0, -300, 0});
        EXPECT_EQ(tooltip.DetectVerticalAlign(lowTarget, list), TooltipAlign::Down) << "the panel is higher than 200";
        tooltip.ShowTooltip({}, TooltipAlign::Up);
        Look("Rewards" + std::to_string(count));
    };
    const Engine::SceneObject &top = *tooltip.Object().FindDescendant("topParent"),
                              &bottom = *tooltip.Object().FindDescendant("bottomParent");
    fill(3);
    // Three rewards with a plus sign in each of the two gaps make 3 + 2 = 5 children.
    EXPECT_EQ(top.ChildCount(), 5u) << "there must be plus signs between the rewards";
    EXPECT_FALSE(bottom.IsActive());
    fill(7);
    // Seven rewards are split into two rows: 4 rewards and 3 plus signs above make 7 children, 3
    // rewards and 2 plus signs below make 5.
    EXPECT_EQ(top.ChildCount(), 7u);
    EXPECT_EQ(bottom.ChildCount(), 5u);
}

TEST_F(WindowFamily, LockBreaksOpenWhenUnlocked) {
    auto& lock = *Open("ui/Lock").Get<UnlockIcon>();
    bool isBreaking = false;
    lock.Enable(false, [&] { isBreaking = true; });
    // Checked without any wait, so the callback has to run within Enable, when the lock begins to
    // break and not when it is gone.
    EXPECT_TRUE(isBreaking);
    Look("Lock", 0.45);
    EXPECT_TRUE(lock.Object().IsActive());
    Wait(0.5);
    EXPECT_FALSE(lock.Object().IsActive());
    // The same object is used again after it was deactivated, so locking must undo what the
    // breaking animation changed.
    lock.Enable(true);
    Wait();
    EXPECT_EQ(lock.Object().FindChild("Lock")->Get<Engine::Image>()->Alpha(), 1) << "the lock must be restored";
}

TEST_F(WindowFamily, MessagesExistForPurchasesAndTheNetwork) {
    // Relies on the message types being numbered from 0 without gaps, with PurchasePending as the
    // last.
    for (int i = 0; i <= static_cast<int>(MessageType::PurchasePending); ++i) {
        const auto type = static_cast<MessageType>(i);
        SCOPED_TRACE(Base::NameOf(type));
        bool isClosed = false;
        MessageWindow::Open(type, [&] { isClosed = true; });
        Look("Message" + std::string(Base::NameOf(type)));
        const BaseFrame* window = ui.FindActiveFrame("MessageWindow");
        // Ends the test here if there is no window, as the lines below dereference it.
        ASSERT_TRUE(window);
        EXPECT_FALSE(window->Object().FindDescendant("title")->Get<Engine::Text>()->GetText().empty());
        EXPECT_EQ(window->Object().FindDescendant("rays")->IsActive(), type != MessageType::NoInternetConnection);
        // Type 2 is closed by a tap outside, the other even types by closeButton and the odd ones
        // by continueButton, so each way of closing is covered.
        if (i == 2) // taps beside the window
            Tap({0.5f, 0.03f});
        else
            window->Object().FindDescendant(i % 2 ? "continueButton" : "closeButton")->Get<Engine::Button>()->Press();
        EXPECT_TRUE(isClosed);
        EXPECT_FALSE(ui.FindActiveFrame("MessageWindow"));
    }
    // Two sounds for each of the six types, in the order of the loop: one for opening, then
    // UiClose or UiButton for closing. Type 1, for example, gives "UiFailure UiButton". A new or
    // moved type changes this text.
    EXPECT_EQ(sounds, "UiSuccess UiClose UiFailure UiButton UiPopup UiClose "
                      "UiFailure UiButton UiFailure UiClose UiPopup UiButton ")
        << "each message must open with one sound";
}

TEST_F(WindowFamily, SecondTapDoesNotCloseAWindow) {
    MessageWindow::Open(MessageType::NoAdsAvailable);
    Wait(0.4);
    // Beside the window, where the player has just tapped the button that opened it.
    const Base::Vector2 point = Base::Vector2(0.5f, 0.03f) * app.screen.Size();
    app.input.BeginTouch(1, point);
    // The finger comes down 0.4 seconds after opening and is lifted at 0.9, so the start of a
    // touch has to decide, not its end.
    Wait(0.5);
    app.input.EndTouch(1, point);
    Wait();
    EXPECT_TRUE(ui.FindActiveFrame("MessageWindow")) << "the finger came down before the player saw the window";
    Tap({0.5f, 0.03f});
    EXPECT_FALSE(ui.FindActiveFrame("MessageWindow"));
}

TEST_F(WindowFamily, SwipeBesideAWindowDoesNotCloseIt) {
    MessageWindow::Open(MessageType::NoAdsAvailable);
    Wait(1);
    const Base::Vector2 start = Base::Vector2(0.1f, 0.03f) * app.screen.Size();
    const float inch = 100;
    app.screen.SetDotsPerInch(inch);
    // The long swipe must come first, because the short one closes the window. At 100 dots per
    // inch they are 50 and 10 pixels long, and the 0.2 below only tells the two apart.
    for (const float distance : {0.5f, 0.1f}) { // the finger of a tap may slip a little
        app.input.BeginTouch(1, start);
        Wait(0.04);
        app.input.MoveTouch(1, start + Base::Vector2(distance * inch, 0));
        Wait(0.04);
        app.input.EndTouch(1, start + Base::Vector2(distance * inch, 0));
        Wait(0.04);
        EXPECT_EQ(ui.FindActiveFrame("MessageWindow") != nullptr, distance > 0.2f) << distance;
    }
}

TEST_F(WindowFamily, WindowCanBeCoveredForAWhile) {
    MessageWindow::Open(MessageType::NoAdsAvailable);
    Wait(1);
    ui.Popups->Show("BlockInputWindow");
    Wait();
    Tap({0.5f, 0.03f}); // beside the message
    EXPECT_TRUE(ui.FindActiveFrame("MessageWindow"));
    ui.Popups->Hide();
    // The same tap as before now closes the message, which shows that only the popup held it back.
    Tap({0.5f, 0.03f});
    EXPECT_FALSE(ui.FindActiveFrame("MessageWindow"));
}

TEST_F(WindowFamily, DimmingStaysBetweenTwoWindows) {
    const auto brightness = [&] { // of a pixel beside the windows
        const auto picture = window.Device().Read();
        return picture->Pixel(2, picture->height * 2 / 3).g;
    };
    Wait();
    const float light = brightness();
    ui.Windows->Show("MessageWindow");
    Wait(1);
    const float dark = brightness();
    ASSERT_LT(dark, light / 2);
    for (const char* next : {"BankScreen", "MessageWindow"}) {
        ui.Windows->Show(next);
        // Looks again every 0.02 seconds, for 0.6 seconds in all, since a short flash between two
        // windows would be missed by a single check at the end.
        for (int frame = 0; frame < 30; ++frame) {
            Wait(0.02);
            EXPECT_NEAR(brightness(), dark, 0.12f) << next << " in frame " << frame;
        }
    }
    ui.Windows->Hide();
    ui.Object().AddChild("Forgetful").Add<LingeringDark>(); // never darkens the screen
    Wait(0.6);
    EXPECT_NEAR(brightness(), dark, 0.12f)
        << "the screen must stay dark for a moment, as the next window may still darken it";
    Wait(1);
    EXPECT_NEAR(brightness(), light, 0.01f);
}

TEST_F(WindowFamily, ClosedWindowsFadeOut) {
    const auto brightness = [&] { // of a pixel in the middle of the window
        const auto picture = window.Device().Read();
        return picture->Pixel(picture->width / 2, picture->height / 2).g;
    };
    ui.Windows->Show("MessageWindow");
    Wait(1);
    const float open = brightness();
    ui.Windows->Hide();
    // Catches the window in the middle of fading, 0.04 seconds after it was hidden. The picture
    // 0.1 seconds after hiding serves as the closed state.
    Wait(0.04);
    const float fading = brightness();
    Wait(0.06);
    const float closed = brightness();
    EXPECT_LT(fading, open);
    EXPECT_GT(fading, closed + 0.1f) << "the window must not vanish from one frame to the next";
}

TEST_F(WindowFamily, ClosedWindowsAreNotSeenBehindTheNextOne) {
    ui.Windows->Show("MessageWindow");
    ui.Popups->Show("MessageWindow");
    Wait(1);
    ui.HideAllFrames();
    // Without this the last check would prove nothing, as it would also pass if LastFrame had
    // never existed.
    ASSERT_TRUE(app.scenes.FindObject("LastFrame"));
    ui.Windows->Show("BankScreen");
    Wait();
    EXPECT_FALSE(app.scenes.FindObject("LastFrame"));
}

TEST_F(WindowFamily, TouchesReachWhatAppearsBehindAFadingPicture) {
    MessageWindow::Open(MessageType::NoAdsAvailable);
    Wait(1);
    StillPicture::FadeInto(1, [] {});
    Wait();
    Tap({0.5f, 0.03f}); // beside the message
    EXPECT_FALSE(ui.FindActiveFrame("MessageWindow"));
}

} // namespace
} // namespace Dodi
