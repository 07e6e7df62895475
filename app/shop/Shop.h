#pragma once

#include "app/shop/Advertisement.h"
#include "app/shop/Bank.h"

namespace Engine {
class Content;
}

namespace Dodi {

/// All that is sold for money and given for ads.
class Shop {
public:
    static void Register(Engine::Content& content);
    static void RegisterStorages(StorageManager& storage);

    explicit Shop(const ShopGame& game);
    Shop(const Shop&) = delete;
    ~Shop();

    /// What conditions of segments and offers may ask. Whoever knows more of the player adds it.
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
