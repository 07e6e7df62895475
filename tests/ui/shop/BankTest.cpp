/*
 * Plays through the shop's screens as a player would: a test opens a bank window, tab or popup,
 * lets time pass, presses a named button, and then checks the screen, the balance or the answer of
 * a callback. The fixture builds a game, a shop and a bank controller over one UI, and the tests
 * act on these shared objects. Presses and calls change state at once, but windows, slides and
 * purchases advance with Wait, so the order and length of the waits belong to what is tested. A
 * bank in a tab has to be added, given a Wait and passed to bank.Initialize before it is shown.
 * Tests with ads call StartFilms first and end a running film with Close.
 */
#include "app/configs/Environment.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/ContextOffers.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/ads/LocalAdNetwork.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/app/shop/ShopFixture.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankRoulette.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/Interstitials.h"
#include "ui/shop/PriceButton.h"
#include "ui/shop/SingleOfferSkins.h"
#include "ui/shop/SingleOfferViews.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Counter.h"

namespace Dodi {
namespace {

// Members are constructed from top to bottom, so their order matters: levels and downloads exist
// before features takes them, and game, shop and features exist before bank does.
struct ShopOnScreen : UiOnScreen {
    GameWithShop game;
    ZephOnline::RemoteFeaturesContainer configs{app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>("shop")};
    struct Levels final : IMatch3LevelProvider {
        int CurrentMatch3LevelIndex() const override { return 10; }
    } levels;
    struct Downloads final : IAssetDownloads {
        // There is nothing to download and Download answers with success before it returns, so no
        // test has to wait for assets.
        std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return 0; }
        void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override { done(true); }
    } downloads;
    FeaturesManager features{levels, downloads, true};
    struct Sale final : IBankSegmentationMiddleware {
        // Gives 1.5 for whatever item and flag it is asked about. A test begins a sale at the
        // moment of its choice by adding this middleware to shop.bank.
        float HardCurrencyMultiplier(const std::string&, bool) const override { return 1.5f; }
    } sale;
    Shop shop{game.shopGame};
    BankWindowController bank{ui, shop, game.currencies, features};

    // Chooses the segment once all members exist, so that each test starts with the packs of a
    // current segment.
    ShopOnScreen() { shop.bank.UpdateCurrentSegment(); }

    template <class T>
    T& Served() {
        // The cast to a reference throws std::bad_cast if another type of window is served, so a
        // test stops there instead of going on with the wrong screen. A window must be served when
        // this is called.
        return dynamic_cast<T&>(*ui.Windows->Served());
    }
    void Press(const char* button) {
        // The search covers the window served at this moment. After a purchase the same helper
        // therefore reaches the button of the message instead of one in the bank.
        auto* found = ui.Windows->Served()->Object().FindDescendant(button);
        // A failed ASSERT_TRUE returns from Press alone. The test is marked as failed but
        // continues after the call.
        ASSERT_TRUE(found) << button;
        found->Get<Engine::Button>()->Press();
    }
    /// Starts local ads, with films of one second.
    Modules::General::LocalAdNetwork& StartFilms() {
        using namespace Modules::General;
        game.level = 20; // all ads are available
        EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage;
        auto network = std::make_unique<LocalAdNetwork>(
            LocalAdNetwork::Settings{.LoadSeconds = 0, .FilmSeconds = 1, .Picture = "ui/House"});
        // Taken before the pointer is moved into the service. The move changes the owner but not
        // the address, so the returned reference stays usable while the service keeps the network.
        LocalAdNetwork& films = *network;
        auto settings = std::make_unique<AdvertisingManagerSettings>();
        settings->AdServices.push_back(std::make_shared<AdService>(
            AdServiceSettings{.SdkKey = "local", .InterstitialId = "inter", .RewardedId = "film"}, std::move(network)));
        settings->AdvertisingInfo.CurrentPlayerLevel = [] { return 50; };
        auto& root = ServiceRoot::Instance();
        // The settings are registered before the manager is queued, so that they are in place when
        // it starts.
        root.services.AddSingletonService<AdvertisingManagerSettings>(std::move(settings));
        root.queue.AddService<AdvertisingManager>().Apply();
        // LoadSeconds is 0, so this short wait is meant to have the ads ready when the caller asks
        // for the first one.
        Wait(0.5);
        return films;
    }
    /// Opens the bank, and watches the ad that lets its wheel spin.
    void SpinWheel() {
        auto& films = StartFilms();
        // Both reasons get a player number of 50. PacksSlideInWhenTheWheelLeaves later puts 0 in
        // their place to take the ads away again.
        for (const auto reason : {PlacementStartReason::Match3Level, PlacementStartReason::AdsSegmentation})
            shop.ads.PlayerNumbers[reason] = [] { return 50; };
        bank.ShowBankWindow(true);
        Wait();
        auto& screen = Served<BankScreen>();
        bank.Initialize(screen);
        auto* wheel = screen.Object().GetBelow<BankRoulette>();
        // This leaves SpinWheel but not the calling test, which is why RewardedAdSpinsTheWheel
        // checks the wheel once more before it uses the pointer.
        ASSERT_TRUE(wheel) << "the bank must have a wheel";
        Look("Wheel");
        wheel->OnWatchPressed.Raise();
        // The film lasts one second, so after 1.5 seconds it has run to its end and closing it
        // earns the spin. The film closed after half a second in AdsFillAChest brings a message
        // instead.
        Wait(1.5);
        films.Close();
        Look("WheelSpins", 2);
    }
    // Needs the bank to be the served window, since Served throws for another type.
    std::size_t PacksShown() { return Served<BankScreen>().Object().GetAllBelow<BankItemControl>().size(); }
};

// Follows one purchase from the list of packs through the waiting screen and the message back to
// the bank, and then puts the packs on sale.
TEST_F(ShopOnScreen, PlayerBuysAPack) {
    int loadingErrors = 0;
    // Counts content that could not be loaded. The connection is held until the end of the test,
    // so the check at the bottom covers each screen opened here, including the sale.
    const auto connection = app.content.LoadingFailed.Subscribe([&](auto&) { ++loadingErrors; });
    // A list instead of a single value, so that a second answer to the same purchase would be
    // noticed.
    std::vector<PurchaseResult> results;
    bank.ShowBankWindow(true, ShowingQueueType::ReplaceServed,
                        [&](PurchaseResult result) { results.push_back(result); });
    Look("Bank");
    const std::size_t countBefore = PacksShown();
    Press("Button"); // shows more packs
    Look("BankMore");
    EXPECT_GT(PacksShown(), countBefore);

    // No time passes between the two presses, so the second one arrives while the first purchase
    // is still being handled.
    Press("buyButton");
    Press("buyButton");
    Look("Wait", 1);
    EXPECT_TRUE(ui.FindActiveFrame("PurchaseActivityScreen"));
    Wait(3);
    EXPECT_EQ(results, std::vector{PurchaseResult::Success}) << "two taps must be only one purchase";
    EXPECT_FALSE(ui.FindActiveFrame("PurchaseActivityScreen"));
    // The game starts with 100 coins, as the sum 100 + 25 = 125 in RewardsAreOpenedAndTaken shows,
    // so this pack has brought 2300.
    EXPECT_EQ(game.currencies.GetHardCurrency(), 2400);
    EXPECT_TRUE(game.lives.IsInfinityLives());
    // An ASSERT, because the next press looks for a button of this very message.
    ASSERT_TRUE(ui.FindActiveFrame("MessageWindow"));
    Press("continueButton");
    Wait();
    // Read after the message has closed: the counter in the bank must then agree with the balance
    // checked above.
    EXPECT_EQ(Served<BankScreen>().Object().FindDescendant("Coins")->GetBelow<Engine::Text>()->GetText(), "2400");
    EXPECT_EQ(shop.bank.CurrentSegment()->ID, "bank_1");
    Look("BankOfPayers");

    shop.bank.AddMiddleware(sale);
    Look("Sale");
    EXPECT_EQ(loadingErrors, 0);
}

TEST_F(ShopOnScreen, CounterRisesWhenTheMessageHasClosed) {
    // Buys a pack in the given screen and records the smallest scale of its counter after the
    // message closes. It serves the window and the tab alike, because both are a BankScreen.
    const auto buyIn = [this](BankScreen& screen) {
        const auto& counter = *screen.Object().FindDescendant("Coins");
        screen.Object().FindDescendant("buyButton")->Get<Engine::Button>()->Press();
        Wait(5);
        // Measured while the message is still open, so this is the size at rest with which the
        // later sizes are compared.
        const float size = counter.LocalScale().x;
        Press("continueButton");
        float smallest = size;
        // Samples the scale in 60 steps of 0.02 seconds, 1.2 seconds in all. A single look at the
        // end could miss the short movement.
        for (int frame = 0; frame < 60; ++frame) {
            Wait(0.02);
            // A movement on a hidden screen does not count, as the player could not see it.
            if (screen.IsActive()) smallest = std::min(smallest, counter.LocalScale().x);
        }
        // The counter has to shrink by more than 5% at some moment: from a scale of 1 it must get
        // below 0.95.
        EXPECT_LT(smallest, 0.95f * size) << "the player must see that the coins have arrived";
    };
    bank.ShowBankWindow(true);
    Wait(2);
    buyIn(Served<BankScreen>());
    // The window is closed first, so that the second purchase is made in a tab with no bank window
    // above it.
    ui.Windows->Hide();
    Wait(1);
    ui.Tabs->AddTab("BankScreen");
    Wait();
    auto& tab = *ui.Tabs->Find<BankScreen>("BankScreen");
    bank.Initialize(tab);
    bank.ShowBankTab();
    Wait(2);
    buyIn(tab);
}

// A change of the sale must replay the entrance of the packs instead of changing them in place.
TEST_F(ShopOnScreen, AllPacksSlideInWhenASaleBegins) {
    bank.ShowBankWindow(true);
    Wait(2);
    shop.bank.AddMiddleware(sale);
    // One very short frame catches the packs at the start of their slide, far to the right. After
    // a longer wait they would be near their places and the check of 500 would fail.
    app.RunFrame(0.01);
    for (const auto* pack : Served<BankScreen>().Object().GetAllBelow<BankItemControl>())
        EXPECT_GT(pack->Object().LocalPosition().x, 500) << pack->Object().Name();
}

// Coins can be in the balance before the player has seen them arrive. The counter must show the
// old number until the currencies report the change.
TEST_F(ShopOnScreen, CounterWaitsForFlyingRewards) {
    bank.ShowBankWindow(true);
    Wait(1);
    const auto* counter = Served<BankScreen>().Object().FindDescendant("Coins")->GetBelow<Engine::Text>();
    const std::string before = counter->GetText();
    // With false as the last argument, the balance grows but the counter is not told about it.
    game.currencies.AddHardCurrency(500, ExpenseType::Paid, "bank", false);
    // Creating the packs anew must not bring the counter up to date as a side effect.
    bank.RefreshItems();
    EXPECT_EQ(counter->GetText(), before);
    game.currencies.NotifyCurrenciesUpdated();
    EXPECT_EQ(counter->GetText(), std::to_string(game.currencies.GetHardCurrency()));
}

TEST_F(ShopOnScreen, PackKeepsItsNameAfterALanguageChange) {
    bank.ShowBankWindow(true);
    Wait(1);
    // AddItem can return null, hence the ASSERT before the pack is used.
    BankItemControl* pack = Served<BankScreen>().AddItem("BundleOfPlayer");
    ASSERT_TRUE(pack);
    pack->SetName("Ann");
    const auto* title = pack->Object().FindDescendant("Title")->Get<Engine::Text>();
    // A copy of the text, because the language change below replaces the pack and its title.
    const std::string english = title->GetText();
    EXPECT_TRUE(english.ends_with(" Ann")) << english;
    app.languages.Switch("Russian"); // creates all packs again
    // The old pack and title are gone by now, so both are looked up again. SetName is not
    // repeated: the screen itself must remember the name for the new pack.
    title = Served<BankScreen>().AddItem("BundleOfPlayer")->Object().FindDescendant("Title")->Get<Engine::Text>();
    EXPECT_TRUE(title->GetText().ends_with(" Ann")) << title->GetText();
    // The ending is the same in both languages, so this check shows that the title has really been
    // translated.
    EXPECT_NE(title->GetText(), english);
}

TEST_F(ShopOnScreen, PictureOfCoinsDependsOnTheirNumber) {
    bank.ShowBankWindow(true);
    Wait(1);
    BankItemControl* pack = Served<BankScreen>().AddItem("Coins");
    ASSERT_TRUE(pack);
    // Shows a pack of 4000 coins with the given multiplier and returns the names of all active
    // pictures joined together. Two heaps visible at once would give a text such as "23" and fail
    // the test.
    const auto heaps = [&](float multiplier) {
        BankItem item;
        item.RewardInfos = {RewardInfo::HardCurrency(4000)};
        pack->Show(item, multiplier);
        std::string shown;
        for (const auto& heap : pack->Object().FindDescendant("Art")->Children())
            if (heap->IsActive()) shown += heap->Name();
        return shown;
    };
    // The heap follows the number after multiplication: 4000 * 1 = 4000 gives heap "2", and 4000 *
    // 1.25 = 5000 gives heap "3".
    EXPECT_EQ(heaps(1), "2");
    EXPECT_EQ(heaps(1.25f), "3") << "with 5000 coins the next larger heap must be shown";
}

TEST_F(ShopOnScreen, AllPacksCanBeReachedOnEachVisit) {
    // The second pass opens the bank again after it was closed, and so finds anything that the
    // first visit has left displaced.
    for (const char* visit : {"first", "second"}) {
        bank.ShowBankWindow(true);
        // Short enough for the first slide to be still under way, so that PlaySliding interrupts
        // it.
        Wait(0.3f);
        auto& screen = Served<BankScreen>();
        screen.PlaySliding(); // again, as after a first purchase
        Wait(2);
        // The end of the list must rest at exactly 0. A slide that took the interrupted position
        // for its target would leave it shifted, with packs out of reach.
        EXPECT_EQ(screen.Object().FindDescendant("More")->Child(0).LocalPosition().x, 0) << visit;
        // The method returns a callback, and the second pair of brackets calls it. For a screen in
        // tab mode that callback is empty, as TabHasNoCloseButton checks.
        screen.OnCloseRequestedByBackButton()();
        Wait(2);
    }
}

TEST_F(ShopOnScreen, MorePacksAppearBelowWithoutMovingTheList) {
    for (const char* name : {"BankScreen", "MessageWindow"}) ui.Tabs->AddTab(name);
    Wait();
    auto& tab = *ui.Tabs->Find<BankScreen>("BankScreen");
    bank.Initialize(tab);
    Wait(1);
    ui.Tabs->ShowTab("BankScreen", true);
    const auto& pack = tab.Object().GetBelow<BankItemControl>()->Object();
    // Taken right after ShowTab, with no wait between, so that even a slide which starts with the
    // tab would be noticed two seconds later.
    const float packPosition = pack.LocalPosition().x;
    Wait(2);
    EXPECT_EQ(pack.LocalPosition().x, packPosition) << "packs must not move after the tab has been shown";
    auto& scroll = *tab.Object().GetBelow<Engine::ScrollView>();
    // Position 0 is the lower end of the list, where the button for more packs is.
    scroll.SetPosition(Engine::Axis::Vertical, 0);
    Wait(0.5);
    const float listPosition = scroll.Content()->Object().LocalPosition().y;
    tab.Object().FindDescendant("More")->GetBelow<Engine::Button>()->Press();
    Wait(0.5);
    EXPECT_NEAR(scroll.Content()->Object().LocalPosition().y, listPosition, 1);
    // The content has stayed in place while it grew downwards, so the view is no longer at the
    // lower end and its position must be above 0.
    EXPECT_GT(scroll.Position(Engine::Axis::Vertical), 0) << "the new packs must be added below";
    // Leaves the bank tab and returns to it, which must not reset the scrolling.
    for (const char* name : {"MessageWindow", "BankScreen"}) {
        ui.Tabs->ShowTab(name, true);
        Wait(1);
    }
    EXPECT_NEAR(scroll.Content()->Object().LocalPosition().y, listPosition, 1)
        << "the list must not move while another tab is shown";
    EXPECT_TRUE(game.Event("bank_open").IsNone()) << "passing the tab must not count as opening the bank";
    // Both ways show the same tab, but this one stands for a deliberate visit and must record the
    // event that ShowTab did not.
    bank.ShowBankTab();
    EXPECT_EQ(game.Event("bank_open")["open_by_user"].Integer(), 1);
}

// The bank can be opened until a condition holds. After a purchase it must close if the condition
// is true and stay open if it is false.
TEST_F(ShopOnScreen, PlayerReturnsAfterBuyingEnough) {
    for (const bool isEnough : {false, true}) {
        // The flag is captured by value, so the function does not depend on the loop variable when
        // it is called later.
        bank.ShowBankUntil(false, [isEnough] { return isEnough; });
        Wait(1);
        Press("buyButton");
        Wait(5);
        Press("continueButton");
        Wait(1);
        // Compares "the bank is gone" with the condition: with false the frame must still be
        // there, with true the search must give null.
        EXPECT_EQ(ui.FindActiveFrame("BankScreen") == nullptr, isEnough);
    }
}

// A callback belongs to one showing of the window. A later purchase in a tab uses the same
// controller and must not reach it.
TEST_F(ShopOnScreen, CallerOfTheWindowIsNotCalledByTheTab) {
    int calls = 0;
    bank.ShowBankWindow(true, ShowingQueueType::ReplaceServed, [&](PurchaseResult) { ++calls; });
    Wait(1);
    // Closes the window without a purchase. The final count of 0 also means that this closing has
    // not called the callback.
    Served<BankScreen>().OnCloseRequestedByBackButton()();
    Wait(2);
    ui.Tabs->AddTab("BankScreen");
    Wait();
    auto& tab = *ui.Tabs->Find<BankScreen>("BankScreen");
    bank.Initialize(tab);
    ui.Tabs->ShowTab("BankScreen", true);
    Wait(1);
    const int before = game.currencies.GetHardCurrency();
    tab.Object().FindDescendant("buyButton")->Get<Engine::Button>()->Press();
    Wait(5);
    // Proves that the tab has made a purchase. Otherwise a count of 0 would say nothing.
    EXPECT_GT(game.currencies.GetHardCurrency(), before);
    EXPECT_EQ(calls, 0);
}

// Coins that a window is about to show are held back from the counter. Starting from 100, it must
// read 100 after the refresh, 100 while the window is open and 150 once it is closed.
TEST_F(ShopOnScreen, FlyingCoinsAreNotCountedYet) {
    ui.Tabs->AddTab("BankScreen");
    Wait();
    auto& tab = *ui.Tabs->Find<BankScreen>("BankScreen");
    bank.Initialize(tab);
    const auto& counter = *tab.Object().GetBelow<MetaScreenStatisticsContainer>();
    const int before = counter.Count();
    game.currencies.AddHardCurrency(50, {}, "offer", false);
    bank.RefreshTab();
    EXPECT_EQ(counter.Count(), before);
    // The 50 coins were already added above. The window is told about them so that it can show
    // them, and they are not counted until it has.
    RewardsWindow::Open(ui, game.currencies, {.rewards = {RewardInfo::HardCurrency(50)}});
    game.currencies.NotifyCurrenciesUpdated(); // by a purchase
    EXPECT_EQ(counter.Count(), before) << "the window still has to show these coins";
    // Hiding the popup from outside must release the coins too, or the counter would stay 50
    // behind the balance.
    ui.Popups->HideAll();
    EXPECT_EQ(counter.Count(), before + 50);
}

TEST_F(ShopOnScreen, TabHasNoCloseButton) {
    // The cast of a pointer gives null both for a missing frame and for one of another type. In
    // either case the bank is opened as a window to obtain a screen.
    auto* screen = dynamic_cast<BankScreen*>(ui.GetFrame("BankScreen"));
    if (!screen) {
        bank.ShowBankWindow(true);
        Wait();
        screen = &Served<BankScreen>();
    }
    const auto* background = screen->Object().FindChild("background");
    EXPECT_TRUE(screen->OnCloseRequestedByBackButton());
    EXPECT_FALSE(background->IsActive())
        << "the window must have no background, so that the screen below stays visible";
    // Turns the same screen into a tab: the callback for closing becomes empty and the background
    // appears. The order of the checks matters, as the window's state is read before this call.
    screen->SetTabMode();
    EXPECT_FALSE(screen->OnCloseRequestedByBackButton());
    EXPECT_TRUE(background->IsActive());
}

TEST_F(ShopOnScreen, FeatureCanShowItsOwnWheel) {
    ui.Windows->Show("RouletteWindow");
    Wait(1);
    auto& window = Served<RouletteWindow>();
    // The index given to SpinRoulette counts from 0 in this list: 0 is the 30 coins, 1 the booster
    // in the cell named "Gold".
    const std::vector<BankRoulette::Prize> prizes{{RewardInfo::HardCurrency(30)},
                                                  {{"IngameBooster", "Dart", 1}, "Gold"}};
    window.Roulette().SetRewards(prizes);
    Look("OwnWheel");
    EXPECT_FALSE(window.Object().FindDescendant("watchButton")->IsActive())
        << "a wheel of a feature must not offer a film";
    EXPECT_FALSE(window.Object().FindDescendant("Timer")->IsActive());
    const auto spinning = app.scenes.routines.Start([&] { return window.SpinRoulette(1); });
    Look("OwnWheelSpins", 2.5);
    Wait(5);
    EXPECT_TRUE(spinning.IsRunning()) << "the wheel must still be slowing down";
    // RunUntil gives true if the condition was met, so a wheel that never stops fails here.
    EXPECT_TRUE(app.RunUntil([&] { return !spinning.IsRunning(); }, 0.05));
    const auto cells = window.Roulette().Object().GetAllBelow<RewardView>();
    // Takes the cell with the smallest distance to the pin, wherever the wheel has stopped. For
    // the spin with index 1 this must be a gold cell.
    const auto* wonCell = *std::ranges::min_element(cells, {}, [&](const auto* cell) {
        return (cell->Object().Position() - window.Roulette().PinPlace()).Length();
    });
    EXPECT_TRUE(wonCell->Object().Name().starts_with("RouletteGoldCell")) << "the won prize must be at the pin";
    Wait(2);
    EXPECT_FALSE(window.Roulette().IsAvailableToPlay()) << "without new rewards, the wheel must not be available again";
    window.Roulette().SetRewards(prizes);
    // This second spin is stopped halfway. It checks that an interrupted spin does not block the
    // wheel for good.
    auto spin = app.scenes.routines.Start([&] { return window.SpinRoulette(0); });
    Wait(1);
    EXPECT_FALSE(window.Roulette().IsAvailableToPlay());
    spin.Stop();
    ui.Windows->Hide();
    Wait(1);
    ui.Windows->Show("RouletteWindow");
    Wait(1);
    // The rewards are not set again after the interruption: showing the window anew must be enough
    // to make the wheel available.
    EXPECT_TRUE(Served<RouletteWindow>().Roulette().IsAvailableToPlay());
}

TEST_F(ShopOnScreen, RewardsAreOpenedAndTaken) {
    // Finds the served popup on each call, so it can be used for every touch of this test.
    const auto touch = [&] { ui.Popups->Served()->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press(); };
    int taken = 0;
    // Pays the coins without telling the counters. The window gets the same 25 coins as a reward
    // to show and has to bring its own counter up to date.
    game.currencies.AddHardCurrency(25, ExpenseType::Free, "", false);
    RewardsWindow::Open(
        ui, game.currencies,
        {"rewards.title", {{"IngameBooster", "Dart", 3}, RewardInfo::HardCurrency(25)}, "ui/shop/Chest"},
        [&] { ++taken; });
    Look("Chest", 1.5);
    Wait(5);
    // With a chest two touches are needed: this one opens it, and the next one takes the rewards
    // and calls the callback.
    touch();
    Look("ChestOpen", 1.5);
    Wait(5);
    EXPECT_EQ(taken, 0) << "the rewards must wait for the player's touch";
    touch();
    Look("Coins", 0.9);
    Wait(3);
    auto* counter = ui.GetFrame("RewardsWindow")->Object().FindDescendant("Coins");
    // The window is closed by now, so its text is searched among inactive objects too. The sum is
    // 100 + 25 = 125.
    EXPECT_EQ(counter->GetBelow<Engine::Text>(Engine::Inactive::Too)->GetText(), "125")
        << "without another counter on the screen, the window must count the coins itself";
    EXPECT_EQ(taken, 1);
    EXPECT_FALSE(ui.FindActiveFrame("RewardsWindow"));
    // With nothing to show, the callback runs before Open returns, so there is no wait before the
    // check.
    RewardsWindow::Open(ui, game.currencies, {"rewards.title", {}}, [&] { ++taken; });
    EXPECT_EQ(taken, 2) << "without rewards the callback must be called at once";
}

TEST_F(ShopOnScreen, BoughtPinataIsBrokenByTouches) {
    RewardsWindow::Open(ui, game.currencies,
                        {.titleTerm = "rewards.title",
                         .rewards = {{"IngameBooster", "Dart", 3}, {"Lives", "Infinity", 60}},
                         .chest = "ui/shop/Pinata",
                         .window = "SingleOfferPurchaseWindow"});
    Look("Pinata", 0.5);
    const auto& window = ui.Popups->Served()->Object();
    const auto& hand = *window.FindDescendant("Hand");
    // Reads the scale anew on each call, because the title grows while the test runs.
    const auto size = [&] { return window.FindDescendant("title")->LocalScale().x; };
    EXPECT_TRUE(hand.IsActive());
    Wait(1);
    // Three touches break the pinata. The hand that invites the player must vanish with the first
    // one and stay hidden during the others.
    for (int touch = 0; touch < 3; ++touch) {
        window.FindDescendant("Dim")->Get<Engine::Button>()->Press();
        Wait(0.35);
        EXPECT_FALSE(hand.IsActive());
    }
    Look("PinataBroken", 0.4);
    EXPECT_EQ(size(), 0) << "the title must wait until the rewards have appeared";
    Look("PinataRewards", 1);
    EXPECT_GT(size(), 0);
}

TEST_F(ShopOnScreen, RewardWindowsWaitInTurnAndAllAnswer) {
    std::string closed;
    // The name is captured by value, since the callback runs long after this helper has returned.
    // The string is captured by reference, so that both windows write into the same one in the
    // order of their closing.
    const auto open = [&](const char* name, const char* title) {
        RewardsWindow::Open(ui, game.currencies, {title, {{"IngameBooster", "Dart", 1}}},
                            [&closed, name] { closed += name; });
    };
    open("a", "rewards.title");
    open("b", "room.reward");
    Wait(3);
    EXPECT_EQ(closed, "") << "the second window must wait for the first";
    // There is no chest here, so a single touch takes the rewards of the first window and lets the
    // second one appear.
    ui.Popups->Served()->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
    Wait(3);
    EXPECT_EQ(closed, "a");
    ASSERT_TRUE(ui.FindActiveFrame("RewardsWindow"));
    ui.HideAllFrames(); // as when the game opens another screen
    // The second window was hidden before the player touched it, yet its callback must still run,
    // or its caller would wait forever.
    EXPECT_EQ(closed, "ab");
}

TEST_F(ShopOnScreen, WaitingForAnAdTimesOut) {
    StartFilms(); // the films run, but the test closes none
    // Stays empty until the answer arrives, so the comparison at the end also fails if there was
    // none.
    std::optional<AdActionResultType> result;
    shop.ads.TryShowAds(RewardedPlacements::HCurrencyMatch3Complete, [&](auto answer) { result = answer; });
    Wait(1);
    const auto* cover = ui.FindActiveFrame("PurchaseActivityScreen");
    ASSERT_TRUE(cover);
    auto* const closeButton = cover->Object().FindDescendant("closeButton");
    // The player can't leave at first. The button must appear during the long wait below.
    EXPECT_FALSE(closeButton->IsActive());
    Wait(60);
    EXPECT_TRUE(closeButton->IsActive());
    app.Resumed.Raise(); // the player has come back to the game: the answer may still arrive, so the wait begins again
    Wait(1);
    EXPECT_FALSE(closeButton->IsActive());
    Wait(3);
    Look("StillWaiting");
    closeButton->Get<Engine::Button>()->Press();
    // Checked right after the press, with no wait: closing the cover must answer the caller at
    // once.
    EXPECT_EQ(result, AdActionResultType::NotAvailable);
    // The manager must also forget the film that was never closed.
    EXPECT_FALSE(Modules::General::Services::AdvertisingManager()->IsFullScreenAdShowing());
    Wait();
    EXPECT_FALSE(ui.FindActiveFrame("PurchaseActivityScreen"));
}

/// The player comes back from the page of the store or from the application of the bank.
TEST_F(ShopOnScreen, PayerIsNotDisturbedAfterTheReturn) {
    StartFilms();
    // Pauses and resumes the game, runs one frame of the given length, and tells whether an ad has
    // appeared in the scene. The length decides what else happens in the frame of the return.
    const auto returnToGame = [this](double frame) {
        app.Pause();
        app.Resume();
        app.RunFrame(frame);
        Wait(0.1);
        return app.scenes.FindObject("LocalAd") != nullptr;
    };
    const ShopItem item{"coins_1", {RewardInfo::HardCurrency(50)}, "coins_1"};
    std::optional<PurchaseResult> result;
    bank.Activity.Buy({.item = item, .onAnswered = [&](auto answer) { result = answer; }, .wait = 40});
    Wait(1);
    EXPECT_FALSE(returnToGame(0.02)) << "an ad must not cover the purchase";
    const auto* closeButton = ui.FindActiveFrame("PurchaseActivityScreen")->Object().FindDescendant("closeButton");
    Wait(19);
    // Since the return, 0.02 + 0.1 + 19 = 19.12 seconds have passed. One more second must make the
    // button active, which puts its limit at about 20 seconds.
    EXPECT_FALSE(closeButton->IsActive()) << "the player must not leave while the store confirms the payment";
    Wait(1);
    EXPECT_TRUE(closeButton->IsActive());
    EXPECT_FALSE(result);
    // So far 1 + 0.12 + 19 + 1 = 21.12 seconds have passed since the purchase began. A single
    // frame of 20 seconds goes beyond the wait of 40, so the answer falls into the same frame as
    // the return.
    EXPECT_FALSE(returnToGame(20)) << "an ad must not follow if the store answers at the moment of the return";
    EXPECT_EQ(result, PurchaseResult::Success);
    Wait(1);
    // The counterpart of the two checks above: without it, the test would also pass if no ad could
    // appear at all.
    EXPECT_TRUE(returnToGame(0.02)) << "after the purchase, ads must be shown again";
}

TEST_F(ShopOnScreen, PriceAppearsOnAButtonThatWasHidden) {
    Engine::SceneObject& object = Open("shop/Price");
    auto& button = *object.Get<PriceButton>();
    std::string price;
    object.SetActive(false); // as below another window
    // The function captures the price by reference, so the text set further down is what the
    // button gets when it asks again.
    button.Follow([&] { return price; });
    object.SetActive(true);
    Wait();
    EXPECT_FALSE(button.Label().IsLive()) << "there is no price yet";
    price = "USD 4.99";
    // Nothing tells the button that the price has changed. It has to ask again by itself within
    // this time, although it was inactive when Follow was called.
    Wait(0.6);
    EXPECT_TRUE(button.Label().IsLive());
    EXPECT_EQ(button.Label().GetText(), price);
}

TEST_F(ShopOnScreen, AdsFillAChest) {
    auto& films = StartFilms();
    // Nine ads are already counted, so the one watched below is the tenth and fills the chest.
    game.storage.GetOrCreateItem<AdvertisementStorage>().WatchedAdsForChestCount = 9;
    EXPECT_TRUE(shop.ads.TryShowAds(RewardedPlacements::HCurrencyMatch3Complete, {}));
    Look("Film", 0.5);
    EXPECT_TRUE(ui.FindActiveFrame("PurchaseActivityScreen"));
    Wait(1);
    films.Close();
    EXPECT_FALSE(ui.FindActiveFrame("PurchaseActivityScreen"));
    Look("AdsChest", 1.2);
    ASSERT_TRUE(ui.FindActiveFrame("AdsChestPopup"));
    ui.Popups->Served()->Object().FindDescendant("Claim")->Get<Engine::Button>()->Press();
    // There is no wait after the press, so the new window must take over in the same frame as the
    // popup.
    EXPECT_TRUE(ui.FindActiveFrame("AdsRewardWindow")) << "the chest must be visible in each frame";
    Wait();
    EXPECT_EQ(game.currencies.GetHardCurrency(), 350) << "the reward must be paid before it is shown";
    game.time += Base::TimeSpan::FromDays(1);
    shop.ads.TryShowAds(RewardedPlacements::HCurrencyMatch3Complete, {});
    // Half of the film of one second. Closing it now must lead to a message for the player.
    Wait(0.5);
    films.Close(); // before its end
    Wait(1);
    EXPECT_TRUE(ui.FindActiveFrame("MessageWindow"));
}

TEST_F(ShopOnScreen, RewardedAdSpinsTheWheel) {
    SpinWheel();
    auto* wheel = Served<BankScreen>().Object().GetBelow<BankRoulette>();
    ASSERT_TRUE(wheel);
    // The first spin is still running, so this routine must end almost at once without turning the
    // wheel.
    const auto secondSpin = app.scenes.routines.Start([wheel] { return wheel->SpinRoulette(0); });
    Wait(0.1);
    EXPECT_FALSE(secondSpin.IsRunning()) << "the wheel must not start again while it spins";
    app.RunUntil([&] { return ui.FindActiveFrame("RouletteRewardWindow"); }, 0.05);
    Look("WheelBrings", 1);
}

/// The player pages slowly, so that they see the packs before the other tab counts as left.
TEST_F(ShopOnScreen, SaleStickersDoNotVanishWhileThePlayerPages) {
    for (const char* name : {"BankScreen", "MessageWindow"}) ui.Tabs->AddTab(name);
    Wait();
    auto& tab = *ui.Tabs->Find<BankScreen>("BankScreen");
    bank.Initialize(tab);
    // The sale begins before the tab is shown, so that the packs already have their stickers when
    // paging starts.
    shop.bank.AddMiddleware(sale);
    ui.Tabs->ShowTab("BankScreen", true);
    Wait(3);
    ui.Tabs->ShowTab("MessageWindow", true);
    Wait(1);
    ASSERT_FALSE(tab.IsActive());
    const auto& packs = tab.Object().GetAllBelow<BankItemControl>();
    // Stickers belong to packs on sale, so the test needs one of these and checks that it exists
    // before using it.
    const auto pack = std::ranges::find_if(packs, &BankItemControl::IsOnSale);
    ASSERT_NE(pack, packs.end());
    const auto& sticker = *(*pack)->Object().FindDescendant("multiplierBadge");
    // Turns a fraction of the width into a point at half the height of the screen. On a screen
    // 1000 wide, 0.1 gives x = 100.
    const auto pointAt = [this](float x) { return Base::Vector2(x, 0.5f) * app.screen.Size(); };
    app.input.BeginTouch(1, pointAt(0.1f));
    bool wasSeen = false;
    // About 80 steps of 0.04 seconds, so the finger needs some 3.2 seconds to cross the screen.
    for (float x = 0.1f; x < 0.9f; x += 0.01f) {
        app.input.MoveTouch(1, pointAt(x));
        Wait(0.04);
        const bool isSeen = tab.IsActive() && sticker.LocalScale().x > 0.5f;
        // Fails just when a sticker seen in the previous step is no longer seen. Before its first
        // appearance it may be missing without an error.
        EXPECT_TRUE(isSeen || !wasSeen) << "the sticker has vanished at " << x;
        wasSeen = isSeen;
    }
    app.input.EndTouch(1, pointAt(0.9f));
    Wait(1);
    EXPECT_EQ(ui.Tabs->Served(), &tab);
    EXPECT_GT(sticker.LocalScale().x, 0.9f);
}

TEST_F(ShopOnScreen, PacksAreForSaleWhileTheWheelSpins) {
    SpinWheel();
    // More packs, a sale and a purchase all have to work during the spin that SpinWheel has left
    // running.
    Served<BankScreen>().OnMorePressed.Raise();
    shop.bank.AddMiddleware(sale);
    EXPECT_TRUE(
        std::ranges::any_of(Served<BankScreen>().Object().GetAllBelow<BankItemControl>(), &BankItemControl::IsOnSale));
    Press("buyButton");
    Wait();
    EXPECT_TRUE(ui.FindActiveFrame("PurchaseActivityScreen"));
}

TEST_F(ShopOnScreen, PacksSlideInWhenTheWheelLeaves) {
    SpinWheel();
    const auto& screen = Served<BankScreen>().Object();
    for (auto& [reason, number] : shop.ads.PlayerNumbers) number = [] { return 0; }; // the player gets no more ads
    app.RunUntil([&] { return ui.FindActiveFrame("RouletteRewardWindow"); }, 0.05);
    // Touches the reward window on each check until the wheel is gone, because a touch during its
    // opening may have no effect. GetFrame is used so that the window is found even when it is no
    // longer active.
    const auto isGone = [&] {
        ui.GetFrame("RouletteRewardWindow")->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
        return !screen.GetBelow<BankRoulette>();
    };
    // Steps of 0.01 seconds stop the test close to the moment when the wheel leaves, while the
    // packs are still at the start of their slide.
    app.RunUntil(isGone, 0.01);
    EXPECT_GT(screen.GetBelow<BankItemControl>()->Object().LocalPosition().x, 500);
}

TEST_F(ShopOnScreen, InterstitialsAppearBetweenScreensFromTimeToTime) {
    auto& films = StartFilms();
    // Tries to show an interstitial and tells whether one came. If there is none, the routine
    // finishes within half a second and the result is false.
    const auto showInterstitial = [&] {
        bool isFinished = false;
        const auto running = app.scenes.routines.Start([&]() -> Engine::Routine {
            co_await ShowInterstitial(ui, shop, game.currencies, InterstitialPlacements::AfterMatch3Complete);
            isFinished = true;
        });
        Wait(0.5);
        if (isFinished) return false;
        // With the half second above this makes 1.5 seconds, longer than the film, so it can be
        // closed as watched.
        Wait(1);
        films.Close();
        Wait(0.5);
        EXPECT_TRUE(ui.FindActiveFrame("InterstitialRewardWindow")) << "the player must get a reward for the ad";
        Look("AfterAnAd", 1);
        // Touches again and again until the routine ends, since the reward window may not react to
        // the first touch.
        app.RunUntil(
            [&] {
                ui.GetFrame("InterstitialRewardWindow")->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
                return isFinished;
            },
            0.1);
        return true;
    };
    EXPECT_FALSE(shop.ads.IsAdsFullyAvailable(InterstitialPlacements::AfterRoomSlotComplete))
        << "no ad may follow a finished renovation";
    EXPECT_TRUE(showInterstitial());
    // Each ad brings 50 coins: 100 + 50 = 150 after the first one and 200 after the next. The
    // refused attempt between them pays nothing.
    EXPECT_EQ(game.currencies.GetHardCurrency(), 150);
    EXPECT_FALSE(showInterstitial());
    // Both clocks have to advance: the time of the game by an hour and the running application by
    // 30 seconds.
    game.time += Base::TimeSpan::FromHours(1);
    Wait(30);
    EXPECT_TRUE(showInterstitial());
    EXPECT_EQ(game.currencies.GetHardCurrency(), 200);
}

TEST_F(ShopOnScreen, PinataOfferIsShown) {
    SingleOffer offer;
    offer.NameKey = "shop.bundle.middle";
    offer.PinataId = "Pinata";
    SingleOfferSegment segment;
    segment.Id = "all";
    segment.Condition = "true";
    segment.ShopItemId = "bundle_middle";
    segment.Discount = "shop.best";
    segment.RewardInfos = {RewardInfo::HardCurrency(5000),
                           {"IngameBooster", "Dart", 2},
                           {"StartLevelBooster", "InfinityBomb", 90},
                           {"Lives", "Infinity", 120}};
    offer.RewardsSegmentation = {segment};
    ContextSingleOfferStorage save;
    const SingleOfferSegmentationManager chosen(offer, shop.conditions, save, [] {});
    // The callback fills the window with the offer when it is shown. The item and the widget below
    // get the same data directly.
    ui.Windows->Show("SingleOfferWindow", [&](BaseFrame* frame) {
        auto& shown = dynamic_cast<SingleOfferWindow&>(*frame).Offer();
        shown.SetData(chosen, shop.store);
        shown.SetTimer(Base::TimeSpan::FromMinutes(1000));
    });
    Look("SingleOffer");
    const auto hasText = [](const Engine::SceneObject& object, const char* term) {
        // The term is translated once, and then compared with the whole text of each label below
        // the object.
        return std::ranges::any_of(object.GetAllBelow<Engine::Text>(),
                                   [text = Engine::Translate(term)](auto* shown) { return shown->GetText() == text; });
    };
    auto& window = *ui.FindActiveFrame("SingleOfferWindow");
    EXPECT_TRUE(hasText(window.Object(), "shop.best"));
    window.Object().FindDescendant("Buy")->Get<Engine::Button>()->Press();
    Wait(1);
    EXPECT_FALSE(ui.FindActiveFrame("SingleOfferWindow")) << "the window must close after a tap on \"Buy\"";
    auto& item = *Open("shop/SingleOfferItem").Get<SingleOfferItem>();
    item.SetData(chosen, shop.store);
    // An empty time span means that the offer has run out, so this card must say that it is
    // completed. The widget gets 1000 minutes and must not.
    item.SetTimer(Base::TimeSpan());
    auto& widget = *Open("shop/SingleOfferWidget").Get<SingleOfferItem>();
    widget.SetData(chosen, shop.store);
    widget.SetTimer(Base::TimeSpan::FromMinutes(1000));
    // Moves the widget up, so that it does not cover the card in the picture.
    widget.Object().SetLocalPosition({0, 600, 0});
    Look("SingleOfferItem");

    // The skin's material for texts of the window must not change the cards. Their timers take its outline colour, in
    // different properties of their materials.
    auto& skin = const_cast<SingleOfferUiSkinsConfig::OfferType&>(*SingleOfferUiSkinsConfig::Find("Pinata"));
    // Both values are set before SetData is called again, because the views take the look of the
    // skin there.
    skin.MainWindowTextMaterial = app.content.Load<Engine::Material>("TextOnBlue");
    skin.MainWindowNameOutlineColor = {1, 0, 0, 1};
    auto& card = *Open("shop/SingleOfferBankItem").Get<SingleOfferItem>();
    // The same colour is expected in a different property for each view, so every view is paired
    // with the name of its own.
    for (const auto& [view, colorProperty] : {std::pair(&item, "_UnderlayColor"), {&card, "_OutlineColor"}}) {
        view->SetData(chosen, shop.store);
        // The search includes inactive objects, because the timer text may be hidden on a card
        // whose time has run out.
        const auto* time = view->Object().FindDescendant("Timer")->GetBelow<Engine::Text>(Engine::Inactive::Too);
        EXPECT_EQ(time->SharedMaterial()->Color(colorProperty), skin.MainWindowNameOutlineColor) << colorProperty;
        EXPECT_NE(view->Object().FindDescendant("Name")->Get<Engine::Text>()->SharedMaterial(),
                  skin.MainWindowTextMaterial);
    }
    card.Object().Destroy();
    EXPECT_TRUE(hasText(item.Object(), "singleoffer.common.completed"));
    EXPECT_FALSE(hasText(widget.Object(), "singleoffer.common.completed"));
    item.Object().Destroy();
    widget.Object().Destroy();
}

} // namespace
} // namespace Dodi
