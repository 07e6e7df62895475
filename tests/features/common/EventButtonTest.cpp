/*
 * Checks the event buttons of the home screen and the links that open their events. The tests set
 * a level number, let the game run for some seconds with Play, and then read the widgets: their
 * text, side, order, sounds and flying pieces. Each fixture names the configs it needs; a test
 * that needs others changes the list before the game is opened again. Where a button changes while
 * the player looks, the tests sample it every tenth of a second.
 */
#include "features/common/EventButton.h"

#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/apology/ApologyRewards.h"
#include "features/cascade/CascadeEventController.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "sdk/time/Scheduler.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/Buttons.h"

using namespace Dodi;

namespace {

/// Button that has the name of another one, but is of another type.
struct MergeProgressOfTests : EventWidgetController {};

/// Three features that are unlocked by the levels 10, 13 and 25, on a day when the last one runs.
struct EventButtons : GameWithFeatures {
    EventButtons() : GameWithFeatures({"MergeFeatureConfig", "BattlePassFeatureConfig", "PinataConfig"}) {
        SetClock(Base::DateTime(2026, 12, 22, 9));
    }

    // Goes through the match-3 state and back, so that the home screen is entered anew with the
    // given level. A small number of seconds returns early enough to watch the buttons change.
    void ComeHomeWith(int level, double seconds = 8) {
        game->progress.SetLevelNumber(level);
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        game->states.SwitchToState(GameState::Design);
        Play(seconds);
    }
    /// Returns what the player sees of a button: "" without a button, "locked: Level 10", "New!" ...
    std::string TextOfButton(const std::string& id) const {
        const auto* container = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
        const auto* controller = container->FindWidget(id);
        const Engine::SceneObject* widget = controller ? &controller->Object() : nullptr;
        // A hidden button counts the same as a missing one, so an empty text does not tell which
        // of the two it is.
        if (!widget || !widget->IsActive()) return "";
        const std::string text = widget->FindDescendant("State")->GetBelow<Engine::Text>()->GetText();
        return widget->GetBelow<UnlockIcon>() ? "locked: " + text : text;
    }
};

TEST_F(EventButtons, AreIntroducedOneAtATime) {
    ComeHomeWith(9);
    EXPECT_EQ(TextOfButton("MergeWidget"), "locked: Level 10");
    EXPECT_EQ(TextOfButton("BattlePassWidget"), "") << "only the next locked button may be shown";

    PlayLevel();
    ComeHomeWith(10, 0.2);
    // Waits at most 80 * 0.1 = 8 seconds and stops at the first "New!". That text is brief: 1.5
    // seconds later it must have given way to another one.
    for (int i = 0; i < 80 && TextOfButton("MergeWidget") != "New!"; ++i) Play(0.1);
    EXPECT_EQ(TextOfButton("MergeWidget"), "New!") << "the lock must break while the player looks";
    EXPECT_EQ(TextOfButton("BattlePassWidget"), "");
    Play(1.5);
    EXPECT_THAT(TextOfButton("MergeWidget"), testing::Not(testing::AnyOf("", "New!", testing::StartsWith("locked"))));
    ComeHomeWith(11);
    EXPECT_EQ(TextOfButton("BattlePassWidget"), "locked: Level 13") << "the next locked button must appear";
    EXPECT_EQ(TextOfButton("PinataWidget"), "");
    EXPECT_FALSE(game->ui.UiInput->IsLockAllInput());
}

TEST_F(EventButtons, StayLockedIfTheEventEndsTooSoon) {
    configs = {"PinataConfig"};
    Open();
    ComeHomeWith(24);
    EXPECT_EQ(TextOfButton("PinataWidget"), "locked: Level 25");
    // Three days pass between the two visits, so the event is over by the time its level is
    // reached.
    SetClock(Base::DateTime(2026, 12, 25, 9));
    PlayLevel();
    ComeHomeWith(25, 0.2);
    // Looks at every step instead of only at the end, since a "New!" that shows up briefly would
    // otherwise go unnoticed. The lock may disappear at any moment, so both texts are accepted
    // until the final check.
    for (int i = 0; i < 80; ++i) {
        EXPECT_THAT(TextOfButton("PinataWidget"), testing::AnyOf("", "locked: Level 25"));
        Play(0.1);
    }
    EXPECT_EQ(TextOfButton("PinataWidget"), "");
}

TEST_F(EventButtons, ShowProgressWhenTheLockBreaks) {
    configs = {"MissionBonusConfig"};
    Open();
    ComeHomeWith(66);
    CloseWindows();
    // Searches for the widget anew on each call, and also finds the text while it is inactive.
    const auto text = [this] {
        const auto* widget = game->ui.Object().FindDescendant("MissionBonusWidget(Clone)");
        return widget ? widget->FindChild("Bar")->GetBelow<Engine::Text>(Engine::Inactive::Too)->GetText() : "";
    };
    EXPECT_EQ(text(), "Level 67");
    PlayLevel();
    ComeHomeWith(67, 0.2);
    // Stops at the first text that differs from the lock's, so "0/5" must follow "Level 67"
    // directly, with nothing in between.
    for (int i = 0; i < 80 && text() == "Level 67"; ++i) Play(0.1);
    EXPECT_EQ(text(), "0/5");
}

TEST_F(EventButtons, AreArrangedAsConfigured) {
    ComeHomeWith(30);
    CloseWindows();
    const auto* container = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
    const auto* merge = container->FindWidget("MergeWidget");
    const auto* pinata = container->FindWidget("PinataWidget");
    const auto* pass = container->FindWidget("BattlePassWidget");
    ASSERT_TRUE(merge && pinata && pass);
    EXPECT_EQ(pinata->Object().Parent()->Name(), "Left");
    for (const auto* widget : {merge, pass}) EXPECT_EQ(widget->Object().Parent()->Name(), "Right");
    // Sibling indices can be compared because both buttons are on the right side;
    // "BattlePassWidget" comes before "MergeWidget" in the alphabet.
    EXPECT_LT(pass->Object().SiblingIndex(), merge->Object().SiblingIndex())
        << "buttons with the same priority must be ordered by name";

    pinata->Object().Get<Engine::Button>()->Press();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("PinataMainWindow"));
}

TEST_F(EventButtons, AreSilentWhenHiddenAndWhenALevelStarts) {
    ComeHomeWith(30);
    CloseWindows();
    const std::string endlessSound = "ui_counter_loop";
    const auto* container = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
    auto& merge = *container->FindWidget("MergeWidget");
    auto& pinata = *container->FindWidget("PinataWidget");
    const auto mergeSound = merge.Sounds.Play(endlessSound), pinataSound = pinata.Sounds.Play(endlessSound);
    Play(0.1);
    // Both sounds must be running first, otherwise the later checks for silence would prove
    // nothing.
    ASSERT_TRUE(mergeSound && pinataSound);
    // Hides only one button: its sound must stop while the other goes on, until the switch to a
    // level ends that one too.
    merge.Object().SetActive(false);
    Play(0.1);
    EXPECT_FALSE(mergeSound);
    EXPECT_TRUE(pinataSound);
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    EXPECT_FALSE(pinataSound);
}

TEST_F(EventButtons, ReceivePiecesFromLevels) {
    ComeHomeWith(30);
    CloseWindows();
    const auto* container = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
    auto& button = *container->FindWidget("PinataWidget")->Object().Get<EventWidget>();
    const auto& flyer = *button.Object().FindChild("Flyer");
    bool isOver = false;
    button.Receive(nullptr, 3).OnEnd([&] { isOver = true; });
    EXPECT_FALSE(flyer.FindChild("Text")->IsActive()) << "without a picture nothing must fly";
    Play(0.1);
    EXPECT_TRUE(isOver) << "without a picture the flight must end at once";
    // One piece must show neither part, two pieces must show both. The four seconds at the end of
    // each round keep the two flights apart.
    for (const int amount : {1, 2}) {
        button.Receive(app.content.Load<Engine::Sprite>("ui/Moves"), amount, true);
        Play(0.1);
        for (const char* part : {"Text", "Double"})
            EXPECT_EQ(flyer.FindChild(part)->IsActive(), amount > 1)
                << "a single piece must have neither a number nor a second picture";
        Play(4);
    }
}

TEST_F(EventButtons, Pictures) {
    game->currencies.TrySpendSoftCurrency(1); // removes the star, since a tutorial would lead to the tasks
    TakePictures({{"first", [this] { ComeHomeWith(9, 4); }}, {"next", [this] { ComeHomeWith(10, 0.2); }}});
}

TEST_F(EventButtons, OfOneNameAreDistinguishedByType) {
    ComeHomeWith(9);
    auto* container = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
    // Returns what the callback received, so the callback has to run before AddWidgetAsync
    // returns.
    const auto add = [&](const char* id, int priority, MetaWidgetState state) {
        EventWidgetController* added = nullptr;
        container->AddWidgetAsync<EventWidgetController>(
            {"features/EventWidget", id, priority, MetaWidgetAlignment::Right, ""},
            [&](auto* widget) { added = widget; }, state);
        return added;
    };
    // The locked button counts as 90 / 2 = 45, which is less than 60, so the open one comes first.
    // With its full 90 the locked one would lead.
    auto* open = add("b", 60, MetaWidgetState::Active);
    auto* locked = add("a", 90, MetaWidgetState::ActiveAndLocked);
    // Asking again for the same name and type must give back the existing button, not a second
    // one.
    EXPECT_EQ(add("b", 60, MetaWidgetState::Active), open);
    EXPECT_LT(open->Object().SiblingIndex(), locked->Object().SiblingIndex())
        << "locked buttons must count with half of their priority";
    // Once hidden, the open button must move behind the locked one, although its 60 still exceeds
    // 45.
    open->UpdateVisibleState(false, true);
    EXPECT_FALSE(open->Object().IsActive());
    EXPECT_GT(open->Object().SiblingIndex(), locked->Object().SiblingIndex());

    auto* mergeWidget = container->FindWidget("MergeWidget");
    // The name is taken by a button of another type, so the callback must get null and the
    // existing button must stay in place.
    container->AddWidgetAsync<MergeProgressOfTests>(
        {"features/EventWidget", "MergeWidget", 1, MetaWidgetAlignment::Left, ""},
        [&](auto* widget) { EXPECT_FALSE(widget); });
    EXPECT_EQ(container->FindWidget("MergeWidget"), mergeWidget);

    container->DisposeWidget(*locked);
    EXPECT_FALSE(container->FindWidget("a"));
}

struct Links : GameWithFeatures {
    Links() : GameWithFeatures({"PinataConfig"}) { SetClock(Base::DateTime(2026, 12, 22, 9)); }

    /// Completes quests, so that the player is no newcomer, and closes the windows about new things.
    void ComeHomeAt(int level) {
        game->progress.SetLevelNumber(level);
        // Fetches the first current quest again in each round, because completing one changes the
        // list.
        for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
        ComeHome();
        CloseWindows();
    }
    // Schedules the link with no delay before opening the game, so that it is raised during the
    // start. The handle stays in scope until the end of the function, as does the link that the
    // callback refers to.
    void StartByLink(const std::string& link) {
        // The link arrives while the game starts
        auto scheduledLink = Modules::General::Scheduler::Instance().CallMethodWithDelay(
            [&] { app.OpenedByLink.Raise("game://home?open=" + link); }, 0);
        Open();
        Play(4);
    }
};

TEST_F(Links, PressTheNamedButton) {
    ComeHomeAt(30);
    EXPECT_FALSE(game->ui.FindActiveFrame("PinataMainWindow"));
    app.OpenedByLink.Raise("game://home?open=pinata");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("PinataMainWindow"));
}

TEST_F(Links, AreDroppedIfTheStartShowsOtherWindows) {
    configs.push_back("ApologyRewardsFeatureConfig");
    ComeHomeAt(30);
    // Shows first that the link works when no other window is due, so that the missing window
    // further down can be put down to the rewards.
    StartByLink("pinata");
    EXPECT_TRUE(game->ui.FindActiveFrame("PinataMainWindow"));
    CloseWindows();
    // The reward has to be in the storage before StartByLink opens the game again, since that
    // start is meant to find it.
    Save<ApologyRewardsSave>().Rewards = {RewardInfo::HardCurrency(50)};
    game->storage.InvalidateCache();
    game->storage.Save();
    StartByLink("pinata");
    EXPECT_TRUE(game->ui.FindActiveFrame("ApologyRewardsWindow"));
    AcceptAll();
    // Gives a link that was merely postponed the time to show its window after the rewards are
    // accepted.
    Play(5);
    EXPECT_FALSE(game->ui.FindActiveFrame("PinataMainWindow"));
}

TEST_F(Links, OpenLockedEvents) {
    configs = {"MissionBonusConfig"};
    Open();
    // Two levels short of 67, the level that the button's lock names in the test of its progress.
    ComeHomeAt(65);
    app.OpenedByLink.Raise("game://home?open=missionbonus");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("LightBallMainWindow"));
}

TEST_F(Links, OpenAFullCascadeWithoutAButton) {
    configs = {"CascadeEventControllerConfig"};
    Open();
    ComeHomeAt(30);
    auto& save = Save<CascadeEventStorage>();
    // Records each step as rewarded before moving on: from step 8 it adds 8 and 9 and stops at 10.
    while (save.CascadeEventCurrentStep < 10)
        save.CascadeEventAppliedRewardSteps.push_back(save.CascadeEventCurrentStep++);
    game->CurrentHome->Enter(GameState::Match3);
    Play(5);
    CloseWindows();
    app.OpenedByLink.Raise("game://home?open=cascadeevent");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("CascadeEventWindow"));
}

} // namespace
