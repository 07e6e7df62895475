#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/shop/Offers.h"
#include "app/shop/PurchaseManager.h"

namespace Dodi {

/// What a single offer brings some of the players, and for how much.
struct SingleOfferSegment {
    std::string Id, Condition, ShopItemId, ViewId;
    std::string Discount; // the text on its sticker
    bool Active = true;
    std::int32_t Priority = 0;
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f);
};

/// One bundle for money, in a pinata that the player breaks open: what the plain offer and those that depend on the
/// player's situation have in common.
struct SingleOffer {
    std::string NameKey, PinataId;
    std::vector<SingleOfferSegment> RewardsSegmentation;
    FeatureStartEventTimeInfo OfferDateConfig;
    std::int32_t WeekNumber = 0;
    OfferPlacementTypes PlacementTypes = OfferPlacementTypes::None;

    /// In the player's language.
    std::string EventName() const;
    void Describe(Base::Fields& f);
};

struct SingleOfferConfig : SingleOffer {
    std::int32_t ShowPriority = 0;
    FeatureMetaWidgetConfig MetaWidgetConfig;
    std::vector<Modules::General::SpriteAtlasRef> SpriteAtlasRefs; // pictures of its own

    std::string Id() const { return NameKey + "_" + std::to_string(WeekNumber); }
    SingleOfferConfig() { PlacementTypes = OfferPlacementTypes::All; }
    void Describe(Base::Fields& f);
};

class SingleOfferFeatureConfig final : public RemoteConfigForControllerWithInstance<SingleOfferFeatureConfig> {
public:
    struct SingleOfferConfigData {
        std::vector<SingleOfferConfig> SingleOfferConfigs;
        std::int32_t BankItemOrder = 0;
        Engine::AssetLink<Engine::SceneObject> LivesWindowItemPrefab, BankItemPrefab, OutOfMovesItemPrefab;
        FeatureMetaWidgetConfig MetaWidgetConfig; // servers name one, and each offer has its own
        void Describe(Base::Fields& f) {
            FIELDS(f, SingleOfferConfigs, BankItemOrder, LivesWindowItemPrefab, BankItemPrefab, OutOfMovesItemPrefab,
                   MetaWidgetConfig);
        }
    };
    SingleOfferConfigData Data;
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;

    /// Of those that are on, that with the highest priority; null when there is none.
    const SingleOfferConfig* GetConfigForDate(Base::DateTime currentTime) const;
    void Describe(Base::Fields& f) override;
};

/// What the save keeps of a single offer.
class SingleOfferState : public OfferStateStorageBase {
public:
    std::string CurrentSegmentId;
    std::string OrderedOfferId; // that of the run, once he has asked the store for it
    bool IsSingleOfferPurchased = false, IsSingleOfferCompleted = false, IsSingleOfferStarted = false;
    bool IsMainWindowShowed = false;

    void Describe(Base::Fields& f) override;
};

class SingleOfferStorage final : public SingleOfferState {
public:
    static constexpr std::string_view StorageTypeName = "SingleOffer";
    static constexpr int StorageVersion = 1;
};

/// What this player is offered. Once chosen, it stays.
class SingleOfferSegmentationManager {
public:
    /// Whoever owns the record marks it for saving when a segment was chosen.
    SingleOfferSegmentationManager(const SingleOffer& config, const ConditionsChecker& checker, SingleOfferState& save,
                                   const std::function<void()>& markForSaving);

    const SingleOffer& Config;

    /// Null when nothing is for him: the offer does not run.
    const SingleOfferSegment* CurrentSegment() const { return currentSegment; }
    const SingleOfferSegment* TryGetSegmentWithShopItemId(std::string_view id) const;
    ShopItem CreateShopItem(const SingleOfferSegment& segment) const;

private:
    const SingleOfferSegment* currentSegment = nullptr;
};

} // namespace Dodi
