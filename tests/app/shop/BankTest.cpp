/*
 * Checks which packs the bank offers and what they pay. A segment must be switched on and have a
 * condition under its own name that holds; among those, the priority decides whose packs are sold.
 * Items from CreateShopItem go to the purchase manager, and a purchase can in turn change the
 * conditions, so the current segment may change in the middle of a sale.
 */
#include "app/shop/Bank.h"

#include "app/conditions/PlayerVariables.h"
#include "tests/app/shop/ShopFixture.h"

using namespace Dodi;

namespace {

struct Bank : testing::Test {
    TestApplication app;
    GameWithShop game;
    LocalStore store{Products(), TestApplication::Folder() + "/store.json"};
    PurchaseManager purchases{store, game.shopGame};
    BankSegmentations config;
    ABBankSegmentations conditions;
    ConditionVariables variables = PlayerVariables(game.now, game.lives);

    Bank() {
        config.Packs = {{"small", "coins", "", "Row", {RewardInfo::HardCurrency(5), {"Lives", "Infinity", 30}}},
                        {"big", "house", "best", "Card", {RewardInfo::HardCurrency(7)}}};
        // Name, whether it is switched on, priority (the lowest number is checked first), packs
        config.Segments = {{"off", false, 0, {}},
                           {"payers", true, 1, {{"big"}}},
                           {"all", true, 2, {{"small"}, {"big"}, {"gone"}}},
                           {"late", true, 2, {}},
                           {"unlisted", true, 0, {}}};
        // "unlisted" has no condition here. It is switched on and has the lowest priority number,
        // so it would win if a missing condition counted as met. "off" is the reverse: its
        // condition holds, but it is switched off.
        conditions.Segments = {{"off", "true"}, {"payers", "HasAnyPurchase"}, {"all", "true"}, {"late", "true"}};
    }
};

TEST_F(Bank, SellsThePacksOfThePlayersSegment) {
    BankSegmentationManager bank(config, conditions, variables, purchases, game.shopGame);
    EXPECT_FALSE(bank.CurrentSegment()) << "before the first update there must be no segment";
    bank.UpdateCurrentSegment();
    int changes = 0;
    const auto connection = bank.OnItemsChanged.Subscribe([&] { ++changes; });
    ASSERT_TRUE(bank.CurrentSegment());
    // "all" and "late" both fit with priority 2, so the order in the config decides. Its pack
    // "gone" is not among the packs and is left out, which leaves two items of three.
    EXPECT_EQ(bank.CurrentSegment()->ID, "all");
    EXPECT_EQ(bank.GetBankItems().size(), 2u);
    bank.SendBankOpenEvent(true, "MetaScreen");
    EXPECT_EQ(game.Event("bank_open")["packs"].Text(), "{small,big}");

    purchases.PurchaseAction(bank.CreateShopItem(config.Packs[0]), [](auto...) {});
    // The test does not call UpdateCurrentSegment here. The purchase itself makes HasAnyPurchase
    // true, and "payers" with priority 1 comes before "all".
    EXPECT_EQ(bank.CurrentSegment()->ID, "payers");
    EXPECT_EQ(changes, 1);
    conditions.Segments.clear();
    bank.UpdateCurrentSegment();
    EXPECT_EQ(bank.CurrentSegment()->ID, "payers") << "without segments, the last one must stay";
}

TEST_F(Bank, FeaturesCanMultiplyCoins) {
    struct CoinMultiplier final : IBankSegmentationMiddleware {
        explicit CoinMultiplier(float factor) : factor(factor) {}
        float factor;
        float HardCurrencyMultiplier(const std::string&, bool) const override { return factor; }
    } const half(0.5f), whole(1);
    BankSegmentationManager bank(config, conditions, variables, purchases, game.shopGame);
    const auto coins = [&](int pack) {
        return bank.CreateShopItem(config.Packs[static_cast<std::size_t>(pack)]).RewardInfos[0].Amount;
    };
    bank.AddMiddleware(half);
    EXPECT_EQ(coins(0), 5) << "a factor below 1 must not reduce the coins";
    bank.AddMiddleware(whole);
    // The factors are added: 5 * 1.5 and 7 * 1.5 coins, halves rounded to the even number.
    EXPECT_EQ(coins(0), 8);
    // 10.5 goes down to 10, while the 7.5 of the first pack went up to 8.
    EXPECT_EQ(coins(1), 10);
    EXPECT_EQ(bank.CreateShopItem(config.Packs[0]).RewardInfos[1].Amount, 30) << "the factor must change coins only";
    bank.RemoveMiddleware(whole);
    bank.RemoveMiddleware(half);
    EXPECT_FALSE(bank.IsSaleRunning());
}

TEST_F(Bank, KnowsTheRewardsOfOldPurchases) {
    // Constructing the bank must be enough for the purchase manager to learn what a purchase
    // without an order pays: here the 5 coins of the pack "small", added to 100.
    const BankSegmentationManager bank(config, conditions, variables, purchases, game.shopGame);
    store.Purchase(store.StoreItems()[0], "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    purchases.FinishPendingPurchases(); // bought on another device: the save has no order for it
    EXPECT_EQ(game.currencies.GetHardCurrency(), 105);
}

} // namespace
