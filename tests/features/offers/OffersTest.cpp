#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/ContextOffers.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "features/offers/OffersController.h"
#include "features/offers/OffersScreen.h"
#include "features/offers/SingleOffers.h"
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
#include "widgets/Counter.h"

using namespace Dodi;
using Base::DateTime;

namespace {

struct Offers : GameWithFeatures {
    explicit Offers(const char* config) : GameWithFeatures({config}) { game->progress.SetLevelNumber(30); }

    void GoTo(DateTime time) {
        SetClock(time);
        Play(0.1);
        ComeHome();
    }
    /// Of what is locked only the lock trembles.
    void TakePack(const char* screen) {
        for (auto* button : game->ui.FindActiveFrame(screen)->Object().GetAllBelow<PriceButton>())
            button->Button().Clicked.Raise();
        Play(5);
        TryTouch("continueButton");
        Play(4);
    }
    template <class T>
    std::size_t CountOf() {
        return game->ui.Object().GetAllBelow<T>().size();
    }
};

// --- packs that follow each other

const DateTime Sunday(2026, 6, 7, 10);

struct CascadeOffers : Offers {
    CascadeOffers() : Offers("OffersRemoteConfig") { GoTo(Sunday); }
    OfferStateStorage& State() { return Save<OfferStateStorage>(); }
    OffersScreen* Screen() { return Window<OffersScreen>("OffersScreen"); }
    void TakeNext() { TakePack("OffersScreen"); }
};

TEST_F(CascadeOffers, LeadFromPackToPack) {
    ASSERT_TRUE(Screen());
    EXPECT_EQ(Screen()->Object().GetAllBelow<OfferCard>().size(), 3u) << "one more waits out of sight";
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 1);
    EXPECT_TRUE(game->lives.IsInfinityLives());
    const int coins = game->currencies.GetHardCurrency();
    game->shop.store.Answer = PurchaseItemResultCode::Canceled;
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 1) << "not paid";
    game->shop.store.Answer = PurchaseItemResultCode::Ok;
    TakeNext();
    EXPECT_EQ(State().CurrentStep, 2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1800);

    Open();
    if (!Screen()) ComeHome();
    ASSERT_TRUE(Screen()) << "it goes on";
    for (int pack = 0; pack < 3; ++pack) TakeNext();
    EXPECT_FALSE(Screen()) << "nothing is left";
    EXPECT_EQ(State().OfferUniqueId, 1);
    EXPECT_EQ(State().CurrentStep, 0);
}

TEST_F(CascadeOffers, SlideToTheSideAndBack) {
    ASSERT_TRUE(Screen());
    Play(2);
    const auto& card = *Screen()->Object().GetBelow<OfferCard>();
    const auto& body = *card.Object().FindChild("Body");
    card.SlideOut();
    Play(0.5);
    EXPECT_GT(body.LocalPosition().x, 1370) << "out of the picture on a tablet, too";
    card.SlideIn();
    Play(1);
    EXPECT_FLOAT_EQ(body.LocalPosition().x, 0);
}

TEST_F(CascadeOffers, TakeTheirScreenAlongWhenADeveloperSwitchesThemOff) {
    ASSERT_TRUE(Screen());
    auto& buttons = *Screen()->Object().GetAllBelow<PriceButton>().front();
    game->features.FindFeature<CascadeOffersController>()->TryDeactivate({}, true);
    buttons.Button().Clicked.Raise(); // on its way out
    Play(2);
    EXPECT_FALSE(Screen());
    EXPECT_EQ(State().CurrentStep, 0);
}

TEST_F(CascadeOffers, SellNothingTwiceThatIsPaidLate) {
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    for (int touch = 0; touch < 2; ++touch) TakeNext(); // he has forgotten it
    ASSERT_TRUE(Screen());
    EXPECT_EQ(State().CurrentStep, 1);
    game->shop.store.PayDeferred();
    Play(1);
    EXPECT_EQ(State().CurrentStep, 2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1800);
    EXPECT_FALSE(Screen()) << "it shows what he has by now";
}

TEST_F(CascadeOffers, GoOnWithTheNextPackWhenOneIsPaidWhileThePlayerReadsOfIt) {
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    for (auto* button : Screen()->Object().GetAllBelow<PriceButton>()) button->Button().Clicked.Raise();
    Play(5);
    game->shop.store.PayDeferred();
    Touch("continueButton");
    Play(4);
    EXPECT_EQ(State().CurrentStep, 2);
    ASSERT_TRUE(Screen());
    TakeNext(); // costs nothing
    EXPECT_EQ(State().CurrentStep, 3) << "and not the same once more";
}

TEST_F(CascadeOffers, EndWithTheLastPackAlsoWhenThatIsPaidLate) {
    Touch("closeButton");
    Play(1);
    for (auto& one : Changeable<OffersRemoteConfig>().Offers)
        for (auto& segment : one.OfferSegments) segment.packs.resize(2); // the second one costs money
    Open();
    if (!Screen()) ComeHome();
    TakeNext();
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    TakeNext();
    Touch("closeButton");
    Play(1);
    EXPECT_FALSE(State().OfferId.empty());
    game->shop.store.PayDeferred();
    EXPECT_TRUE(State().OfferId.empty()) << "its button would lead to an empty screen";
}

TEST_F(CascadeOffers, EndWhenThePlayerHasPutThemAway) {
    SetClock((Sunday + Base::TimeSpan::FromDays(3)));
    Play(2);
    EXPECT_TRUE(Screen()) << "he looks at it";
    for (int pack = 1; pack <= 3; ++pack) {
        TakeNext();
        EXPECT_EQ(State().CurrentStep, pack) << "and may still buy";
    }
    Touch("closeButton");
    Play(2);
    EXPECT_TRUE(State().OfferId.empty());
    ComeHome();
    EXPECT_FALSE(Screen());
}

TEST_F(CascadeOffers, ComeByThemselvesOnceInEachSession) {
    ASSERT_TRUE(Screen());
    TakeNext();
    Touch("closeButton");
    ComeHome();
    EXPECT_FALSE(Screen());
    game->storage.Flush();
    Open();
    if (!Screen()) ComeHome();
    EXPECT_TRUE(Screen()) << "also when the next one costs money";
}

TEST_F(CascadeOffers, HaveButtonsThatAreLockedAndOpenedAndTicked) {
    const auto& button = Screen()->Object().GetBelow<OfferCard>()->BuyButton().Object();
    auto& buying = *button.Get<OfferUIItemBuyButton>();
    const auto &lock = *button.FindChild("Lock"), &price = *button.FindChild("Price"),
               &tick = *button.FindChild("Check");
    const Base::Vector3 size = lock.LocalScale();
    buying.Lock(0.2f);
    EXPECT_EQ(lock.LocalScale(), Base::Vector3::Zero);
    Play(0.5);
    EXPECT_TRUE(buying.IsLocked());
    EXPECT_EQ(lock.LocalScale(), size);
    buying.Unlock(0);
    Play(0.1);
    EXPECT_FALSE(buying.IsLocked());
    EXPECT_FALSE(lock.IsActive()) << "it doesn't break first";
    buying.SwitchToCheckMarkState(0.2f, false);
    Play(0.5);
    EXPECT_EQ(price.LocalScale(), Base::Vector3::Zero);
    EXPECT_EQ(tick.LocalScale(), Base::Vector3::One);
    EXPECT_EQ(tick.ChildCount(), 0u) << "without sparks";
    buying.SwitchToButtonState(0.2f);
    Play(0.5);
    EXPECT_EQ(price.LocalScale(), Base::Vector3::One);
    EXPECT_EQ(tick.LocalScale(), Base::Vector3::Zero);
}

TEST_F(CascadeOffers, Pictures) {
    TakePictures({{"next", [this] { TakeNext(); }}});
}

// --- packs that come with the player's situation

struct ContextOffers : Offers {
    ContextOffers() : Offers("ContextOffersRemoteConfig") {
        game->currencies.AddHardCurrency(500, ExpenseType::Free, "test"); // levels have paid him
    }
};

TEST_F(ContextOffers, ComeOnceAndRest) {
    GoTo(DateTime(2026, 6, 5, 10));
    EXPECT_FALSE(game->ui.FindActiveFrame("OneTimeOfferScreen")) << "he has coins enough";
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    const auto playLevel = [this] {
        PlayLevel(false);
        ComeHome();
        return game->ui.FindActiveFrame("OneTimeOfferScreen") != nullptr;
    };
    ComeHome();
    game->currencies.AddHardCurrency(1000, ExpenseType::Free, "test");
    EXPECT_FALSE(playLevel()) << "he has coins again";
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    ASSERT_TRUE(playLevel());
    TakePack("OneTimeOfferScreen");
    EXPECT_FALSE(game->ui.FindActiveFrame("OneTimeOfferScreen"));
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""));
    EXPECT_FALSE(playLevel()) << "it rests";
    PassDays(6);
    EXPECT_TRUE(playLevel());
}

TEST_F(ContextOffers, SellEachPackOnceAndRest) {
    const char* const screen = "PersonalizedPackOfferScreen";
    const auto playOn = [&](DateTime day) {
        GoTo(day);
        PlayLevel(false);
        ComeHome();
        return game->ui.FindActiveFrame(screen) != nullptr;
    };
    GoTo(DateTime(2026, 6, 2, 10));
    EXPECT_FALSE(game->ui.FindActiveFrame(screen)) << "he has not played yet";
    ASSERT_TRUE(playOn(DateTime(2026, 6, 2, 11)));
    const auto& state = Save<ContextOfferStateStorage>();
    TakePack(screen);
    EXPECT_EQ(state.PurchasedPackIds.size(), 1u);
    Open();
    ASSERT_TRUE(playOn(DateTime(2026, 6, 2, 12)));
    TakePack(screen);
    TakePack(screen);
    EXPECT_FALSE(game->ui.FindActiveFrame(screen)) << "nothing is left";
    AcceptAll();
    EXPECT_EQ(Save<ContextOfferStateStorage>().OfferUniqueId, 1);
    EXPECT_FALSE(playOn(DateTime(2026, 6, 9, 10))) << "it rests for ten days";
    EXPECT_TRUE(playOn(DateTime(2026, 6, 16, 10)));
}

TEST_F(ContextOffers, Pictures) {
    TakePictures({{"poor", [this] { game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), ""); }},
                  {"played", [this] { PlayLevel(false); }},
                  {"take", [this] { TakePack("OneTimeOfferScreen"); }},
                  {"sunday", [this] { GoTo(Sunday); }},
                  {"tuesday", [this] { GoTo(DateTime(2026, 6, 2, 10)); }}});
}

// --- one bundle, in many places

struct SingleOffers : Offers {
    SingleOffers() : Offers("SingleOfferFeatureConfig") { GoTo(DateTime(2026, 6, 3, 10)); }
    SingleOfferStorage& State() { return Save<SingleOfferStorage>(); }
};

TEST_F(SingleOffers, AreSoldInManyPlacesUntilOneIsBought) {
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
    Touch("closeButton");
    Play(1);
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("SingleOfferWindow")) << "once";
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "beside the room";
    EXPECT_EQ(game->ui.Object().FindDescendant("SingleOfferWidget(Clone)")->FindChild("Pinata")->LocalScale(),
              Base::Vector3::One);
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
    EXPECT_FALSE(game->ui.Windows->IsInQueue("LivesWindow")) << "its presents would fly below that";
    for (int touch = 0; touch < 5; ++touch) TryTouch("Dim"), Play(1.5);
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    ComeHome();
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    GoTo(DateTime(2026, 6, 10, 10));
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "a week later there is a new one";
}

TEST_F(SingleOffers, StayForAsLongAsThePlayerLooksAtThem) {
    Touch("closeButton");
    Play(1);
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    game->features.FindFeature<SingleOfferFeatureController>()->SetEndDate_ByCheats(game->now());
    Play(3);
    const auto* lives = Window<LivesWindow>("LivesWindow");
    ASSERT_TRUE(lives);
    EXPECT_TRUE(lives->Offers().GetBelow<SingleOfferItem>());
    CloseWindows();
    Play(2);
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
}

/// From the shop among the screens at home, which has a place for all that can be bought.
TEST_F(SingleOffers, AreSoldInTheShopAndOpenedAtHome) {
    std::vector<std::string> told;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& name, const Engine::Json& values) {
        if (name == "purchase") told.push_back(values["source_id"].Text());
        if (name == "offer_solo_reward") told.push_back(values["offer_id"].Text());
    });
    CloseWindows();
    game->ui.Tabs->ShowTab("BankScreen");
    Play(1);
    game->ui.Tabs->Served()->Object().GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
    Play(4);
    Touch("continueButton");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferPurchaseWindow"));
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "MetaScreen") << "where its presents fly to";
    ASSERT_EQ(told.size(), 2u);
    EXPECT_EQ(told[0], told[1]) << "analysts match them";
}

TEST_F(SingleOffers, ForAMomentOfNeedAreCountedInTheShopAtOnce) {
    configs = {"ContextSingleOffersRemoteConfig"};
    Open();
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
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
    EXPECT_EQ(bank.FindDescendant("Coins")->GetBelow<Engine::Text>()->GetText(), std::to_string(coins + 2100));
    Touch("continueButton");
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served()) << "there is nothing else to see";
}

TEST_F(SingleOffers, ShareAWindowThatSellsWhatItShows) {
    configs.push_back("ContextSingleOffersRemoteConfig");
    Open();
    State().IsMainWindowShowed = false;
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    ComeHome();
    std::vector<std::string> sold;
    const auto selling =
        game->shop.purchases.OnDelivering.Subscribe([&](const ShopItem& item, bool) { sold.push_back(item.Id); });
    for (const char* button : {"closeButton", "Buy"}) {
        ASSERT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        Play(1);
    }
    Play(4);
    EXPECT_THAT(sold, testing::ElementsAre("offer_1")) << "and not the one that he has closed";
}

TEST_F(SingleOffers, HaveALinkThatLeadsToThatOfTheCalendar) {
    configs.push_back("ContextSingleOffersRemoteConfig");
    Open();
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // he is no newcomer
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    ComeHome();
    CloseWindows();
    Play(1);
    ASSERT_EQ(game->CurrentHome->Screen()->Object().GetAllBelow<SingleOfferItem>().size(), 2u)
        << "the other one is for players without lives";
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

TEST_F(SingleOffers, KeepQuietAfterOneThatHasRunOutWhileTheGameWasClosed) {
    ASSERT_TRUE(State().IsSingleOfferStarted);
    State().CurrentSegmentId = "payers"; // which only that one had
    game->storage.InvalidateCache();
    game->storage.Save();
    SetClock(DateTime(2026, 6, 4, 10));
    Open();
    ComeHome();
    EXPECT_FALSE(State().IsSingleOfferStarted);
    EXPECT_FALSE(game->ui.FindActiveFrame("SingleOfferWindow"));
    EXPECT_GE(CountOf<SingleOfferItem>(), 1u) << "it is for sale all the same";
    GoTo(DateTime(2026, 6, 5, 10));
    EXPECT_EQ(CountOf<SingleOfferItem>(), 0u);
    GoTo(DateTime(2026, 6, 10, 10));
    EXPECT_TRUE(game->ui.FindActiveFrame("SingleOfferWindow")) << "a new one begins";

    std::string ended;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& name, const Engine::Json& values) {
        if (name == "offer_solo_finish") ended += values["offer_solo_name"].Text();
    });
    State().OfferId = "singleoffer.boosters1"; // in a week long ago
    ComeHome();
    EXPECT_EQ(ended, Engine::Translate("singleoffer.boosters"));
}

TEST_F(SingleOffers, EndWhenAServerSaysSo) {
    auto& times = Changeable<SingleOfferFeatureConfig>().Data.SingleOfferConfigs.front();
    const DateTime end = State().EndTime;
    game->storage.Save();
    times.OfferDateConfig.EventDurationMinutes += 60;
    ComeHome();
    EXPECT_TRUE(game->storage.Save());
    EXPECT_EQ(State().EndTime, end + Base::TimeSpan::FromMinutes(60));
    times.OfferDateConfig.EventDurationMinutes -= 60;
}

TEST_F(SingleOffers, AreGoneWhenTheyArePaidLateInAnyLanguageButNotThoseOfTheNextWeek) {
    for (const int later : {0, 7}) {
        GoTo(DateTime(2026, 6, 3 + later, 10));
        CloseWindows();
        ASSERT_GE(CountOf<SingleOfferItem>(), 1u);
        game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
        game->ui.Object().GetBelow<SingleOfferItem>()->OnBuyPressed.Raise();
        Play(5);
        CloseWindows();
        if (later > 0) GoTo(DateTime(2026, 6, 3 + 2 * later, 10));
        app.languages.Switch("Russian");
        game->shop.store.PayDeferred();
        Play(1);
        EXPECT_EQ(State().IsSingleOfferPurchased, later == 0);
        app.languages.Switch("English");
        AcceptAll();
        CloseWindows();
    }
}

TEST_F(SingleOffers, Pictures) {
    TakePictures({{"lives", [this] { game->CurrentHome->Screen()->OnLivesPressed.Raise(); }},
                  {"bank", [this] { game->CurrentHome->Screen()->OnCoinsPressed.Raise(); }}});
}

struct BankOffers : Offers {
    BankOffers() : Offers("ContextDailyBankOffersRemoteConfig") {}
    /// And not only kept for the next time.
    BankItemControl* Item() {
        auto* const item = game->ui.GetFrame("BankScreen")->Object().FindDescendant("BundleOfPlayer(Clone)");
        return item && item->IsLive() ? item->Get<BankItemControl>() : nullptr;
    }
};

TEST_F(BankOffers, StandInTheBankOnTheirDay) {
    GoTo(DateTime(2026, 6, 12, 10));
    EXPECT_FALSE(Item());
    GoTo(DateTime(2026, 6, 13, 10));
    ASSERT_TRUE(Item());
    game->ui.Tabs->ShowTab("BankScreen", true);
    Item()->OnBuyButtonClicked.Raise();
    Play(4);
    EXPECT_FALSE(Item());
    Touch("continueButton");
    Play(1);
    const auto* coins = game->ui.GetFrame("BankScreen")->Object().FindDescendant("Coins")->GetBelow<Engine::Text>();
    EXPECT_EQ(coins->GetText(), std::to_string(game->currencies.GetHardCurrency())) << "nothing else shows them";
    ComeHome();
    EXPECT_FALSE(Item()) << "it rests until its day is over";
}

/// All that can stand in one list. A golden ticket multiplies what the packs bring.
TEST_F(BankOffers, NoneIsASillyChoice) {
    struct Choice {
        std::string name;
        float price;
        int coins = 0;
        bool hasPresents = false;
    };
    std::vector<Choice> all;
    const auto add = [&](const std::string& product, const std::vector<RewardInfo>& rewards) {
        Choice choice{product, game->shop.store.GetStoreItem(product)->TierPrice()};
        for (const RewardInfo& reward : rewards)
            reward.IsHardCurrency() ? void(choice.coins += reward.Amount) : void(choice.hasPresents = true);
        if (choice.coins) all.push_back(choice);
    };
    for (const BankItem& pack : game->shop.bank.GetBankItems()) add(pack.ShopItemId, pack.RewardInfos);
    const auto addOffers = [&](const auto& config) {
        for (const auto& offer : config.SingleOfferConfigs)
            for (const auto& segment : offer.RewardsSegmentation) add(segment.ShopItemId, segment.RewardInfos);
    };
    addOffers(*ContextDailyBankOffersRemoteConfig::Instance());
    addOffers(*ContextWeeklyBankOffersRemoteConfig::Instance());
    addOffers(*ContextCheckPromotionBankOffersRemoteConfig::Instance());
    addOffers(*ContextSingleOffersRemoteConfig::Instance());
    addOffers(SingleOfferFeatureConfig::Instance()->Data);
    ASSERT_GT(all.size(), 14u);
    for (const Choice& one : all)
        for (const Choice& other : all) {
            if (one.price < other.price) EXPECT_LT(one.coins, other.coins) << one.name << ", " << other.name;
            if (one.price == other.price && one.hasPresents && !other.hasPresents)
                EXPECT_LT(one.coins, other.coins) << one.name << ", " << other.name;
        }
}

TEST_F(BankOffers, AreGoneWhenTheyArePaidLateButNotThoseOfTheNextWeek) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const DateTime saturday(2026, 6, 13, 10), nextSaturday(2026, 6, 20, 10);
    for (const DateTime ordered : {saturday, nextSaturday}) {
        GoTo(ordered);
        ASSERT_TRUE(Item());
        game->ui.Tabs->ShowTab("BankScreen", true);
        Item()->OnBuyButtonClicked.Raise();
        Play(5);
        CloseWindows();
        GoTo(nextSaturday);
        game->shop.store.PayDeferred();
        Play(1);
        EXPECT_EQ(Item() != nullptr, ordered == saturday);
        AcceptAll();
        CloseWindows();
    }
}

TEST_F(BankOffers, LetThePlayerGoBackToHisLevel) {
    GoTo(DateTime(2026, 6, 13, 10));
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    int refreshes = 0;
    const auto counting = game->match3.NeedRefresh.Subscribe([&] { ++refreshes; });
    std::vector<PurchaseResult> told;
    game->bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue, [&](PurchaseResult result) {
        told.push_back(result);
        game->ui.Windows->Hide();
    });
    Play(1);
    const auto* item = game->ui.Windows->Served()->Object().FindDescendant("BundleOfPlayer(Clone)");
    ASSERT_TRUE(item);
    item->Get<BankItemControl>()->OnBuyButtonClicked.Raise();
    Play(4);
    Touch("continueButton");
    Play(1);
    EXPECT_THAT(told, testing::ElementsAre(PurchaseResult::Success));
    EXPECT_FALSE(game->ui.Windows->Served());
    EXPECT_EQ(refreshes, 1) << "the level counts what he has";
}

// --- what arrives late

struct LatePurchases : Offers {
    LatePurchases() : Offers("PendingPurchasesConfig") {
        CloseWindows();
        Play(1);
    }
};

TEST_F(LatePurchases, AreShownAtHomeUnlessThePlayerIsThere) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    const auto order = [this] {
        ShopItem item{"coins_1", {RewardInfo::HardCurrency(1000)}, "Coins1"};
        item.IsShownLater = true;
        game->shop.purchases.PurchaseAction(item, [](auto, auto) {});
        Play(1);
    };
    order();
    int counted = 0;
    const auto counter = game->currencies.CurrencyChanged.Subscribe([&](auto, int amount) { counted = amount; });
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1000);
    EXPECT_EQ(counted, coins + 1000) << "nobody is left to show them";
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("PendingPurchasesWindow")) << "he may have spent them by now";

    order();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1000) << "they wait for him";
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2000);
    EXPECT_TRUE(game->ui.FindActiveFrame("PendingPurchasesWindow"));
    AcceptAll();
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("PendingPurchasesWindow"));

    order();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    Open(); // the game had ended before he came home
    EXPECT_THAT(AcceptAll(), testing::Contains("PendingPurchasesWindow"));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 3000);
}

TEST_F(LatePurchases, AreNotCountedWhileTheirChestsAreClosed) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency();
    for (const char* product : {"coins_1", "coins_2"}) {
        game->shop.purchases.PurchaseAction({product, {RewardInfo::HardCurrency(1000)}, product}, [](auto, auto) {});
        Play(1);
    }
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    game->states.SwitchToState(GameState::Design);
    Play(3);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2000);
    const auto* window = game->ui.FindActiveFrame("PendingPurchasesWindow");
    ASSERT_TRUE(window);
    EXPECT_EQ(window->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>()->Count(), coins);
}

} // namespace
