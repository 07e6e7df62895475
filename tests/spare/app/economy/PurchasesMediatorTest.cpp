#include "spare/app/economy/PurchasesMediator.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "tests/sdk/TestApplication.h"

using namespace Dodi;

namespace {

struct Coins : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    BaseDataConfig data;
    Consumables consumables;
    Currencies currencies{consumables, data};
    PurchasesMediator mediator{consumables};
    std::string told;

    Coins() {
        RegisterStorageTypes(storage);
        data.HardCurrencyDefault = 0;
    }
};

/// Three bombs for a hundred coins.
struct Bombs final : Product {
    explicit Bombs(Coins& game) : Product("bombs", 100), game(game) {}
    int Count() const override { return 3; }
    void Apply() override {
        game.consumables.Add(ConsumableType::StartBombBooster, Count(), game.mediator.CachedExpenseType,
                             game.mediator.CachedReceiveReason);
    }
    bool TryBuyAndApply(const std::function<void()>& success, const std::function<void()>& currencySpent,
                        const std::function<void()>& failure) override {
        if (!game.currencies.TrySpendHardCurrency(Cost(), "")) return Product::TryBuyAndApply({}, {}, failure);
        currencySpent();
        Apply();
        success();
        return true;
    }
    Coins& game;
};

TEST_F(Coins, BuyAProductThatIsToldWithItsPrice) {
    Bombs bombs(*this);
    const auto buy = [&](bool useLastExpenseType) {
        return mediator.TryBuyAndApply(
            bombs, {ExpenseType::Paid, "bank", "offers", useLastExpenseType}, [this] { told += "bought "; },
            [this] { told += "refused "; });
    };
    currencies.AddHardCurrency(200, ExpenseType::Free, "gift");
    const auto listening = consumables.Changed.Subscribe([this](const GameValuesChange& change) {
        told += change.FreeSpent + change.FreeReceived + change.PaidReceived + change.Reason + ' ';
    });
    EXPECT_TRUE(buy(true));
    EXPECT_EQ(std::exchange(told, ""), R"(bought {"hard_currency":100}{"b1":3}offers )");
    EXPECT_TRUE(buy(false));
    EXPECT_EQ(storage.GetItem<ConsumableContainersStorage>()->Of(ConsumableType::StartBombBooster).PaidContentCount, 3)
        << "as it was asked for";
    told.clear();
    EXPECT_FALSE(buy(true));
    EXPECT_EQ(told, "refused ");
}

} // namespace
