/*
 * Reports plain purchases to analytics services and subscriptions to a server. PurchaseCompleted
 * passes the former to LogPurchase, which tells AppsFlyer at once and Adjust after a verification.
 * Subscriptions go to LogSubscription, which puts a request into the list `unconfirmed` and the
 * queue `newRequests`; the routine SendAll works the queue off, and Send takes requests off the
 * list. ReportActiveSubscriptions sends the active subscriptions of a store down the same path,
 * once prices and ids are there.
 */
#include "sdk/store/PurchaseReports.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/Json.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/analytics/OutsideServices.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/http/HttpClient.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "sdk/values/DataStateService.h"

#include <algorithm>
#include <cmath>

namespace Modules::General {

using Engine::App;
using Engine::Json;

namespace {

using AnalyticsServices::Adjust, AnalyticsServices::AppsFlyer;

const PurchaseReportSettings& Settings() { return PurchaseReportSettings::Instance(); }

// Also empty when there is no analytics processor, so an empty id alone does not tell whether one
// may still come.
std::string UserIdAt(const char* service) {
    const auto* processor = Services::AnalyticsProcessor();
    return processor ? processor->UserIdAt(service) : "";
}

void SendEvent(const char* service, const char* name, AnalyticsParameters parameters,
               std::vector<std::string> numbers = {}) {
    if (auto* manager = Services::AnalyticsManager())
        manager->Send(
            {.name = name, .parameters = std::move(parameters), .service = service, .numbers = std::move(numbers)});
}

std::string PriceOf(const StoreItem& item) { return Base::ToText(item.RealPrice, "0.0###"); }
/// Rounds to cents, half cents to the even one (1.525 is 1.52), as the subscription server expects it.
std::string RoundedPriceOf(const StoreItem& item) {
    // nearbyint follows the current rounding mode, by default to the nearest with ties to even:
    // 152.5 gives 152, where std::round would give 153. A price of 2.999 becomes 299.9, then 300,
    // then 3.
    return Base::ToText(std::nearbyint(item.RealPrice * 100) / 100, "0.##");
}

} // namespace

void PurchaseReports::AddParameters(Json& json) const {
    // The functions are called for each report, so the values are those of this moment. An entry
    // without a function gives an empty JSON value.
    for (auto& [name, value] : Parameters) json.Set(name, value ? Json(value()) : Json());
}

std::string PurchaseReports::DeveloperPayload(const std::string& placement) const {
    Json payload = Json::Object({{"appsflyer_id", UserIdAt(AppsFlyer)},
                                 {"advertising_id", App().device.advertisingId},
                                 {"os_version", App().device.system},
                                 {"app_version", TargetSettings::Instance().versionName},
                                 {"placement", placement}});
    AddParameters(payload);
    return payload.ToText();
}

void PurchaseReports::PurchaseCompleted(const StoreItem& item, const StorePurchase& purchase,
                                        const std::string& placement) {
    if (item.IsSubscription())
        LogSubscription(item, purchase, placement, false);
    else
        LogPurchase(item, purchase, placement);
}

// AppsFlyer gets its event without waiting. Adjust gets a start event, then "af_purchase" only if
// Verify answers `Passed`, or else a failure event with the answer in it; so revenue that was not
// confirmed does not reach Adjust as a purchase.
void PurchaseReports::LogPurchase(const StoreItem& item, const StorePurchase& purchase,
                                  const std::string& placement) const {
    const PurchaseReceipt receipt(purchase.Receipt);
    const std::string price = PriceOf(item);
    const std::string& key = Settings().googlePlayAppPublicKey;
    const bool isGoogle = receipt.Store == "GooglePlay"; // only its receipts can be verified by the services
    AnalyticsParameters appsFlyerParameters;
    AnalyticsParameters adjustParameters{
        {"revenue", price}, {"currency", item.CurrencyCode}, {"transactionId", purchase.TransactionId}};
    if (isGoogle) {
        appsFlyerParameters = {{"public_key", key},
                               {"signature", receipt.GooglePlaySignature},
                               {"purchase_data", receipt.GooglePlayJson},
                               {"currency", item.CurrencyCode},
                               {"price", price}};
        adjustParameters["androidPurchaseDataJson"] = receipt.GooglePlayJson;
        adjustParameters["androidPurchaseSignature"] = receipt.GooglePlaySignature;
        adjustParameters["androidPublicKey"] = key;
    } else {
        appsFlyerParameters = {{"af_content_id", item.ProductId},
                               {"af_currency", item.CurrencyCode},
                               {"af_revenue", price},
                               {"af_transaction_id", purchase.TransactionId}};
        adjustParameters["content_id"] = item.ProductId;
        if (!receipt.AmazonUserId.empty())
            appsFlyerParameters["af_amazon_user_id"] = adjustParameters["amazonUserId"] = receipt.AmazonUserId;
    }
    SendEvent(AppsFlyer, "af_purchase", appsFlyerParameters);

    // The start and failure events carry only these ids, without price or receipt data.
    const AnalyticsParameters purchaseIds{{"productId", item.ProductId}, {"transactionId", purchase.TransactionId}};
    SendEvent(Adjust, "af_purchase_validation_start", purchaseIds);
    // The lambda takes copies, because the answer may come after this method has returned, when
    // `item` and `purchase` may be gone. Stores other than Google Play pass an empty key.
    Verify({item.ProductId, item.CurrencyCode, price, purchase.TransactionId, receipt, DeveloperPayload(placement),
            isGoogle ? key : ""},
           Engine::Completion<PurchaseVerification>(
               [adjustParameters, purchaseIds](PurchaseVerification verification) {
                   const auto state = Base::NameOf(verification);
                   if (verification == PurchaseVerification::Passed) {
                       Engine::Log::Message(Base::Format("Adjust purchase verification successfull: {0}", state));
                       return SendEvent(Adjust, "af_purchase", adjustParameters, {"revenue"});
                   }
                   Engine::Log::Message(Base::Format("Adjust purchase verification failed with error: {0}", state));
                   AnalyticsParameters failed = purchaseIds;
                   failed["pvSdkAnswer"] = state;
                   SendEvent(Adjust, "af_purchase_validation_failed", failed);
               },
               PurchaseVerification::NotVerified));
}

void PurchaseReports::LogSubscription(const StoreItem& item, const StorePurchase& purchase,
                                      const std::string& placement, bool isOnStart) {
    if (Settings().subscriptionsServer.empty()) return;
    // Missing values are only logged: the request is still built and queued, with empty texts in
    // their places.
    for (const auto& [label, value] : {std::pair("purchase analytics UserId", UserIdAt(AppsFlyer)),
                                       {"purchase analytics AppId", FeskAppsFlyerSettings::Instance().appID},
                                       {"purchase adjust UserId", UserIdAt(Adjust)},
                                       {"purchase adjust AppToken", FeskAdjustSettings::Instance().appToken},
                                       {"advertising identifier", App().device.advertisingId}})
        if (value.empty())
            Engine::Log::Error(
                Base::Format("Failed to get {0}. The 'SubscriptionPurchased' analytics event is invalid.", label));
    const auto& device = App().device;
    const PurchaseReceipt receipt(purchase.Receipt);
    // `isAppStore` chooses the receipt data, while `isApple` also covers the Mac store and decides
    // on the transaction id and the device fields.
    const bool isAppStore = receipt.Store == "AppleAppStore", isApple = isAppStore || receipt.Store == "MacAppStore";
    Json event = Json::Object({{"placement", placement}});
    AddParameters(event);
    const auto add = [&event](std::initializer_list<Json::Member> members) {
        for (auto& [name, value] : members) event.Set(name, value);
    };
    // The first members depend on the store. In the last branch the transaction id is left empty
    // for a report on start, unless the store is one of Apple's: Google Play with the id "T1"
    // sends "T1" after a purchase, but an empty text on start.
    if (receipt.Store == "AppGallery")
        add({{"subscriptionId", receipt.HuaweiSubscriptionId},
             {"purchaseToken", receipt.HuaweiPurchaseToken},
             {"purchaseType", receipt.HuaweiPurchaseType}});
    else if (receipt.Store == "AmazonApps")
        add({{"appstoreUserId", receipt.AmazonUserId},
             {"receiptId", receipt.AmazonReceiptId},
             {"price", RoundedPriceOf(item)}});
    else
        add({{"countryCode", ""},
             {"priceValue", RoundedPriceOf(item)},
             {"receiptData", isAppStore ? receipt.Payload : receipt.GooglePlayPurchaseToken},
             {"transactionId", isOnStart && !isApple ? "" : purchase.TransactionId}});
    if (isApple) add({{"idfv", device.id}, {"bundleId", TargetSettings::Instance().applicationIdentifier}});
    if (receipt.Store == "GooglePlay") event.Set("androidId", device.id);
    add({{"appId", FeskAppsFlyerSettings::Instance().appID},
         {"appsFlyerId", UserIdAt(AppsFlyer)},
         {"appToken", FeskAdjustSettings::Instance().appToken},
         {"adjustId", UserIdAt(Adjust)},
         {"appVersion", TargetSettings::Instance().versionName},
         {"currency", item.CurrencyCode},
         {"idfa", device.advertisingId},
         {"deviceId", DeviceInfo::RequestDeviceId()},
         {"osVersion", device.system},
         {"productId", item.ProductId},
         {"onStart", isOnStart ? "true" : "false"}});

    auto requests = unconfirmed.Get();
    requests.push_back(event.ToText());
    newRequests.push_back(requests.back());
    // Only the log goes without these values: the request was turned into text before.
    for (const char* secret : {"receiptData", "purchaseToken", "receiptId", "appToken"}) event.Remove(secret);
    CustomDebug::Log("Subscription purchase event request body:\n " + event.ToText());
    // Has to come before SendAll starts, which skips requests that are not in this list.
    unconfirmed.Set(requests, true);
    // A routine that runs already finds the new request in `newRequests` when its loop comes
    // round.
    if (!sending.IsRunning()) sending.Start([this] { return SendAll(); });
}

/// Sends the new requests. After each of them, sends all requests again that are still in `unconfirmed`. Those that
/// fail once more wait for the next new request, and do not block others.
Engine::Routine PurchaseReports::SendAll() {
    while (!newRequests.empty()) {
        std::vector<std::string> batch{newRequests.front()};
        // Taken out before the first wait, during which LogSubscription may append to the queue.
        newRequests.erase(newRequests.begin());
        // Counts by index, because the batch grows inside the loop. With A and B left over and C
        // new, the batch starts as C; if C is accepted, it becomes C, A, B. If C fails with 503,
        // it becomes C, A, B, C, and C is tried once more at the end.
        for (std::size_t i = 0; i < batch.size(); ++i) {
            if (!Base::Contains(unconfirmed.Get(), batch[i])) continue; // accepted or deleted meanwhile
            co_await Send(batch[i]);
            if (i == 0) {
                const auto requests = unconfirmed.Get();
                batch.insert(batch.end(), requests.begin(), requests.end());
            }
        }
    }
}

Engine::Routine PurchaseReports::Send(std::string body) {
    const Http::EngineHttpClient client(Settings().subscriptionsServer);
    const auto answer = (co_await client.Post("/android/subscription/client", body)()).value_or(Engine::WebAnswer());
    if (answer.status == 200)
        CustomDebug::Log("Subscription purchase event response body:\n " + answer.body);
    else
        Engine::Log::Error(Base::Format("Failed subscription validation event. Status Code: {0}\nError: {1}",
                                        answer.status, answer.error));
    // An answer of 503 leaves the request on the list for a later batch. A 400 is logged above,
    // yet takes the request off just as a 200 does, so the same body is not sent again.
    if (answer.status >= 500) co_return;
    auto requests = unconfirmed.Get(); // read again: there may be new ones
    // Erases one entry at most, and none if the request has left the list during the wait.
    if (const auto sent = std::ranges::find(requests, body); sent != requests.end()) requests.erase(sent);
    unconfirmed.Set(requests, true);
}

/// Returns the request with all subscriptions that can be bought.
static std::string ProductListOf(const IStoreManager& store) {
    std::vector<Json> subscriptions;
    for (const StoreItem& item : store.StoreItems())
        if (item.IsSubscription())
            subscriptions.push_back(Json::Object(
                {{"productId", item.ProductId}, {"price", RoundedPriceOf(item)}, {"currency", item.CurrencyCode}}));
    const auto& device = App().device;
    return Json::Object({{"appstoreUserId", store.UserId()},
                         {"appsFlyerId", UserIdAt(AppsFlyer)},
                         {"idfa", device.advertisingId},
                         {"deviceId", DeviceInfo::RequestDeviceId()},
                         {"osVersion", device.system},
                         {"appVersion", TargetSettings::Instance().versionName},
                         {"appId", FeskAppsFlyerSettings::Instance().appID},
                         {"subscriptions", Json::List(std::move(subscriptions))}})
        .ToText();
}

static Engine::Routine SendProductList(std::string productList) {
    const Http::EngineHttpClient client(Settings().subscriptionsServer);
    const auto answer = (co_await client.Post("/amazon/sku-details", productList)()).value_or(Engine::WebAnswer());
    // Any 2xx status counts as accepted here, while Send logs only 200 as a success. The result is
    // just logged; nothing is kept for another try.
    const bool isAccepted = answer.status >= 200 && answer.status < 300;
    CustomDebug::Log(Base::Format("Subscriptions info event {0}. Response body:\n {1}",
                                  isAccepted ? "success" : "failed", answer.body));
}

void PurchaseReports::ReportActiveSubscriptions(const IStoreManager& store) {
    if (Settings().subscriptionsServer.empty()) return;
    // The routine uses the reference to the store across its waits, so the store has to outlive
    // it.
    starting.Start([this, &store] { return ReportOnStart(store); });
}

Engine::Routine PurchaseReports::ReportOnStart(const IStoreManager& store) {
    constexpr double maxWait = 2, interval = 0.3, idCheckInterval = 3;  // seconds
    co_await Engine::Until([&store] { return store.IsPricesReady(); }); // needs a network
    // Runs as a routine of its own, so that the reports below do not wait for the server's answer.
    // The list is built before the start, from the prices that are ready now.
    if (store.Kind() == StoreType::Amazon)
        sendingProductList.Start([productList = ProductListOf(store)] { return SendProductList(productList); });
    auto active = store.GetActiveSubscriptions();
    // Asks again while the list is empty. The pauses begin at 0, 0.3 and so on up to 1.8, which
    // makes seven at most, or about 2.1 seconds in all.
    for (double waited = 0; active.empty() && waited < maxWait; waited += interval) {
        co_await Engine::Seconds(interval);
        active = store.GetActiveSubscriptions();
    }
    // This wait has no time limit: the requests carry the Adjust id and are held back until it is
    // there. It is skipped if nothing is active, and ends if there is no analytics processor,
    // since UserIdAt would stay empty then.
    while (!active.empty() && Services::AnalyticsProcessor() && UserIdAt(Adjust).empty())
        co_await Engine::Seconds(idCheckInterval);
    auto& states = DataStateService::Instance();
    auto placement = states.Get<std::string>("unprocessedPurchasePlacement"); // set during a purchase
    if (placement.empty()) placement = states.Get<std::string>("placement");
    // Subscriptions whose product the store does not know are left out, because price and currency
    // come from the item.
    for (const SubscriptionInfo& subscription : active)
        if (const StoreItem* item = store.GetStoreItem(subscription.ProductId))
            LogSubscription(*item, {subscription.TransactionId, subscription.ProductId, subscription.Receipt},
                            placement, true);
}

} // namespace Modules::General
