/*
 * Tests purchases for coins and for real money through the mediator, on top of real currency and
 * storage objects. Bombs and Pack stand for the two kinds of goods; they add consumables
 * themselves, while the mediator supplies the expense type and reason or keeps the details of a
 * purchase under way. Callbacks and the Changed signal write into one text, reports, so the tests
 * check the order of events as well as their content.
 */
#include "spare/app/economy/PurchasesMediator.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "base/Text.h"
#include "engine/net/Web.h"
#include "sdk/log/BuildInfo.h"
#include "tests/TestApplication.h"

using namespace Dodi;

namespace {

// The order of the members matters: currencies and mediator are built from consumables, and
// currencies also from data, so those two must come first.
struct Coins : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    BaseDataConfig data;
    Consumables consumables;
    Currencies currencies{consumables, data};
    PurchasesMediator mediator{consumables};
    std::string reports;

    Coins() {
        RegisterStorageTypes(storage);
        // Without a starting balance, the coins that a test adds are the only ones it can spend.
        data.HardCurrencyDefault = 0;
    }
};

/// Product: three bombs for a hundred coins.
struct Bombs final : Product {
    explicit Bombs(Coins& game) : Product("bombs", 100), game(game) {}
    int Count() const override { return 3; }
    void Apply() override {
        // The type and reason come from the mediator, so the bombs are booked under the purchase
        // that is running.
        game.consumables.Add(ConsumableType::StartBombBooster, Count(), game.mediator.CachedExpenseType,
                             game.mediator.CachedReceiveReason);
    }
    bool TryBuyAndApply(const std::function<void()>& success, const std::function<void()>& currencySpent,
                        const std::function<void()>& failure) override {
        // Coins are taken first. If there are too few, nothing is applied and the base class
        // handles the refusal, getting only the failure callback.
        if (!game.currencies.TrySpendHardCurrency(Cost(), "")) return Product::TryBuyAndApply({}, {}, failure);
        currencySpent();
        Apply();
        success();
        return true;
    }
    Coins& game;
};

TEST_F(Coins, BuyProductsThatAreReportedWithTheirPrice) {
    Bombs bombs(*this);
    const auto buy = [&](bool useLastExpenseType) {
        return mediator.TryBuyAndApply(
            bombs, {ExpenseType::Paid, "bank", "offers", useLastExpenseType}, [this] { reports += "bought "; },
            [this] { reports += "refused "; });
    };
    // This pays for two purchases at 100 each, so the third is refused. The listener is added
    // afterwards, which keeps the gift out of the reports.
    currencies.AddHardCurrency(200, ExpenseType::Free, "gift");
    const auto listening = consumables.Changed.Subscribe([this](const GameValuesChange& change) {
        reports += change.FreeSpent + change.FreeReceived + change.PaidReceived + change.Reason + ' ';
    });
    EXPECT_TRUE(buy(true));
    // The price and the bombs arrive as one change, after the success callback. The coins were a
    // free gift, so with useLastExpenseType the bombs count as free too, despite the Paid in the
    // request.
    EXPECT_EQ(std::exchange(reports, ""), R"(bought {"hard_currency":100}{"b1":3}offers )");
    EXPECT_TRUE(buy(false));
    EXPECT_EQ(storage.GetItem<ConsumableContainersStorage>()->Of(ConsumableType::StartBombBooster).PaidContentCount, 3)
        << "without useLastExpenseType, the bombs count as paid";
    reports.clear();
    EXPECT_FALSE(buy(true));
    EXPECT_EQ(reports, "refused ");
}

/// Ten coins and a bomb for real money.
struct Pack final : IShopItem {
    Pack(Coins& game, PurchaseProvider& provider) : game(game), provider(provider) {}
    std::string Id() const override { return "pack"; }
    // A purchase that is being finished skips the store and hands out the goods at once.
    bool TryBuy(Result result, bool finishingPurchase) override {
        // The provider gets a pointer to this product, and static storage keeps it valid after the
        // call returns.
        static const StoreItem product{"pack", "game.pack"};
        const auto complete = [this, result](PurchaseItemResultCode code) {
            // Other codes, such as a deferred purchase, are passed on without adding anything.
            if (code == PurchaseItemResultCode::Ok) {
                game.consumables.Add(ConsumableType::HardCurrency, 10, ExpenseType::Paid, "bank");
                game.consumables.Add(ConsumableType::StartBombBooster, 1, ExpenseType::Paid, "bank");
            }
            result(code, PurchaseFailureReason::Unknown);
        };
        if (finishingPurchase) {
            complete(PurchaseItemResultCode::Ok);
            return true;
        }
        const auto failure = [result](auto reason, auto&) { result(PurchaseItemResultCode::Failed, reason); };
        return provider.PurchaseAction().TryBuy(&product, complete, failure);
    }
    Coins& game;
    PurchaseProvider& provider;
};

TEST_F(Coins, AreSoldForRealMoneyOrAsATest) {
    LocalStore store({{"pack", "game.pack"}}, TestApplication::Folder() + "/store.json");
    PurchaseProvider provider(store);
    Pack pack(*this, provider);
    const PurchaseActivityInfo from{.stickerType = "best", .selectedItemPosition = 2};
    const auto buy = [&](const PurchaseActivityInfo* origin, bool isPaid = false) {
        // The 70 is the coin balance at the time of purchase, which shows up as hardBalanceCount
        // in the activity info.
        return mediator.TryBuy(
            origin, pack, {ExpenseType::Paid, "", "bank"}, 70,
            [this](auto code, auto reason) { reports += Base::Format("{0} {1} ", code, reason); }, isPaid);
    };
    const auto listening = consumables.Changed.Subscribe([this](auto& change) { reports += change.PaidReceived; });
    EXPECT_TRUE(buy(nullptr));
    // Both goods are added before the result is passed on, yet the listener hears of them
    // afterwards, in a single change.
    EXPECT_EQ(std::exchange(reports, ""), R"(Ok Unknown {"hard_currency":10,"b1":1})");

    // A deferred purchase counts as begun: TryBuy() returns true and no goods are added.
    store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    EXPECT_TRUE(buy(&from));
    EXPECT_EQ(std::exchange(reports, ""), "DeferredPrePurchased Unknown ");
    // The details are kept under the id of the item while the purchase is open.
    const auto* begun = mediator.GetPurchaseActivityInfo("pack");
    ASSERT_TRUE(begun);
    EXPECT_EQ(begun->ToText(),
              "id=pack, isFullVersion=False, stickerType=best, selectedItemPosition=2, hardBalanceCount=70");

    // The store would still answer that the purchase is deferred, so the Ok shows that it was not
    // asked again.
    EXPECT_TRUE(buy(nullptr, true)) << "the store has been paid, so the purchase is only finished";
    EXPECT_TRUE(reports.starts_with("Ok ")) << reports;
    // Finishing the purchase also removes the details kept for it.
    EXPECT_FALSE(mediator.GetPurchaseActivityInfo("pack"));

    provider.IsPseudoPurchasesAvailable = Modules::General::BuildInfo::IsDebugBuild;
    if (!provider.IsPseudoPurchasesAvailable) return; // release builds have no purchases without payment
    EXPECT_TRUE(buy(nullptr));
    // Without a network even a purchase without payment fails, and the callback still gets a
    // result.
    app.web.SetReachability(Engine::Reachability::None);
    reports.clear();
    EXPECT_FALSE(buy(nullptr));
    EXPECT_EQ(reports, "Failed Unknown ");
}

} // namespace
