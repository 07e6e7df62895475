/*
 * Assembles the shop and registers the configs and storages it uses. The constructor loads the
 * bank's segmentation and the products, gives the store to the purchases and the purchases to the
 * bank, and lets the ads ask the bank for the player's segment. The condition variables added here
 * are functions, so they look at the game when a condition is checked.
 */
#include "app/shop/Shop.h"

#include "app/conditions/PlayerVariables.h"
#include "app/configs/Shipped.h"
#include "app/economy/LivesManager.h"
#include "app/shop/AdsConfig.h"
#include "app/shop/ContextOffers.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/services/Services.h"

namespace Dodi {

using Engine::App;
using Modules::General::Services;

namespace {

constexpr std::string_view SegmentOfNonPayers = "bank_0";

// Falls back to a default config while there is no instance. It is static because callers get a
// reference, which must outlive this call.
template <class T>
const T& Remote() {
    static const T defaults;
    const T* config = T::Instance();
    return config ? *config : defaults;
}

ConditionVariables Variables(const ShopGame& game) {
    ConditionVariables variables = PlayerVariables(game.now, game.lives);
    // The getter is copied and called at each check: a condition sees level 12 before a win and 13
    // after it.
    variables["MainLevelNumber"] = [level = game.mainLevel](auto&) { return level(); };
    return variables;
}

} // namespace

void Shop::Register(Engine::Content& content) {
    content.configs.Add<StoreConfig>().Add<BankSegmentations>().Add<ABBankSegmentations>().Add<AdvertisementConfig>();
    content.configs.Add<AdsConfig>();
    content.configs.Add<OffersRemoteConfig>().Add<SingleOfferFeatureConfig>().Add<ContextOffersRemoteConfig>();
    content.configs.Add<ContextSingleOffersRemoteConfig>().Add<ContextDailyBankOffersRemoteConfig>();
    content.configs.Add<ContextWeeklyBankOffersRemoteConfig>().Add<ContextCheckPromotionBankOffersRemoteConfig>();
}

void Shop::RegisterStorages(StorageManager& storage) {
    storage.RegisterStorageType<ShopStorageV1>();
    storage.RegisterStorageType<ShopStorageV2>();
    storage.RegisterStorageType<ShopStorage>();
    storage.RegisterStorageType<AdvertisementStorage>();
    storage.RegisterStorageType<OfferStateStorage>();
    storage.RegisterStorageType<ContextOfferStateStorage>();
    storage.RegisterStorageType<SingleOfferStorage>();
    storage.RegisterStorageType<ContextSingleOfferStorage>();
    storage.RegisterStorageType<ContextDailyBankOfferStorage>();
    storage.RegisterStorageType<ContextWeeklyBankOfferStorage>();
    storage.RegisterStorageType<ContextCheckPromotionBankOfferStorage>();
}

// Members are built in the order of their declarations in the header, and later ones take earlier
// ones, so reordering them there could pass on an unbuilt member.
Shop::Shop(const ShopGame& game)
    : variables(Variables(game)),
      segmentations(LoadOrDefault<BankSegmentations>("shop/BankSegmentations", "collection")),
      store(LoadOrDefault<StoreConfig>("shop/StoreConfig")->Items, App().settings.dataFolder + "/store.json"),
      purchases(store, game), bank(*segmentations, Remote<ABBankSegmentations>(), variables, purchases, game),
      ads(Remote<AdvertisementConfig>(), outsideAds, game, [this] {
          // A player without a segment gives false, like one in the segment of non-payers.
          const BankSegment* segment = bank.CurrentSegment();
          return segment && segment->ID != SegmentOfNonPayers;
      }) {
    // Added after the bank was built, so the bank's constructor can't use it yet. Without an offer
    // the result is false, and the store is not consulted.
    variables["ContextSingleOfferCheckPromotion"] = [this, now = game.now](const ConditionData& data) {
        return data.offer && HasSpentPriceOf(*data.offer, store, now());
    };
    store.ShouldPurchaseParentProduct = LoadOrDefault<StoreConfig>("shop/StoreConfig")->shouldPurchaseParentProduct;
    Services::Container().AddSingletonService<IStoreManager>(store);
}

Shop::~Shop() { Services::Container().RemoveService<LocalStore>(); }

} // namespace Dodi
