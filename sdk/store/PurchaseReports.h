#pragma once

#include "base/OrderedMap.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/singletons/AssetSingleton.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/store/PurchaseReceipt.h"
#include "sdk/store/Store.h"

namespace Engine {
class Json;
}

namespace Modules::General {

/// Settings of PurchaseReports.
class PurchaseReportSettings final : public AssetSingleton<PurchaseReportSettings> {
public:
    std::string subscriptionsServer; // if empty, nothing is sent
    std::string googlePlayAppPublicKey;
    void Describe(Base::Fields& f) override { FIELDS(f, subscriptionsServer, googlePlayAppPublicKey); }
};

/// Result of checking a receipt.
enum class PurchaseVerification { Passed, Failed, Unknown, NotVerified };
ENUM_NAMES(PurchaseVerification, Passed, Failed, Unknown, NotVerified);

/// Reports purchases to attribution services, which find out what ads have brought paying players, and subscriptions to
/// a server of the developers. Does not influence the purchases themselves.
class PurchaseReports {
public:
    using InQueue = InitQueueService<-7500, PurchaseReports>;

    PurchaseReports() = default;
    PurchaseReports(const PurchaseReports&) = delete;

    /// Additional values that are sent with each purchase. The functions are called for each report.
    Base::OrderedMap<std::string, std::function<std::string()>> Parameters;
    /// Everything that is needed to verify a purchase.
    struct PurchaseData {
        std::string ProductName, CurrencyCode, Price, TransactionId;
        PurchaseReceipt Receipt;
        std::string Payload, GooglePlayAppPublicKey; // the key is set only for receipts of Google Play
    };
    /// Verifies a receipt. Services can replace this function; by default, all purchases are accepted.
    std::function<void(const PurchaseData&, Engine::Completion<PurchaseVerification>)> Verify = [](auto&, auto done) {
        done(PurchaseVerification::Passed);
    };

    /// Returns the text that the store saves with a purchase: ids of the player, and where in the game the item was
    /// sold.
    std::string DeveloperPayload(const std::string& placement) const;

    void PurchaseCompleted(const StoreItem& item, const StorePurchase& purchase, const std::string& placement);
    /// Called at each start. Waits until the store and the attribution service are ready. For Amazon's store, also
    /// sends the list of all subscriptions that can be bought.
    void ReportActiveSubscriptions(const IStoreManager& store);
    /// Whether requests are being sent.
    bool IsReporting() const { return starting.IsRunning() || sending.IsRunning() || sendingProductList.IsRunning(); }

private:
    void AddParameters(Engine::Json& json) const;
    Engine::Routine ReportOnStart(const IStoreManager& store);
    void LogPurchase(const StoreItem& item, const StorePurchase& purchase, const std::string& placement) const;
    void LogSubscription(const StoreItem& item, const StorePurchase& purchase, const std::string& placement,
                         bool isOnStart);
    Engine::Routine SendAll();
    Engine::Routine Send(std::string body);

    /// Requests that were not sent yet, or that the server has answered with an error of its own (status 500 or more),
    /// oldest first. After any other failure, such as a missing network, a request is dropped.
    CustomPref<std::vector<std::string>> unconfirmed{"cached_subscriptions_server_requests"};
    std::vector<std::string> newRequests; // those that were not sent yet in this run; also in `unconfirmed`
    Engine::OwnRoutine starting, sending, sendingProductList;
};

} // namespace Modules::General
