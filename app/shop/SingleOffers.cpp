/*
 * Picks the single offer that runs at a given time, and the segment that says what this player
 * gets from it. The feature config finds the offer by date and priority; the segmentation manager
 * takes the segment from the save or chooses one by condition, and makes a shop item of it. The
 * saved segment id links the sessions: a player whose situation changes keeps the same bundle.
 */
#include "app/shop/SingleOffers.h"

#include "app/shop/Segments.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"

namespace Dodi {

void SingleOfferSegment::Describe(Base::Fields& f) {
    FIELDS(f, Id, Active, Priority, Condition, ShopItemId, RewardInfos, Discount, ViewId);
}

std::string SingleOffer::EventName() const { return Engine::Translate(NameKey); }

// PlacementTypes is not among the fields: SingleOfferConfig sets it in its constructor.
void SingleOffer::Describe(Base::Fields& f) {
    FIELDS(f, NameKey, RewardsSegmentation, OfferDateConfig, WeekNumber, PinataId);
}

void SingleOfferConfig::Describe(Base::Fields& f) {
    SingleOffer::Describe(f);
    FIELDS(f, ShowPriority, MetaWidgetConfig, SpriteAtlasRefs);
}

const SingleOfferConfig* SingleOfferFeatureConfig::GetConfigForDate(Base::DateTime currentTime) const {
    const SingleOfferConfig* best = nullptr;
    // Only a strictly higher priority replaces the best so far, so the earlier offer wins a tie:
    // of running offers with 1, 3 and 3, the second is returned. The pointer leads into Data and
    // is valid only as long as that list is unchanged.
    for (const SingleOfferConfig& offer : Data.SingleOfferConfigs)
        if (IsOn(offer.OfferDateConfig, currentTime) && (!best || offer.ShowPriority > best->ShowPriority))
            best = &offer;
    return best;
}

void SingleOfferFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    f.Remote("Data", Data, {.required = true});
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder);
}

void SingleOfferState::Describe(Base::Fields& f) {
    OfferStateStorageBase::Describe(f);
    f("CurrentSegmentId", CurrentSegmentId)("IsSingleOfferPurchased", IsSingleOfferPurchased);
    f("IsSingleOfferCompleted", IsSingleOfferCompleted)("IsSingleOfferStarted", IsSingleOfferStarted);
    f("IsMainWindowShowed", IsMainWindowShowed)("OrderedOfferId", OrderedOfferId);
}

SingleOfferSegmentationManager::SingleOfferSegmentationManager(const SingleOffer& config,
                                                               const ConditionsChecker& checker, SingleOfferState& save,
                                                               const std::function<void()>& markForSaving)
    : Config(config) {
    const auto& segments = config.RewardsSegmentation;
    if (!save.CurrentSegmentId.empty()) {
        // A saved choice is looked up by id alone, even if the segment is now inactive or its
        // condition no longer holds. If the id has left the config, the segment stays null and no
        // other is chosen.
        const auto found = std::ranges::find(segments, save.CurrentSegmentId, &SingleOfferSegment::Id);
        if (found != segments.end()) currentSegment = &*found;
    } else {
        currentSegment = FirstSegmentByPriority(
            segments, [&](const SingleOfferSegment& segment) { return checker.Check(segment.Condition).IsTrue; });
        // Nothing is saved when no segment fits, so the next manager built for this save tries
        // again.
        if (!currentSegment) return;
        save.CurrentSegmentId = currentSegment->Id;
        markForSaving();
    }
    if (currentSegment) Engine::Log::Message("SingleOfferSegmentation selected: " + currentSegment->Id);
}

// Searches the whole list and not just the current segment, so the product of another segment is
// found too.
const SingleOfferSegment* SingleOfferSegmentationManager::TryGetSegmentWithShopItemId(std::string_view id) const {
    const auto& segments = Config.RewardsSegmentation;
    return Base::FindBy(segments, id, &SingleOfferSegment::ShopItemId);
}

ShopItem SingleOfferSegmentationManager::CreateShopItem(const SingleOfferSegment& segment) const {
    const std::string number = std::to_string(Config.WeekNumber);
    // NameKey "Pirate" in week 12 gives the ViewId "Pirate12". The segment's own ViewId is not
    // used here.
    return {.Id = segment.ShopItemId,
            .RewardInfos = segment.RewardInfos,
            .ViewId = Config.NameKey + number, // independent of the player's language
            .SourceId = Config.EventName() + number};
}

} // namespace Dodi
