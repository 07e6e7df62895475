/*
 * Tests how the shop of the merge game chooses, prices, sells, delivers and saves its goods. The
 * fixture is the store as well: a purchase for real money only lands in a list, and the test later
 * calls the stored answer with true or false to play the player's decision. Purchases for coins
 * are settled at once, and their results are read from the money of the test host. Time moves only
 * when a test changes `host.now`. A restart of the game is played by passing the result of
 * `CollectData` to a new object.
 */
#include "merge/rules/Bank.h"

#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

// Starts with the bundle "poor" on offer and 1000 coins. Tests that change a config call
// `CreateBank` again afterwards, so that the bank starts from the new values.
struct MergeBank : TestBoard, IPurchaser {
    BankConfig bankConfig;
    FeatureBankConfig feature;
    // Declared before `bank`, which is built on it, so that it is destroyed after the bank.
    std::unique_ptr<StackLogic> stack;
    std::unique_ptr<BankController> bank;
    struct StartedPurchase {
        PurchasePendingData data;
        Result answer; // called by the store; true: the player has paid
    };
    std::vector<StartedPurchase> purchases;
    std::optional<OfferInfo> specialOffer;

    // Gives no answer here, so a test can check the state between the start of a purchase and its
    // payment, or destroy the bank in between.
    void TryBuy(const std::string&, const PurchasePendingData& data, Result result) override {
        purchases.push_back({data, std::move(result)});
    }
    // Null means that the host has no special offer. The pointer leads into `specialOffer`, so it
    // is valid only until that is reset.
    const OfferInfo* MergeOfferState() const override { return specialOffer ? &*specialOffer : nullptr; }
    void MarkPurchased() override { specialOffer.reset(); }

    MergeBank() {
        // The list holds the price of each next purchase, and its length limits the sales: "s1"
        // can be bought three times, for 100, 200 and 400 coins, "s2" once for 300.
        bankConfig.SmallBundles = {{"s1", {Sweets, 1}, {100, 200, 400}}, {"s2", {Sweets, 2}, {300}}};
        bankConfig.SmallBundlesUpdatePeriodSeconds = 1000;
        // Id, items, energy, coins, two texts, level of the season pass, segments of players.
        feature.BigBundleOffers = {{{{"poor", {{Sweets, 2, 2}, {Sweets, 1}}, 50, 100, "", "", 0, {1}},
                                     {"rich", {}, 0, 0, "", "", 0, {2}},
                                     {"later", {}, 0, 0, "", "", 3, {1}}}}};
        // In segment 1 are "poor" and "later", but "later" needs level 3, so only "poor" is
        // active.
        feature.SegmentationGroups = {{"no", 2}, {"yes", 1}}; // segment 1, as TestHost fulfils only "yes"
        // The board must be open before `CreateBank`, which dereferences it.
        Open({".. .."});
        CreateBank(nullptr);
    }
    // Null data stands for a new player. The stack always starts empty here, so after a restart
    // only the state of the bank is carried over.
    void CreateBank(const BankData* data) {
        stack = std::make_unique<StackLogic>(*board, StackData());
        bank = std::make_unique<BankController>(*board, *stack, bankConfig, feature, *this, data);
    }
};

// Bundle "b" has a condition that gives no weight and "a" has no entry at all, yet both must get
// their chance. If the odds are even, 20 draws miss one of the two only about once in 500,000
// runs.
TEST_F(MergeBank, OffersAnyBundleOfThePlayersSegment) {
    feature.BigBundleOffers = {{{{"a", {}, 0, 0, "", "", 0, {1}}, {"b", {}, 0, 0, "", "", 0, {1}}}}};
    bankConfig.Segmentation = std::move(
        *Read<SegmentationConfig>("{'Items': [{'id': 'b', 'conditions': [{'$type': 'DefaultAtStartConfig'}]}]}"));
    std::set<std::string> ids; // bundles that 20 players get
    for (int i = 0; i < 20; ++i) {
        CreateBank(nullptr);
        ids.insert(bank->ActiveBigBundles().front()->id);
    }
    EXPECT_EQ(ids.size(), 2u);
}

TEST_F(MergeBank, ConditionsCanUseThePlayersItems) {
    AddGenerator("DelayedSpawnerAddonConfig", ", 'delayInSecondsBeforeSpawn': 60");
    Open({"s1 s1 g0", ".. .. .."});
    // The helper opens the quote of the type name and each condition closes it, which lets a
    // condition add more fields after the name. The braces hold the board, the energy spent and
    // the items wanted by quests, here sweets of level 2.
    const auto weightFor = [this](const std::string& condition, int energySpent = 0) {
        const auto config =
            Read<SegmentationConfig>("{'Items': [{'id': 'b', 'conditions': [{'$type': '" + condition + "}]}]}");
        return config->WeightOf("b", {*board, energySpent, {{Sweets, 2}}});
    };
    EXPECT_EQ(weightFor("DefaultAtStartConfig'"), 0);
    // The limit is exclusive: 101 spent energy fulfils the condition, 100 does not.
    EXPECT_GT(weightFor("SegmentationConditionEnergySpendConfig'", 101), 0);
    EXPECT_EQ(weightFor("SegmentationConditionEnergySpendConfig'", 100), 0);
    const std::string inQuest = "SegmentationConditionObjectInQuestConfig', 'SegmentationTargetMinimalObject': ";
    // The quest wants level 2, which reaches the minimum of 1 but not that of 3.
    EXPECT_GT(weightFor(inQuest + "{'type': 'DefaultObject3Sweets', 'stage': 1}"), 0);
    EXPECT_EQ(weightFor(inQuest + "{'type': 'DefaultObject3Sweets', 'stage': 3}"), 0);
    const std::string onField = "SegmentationConditionObjectOnFieldConfig', 'TargetObjects': ";
    // The board holds two sweets of level 1 and none of level 2.
    EXPECT_GT(weightFor(onField + "[{'type': 'DefaultObject3Sweets', 'stage': 1}]"), 0);
    EXPECT_EQ(weightFor(onField + "[{'type': 'DefaultObject3Sweets', 'stage': 2}]"), 0);
    const std::string restingGenerator = "SegmentationConditionAnySpawnerWithTimeConfig', 'MinTimeLeftInSeconds': ";
    // The generator has just begun its delay of 60 seconds, so exactly 60 are left. This limit is
    // inclusive: 60 is fulfilled, 61 is not.
    EXPECT_GT(weightFor(restingGenerator + "60"), 0);
    EXPECT_EQ(weightFor(restingGenerator + "61"), 0);
}

TEST_F(MergeBank, ItemsGetMoreExpensive) {
    // Choosing the bundles on screen by hand makes the test independent of the bank's own choice.
    // "s2" stays in the config but is not on sale.
    bank->SetCurrentSmallBundles({"s1"});
    EXPECT_TRUE(bank->IsExistsInShop(Sweets, 1));
    EXPECT_FALSE(bank->IsExistsInShop(Sweets, 2));
    for (const int remainingCoins : {900, 700, 300}) {
        EXPECT_TRUE(bank->TryBuyHardCurrency("s1"));
        EXPECT_EQ(host.money[CurrencyType::Coins], remainingCoins);
    }
    EXPECT_FALSE(bank->TryBuyHardCurrency("s1")); // sold out
    EXPECT_FALSE(bank->IsExistsInShop(Sweets, 1));
    // The number of sales must survive a restart, or the player could buy the bundle again at its
    // first price.
    const BankData data = bank->CollectData();
    CreateBank(&data);
    EXPECT_EQ(bank->AvailableHardBundleCount("s1"), 0);

    // Two whole periods of 1000 seconds pass and 500 seconds of the third, so 500 are left. The
    // sales are counted afresh, which brings back all three purchases of "s1".
    host.now += Base::TimeSpan::FromSeconds(2500);
    bank->UpdateBank();
    EXPECT_EQ(bank->TimeToUpdateSmallSeconds(), 500);
    EXPECT_EQ(bank->AvailableHardBundleCount("s1"), 3);
    EXPECT_FALSE(bank->UserHasSeenOffers());
    // Only 300 coins are left after the three purchases.
    EXPECT_FALSE(bank->ResetSmallBundles()); // costs 600 coins
}

TEST_F(MergeBank, KnowsItsCurrentAndPossibleGoods) {
    using Goods = BankController::Goods;
    bank->SetCurrentSmallBundles({"s2"});
    // With `true`, the items of the big bundle are left out.
    EXPECT_EQ(bank->CanBuy(false), (Goods{{Sweets, {2, 1, 1, 2}}}));
    EXPECT_EQ(bank->CanBuy(true), (Goods{{Sweets, {1, 2}}}));
    EXPECT_EQ(bank->CanBuyRightNow(false), (Goods{{Sweets, {2, 1, 2}}}));
    EXPECT_EQ(bank->CanBuyRightNow(true), (Goods{{Sweets, {2}}}));
    EXPECT_TRUE(bank->TryBuyHardCurrency("s2")); // there was only one
    EXPECT_EQ(bank->CanBuyRightNow(false), (Goods{{Sweets, {2, 1}}}));
    EXPECT_EQ(bank->CanBuyRightNow(true), Goods());
    EXPECT_TRUE(bank->IsInShop(Sweets, 2, true)) << "a bundle that is sold out must still count as goods of the shop";
    EXPECT_FALSE(bank->IsInShop(Sweets, 3, false));
    // The search covers the config and not just the screen, where only "s2" was placed. An unknown
    // type gives an empty id.
    EXPECT_EQ(bank->GetBundleIdByType(Sweets), "s1");
    EXPECT_EQ(bank->GetBundleIdByType(ObjectType::DefaultObject21Gem), "");
}

TEST_F(MergeBank, OffersItemsThatThePlayerNeeds) {
    bankConfig.SmallBundles = {
        {"s0", {Sweets, 0}, {10}}, {"s1", {Sweets, 1}, {10}}, {"s2", {Sweets, 2}, {10}}, {"s3", {Sweets, 3}, {10}}};
    bankConfig.SmallBundlesOnScreenCount = 2;
    Open({"s2 s3"});
    CreateBank(nullptr);
    // Orders want level 1, while level 2 lies on the board and can be merged with a bought one.
    // These two fill both places on screen.
    bank->IsQuestTarget = [](ObjectType, int stage) { return stage == 1; };
    bank->FillSmallBundles();
    EXPECT_TRUE(bank->IsExistsInShop(Sweets, 1)) << "an item for an order must be on sale";
    EXPECT_TRUE(bank->IsExistsInShop(Sweets, 2)) << "an item for a merge must be on sale";
    EXPECT_FALSE(bank->IsShopRefreshAvailable()) << "without other items there must be no refresh";
    EXPECT_TRUE(bank->TryBuyHardCurrency("s1"));
    // With "s1" sold out, a refresh has something to change.
    EXPECT_TRUE(bank->IsShopRefreshAvailable());
}

TEST_F(MergeBank, UnknownItemsAreNotSold) {
    const BigBankBundle::Item bundleItem{Sweets, 2, 1};
    // Only type and level are compared. The amounts, 1 and 5, may differ.
    EXPECT_TRUE(bundleItem.AreObjectsEqual({Sweets, 2, 5}));
    EXPECT_FALSE(bundleItem.AreObjectsEqual({Sweets, 1, 1}));
    constexpr ObjectType UnknownType = ObjectType::DefaultObject21Gem;
    feature.BigBundleOffers = {{{{"gems", {{Sweets, 1}, {UnknownType, 0}}, 0, 0, "", "", 0, {1}}}}};
    bankConfig.SmallBundles = {{"gem", {UnknownType, 0}, {10}}, {"s9", {Sweets, 9}, {10}}, {"s1", {Sweets, 1}, {10}}};
    bankConfig.SmallBundlesOnScreenCount = 3;
    std::string errors;
    // Subscribed before the bank is created, as the bundles are checked from then on. `log` is
    // declared after `errors`, so it is destroyed before the string that its handler writes to.
    const Base::Connection log = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
        if (kind == Engine::LogKind::Error) errors += text + ";";
    });
    CreateBank(nullptr);
    bank->FillSmallBundles();
    EXPECT_TRUE(bank->ActiveBigBundles().empty());
    // Three places are configured, but the two bad bundles leave theirs empty.
    ASSERT_EQ(bank->SmallItems().size(), 1u);
    EXPECT_EQ(bank->SmallItems().front()->id, "s1");
    // One error each for the gem in the big bundle, the small bundle "gem" and the level 9 of
    // "s9". The text is the level, then the type.
    EXPECT_EQ(errors, "Shit on 0_DefaultObject21Gem;Shit on 0_DefaultObject21Gem;Shit on 9_DefaultObject3Sweets;");
}

TEST_F(MergeBank, EnergyGetsMoreExpensive) {
    const EnergyConfig energy{{10, 20}, 24};
    EnergyShop shop(*board, energy, {});
    // The purchases cost 10, 20 and 20 coins: after the end of the list the last price stays. Each
    // one adds 30 energy, 90 in all.
    for (const int remainingCoins : {990, 970, 950}) {
        EXPECT_TRUE(shop.TryBuy());
        EXPECT_EQ(host.money[CurrencyType::Coins], remainingCoins);
    }
    EXPECT_EQ(board->Energy.ReservedAmount(), 90);
    // One coin less than the current price of 20.
    host.money[CurrencyType::Coins] = 19;
    EXPECT_FALSE(shop.TryBuy());
    // Exactly 24 hours are enough to return to the first price.
    host.now += Base::TimeSpan::FromHours(24);
    EXPECT_EQ(EnergyShop(*board, energy, shop.CollectData()).GetCurrentPurchasePrice(), 10);
}

TEST_F(MergeBank, DeliversPurchases) {
    ASSERT_EQ(bank->ActiveBigBundles().size(), 1u);
    EXPECT_EQ(bank->ActiveBigBundles().front()->id, "poor");
    bank->TryBuyInApp("poor");
    EXPECT_EQ(stack->CollectData().Save.StackSaveInfos.size(), 0u);
    EXPECT_EQ(purchases.front().data.GroupId, "poor");
    EXPECT_TRUE(purchases.front().answer(true));
    // Two sweets of level 2 and one of level 1 make three entries, one for each item and not for
    // each kind.
    EXPECT_EQ(stack->CollectData().Save.StackSaveInfos.size(), 3u);
    EXPECT_EQ(stack->CountInStack(), 0); // still on their way
    EXPECT_EQ(host.money[CurrencyType::Coins], 1100);
    EXPECT_EQ(board->Energy.ReservedAmount(), 50);
    EXPECT_EQ(board->Coins.ReservedAmount(), 0) << "bought coins must belong to the player at once, not after a flight";
    EXPECT_TRUE(bank->ActiveBigBundles().empty()); // the bundle "later" needs a higher level

    bank->TryBuyInApp("poor");
    // The answer can come after the bank is gone, so it must not touch the bank and has to report
    // that nothing was delivered.
    bank.reset();
    EXPECT_FALSE(purchases.back().answer(true)); // false: the host must deliver it again
}

TEST_F(MergeBank, BundlesWithUnknownItemsAreNotSold) {
    // One bad item is enough to keep the whole bundle from sale, even though "unknown" also holds
    // a valid one.
    feature.BigBundleOffers[0].offers = {{"unknown", {{Sweets, 1}, {ObjectType::None, 0}}, 50, 100, "", "", 0, {1}},
                                         {"too high", {{Sweets, 99}}, 50, 100, "", "", 0, {1}}};
    CreateBank(nullptr);
    EXPECT_TRUE(bank->ActiveBigBundles().empty());
    bank->TryBuyInApp("unknown");
    EXPECT_TRUE(purchases.empty());
}

TEST_F(MergeBank, DeliversWhatWasInTheBundleWhenItWasSold) {
    bank->TryBuyInApp("poor");
    const PurchasePendingData sold =
        *Read<PurchasePendingData>(Engine::ToJson(purchases.front().data).ToText()); // as read from a save
    // The config no longer knows "poor", so the three items and 100 coins can come only from the
    // saved purchase data.
    feature.BigBundleOffers.clear();
    CreateBank(nullptr);
    EXPECT_TRUE(bank->HandlePendedPurchase(sold));
    EXPECT_EQ(stack->CollectData().Save.StackSaveInfos.size(), 3u);
    EXPECT_EQ(host.money[CurrencyType::Coins], 1100);
    // An id alone is not enough: without saved contents and without the bundle in the config there
    // is nothing to deliver, and the purchase is not confirmed.
    EXPECT_FALSE(bank->HandlePendedPurchase({.IsBigBundle = true, .GroupId = "poor"}));
}

TEST_F(MergeBank, OffersEnergyOncePerDay) {
    EnergyOutOfferLogic offers(*board, {true, {{"no", "a", 1}, {"yes", "b", 20, 30}, {"yes", "c", 3}}}, *this, {});
    std::vector<std::string> shown; // only "b": the first offer whose condition is fulfilled
    // The handler has to stay subscribed after this statement, so the returned connection is
    // released and not kept.
    offers.Offered.Subscribe([&](auto& offer) { shown.push_back(offer.storeId); }).Release();
    offers.TryShow();
    offers.TryBuy({.storeId = "b", .energyCount = 20, .coinsCount = 30});
    purchases.back().answer(false);
    EXPECT_EQ(shown, (std::vector<std::string>{"b", "b"})); // shown again after the refusal
    offers.TryBuy({.storeId = "b", .energyCount = 20, .coinsCount = 30});
    purchases.back().answer(true);
    // This energy goes straight to the player's 1000.
    EXPECT_EQ(host.money[CurrencyType::Energy], 1020);
    // The pause must be longer than a day: after exactly 1440 minutes nothing is shown, one minute
    // later the offer returns.
    host.now += Base::TimeSpan::FromMinutes(1440);
    offers.TryShow();
    EXPECT_EQ(shown.size(), 2u);
    host.now += Base::TimeSpan::FromMinutes(1);
    offers.TryShow();
    EXPECT_EQ(shown.size(), 3u);
}

TEST_F(MergeBank, SellsTheSpecialOfferOfTheHost) {
    SpecialOfferLogic offer(*board, *this);
    offer.TryBuy();
    EXPECT_TRUE(purchases.empty()); // there is no special offer
    specialOffer = {"super", 50, 0, 30, host.now + Base::TimeSpan::FromMinutes(5)};
    offer.TryBuy();
    EXPECT_EQ(purchases.back().data.Offer->energyCount, 50);
    purchases.back().answer(true);
    // The five minutes have not passed, so it is the payment that ends the offer: `MarkPurchased`
    // clears it in the fixture.
    EXPECT_FALSE(offer.SpecialOfferActive());
    EXPECT_EQ(board->Energy.ReservedAmount(), 50);
}

TEST_F(MergeBank, EnergyPriceFallsAfterSomeHours) {
    const EnergyConfig energy{{10, 20}, 24};
    EnergyShop shop(*board, energy, {});
    EXPECT_TRUE(shop.TryBuy());
    host.now += Base::TimeSpan::FromHours(23);
    // One hour short of the 24, the second price still holds, also after a restart.
    EXPECT_EQ(EnergyShop(*board, energy, shop.CollectData()).GetCurrentPurchasePrice(), 20);
}

/// The player sets the clock right, which was a year ahead.
TEST_F(MergeBank, GoesOnAfterTheClockWasAhead) {
    constexpr int period = 1000;
    feature.BigBundlesUpdatePeriodSeconds = period;
    const EnergyConfig energyPrices{{10, 20}, 24};
    const OutOfEnergyOfferConfig offerConfig{true, {{"yes", "b", 20, 30}}};
    host.now += Base::TimeSpan::FromDays(365);
    CreateBank(nullptr);
    EnergyShop energy(*board, energyPrices, {});
    EXPECT_TRUE(energy.TryBuy());
    EnergyOutOfferLogic offer(*board, offerConfig, *this, {});
    // Delivers a paid offer while the clock is ahead, so the date of this purchase lies in the
    // future after the correction.
    offer.HandlePendedPurchase({.storeId = "b", .energyCount = 20});

    host.now -= Base::TimeSpan::FromDays(365);
    bank->UpdateBank();
    // The wait is a full period and not a year longer.
    EXPECT_EQ(bank->TimeToUpdateSmallSeconds(), period);
    EXPECT_EQ(bank->TimeToUpdateBigSecondsFirst(), period);
    EXPECT_EQ(bank->TimeToUpdateBigSecondsSecond(), period);
    // Loading at the corrected time must replace the future date. Otherwise the 25 hours below
    // would not count and the price would stay at 20 for a year.
    const EnergyShop energyNow(*board, energyPrices, energy.CollectData());
    EnergyOutOfferLogic offerNow(*board, offerConfig, *this, offer.CollectData());
    int shown = 0;
    offerNow.Offered.Subscribe([&](auto&) { ++shown; }).Release();
    host.now += Base::TimeSpan::FromHours(25);
    EXPECT_EQ(EnergyShop(*board, energyPrices, energyNow.CollectData()).GetCurrentPurchasePrice(), 10);
    offerNow.TryShow();
    EXPECT_EQ(shown, 1);
}

TEST_F(MergeBank, HasNoNewGoodsBecauseTheDateWasLost) {
    const EnergyConfig energyPrices{{10, 20}, 24};
    EnergyShop energy(*board, energyPrices, {});
    EXPECT_TRUE(energy.TryBuy());
    const BankData saved = bank->CollectData();

    // Plays a device whose clock fell back to 1970, and keeps the real time for later.
    const Base::DateTime now = std::exchange(host.now, Base::DateTime(1970, 1, 1));
    CreateBank(&saved);
    bank->UpdateBank();
    EXPECT_EQ(bank->TimeToUpdateSmallSeconds(), bankConfig.SmallBundlesUpdatePeriodSeconds);
    // Saved while the clock is wrong. If dates of 1970 were taken at face value later, decades
    // would seem to have passed.
    const BankData savedAgain = bank->CollectData();
    const EnergyData energySavedAgain = EnergyShop(*board, energyPrices, energy.CollectData()).CollectData();

    host.now = now;
    CreateBank(&savedAgain);
    bank->UpdateBank();
    // With the right time back, the period starts in full and the energy still costs 20, so losing
    // the date brings neither new goods nor a lower price.
    EXPECT_EQ(bank->TimeToUpdateSmallSeconds(), bankConfig.SmallBundlesUpdatePeriodSeconds);
    EXPECT_EQ(EnergyShop(*board, energyPrices, energySavedAgain).GetCurrentPurchasePrice(), 20);
}

} // namespace
