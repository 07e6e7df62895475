/*
 * Ties the config's members to their names in the data and answers the lookups that the feature
 * makes in them: the event for a date, the gift for days away, the reward for a pass level and the
 * offer for a product. Where a list is searched by a condition, the first entry that fits wins, so
 * the order in the data matters. A lookup without a match gives a fallback, an empty result or
 * null, and callers have to expect that.
 */
#include "features/merge/MergeFeatureConfig.h"

#include "app/economy/Amounts.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

void EventRewardsStage::Describe(Base::Fields& f) {
    FIELDS(f, Rewards, IsGivingCard)("PointsRequired", PointsRequired, AnAmount);
    FIELDS(f, PackRewardViewId);
}

void CardConfig::Describe(Base::Fields& f) { FIELDS(f, Id, Rarity, NameKey, Image); }

void CardsGroupConfig::Describe(Base::Fields& f) {
    FIELDS(f, Id, NameKey, Background, CardShirtNormal, CardShirtRare, Cards, CardClaimOrder);
}

const std::vector<RewardInfo>& MergeLevelUpConfig::FindReward(int index) const {
    // With three entries, index 2 reads the last one, while 3 and -1 get FallbackRewards. An entry
    // whose list is present but empty is returned as it is, so a level can deliberately give
    // nothing.
    const bool isListed = index >= 0 && index < std::ssize(LevelsData);
    return isListed && LevelsData[std::size_t(index)].Rewards ? *LevelsData[std::size_t(index)].Rewards
                                                              : FallbackRewards;
}

void MergeBackToGameEventConfig::RewardsData::Describe(Base::Fields& f) {
    FIELDS(f, minDaysNonPlayedMerge, maxDaysNonPlayedMerge, rewards);
}

std::vector<RewardInfo> MergeBackToGameEventConfig::For(int daysAway) const {
    // With ranges 3 to 6 and 7 to 30, a player who was away for 6 days gets the first gift, one
    // away for 7 days the second, and one away for 2 days an empty list.
    const auto found = std::ranges::find_if(Rewards, [daysAway](const RewardsData& data) {
        return data.minDaysNonPlayedMerge <= daysAway && daysAway <= data.maxDaysNonPlayedMerge;
    });
    return found == Rewards.end() ? std::vector<RewardInfo>() : found->rewards;
}

void MergeOfferConfig::Segment::Describe(Base::Fields& f) {
    FIELDS(f, Condition)("EnergyCount", EnergyCount, AnAmount)("CoinsCount", CoinsCount, AnAmount);
    FIELDS(f, DiscountPercentsDisplaying, StoreId, VisualId);
}

std::optional<MergeGame::OfferInfo> MergeOfferConfig::Find(const std::string& storeId) const {
    // If two segments share a product, the earlier one describes it. The start and end times in
    // the result stay at their defaults.
    const auto found = std::ranges::find(segmentation, storeId, &Segment::StoreId);
    return found == segmentation.end() ? std::nullopt : std::optional(found->Info());
}

void MergeOfferConfig::Describe(Base::Fields& f) { FIELDS(f, Enabled, OfferDatesConfig, segmentation); }

void EventEnergyOfferConfig::Segment::Describe(Base::Fields& f) {
    f("Condition", condition)("StoreId", storeId)("EnergyCount", energyCount, AnAmount);
    f("CoinsCount", coinsCount, AnAmount)("Discount", discount);
}

EventWindow EventConfig::LongestRun() const {
    // The cap keeps the number within an int when the dates are very far apart. The added minute
    // makes up for the truncation: 90.5 minutes become 91, and exactly 90 also become 91, so the
    // result is never too short below the cap.
    return {.LongestMinutes = Base::Truncate<int>(std::min((EndDate - StartDate).TotalMinutes(), 1e9)) + 1};
}

void EventConfig::Describe(Base::Fields& f) {
    FIELDS(f, Id, NameKey, RequiredBundleLabel, StartDate, EndDate);
    // The quoted names are the keys in the data and may differ from the members, as here for
    // Board. A member can be renamed, but the key has to stay.
    f("BoardConfigAssetReference", Board)("MergeMainConfig", MergeMainConfig);
    f("MergeSkinType", MergeSkinType);
    f("StartEnergy", StartEnergy, AnAmount)("MaxEnergy", MaxEnergy, AnAmount);
    FIELDS(f, EnergyRestoreDurationSec)("DefaultEnergyForMatch3", DefaultEnergyForMatch3, AnAmount);
    FIELDS(f, EnergyForMatch3List, EventRewardsStages, EndlessRewardsStages, CardsGroups,
           CardsCollectionsCompleteReward, FinishRewards, Emblem, InvitationPlace, AlbumShade, FinishWindow,
           BackToGameWindow, LevelUpWindow, AlbumCompleteWindow);
    f("BattlePassEventConfig", BattlePass);
    FIELDS(f, LevelUp);
    f("OfferConfig", Offer)("BackToGameEventConfig", BackToGame)("OutOfEnergyOfferConfig", OutOfEnergyOffer);
    f("BattlePassAdditionalMaxEnergy", BattlePassAdditionalMaxEnergy, AnAmount);
    f("BattlePassAdditionalEnergy", BattlePassAdditionalEnergy, AnAmount);
    FIELDS(f, PushNotificationsConfig, MinDayOffForShowingStartEventWindow, ShowingStartEventWindowCooldownMinutes);
}

void MergeFeatureConfig::ConfigData::Describe(Base::Fields& f) {
    FIELDS(f, EventsConfigs, KeepOldSavesDays, MergeScreenSaveDelay, MetaWidgetConfig, OfferWidgetConfig,
           FlyingChipPrefab, BattlePassBankItemPrefab, customIconData, InAppId, Match3EnergyRewardPrefab, Sounds);
    // Has to follow the fields above, since it needs both the events and the shared product. A
    // shared product replaces the one that an event names for itself.
    for (EventConfig& event : EventsConfigs)
        if (!InAppId.empty()) event.BattlePass.InAppId = InAppId;
    // Uses the same `f`, so the bank's fields lie beside the ones above and not in an object of
    // their own.
    Bank.Describe(f);
}

const EventConfig* MergeFeatureConfig::ConfigData::GetConfigForDate(DateTime date) const {
    const TimeSpan minRemaining = TimeSpan::FromMinutes(30);
    const auto found = std::ranges::find_if(EventsConfigs, [&](const EventConfig& event) {
        // The start is included. For an event that ends at 18:00, 17:29 still finds it, but 17:30
        // doesn't, because 17:30 plus 30 minutes is not before the end.
        return date >= event.StartDate && date + minRemaining < event.EndDate;
    });
    // The pointer leads into EventsConfigs and is valid only as long as that list isn't changed.
    return found == EventsConfigs.end() ? nullptr : &*found;
}

bool MergeFeatureConfig::TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const {
    // Without an address of its own, the event keeps the sounds of the base config. A failed load
    // doesn't fall back to them: the holder stays null and the result is false.
    if (Data.Sounds.empty()) return EventControllerConfig::TryResolveSoundConfigs(holder, logIfNull);
    holder = Engine::App().content.Load<Modules::Sound::InterchangeableSoundConfigsHolder>(Data.Sounds);
    if (!holder && logIfNull) Engine::Log::Warning("There are no sounds " + Data.Sounds);
    return holder != nullptr;
}

void MergeFeatureConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ResourcesPreloadTriggerData, PreStartSpriteAtlasRef, UseMainScreenPrewarm);
    f.Remote("Data", Data, {.required = true});
}

} // namespace Dodi
