/*
 * Checks how offers appear, sell, pause and end: chains of packs, offers for the player's
 * situation, single offers, bank offers and purchases that are paid late. Each fixture names its
 * config, and tests move the clock and come home to let offers begin or end. Purchases go through
 * the store, whose Answer decides how the next ones turn out, while PayDeferred() settles those
 * left waiting. Saved state, coins and visible frames are then compared. Open() starts the game
 * again, so anything taken from the old one has to be asked for anew.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/ContextOffers.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "features/offers/OffersController.h"
#include "features/offers/OffersScreen.h"
#include "features/offers/SingleOffers.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/LevelWindows.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankScreen.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/PriceButton.h"
#include "ui/shop/SingleOfferViews.h"
#include "ui/states/GameStateManager.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Counter.h"

#include <set>

using namespace Dodi;
using Base::DateTime;

namespace {

struct Offers : GameWithFeatures {
    explicit Offers(const char* config) : GameWithFeatures({config}) { game->progress.SetLevelNumber(30); }

    void ComeHomeAt(DateTime time) {
        SetClock(time);
        // Gives the game a moment at the new time before the home screen is entered.
        Play(0.1);
        ComeHome();
    }
    /// Buys or takes the next pack of a screen, up to its animation. Locked packs do not react.
    void BeginToTakePack(const char* screen) {
        // Raises the click on all price buttons instead of touching one. This also reaches a card
        // outside of the screen, and the locked ones sort themselves out.
        for (auto* button : game->ui.FindActiveFrame(screen)->Object().GetAllBelow<PriceButton>())
            button->Button().Clicked.Raise();
        Play(5);
        // Not each pack brings up a window with this button, so a missing one is no failure.
        TryTouch("continueButton");
    }
    void TakePack(const char* screen) {
        // Waits for the animation, after which the screen shows the next pack or has closed.
        BeginToTakePack(screen);
        Play(4);
    }
    template <class T>
    std::size_t CountOf() {
        // Searches below the root of the whole UI, so widgets at home and items in windows are
        // counted together.
        return game->ui.Object().GetAllBelow<T>().size();
    }
};

// --- offers with several packs, one after the other

const DateTime Sunday(2026, 6, 7, 10);

struct CascadeOffers : Offers {
    CascadeOffers() : Offers("OffersRemoteConfig") { ComeHomeAt(Sunday); }
    // Asked for on each use instead of being kept, because several tests open the game again in
    // between.
    OfferStateStorage& State() { return Save<OfferStateStorage>(); }
    OffersScreen* Screen() { return Window<OffersScreen>("OffersScreen"); }
    void TakeNext() { TakePack("OffersScreen"); }
};

TEST_F(CascadeOffers, EachPackLeadsToTheNext) {
    ASSERT_TRUE(Screen());
    EXPECT_EQ(Screen()->Object().GetAllBelow<OfferCard>().size(), 3u)
        << "three cards must exist, one of them outside of the screen";
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 1);
    EXPECT_TRUE(game->lives.IsInfinityLives());
    // Read after the first pack, so that the 1800 coins below belong to the second alone.
    const int coins = game->currencies.GetHardCurrency();
    game->shop.store.Answer = PurchaseItemResultCode::Canceled;
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 1) << "a cancelled purchase must not lead to the next pack";
    game->shop.store.Answer = PurchaseItemResultCode::Ok;
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1800);

    Open();
    // The start may have shown the screen already; only otherwise does the player have to come
    // home.
    if (!Screen()) ComeHome();
    ASSERT_TRUE(Screen()) << "the offer must go on after a restart";
    // Two packs are taken by now, so these three make five, the whole chain.
    for (int pack = 0; pack < 3; ++pack) TakeNext();
    EXPECT_FALSE(Screen()) << "the screen must close after the last pack";
    // After the last pack the step goes back to 0 and the id has moved on, ready for another
    // offer.
    EXPECT_EQ(State().OfferUniqueId, 1);
    EXPECT_EQ(State().CurrentStep, 0);
}

TEST_F(CascadeOffers, CardsSlideOutAndBack) {
    ASSERT_TRUE(Screen());
    // Lets the screen finish opening, so that its own movement does not mix with the card's.
    Play(2);
    const auto& card = *Screen()->Object().GetBelow<OfferCard>();
    const auto& body = *card.Object().FindChild("Body");
    card.SlideOut();
    Play(0.5);
    EXPECT_GT(body.LocalPosition().x, 1370) << "the card must leave the screen, also on a tablet";
    card.SlideIn();
    Play(1);
    EXPECT_FLOAT_EQ(body.LocalPosition().x, 0);
}

TEST_F(CascadeOffers, ScreenClosesWhenSwitchedOff) {
    ASSERT_TRUE(Screen());
    auto& buyButton = *Screen()->Object().GetAllBelow<PriceButton>().front();
    // The button was looked up before this, while the screen was surely there. The click then
    // comes in without a frame in between, and must not take the pack: the step stays 0.
    game->features.FindFeature<CascadeOffersController>()->TryDeactivate({}, true);
    buyButton.Button().Clicked.Raise(); // while the screen disappears
    Play(2);
    EXPECT_FALSE(Screen());
    EXPECT_EQ(State().CurrentStep, 0);
}

TEST_F(CascadeOffers, ScreenDoesNotReturnAfterTheEndOfItsOffer) {
    ASSERT_TRUE(Screen());
    // A window out of the queue pushes the offer aside for a while, and hiding it would normally
    // bring the offer back. The offer is reset in between, so there is nothing left to return to.
    game->ui.Windows->Show("QuitGameWindow", ShowingQueueType::OutOfQueue);
    Play(1);
    ASSERT_FALSE(Screen());
    game->features.FindFeature<CascadeOffersController>()->ResetOffer();
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(Screen()) << "nothing on the screen would react any more";
}

TEST_F(CascadeOffers, PackWithALatePaymentIsNotSoldTwice) {
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    for (int touch = 0; touch < 2; ++touch) TakeNext(); // the second tap must not order the pack again
    ASSERT_TRUE(Screen());
    EXPECT_EQ(State().CurrentStep, 1);
    // Delivers the pack that was ordered above. Until now the step has stayed at 1, because an
    // unpaid order must not unlock the next pack.
    game->shop.store.PayDeferred();
    Play(1);
    EXPECT_EQ(State().CurrentStep, 2);
    // 1800 coins, not 3600, although the pack was tapped twice.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1800);
    EXPECT_FALSE(Screen()) << "the screen must close, since it still offers the paid pack";
}

TEST_F(CascadeOffers, NextPackFollowsALatePaymentWhileTheScreenIsOpen) {
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    // TakeNext() would also press the button of the message. Here the payment has to arrive while
    // that message is still open, which lets the screen go on to the next pack instead of closing.
    for (auto* button : Screen()->Object().GetAllBelow<PriceButton>()) button->Button().Clicked.Raise();
    Play(5);
    game->shop.store.PayDeferred();
    Touch("continueButton");
    Play(4);
    EXPECT_EQ(State().CurrentStep, 2);
    ASSERT_TRUE(Screen());
    TakeNext(); // the next pack is free
    EXPECT_EQ(State().CurrentStep, 3) << "the next pack must be taken, not the paid one again";
}

TEST_F(CascadeOffers, EndWithTheLastPackAlsoAfterALatePayment) {
    Touch("closeButton");
    Play(1);
    // Cuts the chain to two packs, so that the paid one is also the last. The game is opened again
    // below to start with the shorter chain.
    for (auto& offer : Changeable<OffersRemoteConfig>().Offers)
        for (auto& segment : offer.OfferSegments) segment.packs.resize(2); // the second pack costs money
    Open();
    if (!Screen()) ComeHome();
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    TakeNext();
    Touch("closeButton");
    Play(1);
    // The order is still unpaid, so the offer has to outlive its closed screen.
    EXPECT_FALSE(State().OfferId.empty());
    game->shop.store.PayDeferred();
    // Checked without playing a frame: the payment itself must end the offer, not a later visit
    // home.
    EXPECT_TRUE(State().OfferId.empty()) << "the offer must end, since nothing is left to buy";
}

TEST_F(CascadeOffers, EndWhenThePlayerClosesThem) {
    // Moves the clock without coming home, so that the offer runs out under an open screen.
    SetClock((Sunday + Base::TimeSpan::FromDays(3)));
    Play(2);
    EXPECT_TRUE(Screen()) << "the screen must stay open after the end of the offer";
    for (int pack = 1; pack <= 3; ++pack) {
        TakeNext();
        EXPECT_EQ(State().CurrentStep, pack) << "the player must still be able to buy";
    }
    // Closing the screen is what ends the offer that ran out, and coming home must not bring it
    // back.
    Touch("closeButton");
    Play(2);
    EXPECT_TRUE(State().OfferId.empty());
    ComeHome();
    EXPECT_FALSE(Screen());
}

TEST_F(CascadeOffers, OpenOncePerSession) {
    ASSERT_TRUE(Screen());
    // Takes the free pack, so that the next session begins with one that costs money.
    TakeNext();
    Touch("closeButton");
    ComeHome();
    EXPECT_FALSE(Screen());
    // Writes the step to the storage before the game is opened again, which reads it from there.
    game->storage.Flush();
    Open();
    if (!Screen()) ComeHome();
    EXPECT_TRUE(Screen()) << "the screen must open by itself, also if the next pack costs money";
}

TEST_F(CascadeOffers, ButtonsCanBeLockedUnlockedAndTicked) {
    const auto& button = Screen()->Object().GetBelow<OfferCard>()->BuyButton().Object();
    auto& buying = *button.Get<OfferUIItemBuyButton>();
    const auto &lock = *button.FindChild("Lock"), &price = *button.FindChild("Price"),
               &tick = *button.FindChild("Check");
    // The lock's normal size need not be one, so it is remembered and expected again after the
    // animation.
    const Base::Vector3 size = lock.LocalScale();
    buying.Lock(0.2f);
    // No time has passed yet: the lock starts from nothing and grows during the 0.2 s. Each
    // Play(0.5) below is longer than the animation before it.
    EXPECT_EQ(lock.LocalScale(), Base::Vector3::Zero);
    Play(0.5);
    EXPECT_TRUE(buying.IsLocked());
    const auto& caption = *price.FindChild("Text")->Get<Engine::Text>();
    EXPECT_TRUE(caption.stateMaterial) << "a locked button must look disabled";
    EXPECT_EQ(lock.LocalScale(), size);
    // With no duration, a short step must be enough to free the button and remove the lock.
    buying.Unlock(0);
    Play(0.1);
    EXPECT_FALSE(buying.IsLocked());
    EXPECT_FALSE(caption.stateMaterial);
    EXPECT_FALSE(lock.IsActive()) << "Unlock(0) must remove the lock at once";
    // The second argument leaves out the effect, which would hang below the tick as a child. Price
    // and tick change places: one shrinks to zero while the other grows to full size.
    buying.SwitchToCheckMarkState(0.2f, false);
    Play(0.5);
    EXPECT_EQ(price.LocalScale(), Base::Vector3::Zero);
    EXPECT_EQ(tick.LocalScale(), Base::Vector3::One);
    EXPECT_EQ(tick.ChildCount(), 0u) << "the tick must appear without its effect";
    buying.SwitchToButtonState(0.2f);
    Play(0.5);
    EXPECT_EQ(price.LocalScale(), Base::Vector3::One);
    EXPECT_EQ(tick.LocalScale(), Base::Vector3::Zero);
}

TEST_F(CascadeOffers, Pictures) {
    TakePictures({{"next", [this] { TakeNext(); }}});
}

// --- offers for the situation of the player

struct ContextOffers : Offers {
    ContextOffers() : Offers("ContextOffersRemoteConfig") {
        game->currencies.AddHardCurrency(500, ExpenseType::Free, "test"); // coins that the player has won in levels
    }
};

TEST_F(ContextOffers, AppearOnceAndPause) {
    ComeHomeAt(DateTime(2026, 6, 5, 10));
    EXPECT_FALSE(game->ui.FindActiveFrame("OneTimeOfferScreen"))
        << "the offer must not be shown to players with enough coins";
    // Spends exactly what the player has, leaving zero.
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    const auto playLevel = [this] {
        PlayLevel(false);
        ComeHome();
        return game->ui.FindActiveFrame("OneTimeOfferScreen") != nullptr;
    };
    ComeHome();
    // A level has to be played and the coins have to be low. This round has the level but 1000
    // coins, so no offer comes; the next has both.
    game->currencies.AddHardCurrency(1000, ExpenseType::Free, "test");
    EXPECT_FALSE(playLevel()) << "the offer must not be shown to players with enough coins";
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    ASSERT_TRUE(playLevel());
    TakePack("OneTimeOfferScreen");
    EXPECT_FALSE(game->ui.FindActiveFrame("OneTimeOfferScreen"));
    // The pack may have brought coins. They are spent again, so that the pause is the one thing
    // left to hold the offer back.
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    EXPECT_FALSE(playLevel()) << "there must be a pause after the purchase";
    PassDays(6);
    EXPECT_TRUE(playLevel());
}

TEST_F(ContextOffers, SellEachPackOnceAndPause) {
    const char* const screen = "PersonalizedPackOfferScreen";
    // Comes home on the day, plays a level and returns, since the offer is looked for after a
    // level.
    const auto playOn = [&](DateTime day) {
        ComeHomeAt(day);
        PlayLevel(false);
        ComeHome();
        return game->ui.FindActiveFrame(screen) != nullptr;
    };
    ComeHomeAt(DateTime(2026, 6, 2, 16));
    EXPECT_FALSE(game->ui.FindActiveFrame(screen)) << "the offer must not be shown before a level was played";
    CommonSavedData::SetProfileName("");
    ASSERT_TRUE(playOn(DateTime(2026, 6, 2, 17)));
    const auto* name = game->ui.FindActiveFrame(screen)->Object().FindChild("Panel/Name");
    EXPECT_EQ(name->Get<Engine::Text>()->GetText(), "You");
    // Used only before the game is opened again; the check near the end asks for the storage anew.
    const auto& state = Save<ContextOfferStateStorage>();
    // Compares the number on the home screen with the real balance. The counter is looked up each
    // time, as the screen does not survive a restart.
    const auto areCoinsCounted = [this] {
        const auto& counter = *game->CurrentHome->Screen()->Object().FindDescendant("Coins");
        return counter.Get<MetaScreenStatisticsContainer>()->Count() == game->currencies.GetHardCurrency();
    };
    // Stops short of the end of the animation, one second in, to see that the sound and the
    // counter do not wait for it.
    BeginToTakePack(screen);
    Play(1);
    EXPECT_TRUE(IsHeard("ui_meta_shop_purchase_success"));
    EXPECT_EQ(state.PurchasedPackIds.size(), 1u);
    EXPECT_TRUE(areCoinsCounted()) << "the player must see at once what they have paid for";
    Open();
    // An hour later in a new session the same offer must go on with its remaining packs, as the
    // purchase is saved.
    ASSERT_TRUE(playOn(DateTime(2026, 6, 2, 18)));
    TakePack(screen);
    EXPECT_TRUE(areCoinsCounted());
    Touch("closeButton");
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("ContextSingleOfferRewardWindow"));
    // The screen was closed by hand, so the last pack is reached through the widget at home.
    Touch("OffersWidget(Clone)");
    Play(1);
    TakePack(screen);
    EXPECT_FALSE(game->ui.FindActiveFrame(screen)) << "the screen must close after the last pack";
    AcceptAll();
    EXPECT_TRUE(areCoinsCounted());
    EXPECT_EQ(Save<ContextOfferStateStorage>().OfferUniqueId, 1);
    // All these days are Tuesdays, so the weekday cannot be the reason. The 9th is seven days
    // after the purchase and lies within the pause; the 16th is fourteen days after it and does
    // not.
    EXPECT_FALSE(playOn(DateTime(2026, 6, 9, 16))) << "there must be a pause of ten days";
    EXPECT_TRUE(playOn(DateTime(2026, 6, 16, 16)));
}

TEST_F(ContextOffers, Pictures) {
    TakePictures({{"poor", [this] { game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""); }},
                  {"played", [this] { PlayLevel(false); }},
                  {"take", [this] { TakePack("OneTimeOfferScreen"); }},
                  {"sunday", [this] { ComeHomeAt(Sunday); }},
                  {"tuesday", [this] { ComeHomeAt(DateTime(2026, 6, 2, 16)); }}});
}

// --- single offers, which are sold in many places

struct SingleOffers : Offers {
    SingleOffers() : Offers("SingleOfferFeatureConfig") {
        // Changed before the player comes home, so that the first offer already starts by the new
        // schedule.
        for (auto& offer : Changeable<SingleOfferFeatureConfig>().Data.SingleOfferConfigs)
            offer.OfferDateConfig.WeekStartInfo = {}; // both offers run each week, one day after the other
        ComeHomeAt(DateTime(2026, 6, 5, 10));
    }
    SingleOfferStorage& State() { return Save<SingleOfferStorage>(); }
};

TEST_F(SingleOffers, AreSoldInManyPlacesUntilOneIsBought) {
    // Opened by itself when the fixture came home.
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
    Touch("closeButton");
    Play(1);
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("SingleOfferWindow")) << "the window must open by itself only once";
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "the offer must be on the home screen";
    EXPECT_EQ(game->ui.Object().FindDescendant("SingleOfferWidget(Clone)")->FindChild("Pinata")->LocalScale(),
              Base::Vector3::One);
    // The same offer is also sold inside the lives window, and is bought there.
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    auto* lives = Window<LivesWindow>("LivesWindow");
    ASSERT_TRUE(lives);
    ASSERT_EQ(lives->Offers().GetAllBelow<SingleOfferItem>().size(), 1u);

    const int coins = game->currencies.GetHardCurrency();
    lives->Offers().GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
    Play(4);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 4800);
    Touch("continueButton");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("SingleOfferPurchaseWindow"));
    // Buying interrupted this window. Left in the queue, it would come back as soon as the rewards
    // are on the screen.
    EXPECT_FALSE(game->ui.Windows->IsInQueue("LivesWindow"))
        << "the lives window must not return, as it would cover the rewards";
    // Touches through the rewards with 1.5 s after each. Fewer touches may be enough, hence
    // TryTouch.
    for (int touch = 0; touch < 5; ++touch) TryTouch("Dim"), Play(1.5);
    // One purchase must remove the offer from the whole UI, not just from the window it was bought
    // in.
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    ComeHome();
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    // Seven days after the 5th, when the weekly schedule comes round again.
    ComeHomeAt(DateTime(2026, 6, 12, 10));
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "the next offer must begin after a week";
}

TEST_F(SingleOffers, QuickTapsAfterAPurchaseWithoutMovesCostNothing) {
    using namespace Puzzle::Match3;
    CloseWindows();
    game->states.SwitchToState(GameState::Match3);
    Play(8);
    const auto& level = dynamic_cast<Match3GameSession&>(*game->levels.CurrentGame());
    // Ends the level as lost, without playing it. The session hands out its game as const, so the
    // cast is needed to send a command.
    const_cast<Puzzle::Game&>(*level.GetGame()).Action(std::make_shared<ChangeGameStateCommand>(false));
    Play(6);
    Follow("press SingleOfferItem/Buy wait 4");
    // Counted after the purchase, so that a difference can only come from the taps below.
    const int coins = game->currencies.GetHardCurrency();
    const auto* thanks = Window<MessageWindow>("MessageWindow");
    ASSERT_TRUE(thanks);
    // Found once, while the message is open. Later taps land on the same spot after it has gone,
    // where another button lies.
    const auto place = Engine::Hand::PlaceOf(*thanks->Object().FindDescendant("continueButton"));
    for (int tap = 0; tap < 4; ++tap) {
        // Raw touches instead of Touch(), which looks for a button by name. Each tap takes 0.05 s
        // and is followed by 0.15 s, so four of them fit into 0.8 s.
        app.input.BeginTouch(0, *place);
        Play(0.05);
        app.input.EndTouch(0, *place);
        Play(0.15);
    }
    Play(2);
    EXPECT_FALSE(game->ui.FindActiveFrame("MessageWindow"));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "the button with the price of more moves lies below";
}

TEST_F(SingleOffers, StayWhileThePlayerLooksAtThem) {
    Touch("closeButton");
    Play(1);
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    // The offer runs out at this very moment, while the lives window still shows it. It has to
    // stay for sale there, and go once the windows are closed.
    game->features.FindFeature<SingleOfferFeatureController>()->SetEndDate_ByCheats(game->now());
    Play(3);
    const auto* lives = Window<LivesWindow>("LivesWindow");
    ASSERT_TRUE(lives);
    EXPECT_TRUE(lives->Offers().GetBelow<SingleOfferItem>());
    CloseWindows();
    Play(2);
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
}

/// Bought in the bank's tab, which has a place for them, the rewards must be shown at home.
TEST_F(SingleOffers, AreSoldInTheShopAndOpenedAtHome) {
    // Collects the id from both events, each of which has its own name for the field.
    std::vector<std::string> reportedIds;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& name, const Engine::Json& values) {
        if (name == "purchase") reportedIds.push_back(values["source_id"].Text());
        if (name == "offer_solo_reward") reportedIds.push_back(values["offer_id"].Text());
    });
    CloseWindows();
    game->ui.Tabs->ShowTab("BankScreen");
    Play(1);
    game->ui.Tabs->Served()->Object().GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
    Play(4);
    Touch("continueButton");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferPurchaseWindow"));
    // The purchase was made in the bank's tab, so the game must have changed tabs by itself.
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "MetaScreen")
        << "the home screen must be shown, where the rewards fly to";
    // Must hold before the two elements are read.
    ASSERT_EQ(reportedIds.size(), 2u);
    EXPECT_EQ(reportedIds[0], reportedIds[1]) << "both analytics events must have the same id";
}

TEST_F(SingleOffers, ContextOffersInTheShopCountTheirCoinsImmediately) {
    // Replaces the fixture's config, so that the scheduled offers are out of the way. Opening the
    // game again applies it.
    configs = {"ContextSingleOffersRemoteConfig"};
    Open();
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    // With no lives left, the offer for players in that situation appears.
    ComeHome();
    CloseWindows();
    game->ui.Tabs->ShowTab("BankScreen");
    Play(1);
    const auto& bank = game->ui.Tabs->Served()->Object();
    ASSERT_TRUE(bank.GetBelow<SingleOfferItem>());
    const int coins = game->currencies.GetHardCurrency();
    bank.GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
    Play(4);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2100);
    // Read before the message is confirmed, so the counter cannot have waited for it.
    EXPECT_EQ(bank.FindDescendant("Coins")->GetBelow<Engine::Text>()->GetText(), std::to_string(coins + 2100));
    Touch("continueButton");
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served()) << "no further window may open";
}

TEST_F(SingleOffers, SharedWindowSellsTheShownOffer) {
    // Adds to the fixture's config instead of replacing it, so that two offers share one window.
    configs.push_back("ContextSingleOffersRemoteConfig");
    Open();
    // The fixture's visit home has used up the automatic opening. This allows it once more.
    State().IsMainWindowShowed = false;
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    ComeHome();
    std::vector<std::string> sold;
    // The connection must be kept for the whole test, or the sales would no longer be heard.
    const auto selling =
        game->shop.purchases.OnDelivering.Subscribe([&](const ShopItem& item, bool) { sold.push_back(item.Id); });
    // Two offers follow each other in the same frame. The first round closes one, and the second
    // buys whatever the frame shows then.
    for (const char* button : {"closeButton", "Buy"}) {
        ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        Play(1);
    }
    Play(4);
    EXPECT_THAT(sold, testing::ElementsAre("offer_1")) << "the second offer must be sold, not the closed one";
}

TEST_F(SingleOffers, LinkOpensTheScheduledOffer) {
    configs.push_back("ContextSingleOffersRemoteConfig");
    Open();
    // Completes quests, so that the player is no newcomer
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    ComeHome();
    CloseWindows();
    Play(1);
    ASSERT_EQ(game->CurrentHome->Screen()->Object().GetAllBelow<SingleOfferItem>().size(), 2u)
        << "there must be two offers: one by date, and one for players without lives";
    // A link names no offer, just the window. Of the two on sale it has to choose the one by date,
    // which is offer_2.
    app.OpenedByLink.Raise("game://home?open=singleoffer");
    Play(1);
    const auto* window = game->ui.FindActiveFrame("SingleOfferWindow");
    ASSERT_TRUE(window);
    std::vector<std::string> sold;
    const auto selling =
        game->shop.purchases.OnDelivering.Subscribe([&](const ShopItem& item, bool) { sold.push_back(item.Id); });
    window->Object().FindDescendant("Buy")->Get<Engine::Button>()->Press();
    Play(5);
    EXPECT_THAT(sold, testing::ElementsAre("offer_2"));
}

TEST_F(SingleOffers, NewOfferFollowsOneThatExpiredWhileTheGameWasClosed) {
    ASSERT_TRUE(State().IsSingleOfferStarted);
    State().CurrentSegmentId = "payers"; // a segment that only the old offer had
    // The state was changed directly, so the cache is dropped before saving; the new session must
    // find this segment.
    game->storage.InvalidateCache();
    game->storage.Save();
    // One day later, when the first offer is over and the second one runs.
    SetClock(DateTime(2026, 6, 6, 10));
    Open();
    ComeHome();
    // The second offer can be bought from its item, yet is neither marked as started nor shown in
    // a window.
    EXPECT_FALSE(State().IsSingleOfferStarted);
    EXPECT_FALSE(game->ui.FindActiveFrame("SingleOfferWindow"));
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "the new offer must still be on sale";
    // On the 7th both offers are over. On the 12th, a week after the first day, the first one
    // begins again.
    ComeHomeAt(DateTime(2026, 6, 7, 10));
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    ComeHomeAt(DateTime(2026, 6, 12, 10));
    EXPECT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow")) << "the window of the new offer must open";

    std::string ended;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& name, const Engine::Json& values) {
        // Appends instead of assigning, so that a second report of the same end would spoil the
        // comparison.
        if (name == "offer_solo_finish") ended += values["offer_solo_name"].Text();
    });
    // An id that differs from the running offer makes it end on the next visit home. The report
    // must carry the name without the trailing digit.
    State().OfferId = "singleoffer.boosters1"; // as of a week long ago
    ComeHome();
    EXPECT_EQ(ended, Engine::Translate("singleoffer.boosters"));
}

TEST_F(SingleOffers, EndWhenTheServerSaysSo) {
    auto& times = Changeable<SingleOfferFeatureConfig>().Data.SingleOfferConfigs.front();
    // A copy, as the stored end time is about to change.
    const DateTime end = State().EndTime;
    // Saves what is pending, so that the later Save() is about the new end time.
    game->storage.Save();
    times.OfferDateConfig.EventDurationMinutes += 60;
    ComeHome();
    EXPECT_TRUE(game->storage.Save());
    EXPECT_EQ(State().EndTime, end + Base::TimeSpan::FromMinutes(60));
    // The config outlives this test, so the hour is taken back. The checks above do not leave the
    // test when they fail, so this line is reached then as well.
    times.OfferDateConfig.EventDurationMinutes -= 60;
}

TEST_F(SingleOffers, LatePaymentRemovesOnlyTheOfferOfItsWeek) {
    // With 0, the offer is ordered and paid on the 5th, and must count as bought. With 7, it is
    // ordered on the 12th and paid on the 19th, when a new week's offer is running, which must
    // stay unsold.
    for (const int daysLater : {0, 7}) {
        ComeHomeAt(DateTime(2026, 6, 5 + daysLater, 10));
        CloseWindows();
        ASSERT_GE(CountOf<SingleOfferItem>(), 1u);
        game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
        game->ui.Object().GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
        Play(5);
        CloseWindows();
        if (daysLater > 0) ComeHomeAt(DateTime(2026, 6, 5 + 2 * daysLater, 10));
        // The language changes between order and payment, so an offer that was recognised by its
        // translated name would be missed.
        app.languages.Switch("Russian");
        game->shop.store.PayDeferred();
        Play(1);
        EXPECT_EQ(State().IsSingleOfferPurchased, daysLater == 0);
        app.languages.Switch("English");
        // Clears the rewards away, so that they do not cover the next round.
        AcceptAll();
        CloseWindows();
    }
}

/// The store may have taken the money of a purchase that it reported as failed, or that the player did not wait for.
TEST_F(SingleOffers, OpenWindowClosesAfterALatePayment) {
    auto& store = game->shop.store;
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
    // The first try fails and leaves an order behind, while the offer stays unsold and can be
    // opened again from its widget.
    store.Answer = PurchaseItemResultCode::Failed;
    Touch("Buy");
    Play(4);
    Touch("continueButton");
    Play(1);
    game->ui.Object().FindDescendant("SingleOfferWidget(Clone)")->Get<SingleOfferItem>()->OnBuyPressed.Raise();
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
    store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const auto* product = store.GetStoreItem(Save<ShopStorage>().Orders.back().Id);
    // Goes to the store directly, with the id of the failed order and a completion that does
    // nothing. To the shop this looks like money that arrives without anyone waiting for it.
    store.Purchase(*product, "", Engine::Completion<StoreAnswer>([](const StoreAnswer&) {}, {}));
    store.PayDeferred();
    // Must hold as soon as the payment is in; the window gets one more second to close.
    EXPECT_TRUE(State().IsSingleOfferPurchased);
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("SingleOfferWindow")) << "the offer must not be sold twice";
}

TEST_F(SingleOffers, Pictures) {
    TakePictures({{"lives", [this] { game->CurrentHome->Screen()->OnLivesPressed.Raise(); }},
                  {"bank", [this] { game->CurrentHome->Screen()->OnCoinsPressed.Raise(); }}});
}

struct BankOffers : Offers {
    BankOffers() : Offers("ContextDailyBankOffersRemoteConfig") {}
    /// Returns the offer in the bank, or null if it isn't visible.
    BankItemControl* Item() {
        // GetFrame() finds the bank also while another tab is shown, so tests can ask from the
        // home screen.
        auto* const item = game->ui.GetFrame("BankScreen")->Object().FindDescendant("BundleOfPlayer(Clone)");
        return item && item->IsLive() ? item->Get<BankItemControl>() : nullptr;
    }
};

TEST_F(BankOffers, AppearInTheShopOnTheirDay) {
    // The 12th is a Friday and the 13th a Saturday, the day of this offer.
    ComeHomeAt(DateTime(2026, 6, 12, 10));
    EXPECT_FALSE(Item());
    ComeHomeAt(DateTime(2026, 6, 13, 10));
    // Needs a visible item, so each use is guarded by a check of Item() first.
    const auto title = [this] { return Item()->Object().FindDescendant("Title")->Get<Engine::Text>()->GetText(); };
    EXPECT_TRUE(Item() && title() == "A pack for Gardener");
    CommonSavedData::SetProfileName("");
    ComeHome();
    ASSERT_TRUE(Item());
    EXPECT_EQ(title(), "A pack for you");
    game->ui.Tabs->ShowTab("BankScreen", true);
    Item()->OnBuyButtonClicked.Raise();
    Play(4);
    // Gone before the message is confirmed, so a second purchase is not possible behind it.
    EXPECT_FALSE(Item());
    Touch("continueButton");
    Play(1);
    const auto* coins = game->ui.GetFrame("BankScreen")->Object().FindDescendant("Coins")->GetBelow<Engine::Text>();
    EXPECT_EQ(coins->GetText(), std::to_string(game->currencies.GetHardCurrency()))
        << "the bank must count the coins at once";
    ComeHome();
    EXPECT_FALSE(Item()) << "a bought offer must not return on the same day";
}

/// Among all packs that can stand in one list, a higher price must bring more coins. Of two with the same price, the
/// one without other rewards must bring more.
TEST_F(BankOffers, NoOfferIsWorseThanACheaperOne) {
    struct Choice {
        std::string name;
        float price;
        int coins = 0;
        bool hasPresents = false;
    };
    std::vector<Choice> all;
    // Sums up the coins of a pack and notes whether it holds anything else. Packs without coins
    // are left out, as there is nothing to compare them by.
    const auto add = [&](const std::string& product, const std::vector<RewardInfo>& rewards) {
        Choice choice{product, game->shop.store.GetStoreItem(product)->TierPrice()};
        for (const RewardInfo& reward : rewards) {
            if (reward.IsHardCurrency())
                choice.coins += reward.Amount;
            else
                choice.hasPresents = true;
        }
        if (choice.coins) all.push_back(choice);
    };
    for (const BankItem& pack : game->shop.bank.GetBankItems()) add(pack.ShopItemId, pack.RewardInfos);
    // Generic, because the configs have different types and share only the names of their fields.
    const auto addOffers = [&](const auto& config) {
        for (const auto& offer : config.SingleOfferConfigs)
            for (const auto& segment : offer.RewardsSegmentation) add(segment.ShopItemId, segment.RewardInfos);
    };
    addOffers(*ContextDailyBankOffersRemoteConfig::Instance());
    addOffers(*ContextWeeklyBankOffersRemoteConfig::Instance());
    addOffers(*ContextCheckPromotionBankOffersRemoteConfig::Instance());
    addOffers(*ContextSingleOffersRemoteConfig::Instance());
    addOffers(SingleOfferFeatureConfig::Instance()->Data);
    // Guards against configs that were not loaded, with which the loops below would compare little
    // or nothing.
    ASSERT_GT(all.size(), 14u);
    // Visits each pair in both directions, so the conditions need to look one way only. A pack
    // compared with itself meets neither of them.
    for (const Choice& one : all)
        for (const Choice& other : all) {
            // Strictly less: a dearer pack with the same number of coins fails too.
            if (one.price < other.price)
                EXPECT_LT(one.coins, other.coins) << one.name << " costs less than " << other.name;
            if (one.price == other.price && one.hasPresents && !other.hasPresents)
                EXPECT_LT(one.coins, other.coins)
                    << one.name << " has presents and costs as much as " << other.name << ", which has none";
        }
}

TEST_F(BankOffers, LatePaymentRemovesOnlyTheOfferOfItsWeek) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const DateTime saturday(2026, 6, 13, 10), nextSaturday(2026, 6, 20, 10);
    // Both orders are paid on the 20th. The one from the 13th belongs to a past offer, so the item
    // of the 20th must stay; the one from the 20th must remove it.
    for (const DateTime ordered : {saturday, nextSaturday}) {
        ComeHomeAt(ordered);
        ASSERT_TRUE(Item());
        game->ui.Tabs->ShowTab("BankScreen", true);
        Item()->OnBuyButtonClicked.Raise();
        Play(5);
        CloseWindows();
        ComeHomeAt(nextSaturday);
        game->shop.store.PayDeferred();
        Play(1);
        EXPECT_EQ(Item() != nullptr, ordered == saturday);
        AcceptAll();
        CloseWindows();
    }
}

TEST_F(BankOffers, PlayerCanReturnToTheLevel) {
    ComeHomeAt(DateTime(2026, 6, 13, 10));
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    int shownCoins = 0;
    // The level does not follow the balance by itself but waits for this signal, so the number
    // noted here is what it would show.
    const auto showing = game->match3.NeedRefresh.Subscribe([&] { shownCoins = game->currencies.GetHardCurrency(); });
    std::vector<PurchaseResult> results;
    // Shown out of the queue, on top of a running level. The callback has to hide the window
    // itself, as the level would do.
    game->bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue, [&](PurchaseResult result) {
        results.push_back(result);
        game->ui.Windows->Hide();
    });
    Play(1);
    const auto items = game->ui.Windows->Served()->Object().GetAllBelow<BankItemControl>();
    ASSERT_FALSE(items.empty());
    items.back()->OnBuyButtonClicked.Raise(); // only coins: boosters make the level count by themselves
    Play(4);
    Touch("continueButton");
    Play(1);
    // Exactly one answer: a second call would hide whatever window came next.
    EXPECT_THAT(results, testing::ElementsAre(PurchaseResult::Success));
    EXPECT_FALSE(game->ui.Windows->Served());
    EXPECT_EQ(shownCoins, game->currencies.GetHardCurrency()) << "the level must be told to count the coins again";
}

// --- purchases that are paid late

struct LatePurchases : Offers {
    LatePurchases() : Offers("PendingPurchasesConfig") {
        // Clears what opened at the start, so that a window found later belongs to a purchase.
        CloseWindows();
        Play(1);
    }
};

TEST_F(LatePurchases, AreShownAtHomeUnlessThePlayerWaitsForThem) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    const auto order = [this] {
        ShopItem item{"coins_1", {RewardInfo::HardCurrency(1000)}, "Coins1"};
        // Marks the item as one for which no window is waiting. How it is then shown depends on
        // where the player is when the money arrives, which the three rounds below go through.
        item.IsShownLater = true;
        game->shop.purchases.PurchaseAction(item, [](auto, auto) {});
        Play(1);
    };
    order();
    int counted = 0;
    const auto counter = game->currencies.CurrencyChanged.Subscribe([&](auto, int amount) { counted = amount; });
    game->shop.store.PayDeferred();
    // Paid at home: the coins arrive within the call, and no window may follow.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1000);
    EXPECT_EQ(counted, coins + 1000) << "coins that no window shows must be counted at once";
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("PendingPurchasesWindow"))
        << "no window may show coins that are counted already";

    // Paid during a level: the delivery waits until the player is home, and then gets its window
    // once.
    order();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1000) << "purchases must not be delivered during a level";
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2000);
    EXPECT_TRUE(game->ui.FindActiveFrame("PendingPurchasesWindow"));
    AcceptAll();
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("PendingPurchasesWindow"));

    // Paid during a level that the player never leaves: the order has to survive the restart, and
    // is delivered and shown after it.
    order();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    Open(); // the game ended before the player came home
    EXPECT_THAT(AcceptAll(), testing::Contains("PendingPurchasesWindow"));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 3000);
}

TEST_F(LatePurchases, CoinsAreNotCountedWhileTheirChestsAreClosed) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    for (const char* product : {"coins_1", "coins_2"}) {
        game->shop.purchases.PurchaseAction({product, {RewardInfo::HardCurrency(1000)}, product}, [](auto, auto) {});
        Play(1);
    }
    // Both orders are paid during a level, so that their delivery falls together with the return
    // home.
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    game->states.SwitchToState(GameState::Design);
    // Gathers each different number that the counter shows within 60 steps of 0.05 s, which is
    // three seconds.
    std::set<int> counts;
    for (int frame = 0; frame < 60; ++frame) {
        Play(0.05);
        // There is no home screen during the first steps, while the state still changes.
        if (const auto* screen = HomeScreen(*game))
            counts.insert(screen->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>()->Count());
    }
    // Exactly one number, the old one. An empty set fails as well, so the home screen must have
    // appeared.
    EXPECT_THAT(counts, testing::ElementsAre(coins)) << "the counter must not change before the window opens";
    // The balance is already ahead of both counters: the coins are the player's, but are still to
    // be shown.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2000);
    const auto* window = game->ui.FindActiveFrame("PendingPurchasesWindow");
    ASSERT_TRUE(window);
    EXPECT_EQ(window->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>()->Count(), coins);
}

/// A purchase from another device waits for its seller, and then until its reward can be given.
TEST_F(LatePurchases, WaitingOnesAreLoggedOnceAndDeliveredAsSoonAsPossible) {
    std::vector<std::string> log;
    const auto writing =
        Engine::Log::Written().Subscribe([&](auto, const std::string& text, auto&) { log.push_back(text); });
    // Bought in the store behind the shop's back, and at this point no seller knows the product.
    game->shop.store.Purchase(*game->shop.store.GetStoreItem("battlepass"), "",
                              Engine::Completion<StoreAnswer>([](auto) {}, {}));
    Play(1.1);
    EXPECT_THAT(log, testing::Contains(testing::StartsWith("Payment battlepass still pending")));
    log.clear();
    // The shop may go on trying in these 30 seconds, but must not repeat its message.
    Play(30);
    EXPECT_THAT(log, testing::IsEmpty());

    // Captured by reference below, so that the test can allow the reward later on.
    bool canBeGiven = false;
    int passes = 0;
    // The first function gives the reward, the second tells whether that is possible now.
    game->rewards.AddType(
        "Pass", [&](auto&&...) { ++passes; }, [&](auto&) { return canBeGiven; });
    // From here on the product has a seller, but its reward still cannot be given. The result is
    // kept, so that the seller stays known until the end of the test.
    const auto selling = game->shop.purchases.AddSeller("Passes", [](const std::string& id) {
        return std::optional(ShopItem{id, {{"Pass", "", 1}}, "Pass"});
    });
    Play(30);
    EXPECT_THAT(log, testing::IsEmpty());
    canBeGiven = true;
    Play(1.1);
    // Given once, and soon after it became possible; a reward handed out too early would make this
    // 2 or more.
    EXPECT_EQ(passes, 1);
}

} // namespace
