#pragma once

#include <string>

namespace Modules::General {

/// Parsed receipt of a purchase. Missing or damaged values are empty.
struct PurchaseReceipt {
    explicit PurchaseReceipt(std::string receipt);

    std::string Receipt; // complete text
    std::string Store, TransactionId, Payload;

    // Values of the payload, which differs by store:
    std::string GooglePlayJson, GooglePlaySignature, GooglePlayPurchaseToken;
    std::string AmazonUserId, AmazonReceiptId;
    std::string HuaweiSubscriptionId, HuaweiPurchaseToken, HuaweiPurchaseType;
};

} // namespace Modules::General
