/*
 * Exercises the rules of the battle pass, first on a bare controller and then inside a simulated
 * game. The plain tests give a controller a hand-made config and a save record, and read the
 * results back from both. The fixtures start a game at a fixed date in December, write progress
 * straight into its stored pass, and then touch buttons and let game time run until windows and
 * animations have caught up. Progress must be written before the screen opens if the test wants to
 * see it presented there. The date decides which pass runs, so tests move the clock to end one
 * pass and begin another.
 */
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Downloaded.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/OwnRoutine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/window/Screen.h"
#include "features/battlepass/BattlePassFeatureController.h"
#include "features/battlepass/BattlePassScreen.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/common/InstructionWindow.h"
#include "features/common/PrizeView.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaHudScreen.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/TestApplication.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/ViewUtils.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Counter.h"

#include <set>

using namespace Dodi;
using enum BattlePassController::Track;

namespace {

// Every level needs 10 points and pays 50 coins for free or 100 with the golden pass. With such
// round numbers the sums in the tests can be followed by hand: 25 points complete two levels and
// leave 5 in the third.
BattlePassEventConfig ThreeLevels() {
    BattlePassEventConfig config;
    for (int level = 0; level < 3; ++level)
        config.Levels.push_back({.Level = level,
                                 .FreeRewards = {"", {RewardInfo::HardCurrency(50)}},
                                 .PremiumRewards = {"", {RewardInfo::HardCurrency(100)}},
                                 .Goal = 10});
    return config;
}

// Points overflow from one level to the next, and after the last level into the bank. The second
// call brings 30 points: 5 complete the last level and 25 reach the bank. There, two steps of 10
// points pay 100 coins each, which makes 200 in BankGold and leaves 5 in BonusGoldProgress.
TEST(BattlePass, PointsFillLevelsAndThenTheBank) {
    const BattlePassEventConfig config = ThreeLevels();
    BattlePassSave save;
    BattlePassController pass(config, save);
    int stages = 0;
    // The subscription is kept in a variable so that it lasts for the whole test. The event is
    // raised for steps of the bank, too: three levels and two bank steps make the 5 that is
    // expected below.
    const auto counting = pass.StageCompleted.Subscribe([&] { ++stages; });
    pass.AddScore(25);
    EXPECT_EQ(pass.ActualLevel(), 2);
    EXPECT_EQ(pass.Progress(2), 5);
    EXPECT_EQ(stages, 2);
    pass.AddScore(5 + 25);
    EXPECT_TRUE(pass.AllLevelsCompleted());
    EXPECT_EQ(save.BankGold, 200);
    EXPECT_EQ(save.BonusGoldProgress, 5);
    EXPECT_EQ(stages, 5);
    EXPECT_EQ(pass.TotalKeysProgress(), 55);
    // Far more points than the bank can hold must stop exactly at the limit, not at the last full
    // step beyond it.
    pass.AddScore(10'000);
    EXPECT_EQ(save.BankGold, config.BankGoldLimit);
}

// Asking for index 4 in a row of two must create the children 2, 3 and 4, each named after its
// index, so the count becomes 5. An index that exists gives the child that is already there, and a
// negative one gives nothing and creates nothing.
TEST(ViewUtils, MissingChildrenAreCreated) {
    TestApplication app{"content"};
    auto& row = app.scenes.Add("Row");
    row.AddChild("0");
    auto& second = row.AddChild("1");
    EXPECT_EQ(SceneObjectUtils::GetOrCreateChildBySiblingIndex(row, 1), &second);
    EXPECT_EQ(SceneObjectUtils::GetOrCreateChildBySiblingIndex(row, 4)->Name(), "4");
    EXPECT_EQ(row.ChildCount(), 5u);
    EXPECT_FALSE(SceneObjectUtils::GetOrCreateChildBySiblingIndex(row, -1));
    // The keys lie at tenths from 0 to 0.9, so the last one doesn't reach the end value. Key 9 of
    // the ease-out curve is 1 - (1 - 0.9)² = 0.99, and key 5 of the ease-in curve is 0.5² = 0.25.
    const Base::Curve curve = AnimationUtils::EaseOutQuadCurve(10);
    ASSERT_EQ(curve.Keys().size(), 10u);
    EXPECT_FLOAT_EQ(curve.Keys()[9].value, 0.99f);
    EXPECT_FLOAT_EQ(AnimationUtils::EaseInQuadCurve(10).Keys()[5].value, 0.25f);
}

// The helpers differ in whether they include the object itself: the layer is set on the row and
// its child, while switching off and destroying spare the row. The children are counted only after
// a frame has run, so the test doesn't demand that they vanish at once.
TEST(ViewUtils, ChangeAllChildren) {
    TestApplication app{"content"};
    auto& row = app.scenes.Add("Row");
    auto& child = row.AddChild("0");
    SceneObjectUtils::SetLayerAllChildren(row, 3);
    EXPECT_EQ(row.Layer(), 3);
    EXPECT_EQ(child.Layer(), 3);
    SceneObjectUtils::SetActiveChildren(row, false);
    EXPECT_TRUE(row.IsActive());
    EXPECT_FALSE(child.IsLive());
    SceneObjectUtils::DestroyChildren(row);
    app.RunFrame(0.1);
    EXPECT_EQ(row.ChildCount(), 0u);
    // The tolerance itself still counts as equal: the difference is exactly 0.25, a number that
    // floats hold without rounding.
    EXPECT_TRUE(FloatExtensions::ApproximatelyEquals(1, 1.25f, 0.25f));
    EXPECT_FALSE(FloatExtensions::ApproximatelyEquals(1, 1.25f, 0.2f));
}

// Two fills of one second each share a bar and a text, and the second must not touch them before
// the first has ended. The checks fall at 0.1, 0.9, 1.1 and 2.1 seconds.
TEST(ViewUtils, BarsFillOneAfterAnother) {
    TestApplication app{"content"};
    auto& bar = app.scenes.Add("Bar").Add<PaddingProgressBar>();
    auto& text = app.scenes.Add("Text").Add<Engine::Text>();
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(AnimationUtils::DOFillProgressAndText(bar, 5, 10, 10, 1, text));
    sequence.Append(AnimationUtils::DOFillProgressAndText(bar, 0, 3, 8, 1, text));
    app.RunFrame(0.1);
    EXPECT_GT(bar.Value(), 0.5f);
    app.RunFrame(0.8);
    // After 0.9 seconds an even fill from 5 to 10 stands at 9.5, and the text must show the whole
    // points that were reached, not a rounded 10.
    EXPECT_EQ(text.GetText(), "9/10");
    app.RunFrame(0.2);
    // The second fill has just begun at 0 of 8, so a bar that still showed the first one would be
    // far above this bound.
    EXPECT_LT(bar.Value(), 0.3f);
    app.RunFrame(1);
    EXPECT_EQ(text.GetText(), "3/8");
}

TEST(BattlePass, RewardsNeedCompletedLevelsAndPremiumOnesAPurchase) {
    // This config isn't const because the controller reads it by reference: the changes made below
    // reach the existing controller without building a new one.
    BattlePassEventConfig config = ThreeLevels();
    BattlePassSave save;
    BattlePassController pass(config, save);
    // 20 points complete the levels 0 and 1 and leave level 2 empty, so a claim there must return
    // nothing.
    pass.AddScore(20);
    config.Levels[1].FreeRewards = {};
    EXPECT_EQ(pass.AvailableUnclaimedRewardAmount(), 1) << "levels without rewards must not be counted";
    config.Levels[1].FreeRewards = config.Levels[0].FreeRewards;
    EXPECT_TRUE(pass.Claim(2, Free).empty());
    EXPECT_TRUE(pass.Claim(0, Premium).empty());
    EXPECT_EQ(pass.Claim(0, Free).size(), 1u);
    EXPECT_TRUE(pass.Claim(0, Free).empty()) << "a reward must be paid only once";
    EXPECT_EQ(pass.AvailableUnclaimedRewardAmount(), 1);
    save.IsPremiumActive = true;
    // The free reward of level 1 is still open, and the purchase opens the premium rewards of the
    // levels 0 and 1 at once, which makes 3.
    EXPECT_EQ(pass.AvailableUnclaimedRewardAmount(), 3);
    // 10 of these points complete level 2. The other 20 are two bank steps, worth 200 coins.
    pass.AddScore(30);
    save.Closed = true;
    // An event reward must not be merged with ordinary ones although its kind and amount are the
    // same. It therefore forms the second entry of the result.
    config.Levels[2].FreeRewards.RewardInfos[0].IsEventReward = true;
    const auto rewards = pass.ClaimAllRewardsAndBank();
    ASSERT_EQ(rewards.size(), 2u) << "equal rewards must be added up, apart from those of events";
    // The free 50 of level 1, three premium rewards of 100 and 200 from the bank make 550. The
    // free reward of level 0 was paid above and must be missing here, and that of level 2 is the
    // separate entry.
    EXPECT_EQ(rewards[0].Amount, 50 + 3 * 100 + 200);
    EXPECT_EQ(rewards[1].Amount, 50);
    EXPECT_TRUE(pass.ClaimAllRewardsAndBank().empty());
}

TEST(BattlePass, LevelsFindTheirRecords) {
    const BattlePassEventConfig config = ThreeLevels();
    BattlePassSave save;
    // The records are out of order, one belongs to no level of the config, and level 1 has none.
    // They must be matched by LevelNumber and not by position: the 4 points belong to level 2
    // although its record comes second.
    save.LevelProgress = {{.LevelNumber = 7}, {.LevelNumber = 2, .CurrentProgress = 4}, {.LevelNumber = 0}};
    const BattlePassController pass(config, save);
    EXPECT_EQ(pass.Progress(2), 4);
    EXPECT_EQ(pass.Progress(1), 0) << "a new level must have no progress";
    // The three old records and a new one for level 1 make four. The controller adds it to the
    // caller's save, which is possible through a const controller because the save is only
    // referred to.
    EXPECT_EQ(save.LevelProgress.size(), 4u) << "records of removed levels must be kept, as the levels may return";
}

// 24 points fill the levels as 10, 10 and 4. With a goal of 15, the 10 points of a finished level
// would no longer be enough, so its completion must not be judged by comparing the points with the
// new goal.
TEST(BattlePass, CompletedLevelsStayCompletedWhenGoalsRise) {
    BattlePassEventConfig config = ThreeLevels();
    BattlePassSave save;
    // The first controller is a temporary and is gone after this line. The second one can know
    // what happened only from the save.
    BattlePassController(config, save).AddScore(24);
    for (auto& level : config.Levels) level.Goal = 15;
    const BattlePassController pass(config, save);
    EXPECT_EQ(pass.ActualLevel(), 2);
    EXPECT_EQ(pass.Progress(2), 4);
}

TEST(BattlePass, TutorialStepsFollowEachOther) {
    using Tutorial = BattlePassTutorialController;
    BattlePassSave save;
    // The tutorial keeps a reference to the save, so the changes to IsPremiumActive below take
    // effect on this same object.
    const Tutorial tutorial(save);
    EXPECT_EQ(tutorial.CurrentStep(), Tutorial::FreeRewardTip);
    // The steps are finished in the wrong order on purpose. The earlier one comes second and must
    // not set the saved step back.
    tutorial.OnTutorialStepFinished(Tutorial::ProgressKeysTip);
    tutorial.OnTutorialStepFinished(Tutorial::FreeRewardTip);
    EXPECT_EQ(save.LastCompletedTutorialStep, Tutorial::ProgressKeysTip);
    // Owning the golden pass makes the tutorial needless, but that is derived from the save on
    // each question and not stored. The saved step stays where it was.
    save.IsPremiumActive = true;
    EXPECT_FALSE(tutorial.IsNeedTutorial());
    EXPECT_EQ(tutorial.CurrentStep(), Tutorial::Finished);
    EXPECT_EQ(save.LastCompletedTutorialStep, Tutorial::ProgressKeysTip);
    save.IsPremiumActive = false;
    tutorial.OnTutorialStepFinished(Tutorial::PremiumRewardTip);
    EXPECT_FALSE(tutorial.IsNeedTutorial());

    // A free reward was taken although no step is recorded. The first tip would then explain a
    // button that is no longer there, so it must be skipped.
    save = {.LevelProgress = {{.FreeRewardClaimed = true}}};
    EXPECT_EQ(Tutorial(save).CurrentStep(), Tutorial::ProgressKeysTip)
        << "after the first reward, the tutorial must go on with the next step";
    // A stored step beyond the known ones must count as finished instead of leading to a step that
    // doesn't exist.
    save.LastCompletedTutorialStep = 5;
    EXPECT_FALSE(Tutorial(save).IsNeedTutorial());
}

// The year comes from the date that is asked about, the month from the config. The month would end
// on June 1 at 0:00, and the offset of -60 minutes moves that to May 31 at 23:00. Both ends are
// outside the window, so at the very moment of the start the pass isn't running yet.
TEST(BattlePass, LastsForItsMonth) {
    BattlePassEventConfig config = ThreeLevels();
    config.MonthNumber = 5;
    config.EventDateConfig.EndMonthMinutesOffset = -60;
    const auto window = config.When(Base::DateTime(2026, 12, 24));
    EXPECT_EQ(window.Start, Base::DateTime(2026, 5, 1));
    EXPECT_EQ(window.End, Base::DateTime(2026, 5, 31, 23));
    EXPECT_FALSE(window.Contains(window.Start));
    EXPECT_FALSE(window.Contains(window.End));
}

// A game at home in December with its pass begun and the greeting windows closed. The clock is set
// before coming home, because the date decides which pass starts. Tests derived from this can rely
// on Passes()[0] being the pass of that month.
struct BattlePassAtHome : GameWithFeatures {
    BattlePassAtHome() : GameWithFeatures({"BattlePassFeatureConfig"}) {
        SetClock(Base::DateTime(2026, 12, 22, 9));
        game->progress.SetLevelNumber(14);
        ComeHome();
        CloseWindows();
    }
    // Gives the stored list itself, so what a test writes here is what the feature reads.
    // References to an element don't survive the list growing or the save being loaded again, so
    // call this anew after the clock was moved or the storage was replaced.
    std::vector<BattlePassSave>& Passes() {
        return game->storage.GetOrCreateItem<BattlePassFeatureSave>().BattlePasses;
    }
    // Goes through the button at home as a player would, so it also fails when that button is
    // missing or covered. The result is null if the screen didn't open, which the callers check
    // before using it.
    BattlePassScreen* OpenScreen() {
        Touch("BattlePassWidget(Clone)");
        Play(1);
        return Window<BattlePassScreen>("BattlePassScreen");
    }
    /// Opens the pass for the first time, with a reward to take and without the tour of all rewards.
    BattlePassScreen* OpenForNewcomers() {
        auto& first = Passes()[0].LevelProgress[0];
        // As many points count as presented as were earned, so nothing is left to animate and the
        // first tip can start without waiting for the bar.
        first.CurrentProgress = first.LastPresentedProgress = 100;
        Passes()[0].FirstTimeRewardsTreeShown = true;
        return OpenScreen();
    }
    // Touches the place where the object is shown, so whatever lies in front of it gets the touch
    // instead. The second of game time lets the touch end and its effects begin. A failed ASSERT
    // leaves only this helper, and the test itself goes on.
    void Tap(const Engine::SceneObject& object) {
        const auto place = Engine::Hand::PlaceOf(object);
        ASSERT_TRUE(place) << object.Name();
        app.scenes.routines.Start([place] { return Engine::Hand::Tap(*place); });
        Play(1);
    }
    /// Closes the offer that lies over the pass.
    void CloseOffer() { Tap(*game->ui.Popups->Served()->Object().FindDescendant("closeButton")); }
    /// Goes through all that is shown at home, without buying anything.
    void DeclineAll() {
        // The number of steps is limited so that a window that can't be closed makes the test fail
        // instead of hang. Windows without a close button are left by touching the dark area
        // around them, and hands that point somewhere are followed because they hold up the chain.
        for (int step = 0; step < 60 && game->CurrentHome->IsRewardsChainShowing(); ++step) {
            if (!TryTouch("closeButton")) TryTouch("Dim");
            FollowHands();
            Play(0.5);
        }
    }
    void OpenOfferInShop() {
        game->ui.Tabs->ShowTab("BankScreen");
        Play(1);
        // The event is raised directly instead of touching the item, so it doesn't matter whether
        // the item is scrolled into view.
        game->ui.Tabs->Served()->Object().GetBelow<BattlePassActivatePremiumItem>()->OnActivateButtonPressed.Raise();
        Play(1);
    }
};

TEST_F(BattlePassAtHome, BuyingTheGoldenPassPaysItsRewards) {
    ASSERT_EQ(Passes().size(), 1u);
    // These points complete level 3. Its premium reward can therefore be refused only because the
    // golden pass is missing, and the first claim below tests just that.
    Passes()[0].LevelProgress[3].CurrentProgress = 4;
    BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    // Both values are taken before the purchase, and the bonus is read from the shipped config, so
    // the sums below hold when the size of the bonus is changed there.
    const int coins = game->currencies.GetHardCurrency(), lives = game->lives.MaxLivesCount();
    const auto& config = *BattlePassFeatureConfig::Instance()->GetConfigForDate(game->now());
    const int bonus = config.BuyPremiumBonus.RewardInfos.at(0).Amount;
    screen->OnClaim(3, Premium);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    screen->OnBuy();
    Play(1);
    Touch("acceptButton"); // confirms the purchase
    Play(8);
    Touch("continueButton"); // closes the message about the purchase
    Play(2);
    EXPECT_TRUE(Passes()[0].IsPremiumActive);
    EXPECT_EQ(game->lives.MaxLivesCount(), lives + 3);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + bonus);
    // The balance and the number shown at home differ for a while: the coins are already owned,
    // but the counter still shows the old value. Code that sets the counter to the balance too
    // early would break the opening of the chest.
    const auto& counter = *game->CurrentHome->Screen()->Object().FindDescendant("Coins");
    EXPECT_EQ(counter.Get<MetaScreenStatisticsContainer>()->Count(), coins)
        << "the new coins must be counted only after their chest was opened";
    screen->OnClaim(0, Premium); // the reward came with the pass, so this pays nothing
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + bonus);
    screen->OnClaim(3, Premium);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + bonus + 100);
    Play(5);
    CloseWindows();
    EXPECT_TRUE(OpenScreen()); // a pass with taken rewards can be opened, too
}

/// The payment may need the agreement of a parent. When it arrives, nothing may sell the pass any more.
TEST_F(BattlePassAtHome, LatePaymentUnlocksTheOpenScreen) {
    // The tour of the rewards and the tutorial would cover the buttons that this test touches, so
    // both are marked as done before the screen opens.
    Passes()[0].FirstTimeRewardsTreeShown = true;
    Passes()[0].LastCompletedTutorialStep = BattlePassTutorialController::Finished;
    const auto& coins = *game->CurrentHome->Screen()->Object().FindDescendant("Coins");
    // The store now answers that the payment is pending. The purchase ends with a message but
    // without a pass, until PayDeferred delivers it.
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    const auto isShown = [screen](const char* part) { return screen->Object().FindDescendant(part)->IsLive(); };
    Play(1);
    const auto openOffer = [&] {
        Tap(*screen->Object().FindDescendant("buyButton"));
        return game->ui.Popups->Served();
    };
    Tap(*openOffer()->Object().FindDescendant("acceptButton"));
    Play(4);
    Tap(*game->ui.FindActiveFrame("MessageWindow")->Object().FindDescendant("continueButton"));
    // A pending payment must leave the offer available. It is opened a second time so that it
    // stands in front of the screen when the payment arrives.
    ASSERT_TRUE(isShown("buyButton"));
    ASSERT_TRUE(openOffer());
    game->shop.store.PayDeferred();
    Play(1);
    EXPECT_FALSE(game->ui.Popups->Served()) << "the offer must close";
    EXPECT_TRUE(isShown("Active"));
    EXPECT_FALSE(isShown("buyButton"));
    const auto& goldenReward = screen->Object().GetBelow<BattlePassLevelBlock>()->premiumReward->Object();
    // The pass is active, but the locks are still there one second later. The screen has to remove
    // them visibly and not simply show its final state.
    EXPECT_TRUE(goldenReward.FindDescendant("Lock")->IsActive()) << "the player must see the locks break";
    EXPECT_EQ(coins.Get<MetaScreenStatisticsContainer>()->Count(), game->currencies.GetHardCurrency())
        << "no window will show the coins of the pack now, so they must be counted";
}

TEST_F(BattlePassAtHome, LatePaymentEndsTheOfferInTheLivesWindow) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    // Opens the lives window anew and finds the item in it. It's called twice, because after the
    // pending purchase the window has to be opened again.
    const auto openItem = [this] {
        game->CurrentHome->Screen()->OnLivesPressed.Raise();
        Play(1);
        return game->ui.FindActiveFrame("LivesWindow")->Object().GetBelow<BattlePassActivatePremiumItem>();
    };
    Tap(openItem()->Object().GetBelow<Engine::Button>()->Object());
    Tap(*game->ui.Popups->Served()->Object().FindDescendant("acceptButton"));
    Play(4);
    Touch("continueButton");
    Play(1);
    // The item is expected to be destroyed, so a plain pointer would dangle in the check below.
    // The Ref turns false when its object is gone.
    const Engine::Ref item(openItem());
    ASSERT_TRUE(item);
    game->shop.store.PayDeferred();
    Play(1);
    EXPECT_FALSE(item) << "its price would do nothing";
    EXPECT_TRUE(game->ui.FindActiveFrame("LivesWindow"));
}

/// The player is in the bank because they lack coins for more moves.
TEST_F(BattlePassAtHome, BuyingItDuringALevelContinuesTheLevel) {
    ASSERT_TRUE(OpenScreen()); // ends the introduction of the pass
    CloseWindows();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    int moves = 0;
    // The bank gets what should happen after a purchase: the window for missing moves, which in
    // turn reports the moves it grants. The variable stays 0 unless both callbacks run, and no
    // button is touched for the second one.
    game->match3.ShowBank(
        1000000, [&] { ShowOutOfMoves([&] { moves = game->match3.GetCurrentAdditionalStepsLot().StepsNumber; }); });
    Play(1);
    const auto* bank = game->ui.Windows->Served();
    ASSERT_TRUE(bank);
    auto* item = bank->Object().GetBelow<BattlePassActivatePremiumItem>();
    ASSERT_TRUE(item);
    item->OnActivateButtonPressed.Raise();
    Play(1);
    Touch("acceptButton"); // confirms the purchase
    Play(4);
    Touch("continueButton");
    Play(2);
    EXPECT_TRUE(Passes()[0].IsPremiumActive);
    EXPECT_EQ(moves, 5);
    // The bank must have closed by itself, so that nothing stands between the player and the
    // level.
    EXPECT_FALSE(game->ui.Windows->Served());
    const auto shownCoins = [this] {
        const auto& counter = *game->CurrentHome->Screen()->Object().FindDescendant("Coins");
        return counter.Get<MetaScreenStatisticsContainer>()->Count();
    };
    // Leaves exactly 200 coins. The balance is now lower than the number of coins the purchase
    // once brought the player to, which would expose a counter that adds or holds back bought
    // coins a second time.
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency() - 200, ""));
    auto& maxGreetings = Changeable<FeaturesConfig>().MaxPopupsChainCountAtTime;
    // The config outlives this step, so the shipped value is kept and put back below. Only EXPECT
    // checks stand in between, since a failed ASSERT would leave the test before the value is
    // restored.
    const int shippedGreetings = std::exchange(maxGreetings, 0); // shows nothing else at home
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_EQ(shownCoins(), game->currencies.GetHardCurrency())
        << "without a chest to open, the counter must show all coins";
    maxGreetings = shippedGreetings;
    ComeHome();
    // Collects the distinct numbers that the counter shows in any frame while the windows are
    // accepted. One that counts up, even for a moment, leaves a second number in the set. The set
    // is declared before the routine that fills it, so it is destroyed after it.
    std::set<int> counts;
    Engine::OwnRoutine watching;
    watching.Start([&]() -> Engine::Routine {
        for (;; co_await Engine::NextFrame()) counts.insert(shownCoins());
    });
    EXPECT_THAT(AcceptAll(), testing::Contains("BattlePassRewardWindow"));
    EXPECT_THAT(counts, testing::ElementsAre(game->currencies.GetHardCurrency()))
        << "coins that the player has already seen or spent must not be counted again";
}

// The way home is taken only after the message about the purchase is closed: until then the shop
// must stay behind it.
TEST_F(BattlePassAtHome, BuyingItInTheShopLeadsHome) {
    OpenOfferInShop();
    Touch("acceptButton"); // confirms the purchase
    Play(5);
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "BankScreen");
    Touch("continueButton");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("BattlePassPremiumActivateWindow"));
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "MetaScreen")
        << "the home screen must be shown, where the rewards can fly to";
}

// Both buttons of both windows must lead out. The window is shown again for each button, since the
// first touch has closed it.
TEST_F(BattlePassAtHome, MessagesAboutPurchasesCanBeClosed) {
    for (const char* name : {"PurchaseCancelledWindow", "BattlePassBuyPremiumCompletedWindow"})
        for (const char* button : {"closeButton", "acceptButton"}) {
            game->ui.Windows->Show(name);
            Play(1);
            Touch(button);
            Play(1);
            EXPECT_FALSE(game->ui.FindActiveFrame(name)) << name << ", " << button;
        }
}

TEST_F(BattlePassAtHome, MessageWindowShowsResultsOfPurchases) {
    game->ui.Windows->Show("BattlePassMessageWindow");
    Play(1);
    auto* window = Window<BattlePassMessageWindow>("BattlePassMessageWindow");
    ASSERT_TRUE(window);
    // The return type is written out because a lambda without it would return the scene object by
    // value instead of a reference.
    const auto& part = [window](const char* name) -> const Engine::SceneObject& {
        return *window->Object().FindDescendant(name);
    };
    window->SetWindowData(MessageType::PurchaseFailed);
    EXPECT_TRUE(part("Cancelled").IsActive());
    EXPECT_FALSE(part("Rewards").IsActive());
    // Kept as a copy, since the text in the window may change with the next call.
    const std::string title = part("title").Get<Engine::Text>()->GetText();
    window->SetWindowData(MessageType::PurchasePending);
    EXPECT_EQ(part("title").Get<Engine::Text>()->GetText(), title)
        << "a pending purchase must not change the window: another one tells of it";
    // The same window is used for a failure and then for a success, so this also checks that the
    // parts of the earlier result are hidden again.
    window->SetWindowData(MessageType::PurchaseSuccess);
    EXPECT_TRUE(part("Rewards").IsActive());
    EXPECT_FALSE(part("Cancelled").IsActive());
}

/// The offer must stay in front of the pass, also while the player reads the rules there.
TEST_F(BattlePassAtHome, OfferAppearsOverItsScreen) {
    Passes()[0].FirstTimeRewardsTreeShown = true;
    Passes()[0].LastCompletedTutorialStep = BattlePassTutorialController::Finished;
    BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    Play(2);
    auto& list = *screen->Object().GetBelow<Engine::ScrollView>();
    // An unusual position in the list, neither its start nor its end. If the screen were opened
    // afresh after the offer, the list would hardly be at 0.4 when it is checked at the end.
    list.SetPosition(Engine::Axis::Vertical, 0.4f);
    screen->OnBuy();
    Play(1);
    const auto* offer = game->ui.FindActiveFrame("BattlePassBuyPremiumWindow");
    ASSERT_TRUE(offer);
    EXPECT_TRUE(screen->IsActive());
    // The rules open from within the offer, so three frames are involved: the pass, the offer over
    // it and the rules. Closing the rules must bring back the offer, and closing that must bring
    // back the pass.
    offer->Object().GetBelow<InstructionButton>()->Object().Get<Engine::Button>()->Clicked.Raise();
    Play(4);
    const auto* rules = game->ui.FindActiveFrame("BattlePassInstructionWindow");
    ASSERT_TRUE(rules);
    game->ui.HideActiveFrame(*rules);
    Play(1);
    ASSERT_TRUE(offer->IsActive()) << "the offer must return when the rules are closed";
    CloseOffer();
    EXPECT_FALSE(offer->IsActive());
    ASSERT_TRUE(screen->IsActive());
    EXPECT_NEAR(list.Position(Engine::Axis::Vertical), 0.4f, 0.02f);
}

// Looks for the screen without opening it. It must already exist, hidden, with one block for each
// stored level, so that the first touch on the button doesn't have to build it.
TEST_F(BattlePassAtHome, ScreenIsPreparedInAdvance) {
    Play(1);
    const BaseFrame* screen = game->ui.Windows->Find("BattlePassScreen");
    ASSERT_TRUE(screen);
    EXPECT_FALSE(screen->IsActive());
    // Objects below a hidden screen don't count as active, so the search has to include inactive
    // ones.
    EXPECT_EQ(screen->Object().GetAllBelow<BattlePassLevelBlock>(Engine::Inactive::Too).size(),
              Passes()[0].LevelProgress.size());
}

TEST(BattlePassSkins, FollowEachOther) {
    std::string skin;
    // Each answer is the question of the next round, so a single wrong successor breaks the rest
    // of the chain.
    for (const std::string_view expected : BattlePassSkinsId::Keys)
        EXPECT_EQ(skin = BattlePassSkinsId::GetNextSkin(skin), expected);
    EXPECT_EQ(BattlePassSkinsId::GetNextSkin(skin), BattlePassSkinsId::Keys[0])
        << "the first skin must follow the last one";
}

/// The button at home and all windows must change, whichever pass they belong to.
TEST_F(BattlePassAtHome, DevelopersCanChangeTheSkin) {
    auto* pass = game->features.FindFeature<BattlePassFeatureController>();
    BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    const auto fieldOf = [screen](const char* part, const char* field) {
        const auto& object = *screen->Object().FindChild(part);
        // The sprite belongs to the image of the part, and the other fields that are asked for
        // belong to its text. The comparison builds a string because comparing two char pointers
        // would compare addresses.
        return field == std::string("sprite") ? Engine::ToJson(*object.Get<Engine::Image>())[field].ToText()
                                              : Engine::ToJson(*object.Get<Engine::Text>())[field].ToText();
    };
    const std::string key = fieldOf("Panel/Head/Key", "sprite"), name = fieldOf("Panel/Ribbon/title", "bottom");
    pass->ChangeSkin_ByCheats("battlepass.name.halloween");
    EXPECT_EQ(BattlePassSkinChangeRouter::SeasonAt(screen->Object()), "halloween");
    EXPECT_NE(fieldOf("Panel/Head/Key", "sprite"), key);
    EXPECT_NE(fieldOf("Panel/Ribbon/title", "bottom"), name);
    // The cheat jumps to a skin by its name, while this call moves on to the next one in the list
    // of skins. Together they come back to the skin of December, whose picture and title were
    // stored above.
    BattlePassSkinChangerManager::Instance().SwitchSkin();
    EXPECT_EQ(fieldOf("Panel/Head/Key", "sprite"), key) << "the skin after Halloween must be Christmas, as at first";
    EXPECT_EQ(fieldOf("Panel/Ribbon/title", "bottom"), name);
}

// Snow belongs to two skins, and jungle names no object at all. Showing or hiding the object of
// one variant after another would fail: for christmas, the first entry would show Snow and the
// last one, christmasmerge, would hide it again. An object must be shown if any variant of the
// current skin names it.
TEST_F(BattlePassAtHome, SkinsCanShareObjects) {
    Engine::Files::Write(Engine::DownloadedContent() + "/templates/Season.json", R"({
        "BattlePassSkinObjectChanger": {"variants": [
            {"key": "christmas", "object": "Snow"}, {"key": "jungle"}, {"key": "halloween", "object": "Bats"},
            {"key": "christmasmerge", "object": "Snow"}
        ]},
        "children": {"Snow": {}, "Bats": {"BattlePassSkinChanger": {"colors": {"jungle": "#00ff00"}}}}
    })");
    // The copy is placed below the root of the windows, as the objects of real windows are, and is
    // then driven by the manager alone.
    const auto& season = Engine::Copy(*app.content.Load<Engine::SceneObject>("Season"), &game->ui.Windows->Root());
    const auto &snow = *season.FindChild("Snow"), &bats = *season.FindChild("Bats");
    // jungle stands between two skins with objects, so both must go out there, and Snow must come
    // back afterwards.
    for (const auto& [skin, hasSnow, hasBats] : {std::tuple("christmas", true, false),
                                                 {"halloween", false, true},
                                                 {"jungle", false, false},
                                                 {"christmasmerge", true, false}}) {
        BattlePassSkinChangerManager::Instance().TrySkin(std::string("battlepass.name.") + skin);
        EXPECT_EQ(snow.IsActive(), hasSnow) << skin;
        EXPECT_EQ(bats.IsActive(), hasBats) << skin;
    }
}

// Switching the feature off must remove it everywhere at once: the open screen, the button at home
// and the item in the shop. The screen is open at that moment on purpose.
TEST_F(BattlePassAtHome, DisappearsWhenSwitchedOff) {
    auto& pass = *game->features.FindFeature<BattlePassFeatureController>();
    const auto isSold = [this] {
        game->ui.Tabs->ShowTab("BankScreen");
        Play(1);
        return game->ui.Tabs->Served()->Object().GetBelow<BattlePassActivatePremiumItem>() != nullptr;
    };
    EXPECT_TRUE(isSold());
    game->ui.Tabs->ShowTab("MetaScreen");
    Play(1);
    ASSERT_TRUE(OpenScreen());
    pass.TryDeactivate({}, true);
    Play(1);
    EXPECT_FALSE(Window<BattlePassScreen>("BattlePassScreen"));
    EXPECT_FALSE(TryTouch("BattlePassWidget(Clone)"));
    EXPECT_FALSE(isSold());
    pass.TryActivate({});
    game->ui.Tabs->ShowTab("MetaScreen");
    // Comes home as if from a level, which is when the feature looks for a pass to run. It must
    // find the stored one of this month and not add another.
    game->CurrentHome->Enter(GameState::Match3);
    Play(1);
    EXPECT_EQ(Passes().size(), 1u) << "the pass must stay the same one";
    EXPECT_TRUE(OpenScreen());
    // A hand that still points at the button would lead the player to something that is no longer
    // there, so the pointing is started just before the feature goes.
    pass.Unlockable().Point({.text = "battlepass.point"});
    pass.TryDeactivate({}, true);
    EXPECT_FALSE(pass.Unlockable().IsPointing()) << "a pass that is switched off must not be pointed at";
}

TEST_F(BattlePassAtHome, ScreenStaysClosedIfItIsSwitchedOffAfterAPurchase) {
    OpenOfferInShop();
    Touch("acceptButton"); // confirms the purchase
    Play(5);
    Touch("continueButton");
    Play(8);
    Touch("acceptButton"); // closes the congratulation
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("BattlePassRewardWindow"));
    // The rewards of the purchase are being shown at this moment, and the screen of the pass would
    // follow them. The feature is gone before that, so the last step must be dropped.
    game->features.FindFeature<BattlePassFeatureController>()->TryDeactivate({}, true);
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("BattlePassScreen"));
}

TEST_F(BattlePassAtHome, EachPassIsIntroducedOnce) {
    auto& feature = *game->features.FindFeature<BattlePassFeatureController>();
    EXPECT_TRUE(feature.Unlockable().IsPointing());
    ASSERT_TRUE(OpenScreen());
    EXPECT_FALSE(feature.Unlockable().IsPointing());
    // Asks for the current skin on each call, so the same name gives another picture once the
    // month has changed.
    const auto picture = [](const char* name) {
        return PassPicture(BattlePassSkinChangerManager::Instance().CurrentSkin(), name);
    };
    const auto winterKey = picture("Key");
    // From December 22 this leads to January 6. Going home then has to end the old pass and begin
    // the new one, which makes two records.
    PassDays(15); // in January
    game->CurrentHome->Enter(GameState::Match3);
    DeclineAll();
    ASSERT_EQ(Passes().size(), 2u);
    EXPECT_NE(picture("Key"), winterKey);
    // A skin needn't have each picture. One that it lacks must come out as none and not as that of
    // the skin before.
    EXPECT_FALSE(picture("Garland"));
}

TEST_F(BattlePassAtHome, ScreenShowsThePointsOfLevels) {
    auto& save = Passes()[0];
    // Level 1 needs 3 points, so it is just completed, while level 2 stays unfinished with 2. The
    // free reward can then be taken, and the premium one beside it stays locked without the golden
    // pass.
    save.LevelProgress[1].CurrentProgress = 3;
    save.LevelProgress[2].CurrentProgress = 2;
    save.FirstTimeRewardsTreeShown = true;
    save.LastCompletedTutorialStep = BattlePassTutorialController::Finished;
    BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    const auto* block = screen->Object().GetAllBelow<BattlePassLevelBlock>()[1];
    Play(5);
    EXPECT_EQ(block->freeReward->GetState(), BattlePassRewardView::State::Ready);
    EXPECT_EQ(block->premiumReward->GetState(), BattlePassRewardView::State::Locked);
    // Once the animation has run, its result is stored, so the next visit has nothing left to
    // present.
    EXPECT_EQ(save.LevelProgress[2].LastPresentedProgress, 2);
    // Presses a part of the reward beside its button. It may explain the reward but must not take
    // it.
    block->freeReward->Object().FindDescendant("Touch")->Get<Engine::Button>()->Press();
    EXPECT_EQ(block->freeReward->GetState(), BattlePassRewardView::State::Ready)
        << "only the button may take the reward";
    block->freeReward->ClaimButton().Get<Engine::Button>()->Press();
    EXPECT_EQ(block->freeReward->GetState(), BattlePassRewardView::State::Claimed);
    EXPECT_FALSE(game->ui.FindActiveFrame("RewardsWindow"));
}

/// Leaving the pass ends the presentation of new levels, and it is not repeated. An offer in front of the pass only
/// interrupts it.
TEST_F(BattlePassAtHome, ClosingDuringAnAnimationCountsAsSeen) {
    auto& save = Passes()[0];
    // The reference stays valid during this test because no pass is added to the list.
    auto& level = save.LevelProgress[1];
    level.CurrentProgress = 2;
    save.FirstTimeRewardsTreeShown = true;
    save.LastCompletedTutorialStep = BattlePassTutorialController::Finished;
    BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    screen->OnBuy();
    Play(1);
    // The offer came before the new points were presented, so they must still count as unseen, and
    // the animation can start again after the offer is closed.
    EXPECT_EQ(level.LastPresentedProgress, 0);
    CloseOffer();
    ASSERT_TRUE(screen->IsActive());
    Tap(*screen->Object().FindDescendant("closeButton"));
    EXPECT_FALSE(screen->IsActive());
    EXPECT_EQ(level.LastPresentedProgress, 2);
    // From 2 points to 4, of which 3 complete the level. On opening, only the 2 of the last visit
    // are known as presented, and the touch has to bring the record to 4 at once.
    level.CurrentProgress = 4;
    ASSERT_TRUE(OpenScreen());
    EXPECT_EQ(level.LastPresentedProgress, 2);
    Tap(screen->Object());
    EXPECT_EQ(level.LastPresentedProgress, 4) << "a touch must skip the animation";
    const auto* barText = screen->Object().FindDescendant("Bar")->GetBelow<Engine::Text>();
    // After a skip, the bar shows its final value. An animation that was only covered, not
    // stopped, would write older values into it during the next second.
    const std::string currentProgress = barText->GetText();
    Play(1);
    EXPECT_EQ(barText->GetText(), currentProgress) << "a skipped animation must not go on filling the bar";
}

// The tour of the rewards hasn't been marked as shown, so it runs on this visit. While it does,
// neither the back button nor the close button may leave the screen, and the first reward can't be
// taken yet. Both must work once it is over.
TEST_F(BattlePassAtHome, TutorialOfTheFirstVisitCannotBeLeft) {
    auto& levels = Passes()[0].LevelProgress;
    levels[0].CurrentProgress = levels[0].LastPresentedProgress = 100;
    levels[1].CurrentProgress = 2;
    const BattlePassScreen* screen = OpenScreen();
    ASSERT_TRUE(screen);
    EXPECT_EQ(screen->Object().FindDescendant("Bar")->GetBelow<Engine::Text>()->GetText(), "2/3");
    // A button can be visible and still be covered, so it isn't enough that it has a place: a
    // press there must really reach it.
    const auto canBeTaken = [screen] {
        const auto& button = screen->Object().GetBelow<BattlePassLevelBlock>()->freeReward->ClaimButton();
        const auto place = Engine::Hand::PlaceOf(button);
        return place && Engine::Hand::CanPress(button, *place);
    };
    EXPECT_FALSE(canBeTaken());
    game->ui.UiInput->OnBackButtonPressed.Raise();
    EXPECT_FALSE(TryTouch("closeButton"));
    Play(0.1);
    EXPECT_TRUE(screen->IsActive());
    EXPECT_FALSE(canBeTaken());
    Play(4);
    EXPECT_TRUE(canBeTaken());
    game->ui.UiInput->OnBackButtonPressed.Raise();
    EXPECT_FALSE(screen->IsActive());
}

TEST_F(BattlePassAtHome, HandPointsAtItUntilItIsOpened) {
    const auto isPointing = [this] {
        return game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown();
    };
    const auto isKnown = [this] {
        return Save<BattlePassFeatureSave>().MetaWidgetTutorialShownBySkin["battlepass.name.christmas"];
    };
    // The hand doesn't appear at once, so some seconds have to pass before the check.
    Play(7);
    EXPECT_TRUE(isPointing());
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing())
        << "other windows must wait until the player has followed the hand";
    const auto canPress = [](const Engine::SceneObject& part) {
        const auto& button = part.GetBelow<Engine::Button>()->Object();
        return Engine::Hand::CanPress(button, *Engine::Hand::PlaceOf(button));
    };
    EXPECT_FALSE(canPress(*game->ui.Screens->Served()->Object().FindDescendant("Locations")))
        << "all other buttons must be covered";
    EXPECT_TRUE(canPress(*game->CurrentHome->Screen()->Object().FindDescendant("BattlePassWidget(Clone)")));
    // The key is held for a second and then released, so it doesn't matter which of the two would
    // open the window for leaving the game.
    app.input.PressKey(Engine::Key::Escape);
    Play(1);
    app.input.ReleaseKey(Engine::Key::Escape);
    EXPECT_FALSE(game->ui.FindActiveFrame("QuitGameWindow"));
    // The player leaves without following the hand. The lock on the input must end with the home
    // screen, but the hint must not be recorded as seen, or the hand would not come back.
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    EXPECT_FALSE(game->ui.UiInput->IsLockSwipes()) << "the input must not be locked in a level";
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_TRUE(isPointing()) << "the hand must point again when the player comes home";
    EXPECT_FALSE(isKnown());
    ASSERT_TRUE(OpenScreen());
    EXPECT_FALSE(isPointing());
    // Only opening the pass records the hint, and it does so for the skin of this pass, so the
    // pass of another month is pointed out again.
    EXPECT_TRUE(isKnown());
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing());
    CloseWindows();
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());

    Save<BattlePassFeatureSave>().MetaWidgetTutorialShownBySkin.clear();
    game->ui.Tabs->ShowTab("BankScreen"); // the player may have left the home screen before the turn of the hand
    // The record was cleared and the shop is in front. The hint must first bring the home screen
    // back, because the button it points at is there.
    game->features.FindFeature<BattlePassFeatureController>()->Show(GameState::Match3, {});
    Play(1);
    EXPECT_TRUE(isPointing());
    EXPECT_EQ(game->ui.Tabs->Served(), game->CurrentHome->Screen()) << "the hand must not point from the shop";
}

TEST_F(BattlePassAtHome, TutorialTipsFollowEachOther) {
    const BattlePassScreen* screen = OpenForNewcomers();
    ASSERT_TRUE(screen);
    // A reference into the save, so it follows each step without being read again. The numbers go
    // from 0 over 1 and 2 to the finished tutorial: first the free reward, then the bar with the
    // rules, at last the premium reward.
    const int& step = Passes()[0].LastCompletedTutorialStep;
    const auto* firstBlock = screen->Object().GetBelow<BattlePassLevelBlock>();
    Tap(screen->Object().GetBelow<Engine::ScrollView>()->Object());
    EXPECT_EQ(step, 0) << "only a touch on the explained part may end the step";
    Tap(firstBlock->freeReward->ClaimButton());
    Play(1);
    EXPECT_EQ(step, 1);
    Tap(*screen->Object().FindDescendant("Bar"));
    EXPECT_EQ(step, 1) << "the second step must last until the player has read the rules";
    game->ui.HideActiveFrame("BattlePassInstructionWindow");
    Play(1);
    EXPECT_EQ(step, 2);
    Tap(*screen->Object().FindDescendant("closeButton"));
    ASSERT_FALSE(screen->IsActive());
    EXPECT_EQ(step, 2) << "the tutorial must go on at the same step the next time";
    // Another present has become available during the tip about the golden pass. The tip covers
    // the screen, but it must leave the button of this present free.
    auto& second = Passes()[0].LevelProgress[1];
    second.CurrentProgress = 100; // since the last visit
    ASSERT_TRUE(OpenScreen());
    Tap(screen->Object().GetAllBelow<BattlePassLevelBlock>()[1]->freeReward->ClaimButton());
    EXPECT_TRUE(second.FreeRewardClaimed) << "players who buy nothing must still get their presents";
    // The touch on the premium reward opens the offer and ends the tutorial even if the player
    // declines.
    Tap(firstBlock->premiumReward->Object());
    EXPECT_TRUE(game->ui.FindActiveFrame("BattlePassBuyPremiumWindow"));
    EXPECT_EQ(step, BattlePassTutorialController::Finished);
    CloseOffer();
    EXPECT_TRUE(screen->IsActive());
}

// The present lies far down the list, where the last tip keeps the screen covered and the list in
// its place. The tip has to end, or the player could not get to it.
TEST_F(BattlePassAtHome, PresentsOutOfSightEndTheLastTip) {
    const BattlePassScreen* screen = OpenForNewcomers();
    ASSERT_TRUE(screen);
    Tap(*screen->Object().FindDescendant("closeButton"));
    auto& pass = Passes()[0];
    pass.LastCompletedTutorialStep = 2;
    constexpr int newest = 5;
    // The levels 0 to 5 are completed, and the rewards of 0 to 4 are taken. The only free present
    // left is the newest one.
    for (int level = 0; level <= newest; ++level) {
        pass.LevelProgress[level].CurrentProgress = 100;
        pass.LevelProgress[level].FreeRewardClaimed = level < newest;
    }
    ASSERT_TRUE(OpenScreen());
    Play(5);
    Tap(screen->Object().GetAllBelow<BattlePassLevelBlock>()[newest]->freeReward->ClaimButton());
    EXPECT_TRUE(pass.LevelProgress[newest].FreeRewardClaimed) << "the player must be able to reach the present";
}

TEST_F(BattlePassAtHome, ScreenStaysDarkBetweenTutorialTips) {
    const BattlePassScreen* screen = OpenForNewcomers();
    ASSERT_TRUE(screen);
    Tap(screen->Object().GetBelow<BattlePassLevelBlock>()->freeReward->ClaimButton());
    Play(1);
    const int& step = Passes()[0].LastCompletedTutorialStep;
    ASSERT_EQ(step, 1);
    const auto* tips = screen->Object().GetBelow<Tips>();
    // The touch is near the corner, away from the bar. It is started without waiting, so that the
    // frames in which one tip gives way to the next can be watched.
    app.scenes.routines.Start([] { return Engine::Hand::Tap({10, 10}); });
    // Checked frame by frame, since a gap of a single bright frame would go unnoticed if only the
    // end of the second were looked at.
    for (int frame = 0; frame < 60; ++frame) {
        Play(1.0 / 60);
        ASSERT_TRUE(tips->IsShown()) << frame;
    }
    EXPECT_EQ(step, 2);
}

TEST_F(BattlePassAtHome, FirstRewardCannotBeScrolledAway) {
    const BattlePassScreen* screen = OpenForNewcomers();
    ASSERT_TRUE(screen);
    Play(2);
    const auto& reward = *screen->Object().GetBelow<BattlePassLevelBlock>()->freeReward;
    const auto place = Engine::Hand::PlaceOf(reward.ClaimButton());
    ASSERT_TRUE(place);
    // Swipes over 40% of the screen's height in both directions. A list that is at its start could
    // not move one way in any case, so one direction alone would prove little.
    for (const float distance : {0.4f, -0.4f}) {
        const Base::Vector2 to = *place + Base::Vector2(0, distance * app.screen.Size().y);
        app.scenes.routines.Start([=] { return Engine::Hand::Swipe(*place, to); });
        Play(2);
        EXPECT_EQ(Engine::Hand::PlaceOf(reward.ClaimButton()), place)
            << "the list must not move until the reward is taken";
    }
}

/// After declining the offer, the player is back at home. In a level the lives window stays open, since the player
/// needs lives.
TEST_F(BattlePassAtHome, OfferReplacesTheLivesWindowAtHome) {
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    const auto* window = game->ui.FindActiveFrame("LivesWindow");
    ASSERT_TRUE(window);
    auto* item = window->Object().GetBelow<BattlePassActivatePremiumItem>();
    ASSERT_TRUE(item);
    item->OnActivateButtonPressed.Raise();
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("BattlePassBuyPremiumWindow"));
    Touch("closeButton");
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served());
}

TEST_F(BattlePassAtHome, LevelsOfferNoPassWhoseMonthIsOver) {
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    // Opens and closes the bank on each call, because the items in it are chosen when it opens.
    const auto isOffered = [this] {
        game->match3.ShowBank(1000000, [] {});
        Play(1);
        const auto* bank = game->ui.Windows->Served();
        const bool result = bank && bank->Object().GetBelow<BattlePassActivatePremiumItem>();
        game->ui.Windows->Hide();
        Play(1);
        return result;
    };
    EXPECT_TRUE(isOffered());
    // From December 22 this leads to January 31. The player is still in a level, so no return home
    // has replaced the old pass, and its end must be noticed from the clock alone.
    PassDays(40);
    EXPECT_FALSE(isOffered()) << "the player could not reach any more steps of it";
}

/// The offer has the rewards that come with the pass, but none that end with the month.
TEST_F(BattlePassAtHome, LastChanceIsOfferedOnlyWithRewardsToWin) {
    // A single point doesn't complete level 1, which needs 3, but it shows that the player has
    // taken part in the pass.
    Passes()[0].LevelProgress[1].CurrentProgress = 1;
    PassDays(200);
    game->CurrentHome->Enter(GameState::Match3);
    Play(1);
    Touch("acceptButton");
    Play(1);
    const auto* offer = game->ui.FindActiveFrame("BattlePassBuyPremiumLastChance");
    ASSERT_TRUE(offer);
    EXPECT_GT(offer->Object().GetBelow<PrizeView>()->Object().Parent()->LocalScale().x, 1)
        << "a few prizes must be larger, so that they fill their place";
    Touch("Touch"); // on the first prize
    Play(1);
    EXPECT_TRUE(offer->Object().GetBelow<RewardListTooltip>()->Visible()) << "a touch must explain a prize";
    Touch("acceptButton");
    Play(5);
    Touch("continueButton");
    Play(1);
    const auto* benefits = game->ui.FindActiveFrame("BattlePassPremiumActivateWindow");
    ASSERT_TRUE(benefits);
    EXPECT_TRUE(benefits->Object().FindDescendant("Box")->IsActive());
    EXPECT_FALSE(benefits->Object().FindDescendant("Lives")->IsActive()) << "this advantage ends with the pass";
    // The benefits are shown one after another, so the button is touched only when there has been
    // time for them.
    Play(6);
    Touch("acceptButton");
    Play(0.5);
    EXPECT_FALSE(game->ui.IsCovered()) << "the player must see how the coins of the pack are counted";
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("BattlePassClaimAllRewardsWindow")) << "the next window must show all rewards";
}

TEST_F(BattlePassAtHome, RemainingRewardsArePaidAtTheEnd) {
    Passes()[0].LevelProgress[0].CurrentProgress = 100;
    const int coins = game->currencies.GetHardCurrency();
    PassDays(200); // in July
    game->CurrentHome->Enter(GameState::Match3);
    Play(1);
    const auto* ended = game->ui.FindActiveFrame("BattlePassEndedWindow");
    ASSERT_TRUE(ended);
    EXPECT_THAT(ended->Object().FindDescendant("description")->Get<Engine::Text>()->GetText(),
                testing::HasSubstr(Engine::Translate("battlepass.name.jungle")))
        << "the window must name the pass that begins now";
    // Goes through the windows at the end of the pass whatever their number: a button that isn't
    // there is skipped. The comma keeps the waiting inside the loop, so each window has time to
    // open.
    for (const char* button : {"acceptButton", "closeButton", "Dim", "Dim"}) TryTouch(button), Play(8);
    ASSERT_EQ(Passes().size(), 2u);
    EXPECT_TRUE(Passes()[0].Disposed);
    EXPECT_EQ(Passes()[1].InstanceId, 2);
    // A lower bound, since further coins may come in on the way through these windows.
    EXPECT_GE(game->currencies.GetHardCurrency(), coins + 20);
}

TEST_F(BattlePassAtHome, CoinsOfTheBankAreReportedSeparately) {
    auto& passes = *game->features.FindFeature<BattlePassFeatureController>();
    passes.UnlockLevel_ByCheats(3);
    EXPECT_GE(Passes()[0].LevelProgress[3].CurrentProgress, 3);
    // With the golden pass active and its window already shown, no congratulation stands between
    // the return home and the final payment.
    Passes()[0].IsPremiumActive = Passes()[0].IsPremiumActivateWindowShown = true;
    Passes()[0].BankGold = 300;
    std::map<std::string, std::string> received;
    const auto listening =
        game->consumables.Changed.Subscribe([&](auto& change) { received[change.Reason] += change.FreeReceived; });
    PassDays(200);
    game->CurrentHome->Enter(GameState::Match3);
    Play(1);
    Touch("acceptButton");
    Play(1);
    EXPECT_THAT(received["BattlePassBank"], testing::HasSubstr("300"));
    EXPECT_TRUE(received.contains("BattlePass"));
}

TEST_F(BattlePassAtHome, FullBankTakesNoMoreKeys) {
    // Enough for any level, so new points can only go to the bank.
    for (auto& level : Passes()[0].LevelProgress) level.CurrentProgress = 1000;
    auto& passes = *game->features.FindFeature<BattlePassFeatureController>();
    // Declared outside the lambda because the animation may finish only during Play(5), long after
    // the lambda has returned. The completion writes to this variable then.
    bool hasEnded = false;
    const auto doKeysFlyAfterWin = [&] {
        hasEnded = false;
        passes.CompleteMatch3(true, 1);
        // If there is nothing to show, the completion is called before this returns, so hasEnded
        // is true at once. If keys fly, it is still false here.
        passes.PlayEndLevelAnimation(Engine::Completion<>([&] { hasEnded = true; }));
        return !hasEnded;
    };
    EXPECT_TRUE(doKeysFlyAfterWin());
    Play(5);
    Passes()[0].BankGold = BattlePassFeatureConfig::Instance()->GetConfigForDate(game->now())->BankGoldLimit;
    EXPECT_FALSE(doKeysFlyAfterWin());
}

TEST_F(BattlePassAtHome, LastCoinOfAFullBankIsShown) {
    auto& save = Passes()[0];
    save.FirstTimeRewardsTreeShown = true;
    save.LastCompletedTutorialStep = BattlePassTutorialController::Finished;
    for (auto& level : save.LevelProgress) level.CurrentProgress = level.LastPresentedProgress = 100;
    const auto& config = *BattlePassFeatureConfig::Instance()->GetConfigForDate(game->now());
    save.BankGold = config.BankGoldLimit;
    // One step of the bank less than its limit counts as presented. If a step were 100 coins for
    // 10 points and the limit 1000 coins, 90 points would be stored now and 100 expected at the
    // end. The screen must present this last step although the bank takes no more points.
    save.LastPresentedBankKeys = (config.BankGoldLimit / config.BonusGoldAmount - 1) * config.PointsForBankGold;
    ASSERT_TRUE(OpenScreen());
    Play(8);
    EXPECT_EQ(save.LastPresentedBankKeys, config.BankGoldLimit / config.BonusGoldAmount * config.PointsForBankGold);
}

TEST_F(BattlePassAtHome, PlayerIsRemindedOfCoinsInTheBank) {
    // With all rewards of levels taken, the bank is the only reason left for a reminder.
    for (auto& level : Passes()[0].LevelProgress) level.FreeRewardClaimed = level.PremiumRewardClaimed = true;
    const auto isReminded = [this] {
        // Notifications are planned when the app goes into the background, so the pause comes
        // before the list is read.
        app.Pause();
        const auto& scheduled = Modules::General::SystemNotifications::Instance().Scheduled;
        const auto& notifications =
            BattlePassFeatureConfig::Instance()->GetConfigForDate(game->now())->PushNotifications;
        return std::ranges::count(scheduled, notifications.ClaimRewardsPush.NotificationKey,
                                  &Modules::General::NotificationData::notificationId) > 0;
    };
    Passes()[0].IsPremiumActive = true;
    Passes()[0].BankGold = 300;
    EXPECT_FALSE(isReminded()) << "there must be no notification while the bank still grows";
    Passes()[0].Closed = true;
    EXPECT_TRUE(isReminded());
}

TEST_F(BattlePassAtHome, ContinuesWithANewerSaveFromTheServer) {
    Passes()[0].IsPremiumActive = true;
    ASSERT_TRUE(OpenScreen());
    // Loads the same contents again, but as new objects. The open screen still refers to the old
    // records and must close, and a new one must read the new records, which the changed progress
    // and the kept golden pass check.
    ASSERT_TRUE(game->storage.ParseJson(game->storage.FormatJson())); // replaces all records of the save
    Play(1);
    EXPECT_FALSE(Window<BattlePassScreen>("BattlePassScreen"));
    ASSERT_EQ(Passes().size(), 1u);
    Passes()[0].LevelProgress[0].CurrentProgress = 3;
    ASSERT_TRUE(OpenScreen());
    EXPECT_TRUE(Passes()[0].IsPremiumActive);
}

/// The server may send configs without the pass for some time.
TEST_F(BattlePassAtHome, PassWaitsForItsConfig) {
    Passes()[0].IsPremiumActive = true;
    Passes()[0].LevelProgress[0].CurrentProgress = 3;
    auto& config = Changeable<BattlePassFeatureConfig>();
    // The definitions are put back before the first ASSERT, which could otherwise end the test
    // while the config is still empty. Without a config the stored pass must neither be disposed
    // nor replaced by a second one.
    const auto definitions = std::exchange(config.Data.BattlePassConfigs, {});
    game->storage.StorageLoaded.Raise("");
    EXPECT_FALSE(Passes()[0].Disposed);
    config.Data.BattlePassConfigs = definitions;
    game->storage.StorageLoaded.Raise("");
    ASSERT_EQ(Passes().size(), 1u);
    EXPECT_TRUE(Passes()[0].IsPremiumActive);
    EXPECT_TRUE(OpenScreen()) << "the pass must go on when its config is back";
}

/// A pass may last some hours longer than its month. It must not take the place of the next month's pass.
TEST_F(BattlePassAtHome, LateEndOfAPassDoesNotShortenTheNext) {
    auto& config = Changeable<BattlePassFeatureConfig>();
    const auto definitions = config.Data.BattlePassConfigs;
    // Two copies of one definition become the passes of June and July. June's lasts 120 minutes
    // into July, so at 1:00 on July 1 both windows contain the time, and June's, which began
    // earlier, must win.
    auto& passes = config.Data.BattlePassConfigs = {definitions.back(), definitions.back()};
    passes[0].MonthNumber = 6;
    passes[0].EventDateConfig.EndMonthMinutesOffset = 120;
    passes[1].MonthNumber = 7;
    SetClock(Base::DateTime(2027, 7, 1, 1));
    Passes().clear();
    game->storage.StorageLoaded.Raise("");
    ASSERT_EQ(Passes().size(), 1u);
    EXPECT_TRUE(Passes()[0].ConfigId.ends_with("_6"));
    // June's pass is over early, while its window still lasts until 2:00. Loading the save again
    // must not start a second record for the same month.
    Passes()[0].Disposed = true;
    Passes()[0].EndDate = game->now();
    game->storage.StorageLoaded.Raise("");
    EXPECT_EQ(Passes().size(), 1u) << "June's pass must not begin again";
    // A tenth of a day is 2 hours and 24 minutes, which leads from 1:00 to 3:24, past the end of
    // June's pass.
    PassDays(0.1);
    Play(1); // the player stays at home
    ASSERT_EQ(Passes().size(), 2u);
    EXPECT_TRUE(Passes()[1].ConfigId.ends_with("_7"));
    config.Data.BattlePassConfigs = definitions;
}

TEST_F(BattlePassAtHome, EachMonthKeepsItsPassWhateverTheClockShows) {
    // Saves, moves the clock and starts the game again, as when the player closes it and returns.
    // References into the list of passes don't outlast this, so the key of December's pass is kept
    // as a copy.
    const auto comeBackAfter = [this](double days) {
        game->storage.Save();
        PassDays(days);
        Open();
        ComeHome();
        DeclineAll();
    };
    // Finds the one pass that isn't disposed. It dereferences the result without a check, so it
    // needs a pass to be running.
    const auto running = [this]() -> const BattlePassSave& {
        return *std::ranges::find_if(Passes(), [](auto& pass) { return !pass.Disposed; });
    };
    const auto buy = [this] { game->rewards.ApplyReward({"BattlePass", "Premium", 1}, "", false); };
    const std::string december = running().Key();
    const int lives = game->lives.MaxLivesCount();
    comeBackAfter(30);
    EXPECT_NE(running().Key(), december);
    buy();
    // The January pass was bought, and now the clock goes back. December's pass must be found
    // again as it was, unpaid, and the three extra lives of January's must not be kept.
    comeBackAfter(-30);
    EXPECT_EQ(running().Key(), december);
    EXPECT_FALSE(running().IsPremiumActive) << "each month's pass must be bought separately";
    EXPECT_EQ(game->lives.MaxLivesCount(), lives);
    buy();
    // Half a day and ten days back still lie in December, 20,000 days back is some 55 years
    // earlier, and 30 days ahead is January. After each trip there and back, the same December
    // pass must run with its purchase and its lives.
    for (const double days : {-0.5, -10.0, -20'000.0, 30.0}) {
        SCOPED_TRACE(testing::Message() << "the clock was wrong by " << days << " days");
        comeBackAfter(days);
        comeBackAfter(-days);
        EXPECT_EQ(running().Key(), december);
        EXPECT_TRUE(running().IsPremiumActive && !running().Closed);
        EXPECT_EQ(game->lives.MaxLivesCount(), lives + 3);
    }
    comeBackAfter(30);
    EXPECT_TRUE(running().Key() != december && running().IsPremiumActive)
        << "the bought pass of the month must be found again";
    // December, January and one for the date 55 years back make three. The trips within December
    // and the second one to January must reuse what is there.
    EXPECT_LE(Passes().size(), 3u) << "only one more pass may be created for the wrong date";
}

TEST_F(BattlePassAtHome, Pictures) {
    TakePictures({{"keys",
                   [this] {
                       // Five levels are full and the sixth has only some points, so the picture
                       // shows finished and unfinished levels side by side. The first entries
                       // change the save, and the one that opens the screen comes after them
                       // because the screen reads the save then.
                       for (int i = 0; i < 6; ++i)
                           Passes()[0].LevelProgress[std::size_t(i)].CurrentProgress = i < 5 ? 9 : 2;
                       Passes()[0].LevelProgress[0].FreeRewardClaimed = true;
                       Passes()[0].LastCompletedTutorialStep = BattlePassTutorialController::Finished;
                   }},
                  {"end",
                   [this] {
                       for (auto& level : Passes()[0].LevelProgress) level.CurrentProgress = 100;
                       Passes()[0].BankGold = 300;
                   }},
                  {"lastTip", [this] { Passes()[0].LastCompletedTutorialStep = 2; }},
                  {"screen", [this] { OpenScreen(); }},
                  {"shop", [this] { OpenOfferInShop(); }},
                  {"season", [] { BattlePassSkinChangerManager::Instance().SwitchSkin(); }},
                  {"buy", [this] { Window<BattlePassScreen>("BattlePassScreen")->OnBuy(); }},
                  {"bought",
                   [this] {
                       // Opened directly, without a purchase, so the picture doesn't depend on the
                       // store or on the way through the shop.
                       BattlePassPremiumActivateWindow::Open(
                           game->ui, "BattlePassPremiumActivateWindow", "Winter walk", "",
                           [](auto& window) { window.SetLives(8); }, [] {});
                   }},
                  {"close", [this] { CloseWindows(); }}});
}

TEST_F(BattlePassAtHome, LocksBreakVisiblyAfterAPurchase) {
    const int lives = game->lives.MaxLivesCount();
    BattlePassScreen* opened = OpenScreen();
    ASSERT_TRUE(opened);
    // Searches for the screen on each call, since it closes and opens again during this test.
    // While it isn't open, nothing counts as locked.
    const auto isLocked = [this] {
        const auto* screen = Window<BattlePassScreen>("BattlePassScreen");
        const auto* block = screen ? screen->Object().GetBelow<BattlePassLevelBlock>() : nullptr;
        return block && block->premiumReward->Object().FindDescendant("Lock")->IsActive();
    };
    opened->OnBuy();
    Play(1);
    Touch("acceptButton");
    Play(5);
    Touch("continueButton");
    Play(8); // until all that was bought has been shown
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing()) << "other windows must wait until the rewards are shown";
    Touch("acceptButton");
    int lockedTenths = 0; // in tenths of a second
    // A hundred steps of 0.1 seconds, with a touch once in ten steps to move the reward window on.
    // Each touch takes another second of game time, so the loop covers more than ten seconds.
    for (int i = 0; i < 100; ++i) {
        const auto* rewardWindow = game->ui.FindActiveFrame("BattlePassRewardWindow");
        if (rewardWindow && i % 10 == 0) Tap(rewardWindow->Object());
        Play(0.1);
        // The higher number of lives tells that the pass is active. Only locks that are still seen
        // after that count, as those before the purchase prove nothing about the animation.
        if (game->lives.MaxLivesCount() > lives && isLocked()) ++lockedTenths;
    }
    // More than half a second of visible locks. If the screen opened with its locks already
    // removed, the count would stay 0.
    EXPECT_GT(lockedTenths, 5);
    EXPECT_FALSE(isLocked());
    ASSERT_EQ(game->lives.MaxLivesCount(), lives + 3);
    // The extra lives belong to the pass, so they must go when the pass ends. The player doesn't
    // come home from a level for this: one second at home is enough.
    PassDays(200);
    Play(1);
    EXPECT_EQ(game->lives.MaxLivesCount(), lives);
}

// A game in which the pass shares the chain of windows at home with other features. In contrast to
// the fixture above, the windows stay open after coming home, so the tests begin at the first
// invitation.
struct PassBetweenInvitations : GameWithFeatures {
    PassBetweenInvitations()
        : GameWithFeatures({"BattlePassFeatureConfig", "LeaderboardsConfig", "MoneyBoxConfig"}, 3) {
        SetClock(Base::DateTime(2026, 12, 22, 9));
        game->progress.SetLevelNumber(50);
        ComeHome();
    }
    bool IsOpen(const char* window) const { return game->ui.FindActiveFrame(window); }
};

/// An invitation has led the player to the next level, for which they have no lives.
TEST_F(PassBetweenInvitations, IsCelebratedBeforeTheNextOne) {
    ASSERT_TRUE(IsOpen("KingsCupStartWindow"));
    // Without lives the level can't start, and the lives window appears, from which the pass is
    // bought. This leaves the chain of invitations in the middle.
    game->lives.FillLivesCount(0);
    Touch("playButton"); // accepts the invitation
    Play(2);
    Touch("playButton"); // in the window before the level
    Play(1);
    ASSERT_TRUE(IsOpen("LivesWindow"));
    Touch("Buy");
    Play(1);
    Touch("acceptButton");
    Play(4);
    Touch("continueButton"); // closes the message about the purchase
    Play(2);
    EXPECT_TRUE(IsOpen("BattlePassPremiumActivateWindow"));
    AcceptAll();
    Touch("closeButton"); // closes the pass
    Play(1);
    // The congratulation and the pass come first, then the hand at the button of the pass. Only
    // when the hand has been followed may the next invitation appear.
    FollowHands(); // to the button of the pass
    Play(1);
    EXPECT_TRUE(IsOpen("MoneyBoxMainWindow"));
}

/// The month ends while a hand points at the new pass.
TEST_F(PassBetweenInvitations, EndsBeforeTheNextOne) {
    ASSERT_TRUE(IsOpen("KingsCupStartWindow"));
    Touch("closeButton");
    Play(3);
    // From December 22 this leads to January 1, just after the month. The touch on the button must
    // then show that the pass has ended instead of opening its screen.
    PassDays(10);
    Touch("BattlePassWidget(Clone)");
    Play(1);
    ASSERT_TRUE(IsOpen("BattlePassEndedWindow"));
    Touch("acceptButton");
    Play(3);
    EXPECT_TRUE(IsOpen("BattlePassClaimAllRewardsWindow"));
    // Closes the window with the rewards. The new pass of January has begun by then, and its hand
    // takes its turn before the remaining invitation.
    Touch("Dim");
    Play(8);
    EXPECT_FALSE(IsOpen("MoneyBoxMainWindow")) << "the hand must point at the next pass first";
    FollowHands();
    Play(1);
    EXPECT_TRUE(IsOpen("MoneyBoxMainWindow"));
}

} // namespace
