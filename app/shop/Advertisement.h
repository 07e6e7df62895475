#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/shop/ShopGame.h"
#include "base/Lifetime.h"
#include "engine/app/Completion.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/ads/AdPlacements.h"

#include <map>
#include <optional>

/// Films and pictures that the player watches, mostly for a reward.
namespace Dodi {

using Modules::General::AdModule, Modules::General::AdActionResultType;

/// Whoever has ads to show.
class IAds {
public:
    virtual ~IAds() = default;
    virtual void TryShowAdByModule(AdModule module, const std::string& placementId,
                                   Engine::Completion<AdActionResultType> done) = 0;
};

/// Those of the outside services, as soon as they have started.
class ServiceAds final : public IAds {
public:
    void TryShowAdByModule(AdModule module, const std::string& placementId,
                           Engine::Completion<AdActionResultType> done) override;
};

/// The places in the game.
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
inline constexpr auto GeneralChestForWatchingAds = "GeneralChestForWatchingAds"; // films fill it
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

/// From when on a place has ads; another reason than these keeps none back. Of `AdsSegmentation` the count says for
/// whom: 0 for those who have paid nothing, 1 for the others.
enum class PlacementStartReason : std::int32_t { None, Match3Level, AdsSegmentation, RoomNumber, CascadePlays };
ENUM_NAMES(PlacementStartReason, None, Match3Level, AdsSegmentation, RoomNumber, CascadePlays);

/// How often.
enum class PlacementFrequencyType : std::int32_t {
    None = 0,
    PerTime = 1, // seconds
    LimitAdsWatched = 2,
    PerMatch3Level = 3, // each so many levels
    PerLevelAttempt = 4,
    PerAdsWatchedForChest = 6,
};
ENUM_NAMES(PlacementFrequencyType, None, PerTime, LimitAdsWatched, PerMatch3Level, PerLevelAttempt,
           PerAdsWatchedForChest);

struct PlacementStartingInfo {
    PlacementStartReason startReason = PlacementStartReason::None;
    std::int32_t count = 0;
    /// With reasons that only newer games know.
    void Describe(Base::Fields& f) { f("startReason", startReason, {.atLeast = 0})("count", count); }
};

struct PlacementFrequencyInfo {
    PlacementFrequencyType frequencyType = PlacementFrequencyType::None;
    std::int32_t count = 0;
    void Describe(Base::Fields& f) { f("frequencyType", frequencyType, {.atLeast = 0})("count", count); }
};

struct PlacementRewardInfo {
    float probability = 100; // in percent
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

    /// Null when it has no such rule.
    const PlacementFrequencyInfo* Rule(PlacementFrequencyType type) const;
    void Describe(Base::Fields& f);
};

/// A chest that fills with each film. While it is full it lets other places have ads, too.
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

/// Shows ads, and decides where there are any.
class AdvertisementManager {
public:
    AdvertisementManager(const AdvertisementConfig& config, IAds& ads, const ShopGame& game,
                         std::function<bool()> isPayer);

    Base::Signal<const std::string& /*placementId*/> OnWatchedAdSuccess;
    /// An ad is on its way or shown. Then with false, and whether the player has to be told that there was none.
    Base::Signal<bool /*isShowing*/, bool /*isMissed*/> OnShowing;
    Base::Signal<int /*before*/, int /*now*/, int /*full*/> OnChestFilled;

    /// What start reasons go by. Others add what they know: the room, the plays of an event.
    std::map<PlacementStartReason, std::function<int()>> PlayerNumbers;

    bool IsAdsAvailableByStartReason(const std::string& placementId) const;
    bool IsAdsAvailableByShowFrequency(const std::string& placementId) const;
    bool IsAdsFullyAvailable(const std::string& placementId) const;
    /// False when there can be none now; the callback learns that, too.
    bool TryShowAds(const std::string& placementId, std::function<void(AdActionResultType)> callback);
    /// Nobody has said how it went, and the player goes on: there was none.
    void StopWaiting() {
        if (const auto answer = std::exchange(waiting, nullptr)) answer(AdActionResultType::NotAvailable);
    }

    std::vector<PlacementRewardInfo> GetAdsRewards(const std::string& placementId) const;
    /// By chance, as the config has it. None when the place has none to give.
    std::optional<std::vector<RewardInfo>> TryApplyRewardsByPlacement(const std::string& placementId,
                                                                      bool notify = true) const;
    /// Whatever their chances are.
    std::vector<RewardInfo> ApplyAllRewardsByPlacement(const std::string& placementId, bool notify = true) const;

    /// Until the next ad of a place that has them only now and then; negative when there may be one.
    std::optional<Base::TimeSpan> TryGetAdsCooldownTimeLeft(const std::string& placementId) const;
    /// So long the player has to wait for the next ad of a place. Nothing when he needn't, or gets none there.
    std::optional<Base::TimeSpan> AdsWait(const std::string& placementId) const;

    int GetWatchedAdsCount(const std::string& placementId) const;
    int WatchedAdsForChestCount() const { return Data().WatchedAdsForChestCount; }
    /// So many fill the chest; 0 while this player has none.
    int AdsForFullChest() const;
    /// Empties the chest. What was in it is given by whoever opens it.
    void ClaimChestPlacement();

private:
    AdvertisementStorage& Data() const;
    void Save() const;

    const PlacementInfo* Find(const std::string& id) const;
    const RewardsContainerInfo* FindContainer(const std::string& id) const;
    bool MayStart(const PlacementInfo& placement) const;
    bool IsOpenedByChest(const PlacementInfo& placement) const;
    bool Passes(const PlacementInfo& placement, const PlacementFrequencyInfo& rule) const;

    void Watched(const PlacementInfo& placement);
    void FillChest();
    void ApplyRewards(const PlacementInfo& placement, const std::vector<RewardInfo>& rewards, bool notify) const;
    void Send(const char* rewarded, const char* other, const PlacementInfo& placement) const;

    const AdvertisementConfig& config;
    IAds& ads;
    const ShopGame game;
    const std::function<bool()> isPayer;
    std::function<void(AdActionResultType)> waiting; // for the end of an ad
    Base::Lifetime lifetime;                         // for ads that outlast the game
};

} // namespace Dodi
