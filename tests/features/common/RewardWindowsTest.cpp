/*
 * Opens reward windows in a running game, advances time in small steps and checks what the player
 * would see: when a touch takes the rewards, where they fly, how dark the room gets and when the
 * callbacks come. The fixture supplies the names of the windows, a standard way to open one, and a
 * measure of the light that reaches the room. A test typically opens a window, plays until a known
 * moment, touches "Dim" and plays on. Many checks use two moments, one just before a change and
 * one just after it, so changing an animation's length can break them. Tests that open several
 * windows in a loop let each one finish before the next.
 */
#include "app/economy/Currencies.h"
#include "app/shop/Shop.h"
#include "developer/ScriptCommands.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "features/common/InstructionWindow.h"
#include "features/merge/MergeStartWindow.h"
#include "match3/screen/guide/FadePresenter.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/rewards/UnlockBoosterRewardWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Counter.h"
#include "widgets/Flights.h"

using namespace Dodi;

namespace {

/// Checks the windows that show rewards. Most events have one of their own.
struct RewardWindows : GameWithFeatures {
    /// Keys of the titles of windows whose titles pop up.
    const std::map<std::string, std::string> poppingTitles{
        {"CompleteRoomRewardWindow", "room.reward"},   {"PendingPurchasesWindow", "pending.title"},
        {"MoneyBoxRewardWindow", "money_box.reward"},  {"AdsRewardWindow", "rewards.title"},
        {"InterstitialRewardWindow", "rewards.title"}, {"ApologyRewardsWindow", "rewards.title"},
        {"SingleOfferPurchaseWindow", "rewards.title"}};

    RewardWindows() : GameWithFeatures({"BaseData"}) {}

    // Asks the content for the windows instead of listing them, so a window added under "Frames"
    // joins the tests that loop over these names without a change here.
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (const auto& window : app.content.LoadAll<RewardsWindow>("Frames"))
            names.push_back(window->Object().Name());
        return names;
    }
    // Opens any reward window with the same four rewards, which differ in kind and in how their
    // amount is written. `done` is handed on to the game and runs when the window reports its end.
    // An empty `from` leaves the starting place to the window.
    void Open(const std::string& window, std::function<void()> done = {}, bool hasChest = true,
              std::optional<Base::Vector3> from = {}) {
        const bool isPinata = window == "SingleOfferPurchaseWindow";
        // Windows outside the table get the common title, so only those with a popping title need
        // an entry.
        const auto title = poppingTitles.find(window);
        RewardsWindow::Open(*game,
                            {.titleTerm = title == poppingTitles.end() ? "rewards.title" : title->second,
                             .rewards = {RewardInfo::HardCurrency(500),
                                         {"Lives", "Infinity", 30},
                                         {"StartLevelBooster", "Rocket", 2},
                                         {"Multiplier", "x2", 15}},
                             .chest = !hasChest  ? ""
                                      : isPinata ? "ui/shop/Pinata"
                                                 : "features/dailyreward/ChestGold",
                             .from = from,
                             .window = window},
                            std::move(done));
    }
    /// Returns how much light reaches the room through everything that covers the whole screen: 1 = all, 0 = none.
    float Light() {
        // Layers multiply: two covers with an alpha of 0.5 each leave 0.5 * 0.5 = 0.25 of the
        // light. The order in which the graphics are found therefore doesn't matter.
        float light = 1;
        for (const auto* graphic : app.scenes.FindAll<Engine::Graphic>()) {
            // Only plain areas of colour count, which are images without a sprite, and the fade of
            // the match-3 guide. An image with a sprite is skipped even if it fills the screen,
            // because its alpha says little about how much its picture hides.
            const auto* const image = dynamic_cast<const Engine::Image*>(graphic);
            if (image ? bool(image->GetSprite()) : !dynamic_cast<const Puzzle::Match3::FadePresenter*>(graphic))
                continue;
            const auto& area = *graphic->Object().Rectangle();
            const Base::Vector2 size = app.screen.Size();
            // Two opposite points near the corners stand for the whole screen. The margin of 3%
            // accepts areas that end slightly before the edge, while panels and buttons fail at
            // one of the points.
            if (!graphic->IsEnabled() || !area.IsAt(size * 0.03f) || !area.IsAt(size * 0.97f)) continue;
            // A graphic can be faded by itself, by the state of its control, or by any group from
            // its own object up to the root. Leaving out one of these factors would report
            // darkness that nobody sees.
            float alpha = graphic->Alpha() * graphic->stateColor.a;
            for (const auto* object = &graphic->Object(); object; object = object->Parent())
                if (const auto* group = object->Get<Engine::CanvasGroup>()) alpha *= group->Alpha();
            if (graphic->Object().GetAbove<Engine::Canvas>()->IsShown()) light *= 1 - alpha;
        }
        return light;
    }
};

TEST_F(RewardWindows, AllOpenTheirChestAndAnswer) {
    for (const std::string& name : Names()) {
        bool isDone = false;
        Open(name, [&] { isDone = true; });
        // Touches before each half second, for at most 15 seconds. Repeating is needed because
        // windows ignore touches that come too early, and some need more than one: first to open
        // the chest, then to take the rewards.
        for (int i = 0; i < 30 && !isDone; ++i) TryTouch("Dim"), Play(0.5);
        EXPECT_TRUE(isDone) << name;
    }
}

TEST_F(RewardWindows, BackButtonReachesTheWindowBelow) {
    game->ui.Windows->Show("KingsCupStartWindow");
    Open("RewardsWindow");
    Play(1);
    // Without this check, a reward window that never opened would make the Escape key close the
    // lower window for the wrong reason.
    ASSERT_TRUE(game->ui.FindActiveFrame("RewardsWindow"));
    app.input.PressKey(Engine::Key::Escape);
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupStartWindow"));
    EXPECT_TRUE(game->ui.FindActiveFrame("RewardsWindow"));
}

TEST_F(RewardWindows, IconOfDoubledRewardsAppearsAfterLanding) {
    ComeHome();
    CloseWindows();
    const auto isShown = [this] { return game->CurrentHome->Screen()->LevelButton().IsX2Shown(); };
    const std::vector<RewardInfo> rewards{{"StartLevelBooster", "Bomb", 1}, {"Multiplier", "x2", 15}};
    bool isDone = false;
    // The rewards belong to the player before the window opens. The icon therefore can't simply
    // follow the state of the game: it has to wait for the flight.
    game->rewards.ApplyRewards(rewards, "gift", false);
    RewardsWindow::Open(*game, {"rewards.title", rewards}, [&] { isDone = true; });
    Play(3);
    EXPECT_FALSE(isShown()) << "the icon must not be shown while the reward is still in its window";
    Touch("Dim");
    std::map<std::string, bool> wasShown; // when this reward landed
    // The target found for the booster reports both rewards, as the expected map has both types.
    // The icon is sampled at the moment of each landing: still hidden when the booster lands,
    // already visible when the multiplier does.
    const auto landing = RewardTarget::Find(rewards[0])->Landed.Subscribe(
        [&](const RewardInfo& reward) { wasShown[reward.Type] = isShown(); });
    for (int i = 0; i < 100 && !isDone; ++i) Play(0.05);
    // Comparing whole maps also fails if one of the rewards never lands, since its key would be
    // missing.
    EXPECT_EQ(wasShown, (std::map<std::string, bool>{{"StartLevelBooster", false}, {"Multiplier", true}}));
}

TEST_F(RewardWindows, CanBeTakenWhenFullyVisible) {
    // The two times enclose the moment from which a touch counts. For RouletteRewardWindow, a
    // touch after 1.1 seconds must be ignored and one after 1.3 seconds must take the reward.
    struct Case {
        const char* window;
        double early, late; // seconds
    };
    // The first element names its type so that the compiler can deduce the list; the others are
    // then converted to it.
    for (const auto& [window, early, late] : {Case{"RouletteRewardWindow", 1.1, 1.3},
                                              {"InterstitialRewardWindow", 0.9, 1.1},
                                              {"LightBallRewardWindow", 1.1, 1.3},
                                              {"CascadeRewardWindow", 1.6, 1.8}}) {
        for (const double seconds : {early, late}) {
            bool isTaken = false;
            RewardsWindow::Open(*game, {.titleTerm = "rewards.title",
                                        .rewards = {{"StartLevelBooster", "Rocket", 1}},
                                        .window = window,
                                        .onTaken = [&] { isTaken = true; }});
            Play(seconds);
            Touch("Dim");
            Play(0.05);
            // Comparing doubles for equality is exact here, because `seconds` is a copy of either
            // `early` or `late`.
            EXPECT_EQ(isTaken, seconds == late) << window << " after " << seconds;
            // After the early touch the window is still open, so it is touched until it closes.
            // Otherwise the next round would find the old window.
            for (int i = 0; i < 10 && game->ui.FindActiveFrame(window); ++i) TryTouch("Dim"), Play(0.5);
        }
    }
}

/// These windows take the rewards as soon as a finger touches the screen. A touch that began too early must take
/// nothing, however long it lasts.
TEST_F(RewardWindows, CascadeRewardsAreTakenAtTheFirstTouch) {
    for (const bool isSingle : {true, false}) {
        bool isTaken = false;
        std::vector<RewardInfo> rewards{{"StartLevelBooster", "Rocket", 1}};
        if (!isSingle) rewards.push_back({"StartLevelBooster", "Bomb", 1});
        RewardsWindow::Open(*game, {.titleTerm = "rewards.title",
                                    .rewards = rewards,
                                    .window = isSingle ? "CascadeRewardWindow" : "CascadeMultipleRewardWindow",
                                    .onTaken = [&] { isTaken = true; }});
        Play(0.5);
        const Base::Vector2 place = app.screen.Size() * 0.4f;
        // The finger goes down after 0.5 seconds, too early, and stays until 3 seconds, when the
        // window would accept a new touch. Neither holding nor releasing it may take the rewards.
        app.input.BeginTouch(1, place);
        Play(2.5);
        app.input.EndTouch(1, place);
        Play(0.1);
        EXPECT_FALSE(isTaken);
        // The check comes while the finger is still down, so it proves that the beginning of the
        // touch takes the rewards and not its end.
        app.input.BeginTouch(1, place);
        Play(0.05);
        EXPECT_TRUE(isTaken);
        app.input.EndTouch(1, place);
        Play(4);
    }
}

TEST_F(RewardWindows, VisitRewardsStayLongerUnlessTheyAreCoins) {
    for (const bool isCoins : {true, false}) {
        RewardsWindow::Open(*game,
                            {.rewards = {isCoins ? RewardInfo::HardCurrency(50) : RewardInfo{"Lives", "Infinity", 30}},
                             .window = "SocialMediaRewardWindow"});
        Play(3);
        Touch("Dim");
        Play(0.1);
        const auto& window = game->ui.FindActiveFrame("SocialMediaRewardWindow")->Object();
        // After 0.1 seconds only the window with coins has begun to fade. The other one must
        // follow within the next 0.2 seconds, which the second check covers.
        EXPECT_EQ(window.FindDescendant("Backdrop")->Get<Engine::CanvasGroup>()->Alpha() < 1, isCoins);
        Play(0.2);
        EXPECT_LT(window.FindDescendant("Backdrop")->Get<Engine::CanvasGroup>()->Alpha(), 1);
        Play(4);
    }
}

TEST_F(RewardWindows, LandedIsCalledWhenTheChestArrives) {
    bool hasLanded = false;
    RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)},
                                .chest = "features/dailyreward/ChestGold",
                                .from = Base::Vector3(),
                                .onLanded = [&] { hasLanded = true; }});
    // The chest has to arrive between 0.45 and 0.65 seconds after opening. No touch is involved.
    Play(0.45);
    EXPECT_FALSE(hasLanded);
    Play(0.2);
    EXPECT_TRUE(hasLanded);
}

// No `from` is given, so the first frames must show the reward, or the chest that holds it,
// exactly at the position of the window. Two seconds later it must have moved to its own place.
TEST_F(RewardWindows, RewardsFlyInFromTheMiddleByDefault) {
    for (const char* chest : {"", "features/dailyreward/ChestGold"}) {
        RewardsWindow::Open(
            *game,
            {.rewards = {{"StartLevelBooster", "Rocket", 1}}, .chest = chest, .window = "PendingPurchasesWindow"});
        Play(0.05);
        const auto& window = game->ui.FindActiveFrame("PendingPurchasesWindow")->Object();
        // `*chest` is the first character, which is zero for the empty string. With a chest, the
        // chest is what flies in; without one, it is the reward itself.
        const auto& object = *chest ? *window.FindDescendant("Chest") : window.GetBelow<RewardView>()->Object();
        EXPECT_EQ(object.Position(), window.Position()) << chest;
        Play(2);
        EXPECT_NE(object.Position(), window.Position()) << chest;
        for (int i = 0; i < 10 && game->ui.FindActiveFrame("PendingPurchasesWindow"); ++i) TryTouch("Dim"), Play(0.5);
    }
}

TEST_F(RewardWindows, DimmingDisappearsBeforeTheWindow) {
    RewardsWindow::Open(*game, {.rewards = {{"StartLevelBooster", "Rocket", 1}, {"StartLevelBooster", "Bomb", 1}},
                                .window = "CascadeMultipleRewardWindow"});
    Play(3);
    Touch("Dim");
    // Keeps the last alpha seen while the window still existed. Starting at 1 makes the test fail
    // if the window vanishes before its dimming could be measured even once.
    float dark = 1;
    for (int i = 0; i < 100; ++i, Play(0.05)) {
        const auto* window = game->ui.FindActiveFrame("CascadeMultipleRewardWindow");
        if (!window) break;
        dark = window->Object().FindDescendant("Dim")->Get<Engine::CanvasGroup>()->Alpha();
    }
    EXPECT_LT(dark, 0.1f);
}

TEST_F(RewardWindows, ShortWindowsLetRewardsFlyImmediately) {
    struct Case {
        const char* window;
        double early, late; // seconds
    };
    for (const auto& [window, early, late] :
         {Case{"DailyRewardCloseWindow", 0.1, 1}, {"ContextSingleOfferRewardWindow", 0.9, 2}}) {
        // Nothing is touched in this test: the window has to finish by itself between `early` and
        // `late`, and its backdrop must stay fully transparent in the meantime.
        bool isDone = false;
        RewardsWindow::Open(
            *game, {.rewards = {{"StartLevelBooster", "Rocket", 1}}, .show = RewardShow::ForAMoment, .window = window},
            [&] { isDone = true; });
        Play(early);
        EXPECT_FALSE(isDone) << window;
        EXPECT_EQ(
            game->ui.FindActiveFrame(window)->Object().FindDescendant("Backdrop")->Get<Engine::CanvasGroup>()->Alpha(),
            0);
        // Plays only the remainder, so that `late` counts from the opening: 0.9 + 1.1 = 2 seconds
        // for the second window.
        Play(late - early);
        EXPECT_TRUE(isDone) << window;
    }
}

TEST_F(RewardWindows, OnlyPilesOfCoinsBurstInACascade) {
    for (const bool isPile : {false, true}) {
        RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)},
                                    .pictures = {isPile ? "ui/shop/Coins3" : ""},
                                    .window = "CascadeRewardWindow"});
        Play(3);
        Touch("Dim");
        Play(0.2);
        const auto* window = game->ui.FindActiveFrame("CascadeRewardWindow");
        ASSERT_TRUE(window);
        // A UiFlyingTarget below the window is the sign of the cascade. The amount of coins is the
        // same in both rounds, so only the picture can make the difference.
        EXPECT_EQ(window->Object().GetBelow<UiFlyingTarget>() != nullptr, isPile);
        Play(4);
    }
}

TEST_F(RewardWindows, CoinsShownOnlyAsAFlightStartImmediately) {
    RewardsWindow::Open(
        *game, {.rewards = {RewardInfo::HardCurrency(50)}, .show = RewardShow::Flight, .window = "AdsRewardWindow"});
    Play(0.2);
    const auto* window = game->ui.FindActiveFrame("AdsRewardWindow");
    ASSERT_TRUE(window);
    // A scale of zero hides the reward itself, while the flight is already under way without any
    // touch.
    EXPECT_EQ(window->Object().GetBelow<RewardView>()->Object().LocalScale(), Base::Vector3());
    EXPECT_TRUE(window->Object().GetBelow<UiFlyingTarget>());
}

TEST_F(RewardWindows, EffectsBehindARewardDoNotDelayIt) {
    RewardsWindow::Open(*game, {.rewards = {{"Lives", "Infinity", 30}}, .window = "CascadeRewardWindow"});
    Play(4);
    const auto* window = game->ui.FindActiveFrame("CascadeRewardWindow");
    ASSERT_TRUE(window);
    const auto& reward = window->Object().GetBelow<RewardView>()->Object();
    // The place is noted after 4 seconds, when the reward has come to rest. Otherwise its arrival
    // could be mistaken for its departure.
    const Base::Vector3 place = reward.Position();
    Touch("Dim");
    Play(0.15);
    EXPECT_NE(reward.Position(), place);
}

TEST_F(RewardWindows, AdRewardsDisappearInPlace) {
    RewardsWindow::Open(*game, {.rewards = {{"Lives", "Infinity", 30}}, .window = "InterstitialRewardWindow"});
    Play(2);
    const auto* window = game->ui.FindActiveFrame("InterstitialRewardWindow");
    ASSERT_TRUE(window);
    const auto& reward = window->Object().GetBelow<RewardView>()->Object();
    const Base::Vector3 place = reward.Position();
    Touch("Dim");
    Play(0.3);
    // The reward must shrink to less than half its size without leaving its place, unlike in
    // windows from which rewards fly away.
    EXPECT_EQ(reward.Position(), place);
    EXPECT_LT(reward.LocalScale().x, 0.5f);
}

TEST_F(RewardWindows, ChestAfterAWinCountsItsCoinsInTheDark) {
    const int before = game->currencies.GetHardCurrency();
    // The coins are added before the window opens, so the counter has to subtract what isn't shown
    // yet. With 100 coins before, the player now owns 150. The counter starts at 150 - 50 - 20 =
    // 80 and, once the 50 coins of the chest have landed, ends at 130. The 20 pending coins stay
    // out of it until the end.
    game->currencies.AddHardCurrency(50, ExpenseType::Free, "test", false);
    RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50), {"IngameBooster", "Dart", 1}},
                                .chest = "AdsChest",
                                .window = "VictoryChestWindow",
                                .pendingCoins = 20});
    Play(2);
    const auto& window = game->ui.FindActiveFrame("VictoryChestWindow")->Object();
    const auto& counter = *window.FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>();
    const auto& dark = *window.FindDescendant("Backdrop")->Get<Engine::CanvasGroup>();
    EXPECT_FALSE(counter.Object().IsActive());
    // The first touch opens the chest and brings up the counter. The second one, below, sends the
    // coins off.
    Touch("Dim");
    Play(3);
    EXPECT_TRUE(counter.Object().IsActive());
    EXPECT_EQ(counter.Count(), before - 20) << "the counter must leave out coins that are shown only at home";
    Touch("Dim");
    Play(1);
    // The backdrop must still be fully dark while the coins are being counted, since the counter
    // belongs to this window.
    EXPECT_EQ(dark.Alpha(), 1);
    for (int i = 0; i < 100 && counter.Count() < before + 30; ++i) Play(0.1);
    EXPECT_EQ(counter.Count(), before + 30);
    Play(3);
    EXPECT_FALSE(game->ui.FindActiveFrame("VictoryChestWindow"));
}

/// Some titles pop up at almost twice their size.
TEST_F(RewardWindows, TitlesAlwaysFitOnTheScreen) {
    ComeHome();
    CloseWindows();
    for (const std::string language : {"English", "Russian"}) {
        app.languages.Switch(language);
        for (const auto& [window, title] : poppingTitles) {
            RewardsWindow::Open(*game,
                                {.titleTerm = title, .rewards = {RewardInfo::HardCurrency(5)}, .window = window});
            float greatestWidth = 0;
            // Measures in each of 90 frames, which make 3 seconds, because the title is widest in
            // the middle of its animation and not at its end.
            for (int frame = 0; frame < 90; ++frame) {
                Play(1 / 30.0);
                const auto* shown = game->ui.FindActiveFrame(window);
                if (!shown) continue;
                const auto& text = *shown->Object().FindDescendant("title")->GetBelow<Engine::Text>();
                // The animation scales the parent of the text, and the layout doesn't include that
                // scale. A layout 600 wide at a scale of 1.8 counts as 1080.
                const float scale = text.Object().Parent()->LocalScale().x;
                greatestWidth = std::max(greatestWidth, text.Layout().size.x * scale);
            }
            // Guards the next check, which would also pass if the window or its title never
            // appeared.
            EXPECT_GT(greatestWidth, 0) << window;
            EXPECT_LT(greatestWidth, 1125) << window << " in " << language;
            CloseWindows();
        }
    }
}

TEST_F(RewardWindows, CountersHideThoseOfTheHomeScreen) {
    ComeHome();
    CloseWindows();
    const auto& homeCounter = *game->CurrentHome->Screen()->Object().FindDescendant("Coins")->Rectangle();
    Open("CompleteRoomRewardWindow");
    Play(2);
    const auto* window = game->ui.FindActiveFrame("CompleteRoomRewardWindow");
    ASSERT_TRUE(window);
    // Equal corners in the world mean that the window's counter lies exactly over the one at home,
    // so that the player sees a single counter.
    EXPECT_EQ(window->Object().FindDescendant("Coins")->Rectangle()->WorldCorners(), homeCounter.WorldCorners());
}

/// Windows that follow each other share their dimming: during each step, the screen may get darker or brighter, but not
/// both.
TEST_F(RewardWindows, ScreenDoesNotFlashBetweenWindows) {
    using Steps = std::vector<std::string>;
    using Engine::Hand;
    game->progress.SetLevelNumber(60);          // with the win streak
    game->features.IsHighQualityActive = false; // the switch to a level needs a cover
    ComeHome();
    CloseWindows();
    Hand hand;
    AddScriptCommands(hand, *game);
    // Hides the open window and opens another one a few frames later, as when a reward follows a
    // window that has just closed. The dimming has to last through this gap.
    hand.Add("give", 1, [this](Hand::Arguments window) -> Engine::RoutineOf<std::string> {
        game->ui.Windows->Hide();
        for (int frame = 0; frame < 5; ++frame) co_await Engine::NextFrame(); // until the window is loaded
        RewardsWindow::Open(*game, {.rewards = {{"StartLevelBooster", "Rocket", 1}}, .window = window[0]});
        co_return "";
    });
    hand.Add("buy", 0, [this](Hand::Arguments) -> Engine::RoutineOf<std::string> { // the open window stays
        game->bank.Activity.Buy({.item = {"coins_1", {RewardInfo::HardCurrency(50)}, "coins_1"}, .keepsWindow = true});
        co_return "";
    });
    // Imitates an ad that runs for a second and is followed at once by its reward. The switch from
    // the ad to the window must not let the room shine through.
    hand.Add("film", 0, [this](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        game->shop.ads.OnShowing.Raise(true, false);
        co_await Engine::Seconds(1);
        game->shop.ads.OnShowing.Raise(false, false);
        RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)}, .window = "VictoryCoinsWindow"});
        co_return "";
    });
    // The first touch leads into a level.
    hand.Add("lesson", 0, [this](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        game->ui.Tutorials->Show<MergeButtonTutorial>("MergeButtonTutorial", [this](MergeButtonTutorial* lesson) {
            lesson->Show(*game->ui.Object().FindDescendant("LevelButton"), "merge.event.garden.tutorial", [this] {
                game->ui.Tutorials->Hide();
                PlayNextLevel(*game);
            });
        });
        co_return "";
    });
    // Declared outside the command because the routine ends at once, while its subscription has to
    // work during the later steps.
    Base::Connection homeListener;
    // Home needs no cover, and a window opens there
    hand.Add("fast", 0, [this, &homeListener](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        game->features.IsHighQualityActive = true;
        homeListener = game->states.GameStateChanged.Subscribe([this](GameState to) {
            if (to == GameState::Design) game->ui.Windows->Show("QuitGameWindow");
        });
        co_return "";
    });
    // Each list is a separate story that starts at home without open windows. The one with "fast"
    // has to stay last, since its setting and its listener are not undone and would change the
    // stories after it.
    for (const Steps& steps : {
             Steps{"lesson", "down 9 9 up", "home"},
             {"press LevelButton", "press playButton", "wait 9", "press Settings", "press Quit", "press closeButton",
              "back", "press quitButton", "press Info", "press closeButton", "press playButton", "home"},
             {"press Coins", "press Home"}, // the bank as a tab
             {"window QuitGameWindow", "buy", "wait 2", "press continueButton", "press closeButton"},
             {"press Coins", "press buyButton", "wait 2", "press continueButton", "press Home"},
             {"window QuitGameWindow", "give RewardsWindow"},
             {"window QuitGameWindow", "give BattlePassClaimAllRewardsWindow"}, // these windows get dark later
             {"window QuitGameWindow", "give BackToGameRewardWindow"},
             {"window QuitGameWindow", "give CascadeRewardWindow"},
             {"window QuitGameWindow", "window PvpVersusWindow", "window TournamentCountdown"}, // dark at once
             {"window QuitGameWindow", "window BattlePassPremiumActivateWindow", "give RewardsWindow"},
             {"film"},
             {"press LevelButton", "press Info", "press closeButton", "press quitButton"},
             {"fast", "press LevelButton", "press playButton", "wait 9", "press Settings", "press Quit",
              "press quitButton"},
         }) {
        for (const std::string& step : steps) {
            float darkest = Light(), brightest = darkest;
            bool getsDarker = false, getsBrighter = false, hasFlashed = false;
            hand.Follow(step, "");
            // Frames count down only while the hand is idle. A step is thus watched for as long as
            // it takes, and then for another 90 frames, or 3 seconds, in which late animations can
            // show themselves.
            for (int framesLeft = 90; framesLeft > 0; framesLeft -= !hand.IsBusy()) {
                app.RunFrame(1.0 / 30); // frames as on a slow device
                const float light = Light();
                // Compares with the extremes of the step so far, before they are updated below.
                // Light going 1, 0.3, 0.5 sets the first flag at 0.3 and the second at 0.5, which
                // is a flash. The tolerance of 0.02 ignores tiny changes.
                getsDarker |= light < brightest - 0.02f;
                getsBrighter |= light > darkest + 0.02f;
                darkest = std::min(darkest, light);
                brightest = std::max(brightest, light);
                hasFlashed |= getsDarker && getsBrighter;
                // Going from 1 to 0 and back to 1 is allowed if the screen was completely black in
                // between. Lowering `brightest` to 0 also keeps the next frames from counting as
                // darker than the time before the cover. A flash found earlier stays recorded.
                if (light <= 0) brightest = 0, getsDarker = false; // behind a cover, another state of the game begins
            }
            // A step that the hand couldn't carry out would change nothing on the screen and so
            // pass the check for flashes.
            EXPECT_EQ(hand.Error(), "");
            EXPECT_FALSE(hasFlashed) << testing::PrintToString(steps) << " at " << step;
            // When the UI says that it is covered, at least half of the light has to be gone by
            // the end of the step.
            EXPECT_TRUE(Light() < 0.5f || !game->ui.IsCovered()) << testing::PrintToString(steps) << " after " << step;
        }
        CloseWindows();
        // Shared dimming could be left behind by the last window, so the room must be completely
        // bright again before the next story.
        EXPECT_EQ(Light(), 1) << testing::PrintToString(steps);
    }
}

TEST_F(RewardWindows, DimmingFadesInAfterPurchasesAndIsImmediateAfterAds) {
    game->progress.SetLevelNumber(60); // no tutorial darkens the screen
    ComeHome();
    CloseWindows();
    game->bank.Activity.Buy({.item = {"coins_1", {RewardInfo::HardCurrency(50)}, "coins_1"}});
    Play(0.05);
    // After a purchase the room is still fairly bright at 0.05 seconds and dark by 0.25 seconds.
    // This second value is the reference for the ad below, so the fade must be complete by then.
    EXPECT_GT(Light(), 0.6f);
    Play(0.2);
    const float dark = Light();
    EXPECT_LT(dark, 0.3f);
    Play(5);
    CloseWindows();
    game->shop.ads.OnShowing.Raise(true, false);
    Play(0.01);
    EXPECT_FLOAT_EQ(Light(), dark) << "behind an ad the screen must be dark at once";
}

TEST_F(RewardWindows, RoomIsBrightWhileRewardsOnlyFly) {
    game->progress.SetLevelNumber(60); // no tutorial darkens the screen
    ComeHome();
    CloseWindows();
    for (const RewardShow show : {RewardShow::ForAMoment, RewardShow::Flight}) {
        // Opens and closes an ordinary window first, so that its dimming is just fading when the
        // rewards come. They must let it go instead of taking it over.
        game->ui.Windows->Show("QuitGameWindow");
        Play(1);
        game->ui.Windows->Hide();
        RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)}, .show = show});
        Play(0.6);
        EXPECT_TRUE(game->ui.FindActiveFrame("RewardsWindow"));
        EXPECT_EQ(Light(), 1);
        Play(4);
    }
}

/// Events add up the rewards that the player has not taken.
TEST_F(RewardWindows, AddedTimesKeepTheirMinutes) {
    // The amount is in minutes: 105 = 60 + 45 has to read "1h 45m". Rounding to whole hours would
    // hide 45 minutes from the player.
    RewardsWindow::Open(*game, {.rewards = {{"Lives", "Infinity", 105}}, .window = "BattlePassClaimAllRewardsWindow"});
    Play(2);
    const auto* window = game->ui.FindActiveFrame("BattlePassClaimAllRewardsWindow");
    ASSERT_TRUE(window);
    const auto* reward = window->Object().GetBelow<RewardView>();
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->Object().FindDescendant("Text")->Get<Engine::Text>()->GetText(), "1h 45m");
    EXPECT_EQ(AmountText({"StartLevelBooster", "Infinity", 90}, AmountStyle::Hours), "1h 30m");
    EXPECT_EQ(AmountText({"Lives", "Infinity", 60}), "60m") << "usual times must look as in the event's windows";
    EXPECT_EQ(AmountText({"Lives", "Infinity", 120}), "2h");
}

TEST_F(RewardWindows, UnknownRewardsAreNotShown) {
    auto& place = game->ui.Windows->Root().AddChild("Place");
    const std::vector<RewardInfo> rewards{{"Riddle", "NobodyKnowsIt", 1}, RewardInfo::HardCurrency(5)};
    // The unknown reward comes first on purpose: it must be left out without stopping the known
    // one after it.
    const auto views = ShowRewards(place, "ui/Reward", rewards);
    ASSERT_EQ(views.size(), 1u);
    EXPECT_TRUE(views.front()->Reward().IsHardCurrency());
}

TEST_F(RewardWindows, OnlyUnknownRewardsOpenNoWindow) {
    bool isDone = false;
    RewardsWindow::Open(*game, {.rewards = {{"Riddle", "NobodyKnowsIt", 1}}}, [&] { isDone = true; });
    // No time passes between opening and this check, so the callback has to run within the call.
    // Whoever waits for the window would otherwise wait for one that never appears.
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(game->ui.FindActiveFrame("RewardsWindow"));
}

TEST_F(RewardWindows, InstructionsCloseWhenFullyVisible) {
    int closed = 0;
    InstructionWindow::Open(game->ui, "TicketsInstructionWindow", {.closed = [&] { ++closed; }});
    // Presses the button directly, so the result depends on the window's own rule about early
    // presses and not on whether a touch reaches the button. The window must be open when this is
    // called.
    const auto press = [this] {
        const auto* window = game->ui.FindActiveFrame("TicketsInstructionWindow");
        window->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
    };
    Play(0.1);
    press();
    EXPECT_EQ(closed, 0) << "the instructions must not close before all of them are shown";
    Play(2);
    press();
    // A count instead of a flag shows that the callback ran exactly once over both presses.
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(game->ui.FindActiveFrame("TicketsInstructionWindow"));
}

TEST_F(RewardWindows, OnlyInstructionsOfPassesAppearWithAnOvershoot) {
    for (const auto& instructions : app.content.LoadAll<InstructionWindow>("Frames")) {
        const std::string& name = instructions->Object().Name();
        InstructionWindow::Open(game->ui, name);
        // The greatest distance of the scale from 1, in either direction, during the first 12
        // frames, or 0.2 seconds. Windows of other events must keep a scale of exactly 1, so even
        // a slight zoom fails.
        float overshoot = 0;
        for (int frame = 0; frame < 12; ++frame) {
            app.RunFrame(1 / 60.0);
            const auto* window = game->ui.FindActiveFrame(name);
            if (window) overshoot = std::max(overshoot, std::abs(window->Object().LocalScale().x - 1));
        }
        EXPECT_EQ(overshoot > 0, name.find("BattlePass") != std::string::npos) << name;
    }
}

TEST_F(RewardWindows, Pictures) {
    std::map<std::string, std::function<void()>> acts;
    for (const std::string& name : Names()) {
        // The name is captured by copy because the act runs only after the loop has ended.
        acts[name] = [this, name] { Open(name); };
        acts["flying-" + name] = [this, name] { // from the side of the screen
            Open(name, {}, true, game->ui.Object().Position() + Base::Vector3(-400, 300));
        };
        // Without a chest the four rewards are visible from the start, which shows how the window
        // arranges several of them.
        acts["several-" + name] = [this, name] { Open(name, {}, false); }; // without a chest
        acts["single-" + name] = [this, name] {
            RewardsWindow::Open(*game,
                                {.titleTerm = "rewards.title",
                                 .rewards = {{"Steps", "", 5}},
                                 .text = "The lantern is lit! Your levels begin with 5 more moves until you lose.",
                                 .window = name});
        };
    }
    acts["film-coins"] = [this] {
        RewardsWindow::Open(
            *game,
            {.rewards = {RewardInfo::HardCurrency(50)}, .show = RewardShow::Flight, .window = "VictoryCoinsWindow"});
    };
    acts["booster"] = [this] { UnlockBoosterRewardWindow::Open(game->ui, {"IngameBooster", "Dart", 3}, [] {}); };
    // Shows a known reward next to an unknown one, to see that the gap doesn't spoil the layout.
    acts["strange"] = [this] {
        RewardsWindow::Open(*game, {.rewards = {{"Riddle", "NobodyKnowsIt", 1}, RewardInfo::HardCurrency(50)},
                                    .chest = "features/dailyreward/ChestGold"});
    };
    TakePictures(acts);
}

} // namespace
