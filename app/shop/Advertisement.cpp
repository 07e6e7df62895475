/*
 * Decides whether a placement has an ad for this player, requests it from an `IAds`, and records
 * films that were watched to the end. `TryShowAds` asks for two things: every start condition has
 * to hold (`MayStart`), and so does every frequency rule (`Allows`). The answer of the ad service
 * comes back through one callback, which updates the saved record before it tells anyone. Views,
 * times and the chest count share one storage item, so a film watched in one place can open
 * others. Rewards are a separate step: the caller applies them after a successful ad.
 */
#include "app/shop/Advertisement.h"

#include "app/analytics/Analytics.h"
#include "app/configs/Environment.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Find.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/services/Services.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

namespace {
const std::string ChestId = RewardedPlacements::GeneralChestForWatchingAds;
}

void ServiceAds::TryShowAdByModule(AdModule module, const std::string& placementId,
                                   Engine::Completion<AdActionResultType> done) {
    if (Environment::Settings().environmentType == EnvironmentType::Dev) { // developers needn't watch ads
        App().scenes.routines.Start([done]() -> Engine::Routine {
            // Until this time has passed, the ad counts as running, as a real one would.
            co_await Engine::RealSeconds(1.5);
            done(AdActionResultType::Success);
        });
        return;
    }
    const auto logResult = [done](AdActionResultType result) {
        Engine::Log::Message("Test Rewarded Video shown with result " + std::string(Base::NameOf(result)));
        done(result);
    };
    auto* manager = Modules::General::Services::AdvertisingManager();
    // Here the answer comes inside the call, so callers have to be ready for `done` before this
    // method returns.
    if (!manager) return done(AdActionResultType::NotAvailable);
    manager->TryShowAdByModule(module, placementId,
                               Engine::Completion<AdActionResultType>(logResult, AdActionResultType::Error));
}

void ServiceAds::GiveUpAd() {
    if (auto* manager = Modules::General::Services::AdvertisingManager()) manager->GiveUpFullScreenAd();
}

// --- config and record

const PlacementFrequencyInfo* PlacementInfo::Rule(PlacementFrequencyType wanted) const {
    return Base::FindBy(placementFrequencyInfos, wanted, &PlacementFrequencyInfo::frequencyType);
}

void PlacementInfo::Describe(Base::Fields& f) {
    FIELDS(f, placementId, type, isFillingAdsChest, placementStartingInfos, placementFrequencyInfos,
           placementRewardInfos);
}

void RewardsContainerInfo::Describe(Base::Fields& f) {
    // A container is also a placement, with its own conditions, rules and rewards, so it starts
    // with the same fields.
    PlacementInfo::Describe(f);
    FIELDS(f, adsViewingThresholdCounter, additionalPlacements);
}

void AdvertisementConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, PlacementInfos, RewardsContainerInfos);
}

void AdvertisementStorage::Describe(Base::Fields& f) {
    f("WatchedAdsCount", WatchedAdsCount)("LastTimeWatchedAd", LastTimeWatchedAd);
    f("WatchedAdsForChestCount", WatchedAdsForChestCount);
}

// Only the level is known here. Until others add the room number and the cascade plays to
// `PlayerNumbers`, `MayStart` refuses placements that depend on them. `config` and `ads` are kept
// as references and have to outlive this object.
AdvertisementManager::AdvertisementManager(const AdvertisementConfig& config, IAds& ads, const ShopGame& game,
                                           std::function<bool()> isPayer)
    : PlayerNumbers{{PlacementStartReason::Match3Level, game.mainLevel}}, config(config), ads(ads), game(game),
      isPayer(std::move(isPayer)) {}

// The record can be changed even through const methods, which `TryGetAdsCooldownTimeLeft` needs.
// After a change, call `Save`.
AdvertisementStorage& AdvertisementManager::Data() const {
    return game.storage.GetOrCreateItem<AdvertisementStorage>();
}
void AdvertisementManager::Save() const { game.storage.MarkForSaving<AdvertisementStorage>(); }

const RewardsContainerInfo* AdvertisementManager::FindContainer(const std::string& id) const {
    return Base::FindBy(config.RewardsContainerInfos, id, &RewardsContainerInfo::placementId);
}

const PlacementInfo* AdvertisementManager::Find(const std::string& id) const {
    // Containers come first: an id that is in both lists means the container.
    if (const auto* container = FindContainer(id)) return container;
    return Base::FindBy(config.PlacementInfos, id, &PlacementInfo::placementId);
}

// --- where there are ads

bool AdvertisementManager::IsOpenedByChest(const PlacementInfo& placement) const {
    const auto* container = FindContainer(placement.placementId);
    // A container is measured by its own threshold, any other placement by that of the general
    // chest. With a threshold of 3, nothing is opened after 2 films; after the third, the listed
    // placements are.
    const auto* chest = container ? container : FindContainer(ChestId);
    if (!chest || WatchedAdsForChestCount() < chest->adsViewingThresholdCounter) return false;
    // The general chest opens itself without being listed. Any other container has to list its own
    // id.
    return placement.placementId == ChestId || std::ranges::count(chest->additionalPlacements, placement.placementId,
                                                                  &AdditionalPlacementInfo::additionalPlacementId) > 0;
}

bool AdvertisementManager::MayStart(const PlacementInfo& placement) const {
    // All conditions have to hold, so a placement without conditions may always start.
    return std::ranges::all_of(placement.placementStartingInfos, [&](const PlacementStartingInfo& info) {
        using enum PlacementStartReason;
        // The config may hold a number beyond the last known reason, such as 7. It must not close
        // the placement.
        if (info.startReason <= None || info.startReason > CascadePlays) return true;
        // A payer counts as 1, so a count of 0 shuts payers out until the chest opens the
        // placement for them. Interstitials have no such exception: films in the chest never bring
        // them to excluded players.
        if (info.startReason == AdsSegmentation)
            return (isPayer() ? 1 : 0) == info.count ||
                   (placement.type != AdModule::Interstitial && IsOpenedByChest(placement));
        const auto playerNumber = PlayerNumbers.find(info.startReason);
        // The count is inclusive: with a count of 10, level 10 has ads and level 9 has none.
        if (playerNumber != PlayerNumbers.end()) return playerNumber->second() >= info.count;
        Engine::Log::Warning(
            info.startReason == RoomNumber
                ? "roomIndexProvider is null"
                : Base::Format("No ad is offered: PlayerNumbers has no entry for its condition {0}", info.startReason));
        return false;
    });
}

bool AdvertisementManager::Allows(const PlacementInfo& placement, const PlacementFrequencyInfo& rule) const {
    using enum PlacementFrequencyType;
    // The limit is needed for two rule types, because a limit and a pause on the same placement
    // change each other's meaning. With a limit of 3 and a pause of 600 seconds, views 1 to 3 need
    // no pause, and each later one has to wait 600 seconds after the one before.
    const auto* limit = placement.Rule(LimitAdsWatched);
    const int watched = GetWatchedAdsCount(placement.placementId);
    switch (rule.frequencyType) {
    case PerTime: // with a limit, the first ads have no pause
        return (limit && watched < limit->count) ||
               TryGetAdsCooldownTimeLeft(placement.placementId).value_or(TimeSpan()) <= TimeSpan();
    // If there is a pause, the limit alone never refuses an ad; the `PerTime` rule then decides.
    // Without a pause, a limit of 3 refuses the fourth ad for good.
    case LimitAdsWatched: return watched < rule.count || placement.Rule(PerTime);
    // A count of 5 allows levels 5, 10, 15 and so on. A count of 0 allows none, and is checked
    // first because the remainder of a division by 0 is undefined.
    case PerMatch3Level: return rule.count != 0 && game.mainLevel() % rule.count == 0;
    case PerLevelAttempt: return game.movesBought() < rule.count;
    case PerAdsWatchedForChest: return WatchedAdsForChestCount() >= rule.count;
    case None: break;
    }
    // `None` and numbers that this enum doesn't know restrict nothing.
    return true;
}

bool AdvertisementManager::IsAdsAvailableByStartReason(const std::string& placementId) const {
    const PlacementInfo* placement = Find(placementId);
    return placement && MayStart(*placement);
}

bool AdvertisementManager::IsAdsAvailableByShowFrequency(const std::string& placementId) const {
    const PlacementInfo* placement = Find(placementId);
    // Every rule has to allow the ad, so a placement without rules has no restriction. An unknown
    // id has no ads.
    return placement && std::ranges::all_of(placement->placementFrequencyInfos,
                                            [&](const auto& rule) { return Allows(*placement, rule); });
}

bool AdvertisementManager::IsAdsFullyAvailable(const std::string& placementId) const {
    return IsAdsAvailableByStartReason(placementId) && IsAdsAvailableByShowFrequency(placementId);
}

std::optional<TimeSpan> AdvertisementManager::TryGetAdsCooldownTimeLeft(const std::string& placementId) const {
    const PlacementInfo* placement = Find(placementId);
    const auto* rule = placement ? placement->Rule(PlacementFrequencyType::PerTime) : nullptr;
    if (!rule) return {};
    const auto last = Data().LastTimeWatchedAd.find(placementId);
    if (last == Data().LastTimeWatchedAd.end()) // no ad yet: a pause that ended long ago
        return Base::DateTime::Never + TimeSpan::FromSeconds(rule->count) - game.now();
    // A corrected time has to be saved, although this is only a query.
    if (CorrectSavedTime(last->second, game.now())) Save();
    // With a pause of 300 seconds, the result is 200 seconds when the last ad was 100 seconds ago,
    // and -100 when it was 400 seconds ago.
    return last->second + TimeSpan::FromSeconds(rule->count) - game.now();
}

std::optional<TimeSpan> AdvertisementManager::AdsWait(const std::string& placementId) const {
    const auto wait = TryGetAdsCooldownTimeLeft(placementId);
    // An empty optional is less than any value, so a placement without a pause fails the
    // comparison and gives nullopt, as does a pause that is over.
    return wait > TimeSpan() && IsAdsAvailableByStartReason(placementId) ? wait : std::nullopt;
}

int AdvertisementManager::GetWatchedAdsCount(const std::string& placementId) const {
    // Looked up with `find`, because `operator[]` would add an entry to the saved record for each
    // placement that is merely asked about.
    const auto count = Data().WatchedAdsCount.find(placementId);
    return count == Data().WatchedAdsCount.end() ? 0 : count->second;
}

// --- showing an ad

bool AdvertisementManager::TryShowAds(const std::string& placementId,
                                      std::function<void(AdActionResultType)> callback) {
    const PlacementInfo* placement = Find(placementId);
    const bool isRewarded = placement && placement->type == AdModule::RewardedVideo;
    // Guarded by `lifetime`, because a service may answer after this manager is gone. `placement`
    // points into the config, so its lists must not be rebuilt while an ad runs.
    auto finish = lifetime.Guard(
        [this, placement, placementId, isRewarded, callback = std::move(callback)](AdActionResultType result) {
            const bool isWatched = result == AdActionResultType::Success;
            // Success can only follow a request, and a request needs a known placement, so
            // `placement` isn't null here. The view is recorded first, so that the listeners and
            // the callback below already see the new counts and the new pause.
            if (isWatched)
                RecordView(*placement);
            else
                Engine::Log::Warning(Base::Format("No reward on ads {0} due ads : {1} ", placementId, result));
            // Only a rewarded video is reported as missed. An interstitial that fails ends
            // silently, since the player was promised nothing.
            OnShowing.Raise(false, isRewarded && !isWatched);
            // Callers get just two results: errors and every other failure become `NotAvailable`.
            if (callback) callback(isWatched ? result : AdActionResultType::NotAvailable);
            if (isWatched) OnWatchedAdSuccess.Raise(placementId);
        });
    if (!IsAdsFullyAvailable(placementId)) {
        // The callback runs before this method returns false, and `OnShowing` is raised with false
        // without a true before it.
        finish(AdActionResultType::NotAvailable);
        return false;
    }
    // An unknown id has already been refused above, so `placement` can be dereferenced from here
    // on.
    Send("ad_reward_start", "ad_inter_start", *placement);
    OnShowing.Raise(true, false);
    // Stored before the request, because the service may answer within the call and the callback
    // may then request another ad. Stored afterwards, this ad would overwrite that newer one.
    runningAd = Engine::Completion<AdActionResultType>(finish, AdActionResultType::Error);
    ads.TryShowAdByModule(placement->type, placementId,
                          Engine::Completion<AdActionResultType>(runningAd, AdActionResultType::Error));
    return true;
}

void AdvertisementManager::StopWaiting() {
    // Emptied before the callback runs: if that requests the next ad, its entry in `runningAd` has
    // to survive.
    const auto callback = std::exchange(runningAd, nullptr);
    if (!callback) return;
    ads.GiveUpAd(); // first, because the callback may request the next ad
    callback(AdActionResultType::NotAvailable);
}

void AdvertisementManager::RecordView(const PlacementInfo& placement) {
    // The chest is filled first, so listeners of `OnChestFilled` still see the old view count of
    // this placement.
    if (placement.isFillingAdsChest) FillChest();
    ++Data().WatchedAdsCount[placement.placementId];
    Data().LastTimeWatchedAd[placement.placementId] = game.now();
    Save();
}

int AdvertisementManager::AdsForFullChest() const {
    const RewardsContainerInfo* chest = FindContainer(ChestId);
    const auto* rule = chest ? chest->Rule(PlacementFrequencyType::PerAdsWatchedForChest) : nullptr;
    // The size of the chest is the count of its `PerAdsWatchedForChest` rule.
    // `adsViewingThresholdCounter` is a different number, which only opens placements.
    return rule && MayStart(*chest) ? rule->count : 0;
}

bool AdvertisementManager::IsChestFull() const {
    const int adsForFullChest = AdsForFullChest();
    // Without the check for 0, a player who has no chest would have a full one, as 0 films are
    // enough for a size of 0.
    return adsForFullChest != 0 && WatchedAdsForChestCount() >= adsForFullChest;
}

/// A chest that only opens other places counts films, too, although the player never sees it.
void AdvertisementManager::FillChest() {
    const RewardsContainerInfo* chest = FindContainer(ChestId);
    if (!chest || !MayStart(*chest)) return;
    // The count isn't capped at the size of the chest, so it can pass it while the player leaves
    // the chest unclaimed.
    const int count = ++Data().WatchedAdsForChestCount;
    Save();
    // The third film of a chest for five raises 2, 3, 5. Without a size there is nothing to show,
    // but the film has been counted above.
    if (const int adsForFullChest = AdsForFullChest(); adsForFullChest != 0)
        OnChestFilled.Raise(count - 1, count, adsForFullChest);
}

void AdvertisementManager::ClaimChestPlacement() {
    // Films beyond a full chest aren't carried over: 7 of 5 also becomes 0. Placements that the
    // chest had opened for excluded players close again until the threshold is reached anew.
    Data().WatchedAdsForChestCount = 0;
    Save();
}

// --- rewards

std::vector<PlacementRewardInfo> AdvertisementManager::GetAdsRewards(const std::string& placementId) const {
    const PlacementInfo* placement = Find(placementId);
    return placement ? placement->placementRewardInfos : std::vector<PlacementRewardInfo>();
}

// Doesn't check that an ad was watched, so call it only after a success, and once per film: each
// call draws and gives again.
std::optional<std::vector<RewardInfo>> AdvertisementManager::TryApplyRewardsByPlacement(const std::string& placementId,
                                                                                        bool notify) const {
    const PlacementInfo* placement = Find(placementId);
    if (!placement || placement->placementRewardInfos.empty()) return {};
    const auto& rewards = placement->placementRewardInfos;
    std::vector<RewardInfo> drawn;
    if (std::ranges::all_of(rewards, [](auto& reward) { return reward.probability == 100; })) {
        for (auto& reward : rewards) drawn.push_back(reward.rewardInfo);
    } else {
        // Only the first reward with a probability of 0 is guaranteed; further ones are never
        // given by this method.
        const auto guaranteed = std::ranges::find(rewards, 0.0f, &PlacementRewardInfo::probability);
        if (guaranteed != rewards.end()) drawn.push_back(guaranteed->rewardInfo);
        // Each probability takes its share off the drawn number, and the reward that brings it to
        // 0 or below wins. With 30 and 70, a draw of 20 gives the first. A draw of 45 leaves 15,
        // then -55, and gives the second. If the sum is less than 100, a high draw gives none of
        // them: with 30 and 50, a draw of 90 still leaves 10.
        float remaining = App().random.Float(0, 100);
        for (auto& reward : rewards) {
            if (reward.probability <= 0) continue; // given above
            remaining -= reward.probability;
            if (remaining > 0) continue;
            drawn.push_back(reward.rewardInfo);
            break;
        }
    }
    ApplyRewards(*placement, drawn, notify);
    return drawn;
}

std::vector<RewardInfo> AdvertisementManager::ApplyAllRewardsByPlacement(const std::string& placementId,
                                                                         bool notify) const {
    const PlacementInfo* placement = Find(placementId);
    // Only an unknown id stops here. A placement with an empty reward list still sends its event,
    // unlike in `TryApplyRewardsByPlacement`.
    if (!placement) return {};
    std::vector<RewardInfo> rewards;
    for (auto& reward : placement->placementRewardInfos) rewards.push_back(reward.rewardInfo);
    ApplyRewards(*placement, rewards, notify);
    return rewards;
}

void AdvertisementManager::ApplyRewards(const PlacementInfo& placement, const std::vector<RewardInfo>& rewards,
                                        bool notify) const {
    Send("ad_reward_prize", "ad_inter_prize", placement);
    game.rewards.ApplyRewards(rewards, "ads_show_complete", notify);
    game.storage.Flush(); // saved at once: the film can't be watched again
}

void AdvertisementManager::Send(const char* rewardedEvent, const char* interstitialEvent,
                                const PlacementInfo& placement) const {
    Engine::Json values = game.analytics.CommonValues();
    values.Set("advertising_id", placement.placementId);
    // Any type other than a rewarded video is reported under the interstitial name.
    game.analytics.SendEvent(placement.type == AdModule::RewardedVideo ? rewardedEvent : interstitialEvent, values);
}

} // namespace Dodi
