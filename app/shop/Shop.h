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

    /// Delivers at once what was paid and has not arrived.
    explicit Shop(const ShopGame& game);
    Shop(const Shop&) = delete;

    /// What conditions of segments and offers may ask. Whoever knows more of the player adds it.
    ConditionVariables variables;
    ConditionsChecker conditions{variables};

private:
    const std::shared_ptr<const BankSegmentations> segmentations;

public:
    LocalStore store;
    PurchaseManager purchases;
    BankSegmentationManager bank;
    LocalAds localAds;
    AdvertisementManager ads;
};

} // namespace Dodi
