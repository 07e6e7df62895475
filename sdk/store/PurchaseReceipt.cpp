/*
 * Takes a store's receipt apart into flat texts. The receipt is JSON whose payload is again JSON
 * written as a text, so the constructor calls ReadObject once for each level. The value of `Store`
 * decides which fields of the payload are read; for other stores the payload is kept only as a
 * whole. A level that can't be parsed is logged, and the fields below it stay empty.
 */
#include "sdk/store/PurchaseReceipt.h"

#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General {

using Engine::Json;

namespace {

/// Parses a JSON object. Only debug builds log invalid texts, because they may be confidential.
Json ReadObject(const std::string& text, const char* what) {
    if (const auto read = Json::Parse(text); read && read->IsObject()) return *read;
    Engine::Log::Error(std::string("Can't parse ") + what + " " + (CustomDebug::Enable() ? text : ""));
    return {};
}

} // namespace

PurchaseReceipt::PurchaseReceipt(std::string receipt) : Receipt(std::move(receipt)) {
    if (Receipt.empty()) return;
    const Json receiptJson = ReadObject(Receipt, "receipt");
    Store = receiptJson["Store"].Text();
    TransactionId = receiptJson["TransactionID"].Text();
    Payload = receiptJson["Payload"].Text();
    // Google Play has a third level: the text under "json" holds the purchase token. That text is
    // also kept unchanged, since the signature belongs to exactly these characters.
    if (Store == "GooglePlay") {
        const Json payload = ReadObject(Payload, "payload");
        GooglePlayJson = payload["json"].Text();
        GooglePlaySignature = payload["signature"].Text();
        if (!GooglePlayJson.empty())
            GooglePlayPurchaseToken = ReadObject(GooglePlayJson, "data")["purchaseToken"].Text();
    } else if (Store == "AmazonApps") {
        const Json payload = ReadObject(Payload, "payload");
        AmazonUserId = payload["userId"].Text();
        AmazonReceiptId = payload["receiptId"].Text();
    } else if (Store == "AppGallery") {
        if (Payload.empty()) {
            CustomDebug::LogError("Empty payload for HuaweiAppGallery");
            return;
        }
        const Json payload = ReadObject(Payload, "payload");
        HuaweiSubscriptionId = payload["subscriptionId"].Text();
        HuaweiPurchaseToken = payload["purchaseToken"].Text();
        // May be a text or a number; if it is missing, the field stays empty.
        const Json& type = payload["purchaseType"];
        if (type.IsText())
            HuaweiPurchaseType = type.Text();
        else if (!type.IsNone())
            HuaweiPurchaseType = type.ToText(); // a number
    }
}

} // namespace Modules::General
