#pragma once

#include "app/shop/Advertisement.h"
#include "app/shop/Bank.h"

namespace Engine {
class Content;
}

namespace Dodi {

/// Everything that is sold for money or given for ads.
class Shop {
public:
    static void Register(Engine::Content& content);
    static void RegisterStorages(StorageManager& storage);

    explicit Shop(const ShopGame& game);
    Shop(const Shop&) = delete;
    ~Shop();

    /// Variables for conditions of segments and offers. Other parts of the game add more.
    ConditionVariables variables;
    ConditionsChecker conditions{variables};

private:
    const std::shared_ptr<const BankSegmentations> segmentations;

public:
    LocalStore store;
    PurchaseManager purchases;
    BankSegmentationManager bank;
    ServiceAds outsideAds;
    AdvertisementManager ads;
};

} // namespace Dodi
