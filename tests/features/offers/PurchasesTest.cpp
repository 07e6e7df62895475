/*
 * Tests that a purchase reaches the player exactly once, whatever interrupts it: a killed process,
 * a late payment, a missing config, a store payment without an order, or a change of account. The
 * fixture stands in for a kill by copying the save, store and delivery files at chosen moments,
 * closing the game, putting a copy back and opening it again. Mixing files from different moments
 * gives states such as "delivered in the save, but still pending in the store". Each test then
 * compares what the player owns with the amount before the purchase, and checks that the store has
 * no pending purchase left.
 */
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "features/battlepass/BattlePass.h"
#include "features/goldenticket/GoldenTicket.h"
#include "features/merge/MergeFeatureController.h"
#include "features/piggybank/MoneyBox.h"
#include "merge/rules/BankConfig.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Counter.h"

using namespace Dodi;

namespace {

/// Something that the game sells, with a way to count it.
struct Goods {
    const char* name;
    std::function<ShopItem()> order;
    std::function<int()> owned;
    int amount; // number that one purchase adds
};

// Every test starts from the state that Begin leaves. Tests that loop over the goods call Begin
// again after each round, so that one round's purchases don't count in the next.
struct Purchases : GameWithFeatures {
    Purchases()
        : GameWithFeatures({"BattlePassFeatureConfig", "GoldenTicketEnableRemoteConfig", "MergeFeatureConfig",
                            "PendingPurchasesConfig"}) {
        Begin();
    }
    /// Starts a new game in the middle of its events.
    void Begin() {
        Restore({});
        Close();
        // Clears the files once more, so that nothing written while closing gets into the new
        // game.
        Restore({});
        SetClock(Base::DateTime(2026, 12, 22, 9));
        Open();
        game->progress.SetLevelNumber(35);
        game->storage.Save();
        // The level was set in a running game, so it is saved and the game is opened again to
        // start with it.
        Open();
    }
    /// Takes the last rewards of a merge event that has ended.
    void TakeLastRewards() {
        ComeHome();
        AcceptAll();
        TryTouch("MergeWidget(Clone)");
        // Twenty steps of half a second give ten seconds of play, in which windows that open one
        // after another are each answered.
        for (int i = 0; i < 20; ++i) {
            Play(0.5);
            if (game->ui.FindActiveFrame("BattlePassBuyPremiumLastChance"))
                TryTouch("closeButton"); // declines the offer of the pass
            else
                TryTouch({"acceptButton", "continueButton", "Dim"});
        }
    }
    static Base::DateTime Tomorrow(const Engine::Application& app) {
        return app.clock.UtcNow() + Base::TimeSpan::FromDays(1);
    }

    // --- files after the death of the process

    using Disk = std::map<std::string, std::string>;
    static Disk Snapshot() {
        Disk disk;
        // Files with other names are neither copied nor removed. "store.json" is taken because it
        // starts with "sto"; a file that can't be read is kept as an empty text.
        for (const auto& file : std::filesystem::directory_iterator(TestApplication::Folder()))
            if (const auto name = file.path().filename().string(); // save, fake store, and deliveries on this device
                name.starts_with("sto") || name.starts_with("deliveries"))
                disk[name] = Engine::Files::Read(file.path()).value_or("");
        return disk;
    }
    static void Restore(const Disk& disk) {
        // Removes the current files first, so a file that is missing in the given disk is also
        // missing afterwards. Restore({}) therefore leaves no save at all. The loop runs over a
        // copy of the names, not over the folder it is deleting from.
        for (const auto& [name, text] : Snapshot()) std::filesystem::remove(TestApplication::Folder() + "/" + name);
        for (const auto& [name, text] : disk) Engine::Files::Write(TestApplication::Folder() + "/" + name, text);
    }
    // The files may only be replaced while the game is closed: otherwise closing could write the
    // newer state over the restored one.
    void ComeBackTo(const Disk& disk) {
        Close();
        Restore(disk);
        Open();
    }

    int Coins() { return game->currencies.GetHardCurrency(); }
    int GoldenPasses() {
        return static_cast<int>(
            std::ranges::count(Save<BattlePassFeatureSave>().BattlePasses, true, &BattlePassSave::IsPremiumActive));
    }
    // The product must be in the bank, because the result of the search is used unchecked. The
    // pack is returned as a copy, as the list is gone after the call.
    BankItem Pack(const char* product) {
        const auto packs = game->shop.bank.GetBankItems();
        return *std::ranges::find(packs, product, &BankItem::ShopItemId);
    }
    // The ticket has to be active before the item is created, since the goods expect twice the
    // coins of "coins_2" from this order.
    ShopItem OrderWithTicket() {
        auto& ticket = Save<GoldenTicketStateStorage>();
        ticket.EndTime = Tomorrow(app);
        ticket.SegmentId = "others";
        ticket.IsTicketScratched = ticket.IsTicketActivatied = true;
        Play(0.2);
        return game->shop.bank.CreateShopItem(Pack("coins_2"));
    }
    // The whole content of the offer travels as JSON inside the reward. The goods count only its
    // 300 coins; the 50 energy are checked by the test of the running event.
    static ShopItem MergeOffer() {
        MergeGame::PurchasePendingData data{.IsMergeOffer = true, .Id = "merge_offer"};
        data.Offer = MergeGame::OfferInfo{.storeId = "merge_offer", .energyCount = 50, .coinsCount = 300};
        return {"merge_offer", {{"MergePurchase", "merge_offer", 1, Engine::ToJson(data).ToText()}}, "merge_offer"};
    }

    // These members are initialised before the constructor's body calls Begin, so Pack already
    // needs the game that the base class has opened. The functions look up the game at each call
    // and thus keep counting correctly after a restart.
    const std::vector<Goods> allGoods{
        {"coins", [this] { return game->shop.bank.CreateShopItem(Pack("coins_1")); }, [this] { return Coins(); },
         Pack("coins_1").RewardInfos[0].Amount},
        {"an offer",
         [] {
             return ShopItem{"offer_2", {RewardInfo::HardCurrency(1500)}, "weekend_0"};
         },
         [this] { return Coins(); }, 1500},
        {"a golden pass",
         [] {
             return ShopItem{"battlepass", {{"BattlePass", "Premium", 1}}, "battlepass_1"};
         },
         [this] { return GoldenPasses(); }, 1},
        {"coins with a ticket", [this] { return OrderWithTicket(); }, [this] { return Coins(); },
         2 * Pack("coins_2").RewardInfos[0].Amount},
        {"a merge bundle", MergeOffer, [this] { return Coins(); }, 300},
    };
    // Bound by position: changing the order of the goods above must change these indices too. They
    // refer to the elements themselves, so they can be compared by address.
    const Goods &goldenPass = allGoods[2], &mergeBundle = allGoods[4];

    // Fail is also the result when no answer has come by the time PurchaseAction returns. The
    // chosen answer stays set in the store for later purchases.
    PurchaseResult Buy(const Goods& goods, PurchaseItemResultCode answer = PurchaseItemResultCode::Ok) {
        auto result = PurchaseResult::Fail;
        // The order is created first, because creating it may let the game run, as the one with
        // the ticket does.
        const ShopItem item = goods.order();
        game->shop.store.Answer = answer;
        game->shop.purchases.PurchaseAction(item, [&](PurchaseResult how, auto) { result = how; });
        return result;
    }
    // Comparing for equality finds a lost delivery as well as a double one: a merge bundle must
    // give before + 300, neither before nor before + 600. The empty list shows that the store has
    // got its confirmation.
    void ExpectDeliveredOnce(const Goods& goods, int before, const char* mishap) {
        EXPECT_EQ(goods.owned(), before + goods.amount) << goods.name << ": " << mishap;
        EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty()) << goods.name << ": " << mishap;
    }
};

TEST_F(Purchases, ArriveOnceWhenTheGameIsKilled) {
    for (const Goods& goods : allGoods) {
        const int before = goods.owned();
        std::vector<Disk> saves;
        Disk whenPaid;
        auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { saves.push_back(Snapshot()); });
        auto paying = game->shop.purchases.OnDelivering.Subscribe([&](auto&&...) { whenPaid = Snapshot(); });
        ASSERT_EQ(Buy(goods), PurchaseResult::Success) << goods.name;
        // Ends both subscriptions, so that the restarts below don't add to the snapshots or
        // replace them.
        saving = {};
        paying = {};
        // With a single save, the first and the last snapshot would be the same and the cases
        // below would not differ.
        ASSERT_GE(saves.size(), 2u) << "there must be a save with the order and one with the delivery";

        ComeBackTo(saves.front()); // before the payment
        // The order is known but nothing was paid, so the restart must not deliver anything.
        EXPECT_EQ(goods.owned(), before) << goods.name;
        ComeBackTo(whenPaid); // after the payment, before the store's answer
        ExpectDeliveredOnce(goods, before, "killed during the answer of the store");
        Disk unconfirmed = saves.back(); // after the save, before the store has got the confirmation
        // Now the save already contains the goods while the store still reports the payment. The
        // game must confirm it without adding the goods again.
        unconfirmed["store.json"] = whenPaid["store.json"];
        ComeBackTo(unconfirmed);
        ExpectDeliveredOnce(goods, before, "killed after the answer of the store");
        Begin();
    }
}

/// A bundle of the merge board has coins, energy and items. They must all be there after a kill, also while they still
/// fly to their places.
TEST_F(Purchases, MergeBundlesAreCompleteWhenTheGameIsKilled) {
    using Content = std::array<int, 3>;
    // Has to be called again after each restart, as the board belongs to the game that was closed.
    const auto visit = [this] {
        CloseWindows();
        game->states.SwitchToState(GameState::Merge);
        Play(3);
        return app.scenes.Find<MergeGame::MergeController>();
    };
    auto* board = visit();
    ASSERT_TRUE(board);
    const auto bundles = board->Bank().ActiveBigBundles(); // chosen at random
    ASSERT_FALSE(bundles.empty());
    const auto& bundle = *bundles.front();
    const auto& item = bundle.objectBundleItems.front();
    // Type and stage are captured by value, because this is still called after restarts, when the
    // bundle of the first game can no longer be relied on. Items are counted both in the stack and
    // on the board, since a delivered one may be in either place.
    const auto owned = [&, type = item.Type, stage = item.stage](MergeGame::MergeController& merge) {
        int items = 0;
        for (auto& kept : merge.GetState().Stack.Save.StackSaveInfos)
            items += kept.Type == type && kept.ObjectStage == stage;
        for (auto& lying : merge.Board().ObjectsList()) items += lying->Type == type && lying->Stage() == stage;
        return Content{Coins(), Save<MergeFeatureSave>().Events.back().energy, items};
    };
    const Content before = owned(*board);
    const Content after{before[0] + bundle.hardCurrencyCount, before[1] + bundle.energyCount, before[2] + item.count};

    std::vector<Disk> saves;
    std::string paid; // the store's file before the confirmation
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { saves.push_back(Snapshot()); });
    const auto paying =
        game->shop.purchases.OnDelivering.Subscribe([&](auto&&...) { paid = Snapshot()["store.json"]; });
    board->Bank().TryBuyInApp(bundle.id);
    Play(10);
    EXPECT_EQ(owned(*board), after);
    ASSERT_GE(saves.size(), 2u);
    for (std::size_t i = 0; i < saves.size(); ++i) {
        // Each save is paired with the store's file from before the confirmation. An early save
        // must still get the whole bundle and a late one must not get it twice, so all of them
        // have to end with the same content.
        saves[i]["store.json"] = paid;
        ComeBackTo(saves[i]);
        board = visit();
        ASSERT_TRUE(board);
        EXPECT_EQ(owned(*board), after) << "killed after save " << i + 1 << " of " << saves.size();
        EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty());
    }
}

TEST_F(Purchases, ArriveOnceWithLatePayments) {
    for (const double days : {1, 40}) { // during the event, and long after it
        std::vector<int> before;
        for (const Goods& goods : allGoods) {
            before.push_back(goods.owned());
            EXPECT_EQ(Buy(goods, PurchaseItemResultCode::DeferredPrePurchased), PurchaseResult::Pending) << goods.name;
            EXPECT_EQ(goods.owned(), before.back());
        }
        SCOPED_TRACE(testing::Message() << "paid after " << days << " days");
        PassDays(days);
        Open();
        // Rewards of the ended event are taken before the coins are counted, or they would look
        // like part of the purchases.
        if (days > 21) TakeLastRewards();
        const int owned = Coins();
        game->shop.store.PayDeferred();
        ComeHome(); // purchases are delivered only after the windows at home
        int coins = 0;
        // The amount of the golden pass is a number of passes, not coins, so it is left out here.
        // The ticket pack counts double even after 40 days, when the ticket itself has long ended:
        // the order decides.
        for (const Goods& goods : allGoods)
            if (&goods != &goldenPass) coins += goods.amount;
        // The pass is looked up for the date of the delivery, not for that of the order.
        const auto* pass = BattlePassFeatureConfig::Instance()->GetConfigForDate(game->now());
        for (const RewardInfo& reward : pass->PackForBuyers().RewardInfos) // the golden pass brings coins, too
            coins += reward.IsHardCurrency() ? reward.Amount : 0;
        EXPECT_EQ(Coins(), owned + coins);
        EXPECT_EQ(GoldenPasses(), 1);
        EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty());
        Begin();
    }
}

TEST_F(Purchases, CoinsOfALateGoldenPassAreCountedWithItsChest) {
    ComeHome();
    AcceptAll();
    CloseWindows();
    // Reads the number shown on the screen, which may lag behind the currency that Coins returns.
    const auto shownCoins = [this] {
        const auto& counter = *game->CurrentHome->Screen()->Object().FindDescendant("Coins");
        return counter.Get<MetaScreenStatisticsContainer>()->Count();
    };
    const int before = shownCoins();
    Buy(goldenPass, PurchaseItemResultCode::DeferredPrePurchased);
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->shop.store.PayDeferred();
    std::map<std::string, int> countedBefore; // by the window that opened then
    // emplace keeps the first value for each window, so a window that is shown again doesn't
    // replace the count from its first opening.
    const auto onShown = [&](const std::string& window) { countedBefore.emplace(window, shownCoins()); };
    const auto watching = game->ui.Popups->OnFrameShowed.Subscribe(onShown);
    game->states.SwitchToState(GameState::Design);
    Play(3);
    AcceptAll();
    EXPECT_GT(Coins(), before);
    ASSERT_TRUE(countedBefore.contains("BattlePassRewardWindow"));
    EXPECT_EQ(countedBefore["BattlePassRewardWindow"], before) << "coins must not be counted before their chest opens";
    EXPECT_EQ(shownCoins(), Coins());
}

TEST_F(Purchases, MergeEnergyWaitsForARunningEvent) {
    Buy(mergeBundle, PurchaseItemResultCode::DeferredPrePurchased);
    // A reference to the list in the save, so the event that is added later is visible through it.
    const auto& events = Save<MergeFeatureSave>().Events;
    const int energy = events.back().energy;
    // Moves the clock by just the time that is left, to the end of the event.
    PassDays((events.back().EndDate - game->now()).TotalDays());
    Play(1);
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->shop.store.GetPendingPurchases().size(), 1u) << "energy must wait until there is a running event";
    TakeLastRewards();
    ComeHome();
    AcceptAll();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events.front().energy, energy);
    // Only a lower bound, because the new event has energy of its own. The old event must keep its
    // amount unchanged.
    EXPECT_GE(events.back().energy, energy + 50) << "the energy must be added to the new event";
    EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty());
}

/// A config may switch off a feature whose product was ordered, or no longer know the product.
TEST_F(Purchases, WaitForTheirConfigs) {
    Buy(goldenPass, PurchaseItemResultCode::DeferredPrePurchased);
    // Keeps the full list for later and leaves only one config, so the game opens without that of
    // the pass.
    const auto shipped = std::exchange(configs, {"PendingPurchasesConfig"});
    Open();
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->shop.store.GetPendingPurchases().size(), 1u)
        << "the purchase must stay with the store while there is no pass";
    configs = shipped;
    Open();
    // The count before is 0, because a new game has no golden pass.
    ExpectDeliveredOnce(goldenPass, 0, "paid while its config was missing");
}

/// The store has a payment without an order in the save: it was bought on another device, or an older save was
/// restored.
TEST_F(Purchases, OfAnotherDeviceAreDeliveredByTheirSellers) {
    configs.clear();
    Open();
    // Fills the money box, so that buying it has something to pay out; the last check expects it
    // to be empty again.
    Save<MoneyBoxStorage>().MoneyProgress = MoneyBoxConfig::Instance()->MediumValue;
    const auto passes = [this] { return GoldenPasses(); };
    const auto event = [this]() -> MergeEventSave& { return Save<MergeFeatureSave>().Events.back(); };
    const auto premium = [event] { return static_cast<int>(event().BattlePass.IsPremiumActive); };
    const auto energy = [event] { return event().energy; };
    // A bundle may wait in either of two places, so both are added up: going from 0 + 0 to 1 + 0
    // or 0 + 1 counts as delivered.
    const auto bundles = [event] {
        return int(event().PendingData.has_value() + event().NonClaimedApologyRewards.size());
    };
    const std::map<std::string, std::function<int()>> owned{{"battlepass", passes},      {"merge_battlepass", premium},
                                                            {"merge_energy", bundles},   {"merge_offer", energy},
                                                            {"merge_gardener", bundles}, {"merge_party", bundles}};
    for (const StoreItem& product : game->shop.store.StoreItems()) {
        std::map<std::string, int> payments; // counts rewards that can be used at once
        const Base::Connection paying = CountPayments(payments);
        const auto found = owned.find(product.Identifier);
        const std::function<int()> paid = [&] { return static_cast<int>(payments.size()); };
        // Products without an entry in the map are judged by the payments seen in this round,
        // which start at none for each product.
        const std::function<int()> count = found == owned.end() ? paid : found->second;
        const int before = count();
        // Buys directly from the store and ignores its answer. This goes past PurchaseAction, so
        // the save gets no order and FinishPendingPurchases has to work from the store's payment
        // alone.
        game->shop.store.Purchase(product, "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
        game->shop.purchases.FinishPendingPurchases();
        EXPECT_GT(count(), before) << product.Identifier;
        EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty()) << product.Identifier;
    }
    EXPECT_EQ(Save<MoneyBoxStorage>().MoneyProgress, 0);
}

TEST_F(Purchases, BelongToOneAccount) {
    for (const Goods& goods : allGoods) {
        const int before = goods.owned();
        Buy(goods, PurchaseItemResultCode::DeferredPrePurchased);
        // The order must be in the files before the snapshot, as the first account comes back from
        // them later.
        game->storage.Save();
        Disk first = Snapshot();
        Close();
        Restore({{"store.json", first["store.json"]}}); // as if another player used the device
        Open();
        // Counted again, because the second account starts with its own save and amounts.
        const int others = goods.owned();
        game->shop.store.PayDeferred();
        const bool isTheirs = goods.owned() > others;
        // The store's file is shared by both accounts, so the first one returns to the store as
        // the second left it. A payment that was already confirmed there is then no longer pending
        // here.
        first["store.json"] = Snapshot()["store.json"];
        ComeBackTo(first);
        // For the merge bundle, the first account stays at before if the second received the 300
        // coins, and otherwise has before + 300.
        EXPECT_EQ(goods.owned(), before + (isTheirs ? 0 : goods.amount))
            << goods.name << " must be delivered to exactly one of the two accounts";
        EXPECT_TRUE(game->shop.store.GetPendingPurchases().empty()) << goods.name;
        Begin();
    }
}

} // namespace
