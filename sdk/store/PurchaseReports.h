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

/// Who learns of purchases.
class PurchaseReportSettings final : public AssetSingleton<PurchaseReportSettings> {
public:
    std::string subscriptionsServer; // without an address nobody is told
    std::string googlePlayAppPublicKey;
    void Describe(Base::Fields& f) override { FIELDS(f, subscriptionsServer, googlePlayAppPublicKey); }
};

/// What the attribution service says of a receipt.
enum class PurchaseVerification { Passed, Failed, Unknown, NotVerified };
ENUM_NAMES(PurchaseVerification, Passed, Failed, Unknown, NotVerified);

/// Tells the attribution services which players have paid, so that it is known which ads have brought them, and the
/// makers' server who subscribes. Nothing here changes a purchase.
class PurchaseReports {
public:
    using InQueue = InitQueueService<-7500, PurchaseReports>;

    PurchaseReports() = default;
    PurchaseReports(const PurchaseReports&) = delete;

    /// What goes with each purchase besides. Asked each time.
    Base::OrderedMap<std::string, std::function<std::string()>> Parameters;
    /// What has to be known to tell whether a purchase is real.
    struct PurchaseData {
        std::string ProductName, CurrencyCode, Price, TransactionId;
        PurchaseReceipt Receipt;
        std::string Payload, GooglePlayAppPublicKey; // the key only for that store's receipts
    };
    /// Whoever can tell it. A local purchase always is.
    std::function<void(const PurchaseData&, Engine::Completion<PurchaseVerification>)> Verify = [](auto&, auto done) {
        done(PurchaseVerification::Passed);
    };

    /// What a store keeps with the purchase: whose it is, and which place of the game has sold it.
    std::string DeveloperPayload(const std::string& placement) const;

    void PurchaseCompleted(const StoreItem& item, const StorePurchase& purchase, const std::string& placement);
    /// At each start, as soon as the store and the attribution service know the player. Of Amazon the server also wants
    /// to know which subscriptions there are.
    void ReportActiveSubscriptions(const IStoreManager& store);
    /// Whether the server is being told; later no more, whatever it has said.
    bool IsReporting() const { return starting.IsRunning() || sending.IsRunning() || offering.IsRunning(); }

private:
    void AddParameters(Engine::Json& to) const;
    Engine::Routine ReportOnStart(const IStoreManager& store);
    void LogPurchase(const StoreItem& item, const StorePurchase& purchase, const std::string& placement) const;
    void LogSubscription(const StoreItem& item, const StorePurchase& purchase, const std::string& placement,
                         bool isOnStart);
    Engine::Routine SendAll();
    Engine::Routine Send(std::string body);

    /// Bodies of requests that the server has not taken yet, oldest first.
    CustomPref<std::vector<std::string>> waiting{"cached_subscriptions_server_requests"};
    std::vector<std::string> unsent; // of this run
    Engine::OwnRoutine starting, sending, offering;
};

} // namespace Modules::General
