/*
 * Checks the local store, the parsing of receipts and the reports that follow a purchase.
 * Ownership is kept in the application's preferences, so several stores in one test see the same
 * owned products, while each store also has a file of its own. Subscription tests move the
 * fixture's clock, and tests with delayed answers run frames until a condition holds. The report
 * tests look at the events that reach local analytics services, or at the requests that reach a
 * server in the same process.
 */
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/store/PurchaseReports.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/store/StoreFixture.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;
using enum ProductType;

namespace {

/// Amazon store with the products of another store, and with a user id.
class AmazonStore final : public IStoreManager {
public:
    // Keeps a reference only, so the other store must outlive this one.
    explicit AmazonStore(const LocalStore& other) : other(other) {}
    StoreType Kind() const override { return StoreType::Amazon; }
    std::string UserId() const override { return "reader"; }
    const std::vector<StoreItem>& StoreItems() const override { return other.StoreItems(); }
    bool IsPurchasesInSandbox() const override { return true; }
    // Answers at once with a default answer and records nothing.
    void Purchase(const StoreItem&, const std::string&, Engine::Completion<StoreAnswer> done) override { done({}); }
    std::vector<StorePurchase> GetPendingPurchases() const override { return {}; }
    void ConfirmPendingPurchase(const std::string&) override {}

private:
    const LocalStore& other;
};

TEST_F(StoreTest, RemembersOwnedProducts) {
    EXPECT_TRUE(store.IsSubscriptionTrialAvailable("club"));
    for (const char* id : {"coins", "house", "club"}) Buy(id);
    EXPECT_FALSE(store.IsStoreItemPurchased("coins")) << "consumed products must not count as owned";
    EXPECT_TRUE(store.IsStoreItemPurchased("game.house"));
    EXPECT_TRUE(store.IsStoreItemPurchased("club"));
    EXPECT_TRUE(store.IsSubscriptionTrialAvailable("club")) << "a trial must stay available while it runs";
    // The club renews weekly from day 0. Day 8 lies in the second period, which lasts from day 7
    // to day 14, so a cancellation now leaves it active on day 13 but not on day 15.
    At(8);
    EXPECT_TRUE(store.HasAnyActiveSubscription()) << "a subscription must renew itself";
    EXPECT_FALSE(store.IsSubscriptionTrialAvailable("club"));
    store.CancelSubscription("game.club");
    At(13);
    EXPECT_TRUE(store.HasAnyActiveSubscription()) << "a cancelled subscription must last until the end of its period";
    At(15);
    EXPECT_FALSE(store.HasAnyActiveSubscription());

    app.preferences.DeleteAll(); // as on another device
    // Uses the same file as `store`, but is created after the preferences were cleared, so it
    // doesn't know of the house yet.
    const LocalStore later(store.StoreItems(), TestApplication::Folder() + "/store.json");
    EXPECT_FALSE(later.IsStoreItemPurchased("house"));
    IStoreManager::Restored restored;
    store.RestorePurchases(Engine::Completion<IStoreManager::Restored>([&](auto owned) { restored = owned; }, {}));
    EXPECT_FALSE(restored.IsComplete) << "purchases must not be restored before the store has answered";
    app.RunUntil([&] { return restored.IsComplete; }, 0.1);
    // Of the three purchases only the house comes back: the coins are consumed, and the club has
    // run out by day 15.
    ASSERT_EQ(restored.Purchases.size(), 1u);
    EXPECT_EQ(restored.Purchases.front().ProductId, "game.house");
    // The restore went through `store`, yet `later` must see its result without being created
    // anew.
    EXPECT_TRUE(later.IsStoreItemPurchased("house"));
}

TEST_F(StoreTest, ProductsHaveTheirOwnIdInEachStore) {
    StoreItem item{"club", "", 5};
    // Each entry holds the store, the product's id there and its parent's id. The last flag of the
    // Google Play entry makes its id count as it stands: "com.club" gets no "game.iap." before it,
    // and no parent.
    item.storeSpecificIds = {{StoreType::Amazon, "monthly", "membership"},
                             {StoreType::GooglePlay, "com.club", "membership", true}};
    const struct {
        StoreType store;
        const char *product, *parent;
    } cases[] = {{StoreType::Fake, "game.iap.club", ""},
                 {StoreType::GooglePlay, "com.club", ""},
                 {StoreType::Amazon, "game.iap.monthly", "game.iap.membership"}};
    for (auto& test : cases) {
        StoreItem named = item;
        named.SetStoreIds(test.store, "game");
        EXPECT_EQ(named.ProductId, test.product);
        EXPECT_EQ(named.ParentProductId, test.parent);
        EXPECT_TRUE(named.IsIdentifierEqualsTo("club"));
        // The parent's id identifies the product only where the store has a parent product, which
        // is the Amazon case here.
        EXPECT_EQ(named.IsIdentifierEqualsTo("membership"), named.HasParentProduct());
    }

    item.ProductId = "game.monthly";
    item.ParentProductId = "game.membership";
    // Without entries for single stores, the two ids set above stay in force when the store is
    // created.
    item.storeSpecificIds.clear();
    LocalStore parts({item}, TestApplication::Folder() + "/parts.json");
    parts.ShouldPurchaseParentProduct = true;
    parts.Purchase(parts.StoreItems()[0], "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    // `at` throws if nothing is pending, which fails the test instead of reading past the end.
    const auto bought = parts.GetPendingPurchases().at(0);
    EXPECT_EQ(bought.ProductId, "game.monthly") << "the purchase must name the product that the player gets";
    EXPECT_NE(PurchaseReceipt(bought.Receipt).Payload.find("game.membership"), std::string::npos)
        << "the receipt must name the product that the player pays for";
}

TEST_F(StoreTest, OpensWhenTheNetworkIsAvailable) {
    const auto items = store.StoreItems();
    Buy("house");
    // Must come before `closed` is created, so that this store starts without a network. `store`
    // was created and used while there still was one.
    app.web.SetReachability(Engine::Reachability::None);
    LocalStore closed(items, TestApplication::Folder() + "/other.json");
    int calls = 0;
    const auto connection = closed.OnPricesReady.Subscribe([&] { ++calls; });
    StoreAnswer answer;
    closed.Purchase(items[0], "",
                    Engine::Completion<StoreAnswer>([&](const StoreAnswer& given) { answer = given; }, {}));
    EXPECT_EQ(answer.Code, PurchaseItemResultCode::InvalidState);
    EXPECT_EQ(closed.GetPrice("coins"), "");
    EXPECT_TRUE(closed.IsStoreItemPurchased("house")) << "owned products must be known without a network, too";
    // The first network opens the store and raises the event. Losing the network afterwards must
    // not take the prices away, and the next network must not raise the event again, so `calls`
    // ends at 1.
    for (const auto network : {Engine::Reachability::Mobile, Engine::Reachability::None, Engine::Reachability::Local})
        app.web.SetReachability(network);
    EXPECT_EQ(closed.GetPrice("coins"), "USD 4.99");
    EXPECT_TRUE(closed.GetStoreItem("coins")->IsPriceActual());
    EXPECT_EQ(calls, 1);
}

TEST_F(StoreTest, PurchasesThatCannotBeRecordedAreNotOwned) {
    const std::string path = TestApplication::Folder() + "/store.json";
    std::filesystem::create_directories(path + "/in the way"); // so that it cannot be written
    // The file's path is now a directory, so the record of the purchase can't be written. The
    // purchase must then be neither owned nor pending.
    Buy("house");
    EXPECT_FALSE(store.IsStoreItemPurchased("house"));
    EXPECT_TRUE(store.GetPendingPurchases().empty());
    std::filesystem::remove_all(path);

    // The closing brace is missing. The damaged text must be kept unchanged beside the file,
    // although another store opens the path and a purchase follows.
    Engine::Files::Write(path, R"({"Paid": 7)");
    const LocalStore later(store.StoreItems(), path);
    Buy("coins");
    EXPECT_EQ(Engine::Files::Read(path + ".damaged"), R"({"Paid": 7)");
}

TEST_F(StoreTest, PricesFollowTheirTier) {
    // Tiers 5 and 50 cost a cent less than their number. Tier 51 is already 5 dollars above tier
    // 50. Tier 88 gives the same price as 87, so a tier beyond the end of the table is no error.
    const auto price = [](int tier) { return StoreItem{"a", "b", tier}.TierPrice(); };
    EXPECT_FLOAT_EQ(price(0), 0);
    EXPECT_FLOAT_EQ(price(5), 4.99f);
    EXPECT_FLOAT_EQ(price(50), 49.99f);
    EXPECT_FLOAT_EQ(price(51), 54.99f);
    EXPECT_FLOAT_EQ(price(87), 999.99f);
    EXPECT_FLOAT_EQ(price(88), 999.99f);
}

TEST_F(StoreTest, ReadsReceiptsAndRejectsDamagedOnes) {
    // The payload is JSON inside a JSON string, and its "json" field is JSON inside a string once
    // more. The token is therefore found only after three rounds of parsing.
    const PurchaseReceipt google(
        R"({"Store":"GooglePlay","TransactionID":"7","Payload":"{\"json\":\"{\\\"purchaseToken\\\":\\\"abc\\\"}\",\"signature\":\"S\"}"})");
    EXPECT_EQ(google.GooglePlayPurchaseToken, "abc");
    EXPECT_EQ(google.GooglePlaySignature, "S");
    // The payload has a "purchaseToken" as well, but the Google Play fields must be filled only
    // for receipts of that store.
    const PurchaseReceipt amazon(R"({"Store":"AmazonApps","Payload":"{\"userId\":\"U\",\"purchaseToken\":\"no\"}"})");
    EXPECT_EQ(amazon.AmazonUserId, "U");
    EXPECT_EQ(amazon.GooglePlayPurchaseToken, "");
    // Covers no text, a wrong root, a cut object, a payload that isn't JSON and a store of the
    // wrong type. Each must leave the fields empty rather than throw.
    for (const char* damaged : {"", "[]", "{", R"({"Store":"GooglePlay","Payload":"no"})", R"({"Store":7})"})
        EXPECT_EQ(PurchaseReceipt(damaged).GooglePlayJson, "");
}

TEST_F(StoreTest, PurchasesAreReportedToAttributionServices) {
    auto appsFlyer = std::make_shared<LocalAnalyticsService>("Appsflyer"),
         adjust = std::make_shared<LocalAnalyticsService>("Adjust");
    AnalyticsManagerSettings settings{{appsFlyer, adjust}};
    ServiceRoot root;
    root.services.AddSingletonService<AnalyticsManagerSettings>(settings);
    bool isStarted = false;
    // Set before `Apply`, so that the end of the start can't be missed.
    root.queue.SetOnComplete([&] { isStarted = true; });
    root.queue.AddService<AnalyticsManager>().AddService<AnalyticsProcessor>().Apply();
    app.RunUntil([&] { return isStarted; });
    // Takes all events out of the service and returns the names that start with "af_", each
    // followed by a space. Each call thus sees only what came since the last one. Parameters must
    // be checked before it, because it discards the events.
    const auto takeEvents = [](LocalAnalyticsService& service) {
        std::string names;
        for (auto& event : std::exchange(service.events, {}))
            if (event.name.starts_with("af_")) names += event.name + " ";
        return names;
    };
    ShareInstallation();
    ShareInstallation();
    EXPECT_EQ(takeEvents(*adjust), "af_conversion_data ") << "the installation must be reported only once";
    PurchaseReports reports;
    reports.Parameters["season"] = nullptr; // a parameter without a value yet
    EXPECT_NE(reports.DeveloperPayload("bank").find(R"("season":null)"), std::string::npos);
    // No verification is set yet, so the purchase is reported right after the start of its
    // validation. Only Adjust gets the validation events.
    reports.PurchaseCompleted(*store.GetStoreItem("coins"), {"t1", "game.coins", ""}, "bank");
    EXPECT_EQ(appsFlyer->events.back().parameters["af_revenue"], "4.99");
    EXPECT_EQ(takeEvents(*appsFlyer), "af_purchase ");
    EXPECT_EQ(takeEvents(*adjust), "af_purchase_validation_start af_purchase ");
    // Once this is set, its answer decides: after a failure Adjust gets the failed validation,
    // with the answer's name as a parameter, and no "af_purchase".
    reports.Verify = [](const PurchaseReports::PurchaseData& data, auto done) {
        EXPECT_EQ(data.Price + data.CurrencyCode, "4.99USD");
        done(PurchaseVerification::Failed);
    };
    reports.PurchaseCompleted(*store.GetStoreItem("coins"), {"t2", "game.coins", ""}, "bank");
    EXPECT_EQ(adjust->events.back().parameters["pvSdkAnswer"], "Failed");
    EXPECT_EQ(takeEvents(*adjust), "af_purchase_validation_start af_purchase_validation_failed ");
}

TEST_F(StoreTest, SubscriptionReportsAreRetriedUntilTheServerHasThem) {
    std::atomic<int> count = 0;
    std::string received, reply; // touched by the server only while a request is under way
    LocalServer server{[&](const std::string& request) {
        // The request is stored before the count is raised, so a test that has seen the new count
        // can read the text.
        received = request;
        ++count;
        // Level 13 marks a report that the server refuses with 500, whatever `reply` says.
        return request.find(R"("level":"13")") == request.npos ? reply : LocalServer::Reply(500, "");
    }};
    ServiceRoot root;
    PurchaseReportSettings::Instance().subscriptionsServer = server.Address("");
    PurchaseReports reports;
    reports.Parameters["level"] = [] { return "12"; };
    // Unsent reports are kept as a list of texts in the preferences, so their number can be read
    // there.
    const auto cachedReports = [] {
        return CustomPrefs::Get<std::vector<std::string>>("cached_subscriptions_server_requests").size();
    };
    // Reports a purchase to a server that responds with `status`. Checks the number of requests, and how many reports
    // remain to be sent later.
    const auto report = [&](int status, int requests, std::size_t remaining) {
        reply = LocalServer::Reply(status, "");
        count = 0;
        StoreItem club = *store.GetStoreItem("club");
        // As a float, 1.525 is about 1.52499998, so its text with two decimals is "1.52" and not
        // "1.53".
        club.RealPrice = 1.525f;
        reports.PurchaseCompleted(club, {"t1", "game.club", ""}, "settings");
        app.RunUntil([&] { return !reports.IsReporting(); });
        EXPECT_EQ(count, requests);
        EXPECT_EQ(cachedReports(), remaining);
    };
    report(503, 2, 1); // sends the report, then again with all that have failed
    EXPECT_TRUE(received.starts_with("POST /android/subscription/client "));
    for (const char* part : {R"("placement":"settings")", R"("level":"12")", R"("priceValue":"1.52")",
                             R"("productId":"game.club")", R"("onStart":"false")"})
        EXPECT_NE(received.find(part), received.npos) << part;
    // The new report arrives, which makes the server worth another try: the one left from the 503
    // is the second request, and none remains.
    report(200, 2, 0);
    // A 404 is final. The report is neither sent again nor kept.
    report(404, 1, 0);
    reports.Parameters["level"] = [] { return "13"; };
    // The server answers 500 in spite of the 200 given here, because of the level. The report is
    // sent, sent once more with the failed ones, and kept.
    report(200, 2, 1);
    reports.Parameters["level"] = [] { return "12"; };
    // The kept report still has level 13 from when it was made. In each round the new report
    // succeeds, the old one fails again, and one remains.
    for (int i = 0; i < 2; ++i) report(200, 2, 1); // a report that always fails doesn't hold up the others
    // Drops the report that can't succeed, so that the list can become empty below.
    CustomPrefs::Set("cached_subscriptions_server_requests", std::vector<std::string>(), true);
    Buy("club");
    reply = LocalServer::Reply(200, "");
    reports.ReportActiveSubscriptions(store);
    app.RunUntil([&] { return !reports.IsReporting(); });
    EXPECT_EQ(cachedReports(), 0);
    for (const char* part : {R"("onStart":"true")", R"("transactionId":"")"})
        EXPECT_NE(received.find(part), received.npos) << part;

    const AmazonStore amazon(store);
    // No request is under way here, so the count can start again for the single request expected.
    count = 0;
    reports.ReportActiveSubscriptions(amazon);
    app.RunUntil([&] { return count == 1; });
    EXPECT_TRUE(received.starts_with("POST /amazon/sku-details "));
    // The expected list isn't closed, so only its first entry is fixed. That is the club, since
    // coins and house are no subscriptions.
    for (const char* part :
         {R"("appstoreUserId":"reader")", R"([{"productId":"game.club","price":"4.99","currency":"USD"})"})
        EXPECT_NE(received.find(part), received.npos) << part;
}

} // namespace
