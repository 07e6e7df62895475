/*
 * Takes a piggy bank through its life: unlocked by level, filled by won levels, shown at home,
 * bought and replaced by the next one. Some tests fill it directly through the feature's
 * controller, others go through the match-3 game, which predicts a reward first and corrects it
 * when the level is awarded. The expected amounts come from the config, so its multiplier and
 * limits can change without new numbers here. Purchases run against the test store, whose answer
 * can be set to a deferred payment that arrives later.
 */
#include "features/piggybank/MoneyBox.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "engine/motion/Animator.h"
#include "engine/net/Web.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "features/piggybank/MoneyBoxMainWindow.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Counter.h"

using namespace Dodi;
using testing::AnyOf;

namespace {

// Starts at level 34, where the piggy bank is already unlocked, and closes its first window, so
// that a window seen later was opened by the test's own steps.
struct MoneyBox : GameWithFeatures {
    MoneyBox() : GameWithFeatures({"MoneyBoxConfig"}) {
        game->progress.SetLevelNumber(34);
        ComeHome();
        AcceptAll();
        CloseWindow();
    }
    const MoneyBoxConfig& Config() { return *MoneyBoxConfig::Instance(); }
    MoneyBoxStorage& State() { return Save<MoneyBoxStorage>(); }
    void CloseWindow() {
        Touch("closeButton");
        Play(1);
    }
    /// Wins a level with so many coins. Returns what the victory window shows of the piggy bank, or nullopt.
    auto Win(int coins) {
        // StartMatch3 has to come first, as in a real level, because the filling belongs to a
        // level that was started.
        auto* box = game->features.FindFeature<MoneyBoxController>();
        box->StartMatch3();
        return box->FillPiggyBank(coins);
    }
    bool IsWindowShown() { return game->ui.FindActiveFrame("MoneyBoxMainWindow") != nullptr; }
};

// Starts one level below the unlocking level and wins it, but stays away from home afterwards. The
// tests differ in how the player gets home: directly, or after closing the game.
struct LockedMoneyBox : GameWithFeatures {
    LockedMoneyBox() : GameWithFeatures({"MoneyBoxConfig"}) {
        game->progress.SetLevelNumber(33);
        ComeHome();
        EXPECT_TRUE(IsLocked());
        PlayLevel();
    }
    bool IsLocked() {
        const auto* places = game->CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
        const auto* widget = places->FindWidget("MoneyBoxWidget");
        EXPECT_TRUE(widget && widget->Object().IsActive());
        // The widget is on the screen in both states, so the lock is recognized by an UnlockIcon
        // below it. A missing widget fails the check above and counts as not locked.
        return widget && widget->Object().GetBelow<UnlockIcon>();
    }
};

TEST_F(LockedMoneyBox, UnlocksWithItsLevel) {
    ComeHome();
    AcceptAll();
    EXPECT_FALSE(IsLocked());
}

TEST_F(LockedMoneyBox, IsUnlockedIfTheGameWasClosedBefore) {
    // Writes the save before closing, so that the won level is known when the game opens again.
    game->storage.Flush();
    Close();
    Open();
    AcceptAll();
    EXPECT_FALSE(IsLocked());
}

TEST_F(MoneyBox, FillsWithWonLevels) {
    const int multiplier = Config().RewardMultiplier, max = Config().MaxValue;
    EXPECT_EQ(Win(100)->Got, 100 * multiplier);
    ComeHome();
    EXPECT_FALSE(IsWindowShown()) << "the window must not open for a nearly empty piggy bank";
    // The division may drop up to multiplier - 1 coins, but the 100 * multiplier already inside
    // make up for them, so the medium value is surely reached.
    Win(Config().MediumValue / multiplier);
    for (int time = 0; time < 2; ++time) {
        ComeHome();
        EXPECT_TRUE(IsWindowShown()) << "the window must open at each visit until the next victory";
        CloseWindow();
    }
    // The content is still above the medium value, but the window belongs to the victory that
    // reached the mark, not to the later ones.
    Win(1);
    ComeHome();
    EXPECT_FALSE(IsWindowShown());
    // Brings more than there is room for, so the content has to stop at the maximum.
    const auto full = Win(max);
    EXPECT_EQ(full->Content, max);
    EXPECT_EQ(State().MoneyProgress, max);
    ComeHome();
    EXPECT_TRUE(IsWindowShown());
    CloseWindow();
    EXPECT_TRUE(Win(100)) << "a full piggy bank must still be shown a few times";
    // Filling it up was the first victory shown with a full piggy bank and the one above the
    // second; from the third on the victory window shows nothing.
    EXPECT_FALSE(Win(100));
    EXPECT_EQ(State().MoneyProgress, max);
}

TEST_F(MoneyBox, OtherNewsWaitWhileThePlayerLooksAtTheLevel) {
    game->features.FindFeature<MoneyBoxController>()->CompleteEvent_ByCheats();
    ComeHome(); // a new piggy bank introduces itself
    Touch("playButton");
    Play(2);
    ASSERT_TRUE(Window<BaseFrame>("LevelBriefingWindow"));
    // The chain of news at home must count as still running while the briefing is open, or other
    // windows could appear on top of it. It ends after the briefing was hidden.
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing());
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
}

TEST_F(MoneyBox, ShowsABadgeOnceADayWhenFull) {
    Win(Config().MaxValue);
    ComeHome();
    CloseWindow();
    const auto& button = *game->CurrentHome->Screen()->Object().FindDescendant("MoneyBoxWidget(Clone)");
    const auto& badge = *button.FindChild("Badge");
    EXPECT_FALSE(badge.IsActive());
    PassDays(1);
    // Another victory keeps the window from opening by itself, which leaves the badge as the only
    // hint.
    Win(1);
    ComeHome();
    EXPECT_FALSE(IsWindowShown());
    EXPECT_TRUE(badge.IsActive());
    EXPECT_FALSE(button.FindChild("Calling")->IsActive()) << "the player has to pay, so the button must not glow";
    Touch("MoneyBoxWidget");
    Play(1);
    // Looking into the piggy bank uses up the badge of the day.
    EXPECT_FALSE(badge.IsActive());
}

TEST_F(MoneyBox, PictureShowsHowFullItIs) {
    const auto animation = [this] {
        const auto& piggy = *Window<MoneyBoxMainWindow>("MoneyBoxMainWindow")->Object().FindDescendant("Piggy");
        return piggy.Get<Engine::Animator>()->Current().name;
    };
    Win(Config().MediumValue / Config().RewardMultiplier);
    ComeHome();
    ASSERT_TRUE(IsWindowShown());
    // Gives the filling animation time to end, since the state is read from the animator and not
    // from the save.
    Play(5);
    EXPECT_EQ(animation(), "enough");
    CloseWindow();
    Win(Config().MaxValue);
    ComeHome();
    Play(6);
    EXPECT_EQ(animation(), "full");
}

TEST_F(MoneyBox, BarShowsAllCoinsWhereverTheMiddleMarkIs) {
    // Moves the mark far from the middle and lets the win cross it. With a MaxValue of 6000 the
    // mark is at 1000, and the content goes from 950 to 1200 if the multiplier divides 250. The
    // bar must agree with FractionOf on the far side of the mark, too.
    Changeable<MoneyBoxConfig>().MediumValue = Config().MaxValue / 6;
    State().MoneyProgress = Config().MediumValue - 50;
    Win(250 / Config().RewardMultiplier);
    ComeHome();
    ASSERT_TRUE(IsWindowShown());
    Play(5);
    const auto& window = Window<MoneyBoxMainWindow>("MoneyBoxMainWindow")->Object();
    EXPECT_FLOAT_EQ(window.GetBelow<PaddingProgressBar>()->Value(), Config().FractionOf(State().MoneyProgress));
}

TEST_F(MoneyBox, KeepsCoinsIfTheAnimationIsSkipped) {
    const int multiplier = Config().RewardMultiplier;
    // Starts a level and predicts its reward with 10 found coins. The prediction already pays the
    // coins and fills the piggy bank; the award that follows only settles the difference.
    const auto win = [this] {
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        game->match3.PredictCurrentLevelCompletionReward(0, 10);
    };
    int expected = 0, reportedCoins = 0;
    const auto listening = game->consumables.Changed.Subscribe([&reportedCoins](const GameValuesChange& change) {
        const auto coins = [](const std::string& values) {
            const auto json = Engine::Json::Parse(values);
            return json && json->Has("hard_currency") ? static_cast<int>((*json)["hard_currency"].Integer()) : 0;
        };
        // A correction downwards counts as spent, so the sum is the net amount reported for the
        // level.
        if (change.Reason == "match3") reportedCoins += coins(change.FreeReceived) - coins(change.FreeSpent);
    });
    for (const int found : {40, 4}) { // more coins than predicted, and fewer
        const int coinsBefore = game->currencies.GetHardCurrency();
        reportedCoins = 0;
        win();
        game->match3.AwardCurrentLevelCompletionReward(0, found);
        EXPECT_EQ(reportedCoins, game->currencies.GetHardCurrency() - coinsBefore)
            << "wrong amount in the analytics event";
        // Taken from the change of the balance and not from the found coins, because the level may
        // pay a reward of its own besides them.
        const int got = multiplier * (game->currencies.GetHardCurrency() - coinsBefore);
        expected += got;
        EXPECT_EQ(State().MoneyProgress, expected);
        const auto fill = game->match3.LastPiggyBankFill();
        EXPECT_EQ(fill->Got, got);
        EXPECT_EQ(fill->Content, expected);
    }
    const int coinsBefore = game->currencies.GetHardCurrency();
    win();
    // No award follows here, so the coins of the prediction must already be in both the balance
    // and the piggy bank.
    Kill(); // while the victory is celebrated
    expected += multiplier * (game->currencies.GetHardCurrency() - coinsBefore);
    EXPECT_EQ(State().MoneyProgress, expected);

    // Leaves room for a single coin. With a multiplier of 2 and a maximum of 1000 it holds 998,
    // and a prediction of 10 coins adds 2 instead of 20. Undoing it must lead back to 998;
    // subtracting the full 20 would give 980.
    State().MoneyProgress = expected = Config().MaxValue - multiplier;
    win(); // the prediction fills it, but the level brings less
    EXPECT_EQ(State().MoneyProgress, Config().MaxValue);
    // Cancels the level's own reward with an equal negative amount, so the level brings nothing.
    game->match3.AwardCurrentLevelCompletionReward(0, -game->match3.GetCurrentLevelCompletionReward(0).Money);
    EXPECT_EQ(State().MoneyProgress, expected);
    EXPECT_EQ(State().CountM3, 0);
}

TEST_F(MoneyBox, CanBeBought) {
    Win(Config().MediumValue / Config().RewardMultiplier);
    ComeHome();
    ASSERT_TRUE(IsWindowShown());
    const int coins = game->currencies.GetHardCurrency(), saved = State().MoneyProgress;
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    // The first round fails before the store is reached, the second gets as far as the deferred
    // answer. Neither may pay coins or lose the window.
    for (const auto& [network, title] : {std::pair(Engine::Reachability::None, "message.offline"),
                                         std::pair(Engine::Reachability::Local, "message.purchase.pending")}) {
        Follow("press buyButton");
        app.web.SetReachability(network); // the store is not asked yet
        Play(3);
        app.web.SetReachability(Engine::Reachability::Local);
        const auto* message = game->ui.FindActiveFrame("MessageWindow");
        ASSERT_TRUE(message) << "the player must be told why there are no coins";
        EXPECT_EQ(message->Object().FindDescendant("title")->Get<Engine::Text>()->GetText(), Engine::Translate(title));
        Touch("continueButton");
        Play(1);
        EXPECT_TRUE(IsWindowShown()) << "the window must return";
    }
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    // Fills the piggy bank between order and payment. The payment must use the content at the time
    // it arrives, not the one at the time of the order.
    Win(10);
    const auto* button = game->ui.FindActiveFrame("MoneyBoxMainWindow")->Object().FindDescendant("buyButton");
    EXPECT_TRUE(button->IsActive());
    game->shop.store.PayDeferred();
    EXPECT_FALSE(button->IsActive()) << "an empty piggy bank must not be on sale";
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + saved + 10 * Config().RewardMultiplier)
        << "coins added after the order must be paid, too";
    EXPECT_EQ(State().MoneyProgress, 0);
    EXPECT_EQ(State().MoneyBoxId, 1);
}

TEST_F(MoneyBox, BreaksVisiblyAfterALatePayment) {
    // Adds one more config to those of the fixture; it takes effect when the game is opened again.
    configs.push_back("PendingPurchasesConfig");
    Open();
    Win(Config().MediumValue / Config().RewardMultiplier);
    ComeHome();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    Window<MoneyBoxMainWindow>("MoneyBoxMainWindow")->OnBuyPressed.Raise();
    Play(4);
    CloseWindow();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    // The payment arrives during a level, where the reward cannot be shown. It has to wait until
    // the player is back in the design state.
    game->shop.store.PayDeferred();
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_TRUE(game->ui.FindActiveFrame("MoneyBoxRewardWindow"));
}

TEST_F(MoneyBox, CoinsAreCountedOnceWhenTheyLand) {
    Win(Config().MediumValue / Config().RewardMultiplier);
    ComeHome();
    const int saved = State().MoneyProgress;
    // The counter at which flying coins of this currency arrive, which is what the player sees,
    // unlike the balance in the save.
    const auto* counter = RewardTarget::Find(RewardInfo::HardCurrency(1))->Counter();
    const int before = counter->Count();
    Window<MoneyBoxMainWindow>("MoneyBoxMainWindow")->OnBuyPressed.Raise();
    // Watches 500 steps of 0.05 s, or 25 s. While the reward window is closed, the counter may
    // show just the old or the full new amount, and it may not fall at any time, so coins added
    // twice or taken back would be noticed.
    for (int frame = 0, last = before; frame < 500; ++frame) {
        Play(0.05);
        if (!Window<RewardsWindow>("MoneyBoxRewardWindow"))
            EXPECT_THAT(counter->Count(), AnyOf(before, before + saved));
        EXPECT_GE(counter->Count(), last);
        last = counter->Count();
        // Tries to continue every half second, because the reward window waits for touches.
        // Neither button needs to exist at that moment.
        if (frame % 10 == 9) TryTouch("continueButton"), TryTouch("Dim");
    }
    EXPECT_EQ(counter->Count(), before + saved);
}

TEST_F(MoneyBox, Pictures) {
    const auto show = [this] {
        // Presses the widget's button directly, searching by the start of the name because the
        // object on the screen has a suffix such as "(Clone)".
        for (auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
            if (button->Object().Name().starts_with("MoneyBoxWidget")) button->Press();
    };
    TakePictures({{"win", [this] { Win(400); }},
                  {"show", show},
                  {"buy", [this] { Window<MoneyBoxMainWindow>("MoneyBoxMainWindow")->OnBuyPressed.Raise(); }}});
}

} // namespace
