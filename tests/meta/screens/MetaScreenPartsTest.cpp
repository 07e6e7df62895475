/*
 * Checks parts of the home screen by building them from content, calling their methods, letting
 * frames pass and reading back texts, scales and active flags. Tests on MetaScreenParts first
 * register the component types they use and then open a single piece in an otherwise empty UI.
 * Tests on WholeGame work with the screen, windows and progress of a running game. Animated
 * results are compared before and after a wait, so the waits are tied to the lengths of the
 * animations and must change with them.
 */
#include "engine/content/JsonFields.h"
#include "engine/input/Hand.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/window/Screen.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/CommonWinstreakView.h"
#include "meta/screens/LevelCompletePopup.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreenMergeButton.h"
#include "meta/screens/RoomCompleteScreen.h"
#include "tests/meta/home/WholeGame.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/tutorials/Tips.h"

namespace Dodi {
namespace {

using Base::TimeSpan;
using MetaScreenParts = UiOnScreen;

// Plays one payment of 150 coins and one star twice, first to its end and then cut short. The
// string collects the names of the callbacks in the order in which they come, so one comparison
// checks both that each came once and which was first.
TEST_F(MetaScreenParts, RewardsOfALevelFlyToTheirCountersOverAnyScreen) {
    app.content.components.Add<LevelCompletePopup>();
    auto& counter = ui.Windows->Root().AddChild("Counter");
    // The counter stands away from the middle of the root, so that the rewards have a way to fly.
    counter.Add<Engine::RectTransform>().SetAnchoredPosition({0, 900});
    int coins = 0;
    std::string callbacks;
    const auto play = [&] {
        ui.Popups->Show<LevelCompletePopup>("LevelCompletePopup", [&](auto* popup) {
            popup->PlayTransaction(
                {150, &counter, [&](int portion) { coins += portion; }, [&] { callbacks += "coins "; }},
                {1, &counter, {}, [&] { callbacks += "star "; }}, [&] { callbacks += "all"; });
        });
    };
    play();
    Look("Transaction", 0.7);
    EXPECT_EQ(callbacks, "");
    // By 0.7 s no callback may have come. Three more seconds cover the whole flight, after which
    // the popup must have closed by itself.
    Wait(3);
    EXPECT_EQ(callbacks, "star coins all");
    EXPECT_EQ(coins, 150);
    EXPECT_FALSE(ui.Popups->Served());

    callbacks = {};
    play();
    Wait(0.2);
    // The first call returns the handler of the back button and the second pair of parentheses
    // runs it. No wait follows, so the rest of the coins and the last callback must come within
    // this call: 150 from the first round and 150 from this one make 300.
    ui.Popups->Served()->OnCloseRequestedByBackButton()();
    EXPECT_THAT(callbacks, testing::EndsWith("all")) << "the back button must only skip the flight";
    EXPECT_EQ(coins, 300);
    EXPECT_FALSE(ui.Popups->Served());
}

TEST_F(MetaScreenParts, MergeButtonShowsTheStateOfItsEvent) {
    app.content.components.Add<MetaScreenMergeButton>();
    Base::DateTime now(2026, 12, 25);
    auto& object = Open("meta/MergeButton");
    auto& button = *object.Get<MetaScreenMergeButton>();
    // The button asks this function for the time, and it returns the local variable. Waiting
    // therefore refreshes the text but never brings the end of the event nearer; only the
    // additions to now do that.
    button.Initialize([&now] { return now; });
    const auto text = [&] { return object.FindDescendant("State")->GetBelow<Engine::Text>()->GetText(); };
    const auto isLocked = [&] { return object.FindDescendant("Lock")->IsActive(); };

    button.LockWidget(true, 12);
    Look("MergeLocked", 0.1);
    EXPECT_EQ(text(), "Level 12");
    EXPECT_TRUE(isLocked());
    // Unlocking changes the text at once, while the lock stays active for its animation and is
    // gone a second later.
    button.LockWidget(false, 0);
    EXPECT_EQ(text(), "New!");
    EXPECT_TRUE(isLocked()) << "the lock must be visible while it breaks";
    Wait(1);
    EXPECT_FALSE(isLocked());

    button.SetState(true, TimeSpan::FromHours(30), now + TimeSpan::FromHours(30));
    const std::string days = text();
    // 26 of the 30 hours pass and 4 are left, yet the text stays as SetState made it. Only the
    // next SetState, which is given 4 hours, starts a text that counts down.
    now += TimeSpan::FromHours(26);
    Wait(1.1);
    EXPECT_EQ(text(), days) << "the text must change only within the last day";
    button.SetState(true, TimeSpan::FromHours(4), now + TimeSpan::FromHours(4));
    // 4 hours less 3.5 leave 30 minutes, hence "30m". The hour added further down puts the clock
    // 30 minutes past the end, which gives "Finished".
    now += TimeSpan::FromHours(3.5);
    Wait(1.1);
    EXPECT_THAT(text(), testing::StartsWith("30m"));
    button.SetRewardsNotify(3);
    button.SetGreenBackActive(true);
    Look("MergeButton", 0.1);
    now += TimeSpan::FromHours(1);
    Wait(1.1);
    EXPECT_EQ(text(), "Finished");
    button.SetState(false, {}, {});
    EXPECT_FALSE(object.Get<Engine::Button>()->IsInteractable());
}

TEST_F(MetaScreenParts, RewardsForTheMergeBoardAppearOnItsButton) {
    app.content.components.Add<MetaScreenMergeButton, MetaScreenMergeSkinComponent>();
    auto& object = Open("meta/MergeButton");
    auto& button = *object.Get<MetaScreenMergeButton>();
    const auto* badge = object.FindDescendant("Badge");
    int done = 0;
    // The callback and the badge belong to the end of the animation: after 0.06 s the button is
    // scaled and the badge still hidden, after 0.36 s both have come.
    button.PlayScoreChanges([&] { ++done; }, 4);
    Wait(0.06);
    EXPECT_NE(object.LocalScale().x, 1);
    EXPECT_FALSE(badge->IsActive());
    Wait(0.3);
    EXPECT_EQ(done, 1);
    EXPECT_TRUE(badge->IsActive());
    // The second call comes 0.06 s after the first, so the two can overlap. If an animation took
    // the scale it finds as the one to return to, the button would stay too large or too small.
    for (int i = 0; i < 2; ++i) {
        button.PlayEnergyChanges();
        Wait(0.06);
    }
    Wait(0.3);
    EXPECT_EQ(object.LocalScale().x, 1) << "the button must have its size again after several animations";

    // Searches the texts of the whole UI and not just of the button, so it doesn't matter where
    // the tooltip is attached. The term is translated first, because the texts on screen are in
    // the current language.
    const auto hasText = [&](const char* term) {
        return std::ranges::any_of(ui.Object().GetAllBelow<Engine::Text>(),
                                   [text = Engine::Translate(term)](auto* shown) { return shown->GetText() == text; });
    };
    button.ShowEnergyFullTooltip();
    Wait(0.1);
    EXPECT_TRUE(hasText("merge.widget.fullenergy"));
    button.SetCompletedState();
    EXPECT_TRUE(hasText("merge.widget.completed"));
}

TEST_F(MetaScreenParts, OtherButtonsMakeRoomForTheMergeButton) {
    app.content.components.Add<MetaScreenMergeButton, MetaScreenMergeSkinComponent>();
    auto& row = ui.Screens->Root().AddChild("Row");
    auto &tasks = row.AddChild("Tasks"), &merge = row.AddChild("Merge"), &name = tasks.AddChild("Name");
    tasks.Add<Engine::RectTransform>();
    row.Add<Engine::RowLayout>();
    auto& skin = row.Add<MetaScreenMergeSkinComponent>();
    // The numbers come from JSON, which also creates the first neighbour. This has to happen
    // before the calls of set() below, whose paths begin with "neighbours.0".
    ASSERT_TRUE(Engine::FromJsonText(R"({"commonButtonsLayoutSpace": 40, "mergeActiveButtonsLayoutSpace": 10,
        "neighbours": [{"commonRectSizeDeltaX": 500, "mergeActiveRectSizeDeltaX": 300}]})",
                                     skin));
    // Writes a field found by its path. The cast trusts the caller, so the argument must have
    // exactly the type of the field: an Engine::Ref for an object or component, a vector of them
    // for a list.
    const auto set = [&](const char* field, auto ref) {
        *static_cast<decltype(ref)*>(Base::FindField(static_cast<Engine::Component&>(skin), field).field) = ref;
    };
    set("mergeButton", Engine::Ref(&merge));
    set("buttonsLayout", Engine::Ref(row.Get<Engine::RowLayout>()));
    set("neighbours.0.button", Engine::Ref(tasks.Rectangle()));
    set("neighbours.0.objectsToDisableOnMerge", std::vector{Engine::Ref(&name)});
    // The active state comes first, so that the second round also proves that everything is put
    // back: the name is shown again, the width returns from 300 to 500 and the spacing from 10 to
    // 40.
    for (const bool isMergeActive : {true, false}) {
        skin.RefreshState(isMergeActive);
        EXPECT_EQ(merge.IsActive(), isMergeActive);
        EXPECT_EQ(name.IsActive(), !isMergeActive);
        EXPECT_EQ(tasks.Rectangle()->Width(), isMergeActive ? 300 : 500);
        EXPECT_EQ(row.Get<Engine::RowLayout>()->Spacing(), isMergeActive ? 10 : 40);
    }
}

TEST_F(MetaScreenParts, MergeButtonCanShowATutorial) {
    app.content.components.Add<MetaScreenMergeButton>();
    auto& button = *Open("meta/MergeButton").Get<MetaScreenMergeButton>();
    auto& tips = *Open("ui/Tips").Get<Tips>();
    // Both flags are switched on and later off together, and the tips and the lock on swipes must
    // follow them in both directions. A lock left behind would keep the player from swiping after
    // the tutorial.
    button.SetTutorial(tips, true, true);
    EXPECT_TRUE(tips.IsShown());
    EXPECT_TRUE(ui.UiInput->IsLockSwipes());
    button.SetTutorial(tips, false, false);
    EXPECT_FALSE(tips.IsShown());
    EXPECT_FALSE(ui.UiInput->IsLockSwipes());

    int hidden = 0;
    button.ShowTutorial(tips, [&] { ++hidden; });
    Look("MergeTutorial", 1);
    Tap({0.9f, 0.1f});
    // The second tap falls on tips that are already hidden. It must not run the callback again, so
    // the count stays at 1.
    Tap({0.9f, 0.1f});
    EXPECT_EQ(hidden, 1);
    EXPECT_FALSE(tips.IsShown());
}

TEST_F(MetaScreenParts, NewZoneIsAnnouncedByParticlesOnly) {
    app.content.components.Add<RoomOpenScreen>();
    // The popup is handed over through a callback, so the pointer stays null until then and is
    // asserted before its first use.
    RoomOpenScreen* screen = nullptr;
    ui.Popups->Show<RoomOpenScreen>("RoomOpenScreen", [&](auto* shown) { screen = shown; });
    Wait(1);
    ASSERT_TRUE(screen);
    EXPECT_TRUE(ui.Popups->Served()) << "the screen must stay until the particles have begun";
    screen->Play();
    Wait(0.5);
    EXPECT_TRUE(ui.Popups->Served());
    // Unlike the popup with rewards, this one ignores the back button: it is still served right
    // afterwards.
    screen->OnCloseRequestedByBackButton()();
    EXPECT_TRUE(ui.Popups->Served());
    // Waits for at most 100 times 0.1 s, which is 10 seconds, and stops as soon as the popup has
    // closed. The exact life of the particles may thus change without breaking the test.
    for (int i = 0; i < 100 && ui.Popups->Served(); ++i) Wait(0.1);
    EXPECT_FALSE(ui.Popups->Served()) << "the screen must close after the last particle";
}

TEST_F(WholeGame, EventsAreAnnouncedWithTheirLevel) {
    Screen().ShowEventsAnnouncerText(37);
    Play(0.5);
    const auto texts = Screen().Object().GetAllBelow<Engine::Text>();
    // Looks only for the number, because the words around it depend on the translation.
    EXPECT_TRUE(std::ranges::any_of(texts, [](auto* text) { return text->GetText().find("37") != std::string::npos; }));
}

TEST_F(WholeGame, HiddenButtonsOpenNothing) {
    // Presses the button directly instead of touching the screen, so the refusal must come from
    // the button and not from something that covers it. The result is the window shown a second
    // later, or null.
    const auto press = [this] {
        Screen().TasksButton().Button().Press();
        Play(1);
        return game->ui.Windows->Served();
    };
    game->ui.DisableUi(); // as when something new appears in the room
    EXPECT_FALSE(press()) << "hidden buttons must open nothing";
    game->ui.EnableUi();
    Play(1);
    EXPECT_TRUE(press());
}

TEST_F(WholeGame, SlowFingerPressesATask) {
    TasksWindow& window = *OpenTasks();
    Play(1);
    int presses = 0;
    const auto pressed = window.Object().GetBelow<QuestTaskView>()->PressButtonAction.Subscribe([&] { ++presses; });
    const auto point = Engine::Hand::PlaceOf(window.Object().GetBelow<QuestTaskView>()->Button().Object());
    ASSERT_TRUE(point);
    // 0.12 inch is about 3 mm. Taking it from the density of the screen gives the same slip of the
    // finger on every resolution.
    const float slip = 0.12f * app.screen.DotsPerInch(); // 3 mm
    app.input.BeginTouch(1, *point);
    // The finger moves evenly in 21 steps of 0.05 s, from no offset at i = 0 to the full slip at i
    // = 20, so it rests on the button for about a second. Neither the time nor the small movement
    // may turn the press into a drag.
    for (int i = 0; i <= 20; ++i) {
        app.input.MoveTouch(1, *point + Base::Vector2(0, slip * static_cast<float>(i) / 20));
        Play(0.05);
    }
    // Releases at the place of the last move, so the release itself adds no movement.
    app.input.EndTouch(1, *point + Base::Vector2(0, slip));
    Play(0.1);
    EXPECT_EQ(presses, 1);
}

TEST_F(WholeGame, StarFromAQuestFliesToItsCounter) {
    TasksWindow& window = *OpenTasks();
    auto* counter = window.Object().FindDescendant("Stars")->Get<MetaScreenStatisticsContainer>();
    const int before = Screen().StarsCounter().Count();
    bool isFinished = false;
    // The first argument is the total to be shown at the end and not the number of stars won: with
    // before + 2 both counters end at before + 2. Until the star arrives the old count stays.
    window.AnimateQuestRewardToStarMetaContainer(before + 2, 0.3f, [&] { isFinished = true; });
    Play(0.5);
    EXPECT_EQ(counter->Count(), before);
    EXPECT_FALSE(isFinished);
    Play(1);
    EXPECT_TRUE(isFinished);
    // The counter in the window and the one on the screen behind it must agree, or the count would
    // seem to jump when the window closes.
    for (const auto* shownCounter : {counter, &Screen().StarsCounter()}) EXPECT_EQ(shownCounter->Count(), before + 2);

    window.AnimateQuestRewardToStarMetaContainer(before + 3, 1, {});
    // The window is closed in the same frame in which the star sets off, and there is no callback
    // this time.
    game->ui.Windows->Hide();
    EXPECT_FALSE(window.Object().FindChild("Star")->IsActive()) << "the star must be hidden when the window has closed";
}

TEST_F(WholeGame, ContestButtonShowsItsTexts) {
    auto& button = *Screen().Object().FindDescendant("EndContentButton")->Get<MetaScreenEndContentButton>();
    const auto text = [&](const char* part) {
        // Inactive texts are searched too, since a part may be switched off when its text is set.
        return button.Object().FindDescendant(part)->GetBelow<Engine::Text>(Engine::Inactive::Too);
    };
    button.SetTitleText("Cup");
    button.SetRankText(7);
    // The timer is given as a function that returns the text, while title and rank are plain
    // values.
    button.SetTimer([] { return std::string("1m"); });
    EXPECT_EQ(text("Title")->GetText(), "Cup");
    EXPECT_NE(text("Rank")->GetText().find('7'), std::string::npos);
    EXPECT_EQ(text("Timer")->GetText(), "1m");
    // Off comes after on, so each switch is seen to work both ways whatever state the button began
    // with.
    for (const bool isOn : {true, false}) {
        button.SetTitleActive(isOn);
        button.SetRankTextActive(isOn);
        button.GlowEffect(isOn);
        for (const char* part : {"Title", "Rank", "Glow"})
            EXPECT_EQ(button.Object().FindDescendant(part)->IsActive(), isOn) << part;
    }
}

TEST_F(WholeGame, HandPointsAtTheNextRoomUntilPressed) {
    // The button for the next room is looked up in the complete state, with inactive objects
    // included, so it is found even if it isn't shown yet.
    Screen().SetState(MetaScreenState::Complete);
    const auto& button = *Screen().Object().GetBelow<MetaScreenNewButton>(Engine::Inactive::Too);
    const auto* hand = button.Object().FindChild("Finger");
    EXPECT_FALSE(hand->IsActive());
    button.SetTutorial(true);
    EXPECT_TRUE(hand->IsActive());
    button.Button().Press();
    EXPECT_FALSE(hand->IsActive());
}

TEST_F(WholeGame, WinStreakBarMovesToItsCurrentValue) {
    auto& view = Engine::Copy(*app.content.Load<CommonWinstreakView>("meta/WinStreakBar"), &game->ui.Windows->Root());
    const auto text = [&] { return view.Object().FindDescendant("Bar")->GetBelow<Engine::Text>()->GetText(); };
    game->winStreak.GiveStreak(1);
    view.SetInfo(game->winStreak);
    EXPECT_EQ(text(), "1/3") << "the first progress must be shown without an animation";
    game->winStreak.GiveStreak(3);
    // A later change is animated: after 0.6 s the old "1/3" is still there, and after 1.2 s the
    // text has become "3/3".
    view.SetInfo(game->winStreak);
    Play(0.6);
    EXPECT_EQ(text(), "1/3");
    Play(0.6);
    EXPECT_EQ(text(), "3/3");
    // The two values lie on both sides of 0.03. Below it the fill is hidden altogether, above it
    // the fill is shown.
    for (const float value : {0.02f, 0.04f}) {
        view.SetProgress(value);
        EXPECT_EQ(view.Object().FindDescendant("Fill")->IsActive(), value > 0.03f);
    }
}

TEST_F(WholeGame, WinStreakShowsItsFirstLevelWhileLocked) {
    auto& view = Engine::Copy(*app.content.Load<WinStreakInfoView>("meta/WinStreakInfo"), &game->ui.Windows->Root());
    const auto isVisible = [&](const char* part) { return view.Object().FindChild(part)->IsActive(); };
    game->progress.SetLevelNumber(1);
    view.SetInfo(game->winStreak);
    EXPECT_TRUE(isVisible("Level") && !isVisible("Bar"));
    // The level is taken from the manager and not written as a number, so the test holds when the
    // activation level changes. At exactly this level the bar must already replace the level text.
    game->progress.SetLevelNumber(game->winStreak.ActivationLevel());
    view.SetInfo(game->winStreak);
    EXPECT_TRUE(!isVisible("Level") && isVisible("Bar"));

    int clicks = 0;
    const auto click = view.OnClick.Subscribe([&] { ++clicks; });
    view.SetupTutorial(true);
    // One press must do two things: reach the subscriber and hide the bubble of the tutorial.
    view.Object().Get<Engine::Button>()->Press();
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(view.Object().FindDescendant("Tutorial")->IsActive());
}

TEST_F(WholeGame, WinStreakIsExplainedOncePerWindow) {
    game->progress.SetLevelNumber(20);
    auto& window =
        Engine::Copy(*app.content.Load<LevelBriefingWindow>("Frames/LevelBriefingWindow"), &game->ui.Windows->Root());
    // At this point the window has no view to explain, and the call must neither fail nor count as
    // the one explanation, because the bubble still has to appear below.
    window.SetupWinStreakTutorial(true); // most windows have no place for it
    // The view is created under the window and then written into its field by name, which stands
    // in for a window whose content has such a view.
    auto& view = Engine::Copy(*app.content.Load<WinStreakInfoView>("meta/WinStreakInfo"), &window.Object());
    *static_cast<Engine::Ref<WinStreakInfoView>*>(
        Base::FindField(static_cast<Engine::Component&>(window), "winStreakInfoView").field) = &view;
    const auto* bubble = view.Object().FindDescendant("Tutorial");
    window.SetupWinStreakTutorial(true);
    EXPECT_TRUE(bubble->IsActive());
    // False hides the bubble. The true that follows must not bring it back, since this window has
    // already explained the streak.
    for (const bool isWanted : {false, true}) {
        window.SetupWinStreakTutorial(isWanted);
        EXPECT_FALSE(bubble->IsActive());
    }
}

} // namespace
} // namespace Dodi
