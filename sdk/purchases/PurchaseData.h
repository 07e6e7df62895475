#pragma once

#include <string>

namespace Modules::General {

/// A completed purchase, as the attribution services are told of it.
struct PurchaseData {
    std::string ProductName, CurrencyCode, Price, TransactionId;
    std::string GooglePlayJson, GooglePlaySignature, GooglePlayAppPublicKey;
    std::string AmazonUserId;
    std::string Receipt, Payload;
};

} // namespace Modules::General
