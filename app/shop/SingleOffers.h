#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/shop/Offers.h"
#include "app/shop/PurchaseManager.h"

namespace Dodi {

/// What a single offer brings to a group of players, and for which product of the store.
struct SingleOfferSegment {
    std::string Id, Condition, ShopItemId, ViewId;
    std::string Discount; // the text on its sticker
    bool Active = true;
    std::int32_t Priority = 0;
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f);
};

/// Offer of one bundle for money, in a pinata that the player breaks open. This is the common part of the plain offer
/// and of those that depend on the player's situation.
struct SingleOffer {
    std::string NameKey, PinataId;
    std::vector<SingleOfferSegment> RewardsSegmentation;
    FeatureStartEventTimeInfo OfferDateConfig;
    std::int32_t WeekNumber = 0;
    OfferPlacementTypes PlacementTypes = OfferPlacementTypes::None;

    /// Returns the name in the player's language.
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
        FeatureMetaWidgetConfig MetaWidgetConfig; // not used: each offer has its own
        void Describe(Base::Fields& f) {
            FIELDS(f, SingleOfferConfigs, BankItemOrder, LivesWindowItemPrefab, BankItemPrefab, OutOfMovesItemPrefab,
                   MetaWidgetConfig);
        }
    };
    SingleOfferConfigData Data;
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;

    /// Returns the offer with the highest priority among those that run, or null.
    const SingleOfferConfig* GetConfigForDate(Base::DateTime currentTime) const;
    void Describe(Base::Fields& f) override;
};

/// Record of a single offer.
class SingleOfferState : public OfferStateStorageBase {
public:
    std::string CurrentSegmentId;
    std::string OrderedOfferId; // the OfferId for which the player has ordered the bundle
    bool IsSingleOfferPurchased = false, IsSingleOfferCompleted = false, IsSingleOfferStarted = false;
    bool IsMainWindowShowed = false;

    void Describe(Base::Fields& f) override;
};

class SingleOfferStorage final : public SingleOfferState {
public:
    static constexpr std::string_view StorageTypeName = "SingleOffer";
    static constexpr int StorageVersion = 1;
};

/// Chooses the segment of an offer for this player. Once chosen, it stays.
class SingleOfferSegmentationManager {
public:
    /// `markForSaving` is called if a segment has been chosen, and written to `save`.
    SingleOfferSegmentationManager(const SingleOffer& config, const ConditionsChecker& checker, SingleOfferState& save,
                                   const std::function<void()>& markForSaving);

    const SingleOffer& Config;

    /// Returns null if no segment fits the player: the offer must not run.
    const SingleOfferSegment* CurrentSegment() const { return currentSegment; }
    const SingleOfferSegment* TryGetSegmentWithShopItemId(std::string_view id) const;
    ShopItem CreateShopItem(const SingleOfferSegment& segment) const;

private:
    const SingleOfferSegment* currentSegment = nullptr;
};

} // namespace Dodi
