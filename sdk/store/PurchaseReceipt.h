#pragma once

#include <string>

namespace Modules::General {

/// What the store has written into the receipt of a purchase. What it doesn't have, or is damaged, is empty.
struct PurchaseReceipt {
    explicit PurchaseReceipt(std::string receipt);

    std::string Receipt; // all of it
    std::string Store, TransactionId, Payload;

    // Each store has its own payload.
    std::string GooglePlayJson, GooglePlaySignature, GooglePlayPurchaseToken;
    std::string AmazonUserId, AmazonReceiptId;
    std::string HuaweiSubscriptionId, HuaweiPurchaseToken, HuaweiPurchaseType;
};

} // namespace Modules::General
