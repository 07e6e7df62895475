#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/features/MetaWidget.h"
#include "app/storage/StorageManager.h"
#include "engine/content/AssetLoad.h"

#include <map>

// Offers that run for a while: packs of rewards, for money or free.
namespace Dodi {

enum class OfferPackType : std::int32_t { Free, Paid };
ENUM_NAMES(OfferPackType, Free, Paid);
enum class OfferPackChestType : std::int32_t { None, Wood, BoxPink, BoxRed, BoxPurple };
ENUM_NAMES(OfferPackChestType, None, Wood, BoxPink, BoxRed, BoxPurple);

/// Places where an offer is shown. They can be combined.
enum class OfferPlacementTypes : std::int32_t {
    None = 0,
    Meta = 1,
    Widget = 2,
    Bank = 4,
    OutOfMoves = 8,
    LivesWindow = 16,
    MetaAndWidget = 3,
    MetaBankWidget = 7,
    All = 31,
};
ENUM_NAMES(OfferPlacementTypes, None, Meta, Widget, Bank, OutOfMoves, LivesWindow, MetaAndWidget, MetaBankWidget, All);
constexpr bool Has(OfferPlacementTypes places, OfferPlacementTypes place) {
    return (static_cast<int>(places) & static_cast<int>(place)) != 0;
}

struct OfferPackChest {
    OfferPackChestType chestType = OfferPackChestType::None;
    std::vector<RewardInfo> rewards;
    void Describe(Base::Fields& f) { FIELDS(f, chestType, rewards); }
};

struct OfferPack {
    std::string id, discount;
    OfferPackChest chest;
    std::vector<RewardInfo> rewards, groupedViewRewards; // as they are given, and as they are shown
    void Describe(Base::Fields& f);
};

struct OfferPackData {
    OfferPackType type = OfferPackType::Free;
    std::string shopItemId, skinId;
    float priceTier = 0;
    OfferPack pack;
    std::int32_t skinType = 0;

    /// Returns an empty text if the pack is free.
    std::string ShopItemId() const { return type == OfferPackType::Paid ? shopItemId : ""; }
    /// Returns the rewards of the pack and of its chest. Rewards of the same kind are added up.
    std::vector<RewardInfo> AllRewards() const;
    void Describe(Base::Fields& f);
};

/// Packs that are offered to a group of players.
struct OfferSegment {
    std::string Id, Condition;
    bool Active = true, enableToBuyOnlyOnePack = false;
    std::int32_t Priority = 0;
    std::vector<OfferPackData> packs;

    const OfferPackData* TryGetPackById(std::string_view id) const;
    void Describe(Base::Fields& f);
};

/// For tools that import tables of designers. Reads the rewards of chests, one chest in each line, such as
/// "Wood|Currency.Hard.50|Lives.Infinity.60". Throws for an unknown chest, for one that is named twice, and for an
/// invalid reward.
std::map<OfferPackChestType, std::vector<RewardInfo>> GetChestRewards(const std::string& chestPacksData);

/// How an offer looks, as its config says.
enum class OffersScreenSkinType : std::int32_t {
    Simple,
    RedGreen,
    CandyOffer,
    ColorfulOffer,
    HalloweenOffer,
    ChristmasOffer
};
ENUM_NAMES(OffersScreenSkinType, Simple, RedGreen, CandyOffer, ColorfulOffer, HalloweenOffer, ChristmasOffer);

/// Common part of offers with several packs.
struct PackOffer {
    std::string id;
    OffersScreenSkinType offerSkinType = OffersScreenSkinType::Simple;
    FeatureStartEventTimeInfo OfferDateConfig;
    std::vector<OfferSegment> OfferSegments;

    const std::string& Id() const { return id; }
};

/// Returns pointers to the `Kind` part of all offers.
template <class Kind, class Offer>
std::vector<const Kind*> PointersTo(const std::vector<Offer>& offers) {
    std::vector<const Kind*> pointers;
    for (const Offer& offer : offers) pointers.push_back(&offer);
    return pointers;
}

/// A template that belongs to an offer.
struct OfferAsset {
    std::string id;
    Engine::AssetLink<Engine::SceneObject> assetReference;
    void Describe(Base::Fields& f) { FIELDS(f, id, assetReference); }
};

/// Returns the address of the offer's own template, or `fallback` if it has none.
std::string TemplateOf(std::span<const OfferAsset> templates, std::string_view offerId, const char* fallback);
/// Returns the button of an offer at home. An offer without a template of its own has the shared button.
FeatureMetaWidgetConfig WidgetOf(FeatureMetaWidgetConfig widget, const std::string& offerId,
                                 const FeatureMetaWidgetConfig& shared);
FeatureMetaWidgetConfig WidgetOf(std::span<const FeatureMetaWidgetConfig> widgets, const std::string& offerId,
                                 const FeatureMetaWidgetConfig& shared);

/// Returns true if the event has begun, and players can still join.
bool IsOn(const FeatureStartEventTimeInfo& time, Base::DateTime now);

// --- records of offers

class OfferStateStorageBase : public StorageItem {
public:
    std::string OfferId, OfferSegmentId; // empty while none runs
    Base::DateTime EndTime;
    std::int32_t CurrentStep = 0;   // the pack that is shown
    std::int32_t OfferUniqueId = 0; // counts the offers of this player

    void Describe(Base::Fields& f) override;
};

class OfferStateStorage final : public OfferStateStorageBase {
public:
    static constexpr std::string_view StorageTypeName = "OfferState";
    static constexpr int StorageVersion = 1;
};

/// Ends the offer. The next one gets a new number.
void ClearOfferState();

// --- offers of which one pack leads to the next

enum class OfferStartReason : std::int32_t { None, Match3Level };
ENUM_NAMES(OfferStartReason, None, Match3Level);

struct OfferStartCondition {
    OfferStartReason startReason = OfferStartReason::None;
    std::int32_t count = 0; // the level from which it is offered
    void Describe(Base::Fields& f) { FIELDS(f, startReason, count); }
};

struct CascadeOffer : PackOffer {
    std::vector<OfferStartCondition> startConditions;
    FeatureMetaWidgetConfig metaWidgetConfig;
    std::vector<Modules::General::SpriteAtlasRef> SpriteAtlasRefs; // pictures of its own

    void Describe(Base::Fields& f);
};

class OffersRemoteConfig final : public RemoteConfigForControllerWithInstance<OffersRemoteConfig> {
public:
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    std::vector<CascadeOffer> Offers;

    /// Returns null if no offer runs at this time.
    const CascadeOffer* GetOfferForDate(Base::DateTime currentTime) const;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
