/*
 * Tells whether an offer is still in its cooldown and whether the player's purchases reach an
 * offer's price, and resets the record of an offer that has ended. The Describe() methods name the
 * fields of configs and saves. ChooseContextOffer() skips offers in cooldown, and
 * ClearContextOfferState() carries the cooldowns over, so they outlast the offer that caused them.
 */
#include "app/shop/ContextOffers.h"

#include "app/storage/PurchasesStorage.h"

#include <utility>

namespace Dodi {

// An offer without an entry isn't in cooldown. The end is exclusive: at endTime itself the offer
// may start, although UpdateOffersInCooldown() removes the entry only after that moment.
bool OfferCooldowns::CheckOfferCooldown(const std::string& id, Base::DateTime now) const {
    const auto found = OffersInCooldown.find(id);
    return found != OffersInCooldown.end() && now < found->second.endTime;
}

void ContextOffer::Describe(Base::Fields& f) {
    FIELDS(f, id);
    f("enabled", Enabled)("offerSkinType", offerSkinType, {.atLeast = 0})("priority", Priority);
    f("startCondition", StartCondition)("cooldownMinutes", CooldownMinutes)("isOneShotOffer", IsOneShotOffer);
    f("offerDateConfig", OfferDateConfig)("offerSegments", OfferSegments)("frameType", FrameType);
}

void ContextSingleOffer::Describe(Base::Fields& f) {
    SingleOffer::Describe(f);
    FIELDS(f, Enabled, Priority, StartCondition, HoldStartCondition, CooldownMinutes, IsOneShotOffer, FrameType);
    // 31 = 1 + 2 + 4 + 8 + 16. Sums without a name in the enum are accepted too, such as 5 for
    // Meta and Bank.
    f("OfferPlacementTypes", PlacementTypes, {.atLeast = 0, .atMost = 31}); // any sum of places
}

bool HasSpentPriceOf(const ContextSingleOffer& offer, const IStoreManager& store, Base::DateTime now) {
    const auto& segments = offer.RewardsSegmentation;
    // Only the first segment with a product sets the price. If no segment has one, the price is 0,
    // and 0 spent is already enough.
    const auto paidSegment = std::ranges::find_if(segments, [](auto& segment) { return !segment.ShopItemId.empty(); });
    const StoreItem* product = paidSegment == segments.end() ? nullptr : store.GetStoreItem(paidSegment->ShopItemId);
    if (!product && paidSegment != segments.end()) return false; // the price is unknown
    const EventWindow window = GetStartEventTimeInfo({&offer.OfferDateConfig, 1}, now);
    float spent = 0;
    // Purchases of any product count, and both ends of the window belong to it. With a Tier of 5,
    // purchases of 2 and 3 inside the window are enough.
    for (const PurchaseInfoItem& purchase : PurchasesSavedData::AllPurchases())
        if (const auto date = purchase.PurchaseDateUtc(); window.Start <= date && date <= window.End())
            spent += purchase.moneySpend;
    return spent >= (product ? product->Tier : 0);
}

void ContextOffersRemoteConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, offers, ShowPriority, WidgetsAssets, CountOffersInPeriod, ContextOffersCooldownHours);
}

void ContextSingleOffersSettings::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, BankItems, WidgetConfigs, LivesWindowItemPrefabs, BankItemPrefabs, BankItemOrder,
                  OutOfMovesItemPrefabs, ShowPriority, SingleOfferConfigs, CountOffersInPeriod,
                  ContextOffersCooldownHours);
}

void ContextOfferStateStorage::Describe(Base::Fields& f) {
    OfferStateStorageBase::Describe(f);
    f("OffersInCooldown", OffersInCooldown)("StartTime", StartTime)("PurchasedPackIds", PurchasedPackIds);
}

void ContextSingleOfferStorageBase::Describe(Base::Fields& f) {
    SingleOfferState::Describe(f);
    f("OffersInCooldown", OffersInCooldown);
}

void ClearContextOfferState() {
    auto& state = Storage::GetOrCreate<ContextOfferStateStorage>();
    // Built apart, so that the pack, end time, step and purchased packs fall back to their
    // defaults; only the number (4 becomes 5) and the cooldowns are taken from the old record
    // before it is overwritten.
    ContextOfferStateStorage next;
    next.OfferUniqueId = state.OfferUniqueId + 1;
    next.OffersInCooldown = std::move(state.OffersInCooldown);
    state = std::move(next);
    Storage::MarkForSaving<ContextOfferStateStorage>();
}

} // namespace Dodi
