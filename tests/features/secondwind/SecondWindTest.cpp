/*
 * Checks an offer that is shown to players who run out of moves or lives, from its opening hours
 * to what the player gets for the money. In a level the purchase gives free moves and boosters
 * along with coins. If those moves can't be used any more, their value is paid in coins instead,
 * and exactly once. The tests compare the coins before and after a late payment, a killed game and
 * a level that goes on.
 */
#include "features/secondwind/SecondWind.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/shop/Shop.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "features/secondwind/SecondWindItem.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"

using namespace Dodi;
using Base::DateTime;

namespace {

TEST(AvailableTime, WeeksLastFromMondayToSunday) {
    // Day 0 is Sunday, and the time is open from 10:00 for 60 minutes. The end is a little
    // generous: 11:00:01 is still open and 11:00:02 is not. On Monday, June 1, the Sunday that
    // counts is the one ahead, June 7, not the day before.
    const AvailableTimeInfo sundays{false, 0, 10, 60};
    const struct {
        DateTime now;
        bool isOpen;
    } moments[] = {{{2026, 6, 1, 10}, false}, // a Monday, before the Sunday of its week
                   {{2026, 6, 7, 9, 59}, false},
                   {{2026, 6, 7, 10}, true},
                   {{2026, 6, 7, 11, 0, 1}, true},
                   {{2026, 6, 7, 11, 0, 2}, false}};
    for (const auto& [now, isOpen] : moments) EXPECT_EQ(sundays.IsOpen(now), isOpen) << now.ToText();
}

struct SecondWind : GameWithFeatures {
    SecondWind() : GameWithFeatures({"SecondWindFeatureConfig"}) {
        game->progress.SetLevelNumber(20);
        SetClock(DateTime(2026, 6, 5, 13)); // a Friday
        ComeHome();
    }
    // Returns null while the offer isn't on the screen, so the tests also use it to ask whether
    // the offer is shown.
    SecondWindFeatureUIItem* Item() { return game->ui.Object().GetBelow<SecondWindFeatureUIItem>(); }
    // Goes through the whole purchase, including the message after it. Only the touch on
    // "continueButton" lets the level go on and uses the moves, so a test of an interrupted
    // purchase has to stop before it.
    void Buy() {
        Play(1); // until the window is open
        Touch("Buy");
        Play(4);
        Touch("continueButton");
        Play(0.5);
    }
    /// Coins that come with the moves.
    static int Coins() {
        return SecondWindFeatureConfig::Instance()->outOfMoves.rewards.front().PurchasableRewardInfos.front().Amount;
    }
    void LoseLives() {
        while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
        Touch("Lives");
        Play(0.5);
    }
};

TEST_F(SecondWind, LevelContinues) {
    bool isGoingOn = false;
    ShowOutOfMoves([&] { isGoingOn = true; });
    ASSERT_TRUE(Item());
    Buy();
    EXPECT_TRUE(isGoingOn);
    // The bought moves appear as a lot with the price 0. Taking it once brings back a lot that
    // costs coins.
    const auto lot = game->match3.GetCurrentAdditionalStepsLot();
    EXPECT_EQ(lot.Price, 0);
    EXPECT_EQ(lot.StepsNumber, 10);
    EXPECT_EQ(lot.Boosters.size(), 2u);
    EXPECT_TRUE(game->match3.BuyCurrentAdditionalStepsLot());
    EXPECT_GT(game->match3.GetCurrentAdditionalStepsLot().Price, 0) << "the moves must be free only once";
}

TEST_F(SecondWind, LatePaymentAfterTheLevelPaysItsValueInCoins) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    ShowOutOfMoves({});
    // The ordinary lot is read before the purchase, because it sets the value of a move. If it
    // sold 5 moves for 900 coins, the ten moves of the offer would be worth 10 * 900 / 5 = 1800.
    const auto lot = game->match3.GetCurrentAdditionalStepsLot();
    Buy();
    const int coins = game->currencies.GetHardCurrency();
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + Coins() + 10 * lot.Price / lot.StepsNumber);
}

/// The game is killed after the payment, while the message about it hides the moves. The player must get their value in
/// coins.
TEST_F(SecondWind, ValueIsPaidIfTheGameIsKilledBeforeTheLevelContinues) {
    ShowOutOfMoves({});
    const auto lot = game->match3.GetCurrentAdditionalStepsLot();
    const int coins = game->currencies.GetHardCurrency(), worth = 10 * lot.Price / lot.StepsNumber;
    Play(1); // until the window is open
    Touch("Buy");
    Play(4);
    // The payment is complete but the message still waits for the player. Only the coins of the
    // offer may arrive now, since the moves can still be used.
    game->shop.purchases.FinishPendingPurchases();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + Coins())
        << "the value must not be paid while the level can go on";
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + Coins() + worth);
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + Coins() + worth) << "the value must be paid only once";
    // This time the purchase runs to its end and the level takes the moves. The kill afterwards
    // must add nothing beyond the coins of the second offer.
    ShowOutOfMoves({});
    Buy();
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2 * Coins() + worth) << "used moves must not be paid";
}

/// Moves that are bought after the player has given up the level would be lost.
TEST_F(SecondWind, CannotBeBoughtWhileTheWindowLeaves) {
    ShowOutOfMoves({});
    Play(1);
    const auto& window = Item()->Object().GetAbove<Puzzle::Match3::UIWindowControlBase>()->Object();
    // The second tap comes 0.1 seconds after the first, while the window is on its way out and the
    // button can still be hit. The purchase must not begin.
    for (const char* name : {"closeButton", "Buy"}) {
        const auto place = Engine::Hand::PlaceOf(*window.FindDescendant(name));
        ASSERT_TRUE(place) << name;
        const auto tap = app.scenes.routines.Start([place] { return Engine::Hand::Tap(*place); });
        Play(0.1);
    }
    EXPECT_FALSE(game->bank.Activity.IsPurchaseInProgress());
    Play(0.5);
    EXPECT_FALSE(Item());
}

TEST_F(SecondWind, PlayersWithoutLivesGetSome) {
    Touch("Lives");
    Play(0.5);
    EXPECT_FALSE(Item()) << "the offer must not be shown to players with lives";
    CloseWindows();
    // The window for lives shows the offer only when none are left, so all are taken away before
    // it is opened again.
    LoseLives();
    ASSERT_TRUE(Item());
    Buy();
    EXPECT_TRUE(game->lives.IsInfinityLives());
    EXPECT_FALSE(game->ui.Windows->Served());
}

TEST_F(SecondWind, EndsAtItsTime) {
    ShowOutOfMoves({});
    ASSERT_TRUE(Item());
    EXPECT_EQ(Save<SecondWindStorage>().outOfMoves.end, DateTime(2026, 6, 8)); // 60 hours after noon
    // The offer has 59 hours left at 13:00 on Friday, and 2.6 days are 62.4 hours. The item must
    // then disappear from the open window by itself, while the id of the offer stays in the save.
    PassDays(2.6);
    Play(1.1);
    EXPECT_FALSE(Item());
    EXPECT_EQ(Save<SecondWindStorage>().outOfMoves.id, 1);
}

TEST_F(SecondWind, Pictures) {
    TakePictures({{"lose", [this] { LoseLives(); }}});
}

} // namespace
