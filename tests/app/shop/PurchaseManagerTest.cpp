/*
 * Checks that a payment brings the promised rewards exactly once, whatever goes wrong between
 * order, payment, delivery, save and confirmation. PurchaseAction keeps an order in the save and
 * asks the store. The store's answer, or a later FinishPendingPurchases, finds the order of a
 * payment, pays its rewards and confirms it after the save. Start() rebuilds game, store and
 * manager over the same folder, so only what is in files survives it. Several tests put in stores
 * that answer late, give no ids or ignore confirmations. Coins start at 100, and nearly all
 * expectations are sums on top of that.
 */
#include "app/economy/UserStorage.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "base/Random.h"
#include "engine/net/Web.h"
#include "sdk/services/Services.h"
#include "sdk/store/PurchaseReports.h"
#include "tests/app/shop/ShopFixture.h"
#include "tests/sdk/KilledProcess.h"

#include <cstdlib>
#include <set>
#include <sys/mman.h>

using namespace Dodi;
using enum PurchaseResult;

namespace {

struct Purchases : testing::Test {
    TestApplication app;
    std::optional<GameWithShop> game;
    std::optional<LocalStore> store;
    std::optional<PurchaseManager> purchases;
    // The answers to Buy() in the order of their arrival, which differs from the order of the
    // calls if the store answers late. Start() does not clear them.
    std::vector<std::pair<PurchaseResult, PurchaseFailureReason>> results;
    std::string account; // account that the player has signed in to; empty: none

    Purchases() { Start(); }
    // Without this call, the members would be destroyed in reverse order and results and account
    // would go first, while the manager and the game still have callbacks that use them.
    ~Purchases() override { Stop(); }
    // The manager uses the store and the game, so it must go first.
    void Stop() {
        purchases.reset();
        store.reset();
        game.reset();
    }
    /// Starts the game again. Progress that was not saved is lost.
    void Start() {
        Stop();
        game.emplace();
        CommonSavedData::Prepare("1.0");
        // The callback reads the member each time, so a test can change the account before it
        // starts the game again.
        game->shopGame.account = [this] { return account; };
        store.emplace(Products(), TestApplication::Folder() + "/store.json");
        purchases.emplace(*store, game->shopGame);
        // Purchases that were paid but not delivered before the restart arrive here, before the
        // test continues.
        purchases->FinishPendingPurchases();
    }
    // The coins are a promise of this order and not a property of the product: the same product
    // may be bought with different rewards.
    void Buy(const char* id = "coins", int coins = 500) {
        purchases->PurchaseAction({id, {RewardInfo::HardCurrency(coins)}, "Row"},
                                  [this](auto result, auto reason) { results.emplace_back(result, reason); });
    }
    int Coins() const { return game->currencies.GetHardCurrency(); }
};

TEST_F(Purchases, PayTheirRewards) {
    Buy();
    Buy();
    EXPECT_EQ(Coins(), 1100);
    EXPECT_TRUE(store->GetPendingPurchases().empty());
    EXPECT_EQ(PurchasesSavedData::AllPurchases().size(), 2u);
    EXPECT_EQ(results.at(1).first, Success);
    const auto event = game->Event("purchase");
    // Events name the product as the store does, while orders use the short id "coins".
    EXPECT_EQ(event["product_id"].Text(), "game.coins");
    EXPECT_EQ(event["user_paying_type"].Integer(), 1) << "the player must count as a payer from the first purchase on";

    Buy("house");
    // The coins product pays at each purchase, but the house pays only the first time: 1100 + 500
    // = 1600.
    Buy("house");
    EXPECT_EQ(Coins(), 1600) << "a product that is bought once must not be paid out again";
    Start();
    // The store has no pending purchases any more, so the coins can come only from the save.
    EXPECT_EQ(Coins(), 1600) << "the purchase must be in the save";
}

TEST_F(Purchases, FailedOnesCostAndPayNothing) {
    struct {
        PurchaseItemResultCode answer;
        PurchaseResult result;
        PurchaseFailureReason reason;
    } const cases[] = {
        {PurchaseItemResultCode::Canceled, Fail, PurchaseFailureReason::UserCancelled},
        {PurchaseItemResultCode::InvalidState, Fail, PurchaseFailureReason::PurchasingUnavailable},
        {PurchaseItemResultCode::Failed, Fail, PurchaseFailureReason::Unknown},
    };
    for (const auto& [code, result, reason] : cases) {
        store->Answer = code;
        Buy();
        EXPECT_EQ(results.back(), std::pair(result, reason));
        EXPECT_EQ(game->Event("failed_purchase")["reason"].Text(), Base::NameOf(reason));
    }
    // With a store that would accept everything, the two refusals below can come only from the
    // unknown product and from the missing connection.
    store->Answer = PurchaseItemResultCode::Ok;
    Buy("castle");
    EXPECT_EQ(results.back().first, Fail) << "an unknown product must be refused";
    app.web.SetReachability(Engine::Reachability::None);
    Buy();
    EXPECT_EQ(results.back().first, NoInternet);
    EXPECT_EQ(Coins(), 100);
    EXPECT_FALSE(purchases->PurchaseInProcess());
}

TEST_F(Purchases, DeferredOnesWaitForTheirPayment) {
    store->Answer = PurchaseItemResultCode::DeferredPrePurchased;
    Buy();
    EXPECT_EQ(results.back().first, Pending);
    EXPECT_EQ(Coins(), 100);
    // The restart creates a new store object, so the answer set above is gone. The refusal below
    // must come from what was remembered of the first order.
    Start();
    EXPECT_EQ(Coins(), 100);
    Buy();
    EXPECT_EQ(results.back(), std::pair(Fail, PurchaseFailureReason::ExistingPurchasePending))
        << "a second order must be refused while the first waits for its payment";
    // The payment alone triggers the delivery, without a call of FinishPendingPurchases. Paying
    // again has no effect because nothing is waiting any more.
    store->PayDeferred();
    EXPECT_EQ(Coins(), 600);
    store->PayDeferred();
    EXPECT_EQ(Coins(), 600);
    Buy();
    EXPECT_EQ(Coins(), 1100) << "after the payment the product must be available again";
}

/// Several offers sell the same product. Each purchase must bring the rewards of the offer that sold it.
TEST_F(Purchases, DeliverTheRewardsPromisedByTheSeller) {
    const auto order = [this](const char* seller, int coins) {
        purchases->PurchaseAction({"coins", {RewardInfo::HardCurrency(coins)}, seller}, [](auto...) {});
    };
    std::vector<std::string> delivered;
    const auto listener =
        purchases->OnDelivering.Subscribe([&](const ShopItem& item, bool) { delivered.push_back(item.ViewId); });
    store->Answer = PurchaseItemResultCode::DeferredPrePurchased;
    order("Cascade", 1000);
    // A second seller may order the product while the first order still waits for its payment.
    // Only a repeated order of the same seller is refused, as in the test before.
    order("Weekend", 20);
    store->Answer = PurchaseItemResultCode::Canceled;
    // The canceled order has the same product and seller as the waiting one. It must not replace
    // its 1000 coins by 3, nor remove it.
    order("Cascade", 3);
    store->Answer = PurchaseItemResultCode::Ok;
    order("Bank", 400);
    // Only the bank has been paid: 100 + 400. The two waiting orders for the same product must not
    // be taken for this payment. They bring 1000 and 20 later, which makes 1520.
    EXPECT_EQ(Coins(), 500);
    store->PayDeferred();
    EXPECT_EQ(Coins(), 1520);
    EXPECT_EQ(delivered, (std::vector<std::string>{"Bank", "Cascade", "Weekend"}));
    EXPECT_TRUE(game->storage.GetOrCreateItem<ShopStorage>().Orders.empty());
}

/// The store reports a failed purchase, though it has taken the money.
TEST_F(Purchases, DeliverThePromisedRewardsDespiteWrongAnswersOfTheStore) {
    store->Answer = PurchaseItemResultCode::Failed;
    // An older order of the same product
    purchases->PurchaseAction({"coins", {RewardInfo::HardCurrency(20)}, "Weekend"}, [](auto...) {});
    // The failed answer must not delete the order, because its rewards are still needed if a
    // payment appears.
    Buy("coins", 5000);
    store->Answer = PurchaseItemResultCode::Ok;
    // The payment reaches the store without the manager and without a hint at its order. Two
    // orders fit, and the newer one must be used: 100 + 5000, not 100 + 20.
    store->Purchase(*store->GetStoreItem("coins"), "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    Start();
    EXPECT_EQ(Coins(), 5100);
}

/// The player has bought something here, and then continues with the progress of another device, which knows nothing of
/// it.
TEST_F(Purchases, FollowThePlayerIntoTheSaveOfAnotherDevice) {
    // Taken before the purchases, so this save has the same user, 100 coins and no trace of an
    // order.
    const std::string otherSave = game->storage.FormatJson();
    Buy("coins", 5000);
    Buy("house", 50);
    // The second round shows that the purchases can be brought back more than once: each replaced
    // save gets its 5000 + 50 coins, and the second call of FinishPendingPurchases adds nothing.
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(game->storage.ParseJson(otherSave));
        game->storage.Save();
        Start();
        purchases->FinishPendingPurchases();
        EXPECT_EQ(Coins(), 5150);
        EXPECT_EQ(PurchasesSavedData::AllPurchases().size(), 2u);
        EXPECT_TRUE(PurchasesSavedData::IsEntityBought("game.house"));
    }
    ASSERT_TRUE(game->storage.ParseJson(otherSave));
    // Another user id means the progress of another player, who must not receive these purchases.
    game->storage.GetOrCreateItem<CommonStorage>().UserId = "somebody else";
    purchases->FinishPendingPurchases();
    EXPECT_EQ(Coins(), 100);
}

TEST_F(Purchases, AreDistinguishedWithoutTransactionIds) {
    // Gives all purchases the same transaction id, which may be empty, and on request no receipts
    // either. Confirming an id removes all purchases that have it, so a purchase that is not
    // delivered before the first confirmation would be lost.
    struct CarelessStore final : IStoreManager {
        std::vector<StoreItem> items = Products();
        std::vector<StorePurchase> paid;
        std::string name;
        bool givesReceipts = true;
        int sold = 0;
        const std::vector<StoreItem>& StoreItems() const override { return items; }
        bool IsPurchasesInSandbox() const override { return false; }
        void Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) override {
            paid.push_back({name, item.ProductId, givesReceipts ? "receipt " + std::to_string(++sold) : ""});
            done({PurchaseItemResultCode::Ok, name, "", paid.back().Receipt});
        }
        std::vector<StorePurchase> GetPendingPurchases() const override { return paid; }
        void ConfirmPendingPurchase(const std::string& transactionId) override {
            std::erase_if(paid, [&](auto& purchase) { return purchase.TransactionId == transactionId; });
        }
    } careless;
    purchases.emplace(careless, game->shopGame);
    int expected = 100, reported = 0;
    Modules::General::Services::GetOrCreateService<Modules::General::PurchaseReports>().Verify =
        [&reported](auto&, auto) { ++reported; };
    // Each round buys three times with an order for 500 and twice without one for 7. That makes
    // 1514 coins and five reports, and reported is set back to 0 for the next round.
    for (const auto& [name, givesReceipts] : {std::pair("", true), {"", false}, {"order", true}}) {
        careless.name = name;
        careless.givesReceipts = givesReceipts;
        for (int time = 0; time < 3; ++time) {
            Buy();
            // The purchase has been delivered with the store's answer. This call must recognize it
            // and not pay it again, though its id says nothing.
            purchases->FinishPendingPurchases();
            EXPECT_EQ(Coins(), expected += 500) << name << givesReceipts;
        }
        EXPECT_TRUE(careless.paid.empty());
        for (int time = 0; time < 2; ++time)
            careless.Purchase(careless.items[0], "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
        purchases->FindItem = [](auto& id) { return ShopItem{id, {RewardInfo::HardCurrency(7)}, ""}; };
        purchases->FinishPendingPurchases();
        EXPECT_EQ(Coins(), expected += 14)
            << "two purchases of the same product must both be delivered: " << name << givesReceipts;
        EXPECT_EQ(std::exchange(reported, 0), 5) << "purchases without an order must be reported, too";
        EXPECT_TRUE(careless.paid.empty());
    }
    // The first title is a new purchase and brings 7 coins. The second has the same id and the
    // same payload, so the sum must stay.
    expected += 7;
    // The title in a receipt may change: it is still the same purchase.
    for (const std::string title : {"Coins", "Monedas"}) {
        careless.paid = {{"order", careless.items[0].ProductId,
                          R"({"Store":"AmazonApps","Payload":"{\"receiptId\":\"r7\"}","Title":")" + title + "\"}"}};
        purchases->FinishPendingPurchases();
        EXPECT_EQ(Coins(), expected) << title;
    }
}

/// Some rewards can't always be given, such as a golden pass between two events. Their purchase stays with the store.
TEST_F(Purchases, WaitUntilTheirRewardsCanBePaid) {
    bool isPassRunning = true;
    int passes = 0;
    // Reward types belong to the game object, so they must be added again after each Start(). The
    // last argument tells whether the reward can be given at the moment.
    const auto addPass = [&] {
        game->rewards.AddType(
            "Pass", [&](auto&&...) { ++passes; }, [&](auto&) { return isPassRunning; });
    };
    addPass();
    // The pass ends while the player pays
    const auto ending = purchases->OnOrdering.Subscribe([&](auto&) { isPassRunning = false; });
    purchases->PurchaseAction({"coins", {{"Pass", "", 1}, RewardInfo::HardCurrency(500)}, "Pass"},
                              [this](auto result, auto reason) { results.emplace_back(result, reason); });
    EXPECT_EQ(results.back().first, Pending);
    Start(); // in this run no feature has added the type "Pass" yet
    // The whole purchase waits, with the 500 coins that could have been paid. An unknown reward
    // type also means waiting here, because the feature may add it later.
    EXPECT_EQ(Coins(), 100);
    EXPECT_EQ(store->GetPendingPurchases().size(), 1u);
    addPass();
    isPassRunning = true;
    purchases->FinishPendingPurchases();
    // A second call must find nothing left to deliver.
    purchases->FinishPendingPurchases();
    EXPECT_EQ(passes, 1);
    EXPECT_EQ(Coins(), 600);
    EXPECT_TRUE(store->GetPendingPurchases().empty());
}

TEST_F(Purchases, AreRefusedIfTheirRewardsAreInvalid) {
    // A misspelled currency, an amount of 0 and a type that nobody has added. One such reward is
    // enough to refuse the order, although the 5 coins beside it are valid.
    for (const RewardInfo& reward :
         {RewardInfo{"Currency", "Hrad", 500}, RewardInfo{"Currency", "Hard", 0}, RewardInfo{"Unheard", "", 1}}) {
        purchases->PurchaseAction({"coins", {RewardInfo::HardCurrency(5), reward}, "Row"},
                                  [this](auto result, auto reason) { results.emplace_back(result, reason); });
        EXPECT_EQ(results.back(), std::pair(Fail, PurchaseFailureReason::PurchasingUnavailable)) << reward.Type;
    }
    // The refusal comes before the store is asked, so no money has been taken.
    EXPECT_TRUE(store->GetPendingPurchases().empty());
    EXPECT_TRUE(PurchasesSavedData::AllPurchases().empty());
}

TEST_F(Purchases, FailedRewardsArePaidLater) {
    bool isBroken = true;
    int items = 0;
    const auto addItem = [&] {
        // This type has no check of whether it can be given, so the failure shows only during the
        // delivery, when the other rewards are being paid.
        game->rewards.AddType("Item", [&](const RewardInfo& reward, auto&&...) {
            if (isBroken) throw std::runtime_error("oh");
            items += reward.Amount;
        });
    };
    addItem();
    purchases->PurchaseAction({"coins", {{"Item", "", 3}, RewardInfo::HardCurrency(500)}, "Row"}, [](auto...) {});
    EXPECT_EQ(Coins(), 600) << "one failed reward must not hold back the others";
    purchases->FinishPendingPurchases();
    EXPECT_EQ(items, 0);
    // Start() already tries to finish purchases while the type "Item" is unknown. The owed reward
    // must survive that attempt.
    Start();
    isBroken = false;
    addItem();
    purchases->FinishPendingPurchases();
    purchases->FinishPendingPurchases();
    EXPECT_EQ(items, 3);
    // The later attempts pay only what is missing: the 500 coins are not paid again with the 3
    // items.
    EXPECT_EQ(Coins(), 600);
}

/// The store gives no transaction ids, or the same id to all purchases.
TEST_F(Purchases, FailedRewardsArePaidLaterDespiteANewOrder) {
    struct CarelessStore final : IStoreManager {
        std::vector<StoreItem> items = Products();
        std::string name;
        int sold = 0;
        const std::vector<StoreItem>& StoreItems() const override { return items; }
        bool IsPurchasesInSandbox() const override { return false; }
        void Purchase(const StoreItem&, const std::string&, Engine::Completion<StoreAnswer> done) override {
            done({PurchaseItemResultCode::Ok, name, "", "receipt " + std::to_string(++sold)});
        }
        // Nothing is ever pending in this store, so the failed reward can be brought only from
        // what the save remembers.
        std::vector<StorePurchase> GetPendingPurchases() const override { return {}; }
        void ConfirmPendingPurchase(const std::string&) override {}
    } careless;
    purchases.emplace(careless, game->shopGame);
    bool isBroken = false;
    int items = 0;
    game->rewards.AddType("Item", [&](const RewardInfo& reward, auto&&...) {
        if (isBroken) throw std::runtime_error("oh");
        items += reward.Amount;
    });
    for (const char* name : {"", "order"}) {
        careless.name = name;
        items = 0;
        // The first purchase fails and the second succeeds. The second has the same product and
        // the same id, but must not replace the debt of the first: 3 + 3 = 6.
        for (const bool fails : {true, false}) {
            isBroken = fails;
            purchases->PurchaseAction({"coins", {{"Item", "", 3}}, "Row"}, [](auto...) {});
        }
        app.RunFrame(5); // until the next attempt
        purchases->FinishPendingPurchases();
        EXPECT_EQ(items, 6) << "both purchases must be delivered, transaction id: " << name;
    }
}

/// The game calls FinishPendingPurchases() every second.
TEST_F(Purchases, FailuresAreRetriedLessAndLessOften) {
    int attempts = 0, items = 0, saves = 0, passes = 0;
    bool isBroken = true, isPassRunning = true;
    game->rewards.AddType("Item", [&](const RewardInfo& reward, auto&&...) {
        ++attempts;
        if (isBroken) throw std::runtime_error("oh");
        items += reward.Amount;
    });
    game->rewards.AddType(
        "Pass", [&](auto&&...) { ++passes; }, [&](auto&) { return isPassRunning; });
    const auto wait = [&](int seconds) {
        for (; seconds > 0; --seconds) {
            app.RunFrame(1);
            purchases->FinishPendingPurchases();
        }
    };
    purchases->PurchaseAction({"coins", {{"Item", "", 3}}, "Row"}, [](auto...) {});
    // Subscribed only after the first order, so that the pass is still running when its own order
    // is checked.
    const auto ending = purchases->OnOrdering.Subscribe([&](auto&) { isPassRunning = false; });
    purchases->PurchaseAction({"coins", {{"Pass", "", 1}}, "Pass"}, [](auto...) {});
    // Counting starts here, so the saves made by the two orders are left out.
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { ++saves; });
    // 600 calls may lead to 6 to 14 attempts. Pauses that double from one second, for example,
    // would give about ten, since 1 + 2 + 4 + ... + 256 is 511. Saves are limited in the same way,
    // so a lasting failure does not write to the disk each second.
    wait(600);
    EXPECT_GT(attempts, 5);
    EXPECT_LT(attempts, 15);
    EXPECT_LT(saves, 15);
    isPassRunning = true;
    // Waiting for the pass is not a failure, so no growing pause applies to it, even after ten
    // minutes.
    wait(1);
    EXPECT_EQ(passes, 1) << "a purchase that had to wait must be delivered as soon as that is possible";
    isBroken = false;
    // The pause between two attempts must also have an upper limit, or the item would not arrive
    // within this time.
    wait(600);
    EXPECT_EQ(items, 3);
    EXPECT_EQ(passes, 1);
}

TEST_F(Purchases, DoNotWaitForOneWhoseSellerFails) {
    int questions = 0;
    bool isBroken = true;
    // Sellers tell the manager the rewards of purchases that have no order. This one fails for the
    // coins but can answer for the house.
    const auto selling = purchases->AddSeller("Seller", [&](const std::string& id) -> std::optional<ShopItem> {
        if (id != "coins") return ShopItem{id, {RewardInfo::HardCurrency(70)}, "Row"};
        ++questions;
        if (isBroken) throw std::runtime_error("oh");
        return ShopItem{id, {RewardInfo::HardCurrency(500)}, "Row"};
    });
    // The coins are paid first, so their failure comes before the house in the list and must not
    // stop the delivery of what follows: 100 + 70.
    for (const char* id : {"coins", "house"}) // paid on another device: the save has no orders for them
        store->Purchase(*store->GetStoreItem(id), "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    const auto wait = [&] {
        for (int second = 0; second < 600; ++second) {
            app.RunFrame(1);
            purchases->FinishPendingPurchases();
        }
    };
    wait();
    EXPECT_EQ(Coins(), 170);
    EXPECT_LT(questions, 15);
    isBroken = false;
    wait();
    // The payment was kept during all the failures, and once the seller answers it brings its 500
    // coins.
    EXPECT_EQ(Coins(), 670);
}

TEST_F(Purchases, FailedRewardsAreReadFromOldSaves) {
    int items = 0;
    game->rewards.AddType("Item", [&](const RewardInfo& reward, auto&&...) { items += reward.Amount; });
    // The first order is owed and has its rewards in a field of its own; the second has only been
    // placed. Paying both would give 53 items instead of 3.
    ASSERT_TRUE(game->storage.ParseJson(R"({"Shop": {"Version": 2, "DeliveredCount": 4, "Orders": [
        {"Id": "coins", "ProductId": "game.coins", "LateRewardInfos": [{"Type": "Item", "Amount": 3}], "IsOwed": true},
        {"Id": "coins", "ProductId": "game.coins", "RewardInfos": [{"Type": "Item", "Amount": 50}]}]}})"));
    purchases->FinishPendingPurchases();
    EXPECT_EQ(items, 3);
    EXPECT_EQ(game->storage.GetOrCreateItem<ShopStorage>().Orders.size(), 1u)
        << "the order that the store hasn't answered must stay";
}

TEST_F(Purchases, AreDeliveredAfterTheStoreHasLostItsFile) {
    Buy();
    // The store object must be gone before its file is removed, or it might write the file again.
    store.reset();
    std::filesystem::remove(TestApplication::Folder() + "/store.json");
    Start();
    // The new file knows nothing of earlier purchases. A transaction id that it gives again must
    // not make the manager take this purchase for the one already delivered: 600 + 500.
    Buy();
    EXPECT_EQ(Coins(), 1100);
}

/// The merge board writes its items into the save only while the save is formatted.
TEST_F(Purchases, AreConfirmedToTheStoreAfterSaving) {
    int onBoard = 0;
    game->rewards.AddType("Item", [&](auto&&...) { ++onBoard; });
    // The delivered item reaches the save only through this callback. The confirmation must
    // therefore wait for a save that was formatted after the delivery, or a restart would lose an
    // item that the store no longer offers.
    const auto saving = game->storage.Formatting.Subscribe([&] {
        game->storage.GetOrCreateItem<UserStorage>().SoftCurrency = onBoard;
        game->storage.MarkForSaving<UserStorage>();
    });
    purchases->PurchaseAction({"coins", {{"Item", "", 1}}, "Board"}, [](auto...) {});
    EXPECT_TRUE(store->GetPendingPurchases().empty());
    Start();
    EXPECT_EQ(game->storage.GetOrCreateItem<UserStorage>().SoftCurrency, 1);
}

TEST_F(Purchases, AreRestoredToANewSave) {
    Buy("house", 500);
    Buy("coins", 1000);
    // The game must be closed before its files go. The store's file stays, because it stands for
    // the purchases known to the store's account.
    Stop();
    for (auto& file : std::filesystem::directory_iterator(TestApplication::Folder()))
        if (file.path().filename().string().starts_with("storage")) std::filesystem::remove(file);
    Start();
    purchases->FindItem = [](auto& id) { return ShopItem{id, {RewardInfo::HardCurrency(500)}, ""}; };
    // Makes two requests in a row. The second must be refused at once while the first is running,
    // and the first must still end normally.
    const auto restore = [this] {
        std::optional<RestorePurchasesResult> result;
        purchases->RestorePurchases([&](auto& restored) { result = restored; });
        purchases->RestorePurchases([](auto& second) {
            EXPECT_EQ(second.ResultCode, RestorePurchasesResultCode::InvalidState);
            EXPECT_TRUE(second.Message.ends_with("operation while another is in progress."));
        });
        app.RunUntil([&] { return result.has_value(); }, 0.1);
        // The coins are used up when they are bought, so a successful restore names only the
        // house. A failed one names nothing.
        EXPECT_EQ(result->StoreItems.size(), result->IsSucceeded() ? 1u : 0u)
            << "the result must also name products that the player has already";
        return result->IsSucceeded();
    };
    store->Answer = PurchaseItemResultCode::Failed;
    EXPECT_FALSE(restore());
    EXPECT_EQ(Coins(), 100);
    store->Answer = PurchaseItemResultCode::Ok;
    EXPECT_TRUE(restore());
    // The second success names the house again but pays nothing, as the save knows it by now.
    EXPECT_TRUE(restore());
    EXPECT_EQ(Coins(), 600) << "only the house must be restored, and only once";
    EXPECT_TRUE(game->Event("purchase").IsNone()) << "a restored purchase must not be reported as a sale";
}

/// The store reports each period of a subscription as a purchase. These have no order in the save.
TEST_F(Purchases, SubscriptionRenewalsAreConfirmedAndReported) {
    LocalStore club(
        {{"club", "game.club", 5, 4.99f, "USD", ProductType::Subscription, Modules::General::SubscriptionType::Weekly}},
        TestApplication::Folder() + "/club.json");
    PurchaseManager clubPurchases(club, game->shopGame);
    // Nobody knows any rewards for this product. That must not keep the purchase waiting, or each
    // period would stay unconfirmed.
    club.Purchase(*club.GetStoreItem("club"), "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    clubPurchases.FinishPendingPurchases();
    EXPECT_TRUE(club.GetPendingPurchases().empty());
    EXPECT_EQ(game->Event("purchase")["product_id"].Text(), "game.club");
}

/// The game is killed between payment and delivery, between delivery and save, and between save and confirmation.
TEST_F(Purchases, ArriveOnceDespiteMissingConfirmationsAndFullDisks) {
    struct ForgetfulStore final : IStoreManager { // ignores the confirmation
        explicit ForgetfulStore(IStoreManager& real) : real(real) {}
        IStoreManager& real;
        const std::vector<StoreItem>& StoreItems() const override { return real.StoreItems(); }
        bool IsPurchasesInSandbox() const override { return true; }
        void Purchase(const StoreItem& item, const std::string& payload,
                      Engine::Completion<StoreAnswer> done) override {
            real.Purchase(item, payload, std::move(done));
        }
        std::vector<StorePurchase> GetPendingPurchases() const override { return real.GetPendingPurchases(); }
        void ConfirmPendingPurchase(const std::string&) override {}
    };

    purchases->PurchaseAction({"coins", {RewardInfo::HardCurrency(500)}, ""}, [](auto...) {});
    EXPECT_EQ(Coins(), 600);

    // The game was killed right after the payment: the save has only the order.
    game->storage.GetOrCreateItem<ShopStorage>().Orders = {
        {{"coins", {RewardInfo::HardCurrency(70)}, ""}, "game.coins", ""}};
    game->storage.MarkForSaving<ShopStorage>();
    game->storage.Save();
    store->Purchase(*store->GetStoreItem("coins"), "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    Start();
    EXPECT_EQ(Coins(), 670);
    Start();
    EXPECT_EQ(Coins(), 670);

    // The disk is full: the player must not be asked for money, and what is delivered at that moment must not be
    // confirmed.
    game->storage.Lock("disk");
    // The manager must notice that it can't save the order before it asks the store.
    Buy();
    EXPECT_EQ(results.back().second, PurchaseFailureReason::PurchasingUnavailable);
    EXPECT_TRUE(store->GetPendingPurchases().empty());
    game->storage.Unlock("disk");
    // Locks the storage between payment and save. The order could still be saved, but the delivery
    // can't be.
    const auto connection = purchases->OnDelivering.Subscribe([this](auto&&...) { game->storage.Lock("disk"); });
    Buy();
    purchases->FinishPendingPurchases();
    // 670 + 500: the rewards are in memory, and the second attempt must not add them again.
    EXPECT_EQ(Coins(), 1170);
    EXPECT_EQ(store->GetPendingPurchases().size(), 1u) << "the purchase must not be confirmed before it is saved";
    // The unsaved progress is lost, and the new game has no lock. The pending purchase is
    // delivered again to the saved 670 coins and can now be confirmed.
    Start();
    EXPECT_EQ(Coins(), 1170);
    EXPECT_TRUE(store->GetPendingPurchases().empty());

    // The purchase is delivered and saved, but the store has not got the confirmation.
    {
        ForgetfulStore forgetful(*store);
        PurchaseManager other(forgetful, game->shopGame);
        // Two managers on the same game would both handle the pending purchase, so the fixture's
        // own is removed first.
        purchases.reset();
        other.PurchaseAction({"coins", {RewardInfo::HardCurrency(10)}, ""}, [](auto...) {});
        int saves = 0;
        const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { ++saves; });
        // The purchase stays pending because the confirmation has no effect, so each call finds it
        // again. It must be recognized as delivered without saving each time.
        for (int second = 0; second < 600; ++second) {
            app.RunFrame(1);
            other.FinishPendingPurchases();
        }
        EXPECT_LT(saves, 15) << "the save must not be written every second";
    }
    EXPECT_EQ(Coins(), 1180);
    EXPECT_EQ(store->GetPendingPurchases().size(), 1u);
    // The block above has ended, so nothing uses the old game when it is replaced. The real store
    // now gets the confirmation, and the 10 coins are not paid twice.
    Start();
    EXPECT_EQ(Coins(), 1180);
    EXPECT_TRUE(store->GetPendingPurchases().empty());
}

TEST_F(Purchases, AreDeliveredAgainOnlyToSavesThatMayLackThem) {
    Buy();
    ASSERT_EQ(Coins(), 600);
    // Continues with the save of another device, which does not know the purchase, but has delivered later ones.
    const auto restartWithOtherSave = [this](int laterPurchases) {
        auto& save = game->storage.GetOrCreateItem<ShopStorage>();
        save.DeliveredTransactions.clear();
        save.DeliveredCount += laterPurchases;
        game->storage.MarkForSaving<ShopStorage>();
        game->storage.Flush();
        Start();
    };
    // With 3 later deliveries, the save would still list this purchase if it had received it, so
    // it is delivered. After 100 an id may have dropped out of the list, and a missing one proves
    // nothing.
    restartWithOtherSave(3);
    EXPECT_EQ(Coins(), 1100);
    Start();
    EXPECT_EQ(Coins(), 1100) << "the purchase must not be delivered again";
    restartWithOtherSave(100);
    EXPECT_EQ(Coins(), 1100)
        << "a purchase must not be delivered to a save with 100 later ones, which may have had it before";
}

TEST_F(Purchases, FollowIntoTheFirstAccountThatReplacesTheirProgress) {
    Buy();
    ASSERT_EQ(Coins(), 600);
    // Returns the coins after a restart with a changed account and user id and an empty purchase
    // history. The coins themselves stay in the save, so the numbers below add up over the calls.
    const auto restartWithProgress = [this](const char* newAccount, const char* progress) {
        account = newAccount;
        game->storage.GetOrCreateItem<ShopStorage>() = {};
        game->storage.GetOrCreateItem<CommonStorage>().UserId = progress;
        // The two items are changed without MarkForSaving, so the cached text must be dropped
        // before the save.
        game->storage.InvalidateCache();
        game->storage.Save();
        Start();
        return Coins();
    };
    // The purchase was made without an account. The first account to replace the progress takes it
    // over, which gives 600 + 500. From then on it belongs to "ann" and comes back only with her,
    // even when her user id is new.
    EXPECT_EQ(restartWithProgress("ann", "of ann"), 1100);
    EXPECT_EQ(restartWithProgress("bob", "of bob"), 1100) << "ann's purchase must not get into bob's account";
    EXPECT_EQ(restartWithProgress("ann", "of ann on another device"), 1600)
        << "ann's purchase must follow her into the progress that has replaced hers";
    EXPECT_EQ(restartWithProgress("", "somebody new"), 1600);
}

/// The game is killed at a random system call between the order and the confirmation. The environment variable KILLS
/// sets the number of runs.
TEST_F(Purchases, ArriveOnceThoughTheGameIsKilled) {
    const char* const killsVariable = std::getenv("KILLS");
    const int kills = killsVariable ? std::atoi(killsVariable) : 60;
    constexpr int coins = 7;
    // The purchases run in a process that is killed. Only shared memory lets its count of
    // successes reach the test afterwards.
    auto& successes = *static_cast<int*>( // purchases that were reported to the player as successful
        mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    // The fixed seed repeats the same kill points in each run of the test.
    Base::Random random{1};
    std::set<std::string> paid;
    int arrivedLate = 0;
    for (int kill = 0; kill < kills; ++kill) {
        successes = 0;
        const std::size_t before = paid.size();
        // Three purchases may need fewer system calls than were drawn. Then nothing is
        // interrupted, which is a valid case as well.
        RunUntilSystemCall(random.Integer(1, 250), [&] {
            for (int i = 0; i < 3; ++i) {
                Buy("coins", coins);
                successes += results.back().first == Success;
            }
        });
        Stop();
        // Opens the store without a manager, to see the payments that are still unconfirmed.
        // Start() confirms them, and after that they would be missing here.
        store.emplace(Products(), TestApplication::Folder() + "/store.json");
        for (auto& purchase : store->GetPendingPurchases()) paid.insert(purchase.TransactionId);
        Start();
        // Payments that were confirmed before the kill are found only in the save. Its entries may
        // have an addition after '#', which is cut off so that the set counts a transaction found
        // in both places once.
        for (auto& transaction : game->storage.GetOrCreateItem<ShopStorage>().DeliveredTransactions)
            paid.insert(transaction.substr(0, transaction.find('#')));
        ASSERT_TRUE(store->GetPendingPurchases().empty()) << kill;
        // More may be paid than was reported, as the kill can come before the answer. Fewer would
        // mean that the player was told of a purchase that is gone.
        ASSERT_GE(static_cast<int>(paid.size() - before), successes) << kill;
        // This finds both lost and doubled deliveries: after 10 payments, for example, there must
        // be 170 coins.
        ASSERT_EQ(Coins(), 100 + coins * static_cast<int>(paid.size())) << kill;
        arrivedLate += static_cast<int>(paid.size() - before) > successes;
    }
    munmap(&successes, sizeof(int));
    EXPECT_GT(arrivedLate, kills / 10) << "too few runs were killed between payment and delivery";
}

TEST_F(Purchases, AreReportedToAllSubscribersEvenIfOneFails) {
    int deliveries = 0;
    // Subscribed before the listener, so the exception comes first and could keep the listener
    // from being called.
    const auto failing = purchases->OnDelivering.Subscribe([](auto&&...) { throw std::runtime_error("oh"); });
    const auto listener = purchases->OnDelivering.Subscribe([&](auto&&...) { ++deliveries; });
    Buy();
    EXPECT_EQ(results.back().first, Success);
    EXPECT_EQ(deliveries, 1);
    EXPECT_TRUE(store->GetPendingPurchases().empty())
        << "the purchase must be confirmed, although a subscriber has failed";
}

/// Answers when the test does it.
struct SlowStore final : IStoreManager {
    std::vector<StoreItem> items = Products();
    // Holds the answer that is still due. Destroying a completion that was not called also ends
    // the purchase, as a failure.
    Engine::Completion<StoreAnswer> waiting;
    std::vector<StorePurchase> paid;
    const std::vector<StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return false; }
    void Purchase(const StoreItem&, const std::string&, Engine::Completion<StoreAnswer> done) override {
        waiting = std::move(done);
    }
    std::vector<StorePurchase> GetPendingPurchases() const override { return paid; }
    void ConfirmPendingPurchase(const std::string& transactionId) override {
        std::erase_if(paid, [&](auto& purchase) { return purchase.TransactionId == transactionId; });
    }
};

TEST_F(Purchases, OnlyOneRunsAtATime) {
    SlowStore slow;
    purchases.emplace(slow, game->shopGame);
    Buy();
    EXPECT_TRUE(results.empty());
    Buy();
    // The refusal is the first result, although its purchase was started second. The first one is
    // still waiting.
    ASSERT_EQ(results.size(), 1u) << "a second purchase must be refused at once";
    EXPECT_EQ(results[0].second, PurchaseFailureReason::ExistingPurchasePending);
    slow.waiting = {}; // drops the callback: the store will never answer
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[1].first, Fail);
    EXPECT_FALSE(purchases->PurchaseInProcess());
    Buy();
    // The answer is taken out of the store before it is called, so the store is already free for
    // the next purchase.
    std::exchange(slow.waiting, {})({PurchaseItemResultCode::Failed, "", "ExistingPurchasePending", ""});
    EXPECT_EQ(results.back().second, PurchaseFailureReason::ExistingPurchasePending)
        << "the store's reason must be passed on";

    Buy();
    // The player gets a result at once, but the order stays open because the store may still take
    // the money.
    purchases->StopWaiting(); // the player has closed the cover that waits for the store
    EXPECT_EQ(results.back(), std::pair(Fail, PurchaseFailureReason::ExistingPurchasePending));
    auto late = std::move(slow.waiting);
    Buy("house", 50);
    slow.paid = {{"t1", "game.coins", ""}};
    // This answers the order of the coins while the house is waiting. Each answer must find its
    // own order, or the house's 50 coins would be paid here.
    late({PurchaseItemResultCode::Ok, "t1", "", ""});
    EXPECT_EQ(Coins(), 600) << "a late answer must still deliver the purchase";
    EXPECT_TRUE(purchases->PurchaseInProcess()) << "the late answer must not end the next purchase";
    slow.waiting({PurchaseItemResultCode::Ok, "t2", "", ""});
    EXPECT_EQ(results.back().first, Success);
    EXPECT_EQ(Coins(), 650);

    Buy();
    const auto count = results.size();
    purchases.reset(); // the game ends before the store answers
    // The callback outlives the manager. It must do nothing then: no result, and no delivery into
    // a game that no manager looks after.
    slow.waiting({PurchaseItemResultCode::Ok, "t3", "", ""});
    EXPECT_EQ(results.size(), count);
    EXPECT_EQ(Coins(), 650) << "the purchase must wait for the next start of the game";
}

/// The player pays during a level, closes the cover before the store answers, and presses the price again. Late
/// purchases are delivered at home.
TEST_F(Purchases, AreNotPaidTwiceByAnImpatientPlayer) {
    SlowStore slow;
    purchases.emplace(slow, game->shopGame);
    // With this, an answer that comes after StopWaiting pays nothing by itself. The purchase waits
    // until FinishPendingPurchases is called.
    purchases->MayDeliverQuietly = [] { return false; };
    const auto expectRefusal = [&](const std::string& when) {
        Buy();
        // An empty completion shows that Purchase was not called, so the earlier one must have
        // been taken out of the store before.
        EXPECT_FALSE(slow.waiting) << "the store must not be asked for a second payment " << when;
        EXPECT_EQ(results.back(), std::pair(Fail, PurchaseFailureReason::ExistingPurchasePending)) << when;
    };
    struct {
        std::string transaction;
        std::optional<PurchaseItemResultCode> answer; // of the store, which has taken the money; empty: never comes
    } const cases[] = {
        {"paid", PurchaseItemResultCode::Ok}, {"wrong answer", PurchaseItemResultCode::Failed}, {"silent store", {}}};
    int expected = Coins();
    for (const auto& [transaction, answer] : cases) {
        Buy();
        purchases->StopWaiting();
        // Kept alive in all cases. If it were dropped, the silent store would seem to have
        // answered with a failure.
        auto late = std::exchange(slow.waiting, {});
        expectRefusal("before the answer: " + transaction);
        // Also after the wrong answer, the list of pending payments shows that the money was
        // taken. This is what must prevent a second payment.
        slow.paid = {{transaction, "game.coins", ""}};
        if (answer) late({*answer, *answer == PurchaseItemResultCode::Ok ? transaction : "", "", ""});
        expectRefusal("before the delivery: " + transaction);
        EXPECT_EQ(Coins(), expected);
        purchases->FinishPendingPurchases(); // the player is home
        EXPECT_EQ(Coins(), expected += 500) << transaction;

        Buy();
        ASSERT_TRUE(slow.waiting) << "after the delivery the product must be for sale again: " << transaction;
        // For the silent store this is the first answer, and it comes during the next purchase.
        // Its payment has been delivered already, so it must neither pay again nor end the
        // purchase that is running.
        late({PurchaseItemResultCode::Ok, transaction, "", ""}); // has no effect if the store has answered
        slow.waiting({PurchaseItemResultCode::Ok, "next after " + transaction, "", ""});
        EXPECT_EQ(Coins(), expected += 500) << transaction;
        EXPECT_TRUE(game->storage.GetOrCreateItem<ShopStorage>().Orders.empty()) << transaction;
    }

    Buy();
    purchases->StopWaiting();
    // This time nothing is pending in the store, so the failure is real and the order must not
    // block the product.
    std::exchange(slow.waiting, {})({PurchaseItemResultCode::Failed});
    Buy();
    ASSERT_TRUE(slow.waiting) << "a purchase that was not paid must not prevent the next one";
    slow.waiting({PurchaseItemResultCode::Canceled});
}

/// Two offers sell the same product. The first payment is confirmed while the player buys the second offer.
TEST_F(Purchases, LateAnswersBringWhatTheirSellerHasPromised) {
    SlowStore slow;
    purchases.emplace(slow, game->shopGame);
    Buy("coins", 500);
    purchases->StopWaiting();
    const auto first = std::exchange(slow.waiting, {});
    // The other seller's order is accepted, although the first one is still unanswered. Now two
    // orders for the same product are open.
    purchases->PurchaseAction({"coins", {RewardInfo::HardCurrency(20)}, "Weekend"}, [](auto...) {});
    slow.paid = {{"t1", "game.coins", ""}};
    first({PurchaseItemResultCode::Ok, "t1", "", ""});
    // 100 + 500: the answer belongs to the first order, though the second is newer and is the one
    // being waited for. Its 20 coins follow with its own answer.
    EXPECT_EQ(Coins(), 600);
    slow.waiting({PurchaseItemResultCode::Ok, "t2", "", ""});
    EXPECT_EQ(Coins(), 620);
}

} // namespace
