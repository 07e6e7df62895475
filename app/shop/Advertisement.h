#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/shop/ShopGame.h"
#include "base/Lifetime.h"
#include "engine/app/Completion.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/ads/AdPlacements.h"

#include <map>
#include <optional>

// Ads that the player watches, mostly for a reward: films (rewarded videos) and interstitials.
namespace Dodi {

using Modules::General::AdModule, Modules::General::AdActionResultType;

/// Source of ads.
class IAds {
public:
    virtual ~IAds() = default;
    virtual void TryShowAdByModule(AdModule module, const std::string& placementId,
                                   Engine::Completion<AdActionResultType> done) = 0;
    /// Ends an ad that has not reported its end.
    virtual void GiveUpAd() {}
};

/// Ads of external services, once these have started. In the Dev environment no ad is shown: each one just succeeds
/// after a moment.
class ServiceAds final : public IAds {
public:
    void TryShowAdByModule(AdModule module, const std::string& placementId,
                           Engine::Completion<AdActionResultType> done) override;
    void GiveUpAd() override;
};

// Places in the game that have ads.
namespace RewardedPlacements {
inline constexpr auto RouletteBank = "RouletteBank";
inline constexpr auto RewardTaskButton = "RewardTaskButton";
inline constexpr auto MultiX2PlayButton = "MultiX2PlayButton";
inline constexpr auto ChestMatch3Complete = "ChestMatch3Complete";
inline constexpr auto HCurrencyMatch3Complete = "HCurrencyMatch3Complete";
inline constexpr auto BoostersLevelBriefingStep1 = "BoostersLevelBriefingStep1";
inline constexpr auto BoostersLevelBriefingStep2 = "BoostersLevelBriefingStep2";
inline constexpr auto AddMovesMatch3Step1 = "AddMovesMatch3Step1";
inline constexpr auto AddMovesMatch3Step2 = "AddMovesMatch3Step2";
inline constexpr auto AddMovesMatch3Step3 = "AddMovesMatch3Step3";
inline constexpr auto AddLivesMatch3 = "AddLivesMatch3";
inline constexpr auto GeneralChestForWatchingAds = "GeneralChestForWatchingAds"; // chest that fills with each film
} // namespace RewardedPlacements
namespace InterstitialPlacements {
inline constexpr auto AfterMatch3Complete = "AfterMatch3Complete";
inline constexpr auto AfterMatch3Lose = "AfterMatch3Lose";
inline constexpr auto BeforeMatch3State = "BeforeMatch3State";
inline constexpr auto AfterMinigameComplete = "AfterMinigameComplete";
inline constexpr auto AfterMinigameLose = "AfterMinigameLose";
inline constexpr auto BeforeMinigameState = "BeforeMinigameState";
inline constexpr auto BeforeMetaState = "BeforeMetaState";
inline constexpr auto AfterRoomComplete = "AfterRoomComplete";
inline constexpr auto AfterRoomSlotComplete = "AfterRoomSlotComplete";
} // namespace InterstitialPlacements

/// Conditions under which a place has ads, together with a count: from which level, room or number of plays on. For
/// `AdsSegmentation` the count selects the players: 0 = those who haven't paid, 1 = the others. Unknown reasons are
/// ignored.
enum class PlacementStartReason : std::int32_t { None, Match3Level, AdsSegmentation, RoomNumber, CascadePlays };
ENUM_NAMES(PlacementStartReason, None, Match3Level, AdsSegmentation, RoomNumber, CascadePlays);

/// How often a place has ads, together with a count.
enum class PlacementFrequencyType : std::int32_t {
    None = 0,
    PerTime = 1,               // seconds between two ads
    LimitAdsWatched = 2,       // ads in total; with PerTime: ads before the first pause
    PerMatch3Level = 3,        // in every `count`th level
    PerLevelAttempt = 4,       // while moves were bought fewer than `count` times in this level
    PerAdsWatchedForChest = 6, // once the chest has so many films
};
ENUM_NAMES(PlacementFrequencyType, None, PerTime, LimitAdsWatched, PerMatch3Level, PerLevelAttempt,
           PerAdsWatchedForChest);

struct PlacementStartingInfo {
    PlacementStartReason startReason = PlacementStartReason::None;
    std::int32_t count = 0;
    /// Allows reasons that only newer versions of the game know.
    void Describe(Base::Fields& f) { f("startReason", startReason, {.atLeast = 0})("count", count); }
};

struct PlacementFrequencyInfo {
    PlacementFrequencyType frequencyType = PlacementFrequencyType::None;
    std::int32_t count = 0;
    void Describe(Base::Fields& f) { f("frequencyType", frequencyType, {.atLeast = 0})("count", count); }
};

struct PlacementRewardInfo {
    float probability = 100; // in percent, see TryApplyRewardsByPlacement()
    std::string specialViewId;
    RewardInfo rewardInfo;
    void Describe(Base::Fields& f) { FIELDS(f, probability, specialViewId, rewardInfo); }
};

struct AdditionalPlacementInfo {
    std::string additionalPlacementId;
    void Describe(Base::Fields& f) { FIELDS(f, additionalPlacementId); }
};

struct PlacementInfo {
    std::string placementId;
    AdModule type = AdModule::None;
    bool isFillingAdsChest = false;
    std::vector<PlacementStartingInfo> placementStartingInfos;
    std::vector<PlacementFrequencyInfo> placementFrequencyInfos;
    std::vector<PlacementRewardInfo> placementRewardInfos;

    /// Returns null if the place has no such rule.
    const PlacementFrequencyInfo* Rule(PlacementFrequencyType type) const;
    void Describe(Base::Fields& f);
};

/// Chest that fills with each film of a place whose `isFillingAdsChest` is true. From `adsViewingThresholdCounter`
/// films on, the additional places also have ads for players whom their AdsSegmentation excludes.
struct RewardsContainerInfo : PlacementInfo {
    std::int32_t adsViewingThresholdCounter = 0;
    std::vector<AdditionalPlacementInfo> additionalPlacements;
    void Describe(Base::Fields& f);
};

class AdvertisementConfig final : public ZephOnline::RemoteConfigWithInstance<AdvertisementConfig> {
public:
    std::vector<PlacementInfo> PlacementInfos;
    std::vector<RewardsContainerInfo> RewardsContainerInfos;
    void Describe(Base::Fields& f) override;
};

class AdvertisementStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Advertisement";
    static constexpr int StorageVersion = 1;

    std::map<std::string, std::int32_t> WatchedAdsCount; // by placement
    std::map<std::string, Base::DateTime> LastTimeWatchedAd;
    std::int32_t WatchedAdsForChestCount = 0;

    void Describe(Base::Fields& f) override;
};

/// Shows ads, and decides which places have any.
class AdvertisementManager {
public:
    AdvertisementManager(const AdvertisementConfig& config, IAds& ads, const ShopGame& game,
                         std::function<bool()> isPayer);

    Base::Signal<const std::string& /*placementId*/> OnWatchedAdSuccess;
    /// Raised with true when an ad is requested, and with false at its end, or if there is none. `isMissed`: the player
    /// has to be told that there was no ad.
    Base::Signal<bool /*isShowing*/, bool /*isMissed*/> OnShowing;
    Base::Signal<int /*before*/, int /*now*/, int /*full*/> OnChestFilled;

    /// Numbers that start reasons are compared with. Other parts of the game add what they know: the room, the plays of
    /// an event.
    std::map<PlacementStartReason, std::function<int()>> PlayerNumbers;

    bool IsAdsAvailableByStartReason(const std::string& placementId) const;
    bool IsAdsAvailableByShowFrequency(const std::string& placementId) const;
    bool IsAdsFullyAvailable(const std::string& placementId) const;
    /// Requests an ad. Returns false if the place has none now. `callback` is called in any case.
    bool TryShowAds(const std::string& placementId, std::function<void(AdActionResultType)> callback);
    /// Ends the wait for an ad whose service has not answered, as if there had been none.
    void StopWaiting();

    std::vector<PlacementRewardInfo> GetAdsRewards(const std::string& placementId) const;
    /// Gives rewards of the place, and returns them. If all have a probability of 100, all are given. Otherwise one is
    /// drawn by the probabilities, and the first reward with a probability of 0 is given in any case. Returns nullopt
    /// if the place has no rewards.
    std::optional<std::vector<RewardInfo>> TryApplyRewardsByPlacement(const std::string& placementId,
                                                                      bool notify = true) const;
    /// Gives all rewards of the place, whatever their probabilities are.
    std::vector<RewardInfo> ApplyAllRewardsByPlacement(const std::string& placementId, bool notify = true) const;

    /// Returns the time until the next ad of a place that has a pause between ads, and nullopt for others. Negative if
    /// the pause is over.
    std::optional<Base::TimeSpan> TryGetAdsCooldownTimeLeft(const std::string& placementId) const;
    /// Returns how long the player has to wait for the next ad of a place, or nullopt if there is no wait, or no ads
    /// for this player.
    std::optional<Base::TimeSpan> AdsWait(const std::string& placementId) const;

    int GetWatchedAdsCount(const std::string& placementId) const;
    int WatchedAdsForChestCount() const { return Data().WatchedAdsForChestCount; }
    /// Returns how many films fill the chest, or 0 if this player has no chest.
    int AdsForFullChest() const;
    bool IsChestFull() const;
    /// Empties the chest. The caller gives the player its rewards.
    void ClaimChestPlacement();

private:
    AdvertisementStorage& Data() const;
    void Save() const;

    const PlacementInfo* Find(const std::string& id) const;
    const RewardsContainerInfo* FindContainer(const std::string& id) const;
    bool MayStart(const PlacementInfo& placement) const;
    bool IsOpenedByChest(const PlacementInfo& placement) const;
    bool Allows(const PlacementInfo& placement, const PlacementFrequencyInfo& rule) const;

    void RecordView(const PlacementInfo& placement);
    void FillChest();
    void ApplyRewards(const PlacementInfo& placement, const std::vector<RewardInfo>& rewards, bool notify) const;
    void Send(const char* rewardedEvent, const char* interstitialEvent, const PlacementInfo& placement) const;

    const AdvertisementConfig& config;
    IAds& ads;
    const ShopGame game;
    const std::function<bool()> isPayer;
    std::function<void(AdActionResultType)> runningAd; // callback of the ad that is shown
    Base::Lifetime lifetime;                           // for ads that end after this object
};

} // namespace Dodi
