#pragma once

#include "base/TypeName.h"
#include "engine/app/Completion.h"
#include "engine/app/Log.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/ads/AdReports.h"
#include "sdk/ads/AdRules.h"
#include "sdk/ads/AdvertisingSettings.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

namespace Modules::General {

/// Shows ads if the conditions of their placements are met. Only one full-screen ad at a time; the game is muted
/// meanwhile. A banner is visible while the game wants one and its conditions are met.
class AdvertisingManager final : public ServicesInitializer, public IInitializableService {
public:
    using InQueue = InitQueueService<4, AdvertisingManager>;
    using Done = Engine::Completion<AdActionResultType>;

    AdvertisingManager() = default;

    Base::Signal<AdModule, AdActionResultType> OnAdRespond, OnAdShow, OnAdHide;
    Base::Signal<AdModule> OnAdClick;

    void InitializeService(ServiceContainer& services, ServiceStart done) override;

    /// Shows an ad. `done` is called when the ad has closed, or as soon as a video has given its reward. For banners,
    /// and if no ad can be shown, it is called at once.
    void TryShowAdByModule(AdModule module, const std::string& placement, Done done = {});
    void HideBanner();
    /// Hides a banner. Throws for other kinds, which cannot be hidden; the game then goes on as if the ad was closed.
    void TryHideAdByModule(AdModule module, Done done = {});
    /// Called for available ads, too. `error` is "NoInternet", "AdIsShowing" or "NoAdAvailable". If it is empty, only
    /// the conditions of the placement can prevent an ad.
    using ObstacleCallback = std::function<void(AdModule, const std::string& placement, const std::string& error)>;
    bool IsAdModuleByPlacementAvailable(AdModule module, const std::string& placement,
                                        const ObstacleCallback& callback = {}) const;
    /// Ends a full-screen ad whose library doesn't report that it has closed, as if it had closed with an error.
    void GiveUpFullScreenAd();
    bool IsFullScreenAdShowing() const { return fullScreenAd.unit != nullptr; }
    bool IsBannerShowing() const { return banner.unit != nullptr; }

    /// Returns the reward of a placement at the player's level. Throws for unknown placements, while the level is
    /// unknown, and before InitializeService().
    RewardedVideoPlacementSettings GetPlacementSettings(const std::string& placement) const;

    /// Prevents new ads of this kind until UnlockAd() was called as often, with the same reasons.
    void LockAd(AdModule module, const std::string& reason);
    void UnlockAd(AdModule module, const std::string& reason);
    /// Must be called when a subscription is offered, and when that has ended: there are no banners and interstitials
    /// meanwhile.
    void SetSubscriptionShowing(bool isShowing);
    bool IsSubscriptionShowing() const { return isSubscriptionShowing; }

    /// Returns the ad library of this class. Null if its service has not started.
    template <class T>
    T* GetService() const {
        for (auto* available : AvailableServices())
            if (auto* found = dynamic_cast<T*>(static_cast<AdService&>(*available).Network.get())) return found;
        Engine::Log::Error("Service with type " + std::string(Base::TypeName<T>()) + " is empty");
        return nullptr;
    }

    /// From now on, shows interstitials after a long time without input, if it is longer than any before. The time
    /// counts only while `checkCondition` returns true.
    void CreateInactivityTimer(std::function<bool()> checkCondition = {});
    /// Seconds without input.
    float InactivityTime() const { return inactivity; }
    void ResetInactivityTimer() { inactivity = 0; }
    /// Raised whenever the longest time without input so far has grown by a second.
    Base::Signal<> OnUpdateInactivityTimer;

private:
    struct Showing {
        AdUnit* unit = nullptr;
        std::string placement = "EMPTY_PLACEMENT"; // kept after the ad has closed
        Done done;
    };

    struct Switch { // placement that a config switches on and off
        const char *placement, *condition;
        const bool* isOn;
    };
    std::vector<Switch> Switches() const;
    void AddRules(const std::vector<Switch>& switches);
    void AddPlacements(const std::vector<Switch>& switches);

    /// Returns a loaded ad, or null: a cross promotion ad if `isCrossPromotion` is set, else any other ad.
    AdUnit* FindLoadedAd(AdModule module, bool isCrossPromotion = false) const;
    /// Whether an ad could be shown now, regardless of the placement.
    bool CanShow(AdModule module, bool isCrossPromotion = false) const;
    /// Returns the `error` for an ObstacleCallback.
    std::string Obstacle(AdModule module) const;
    bool IsCrossPromoAvailable() const;
    const CrossPromoAdvertisingAbTestData& CrossPromo() const;
    bool IsCrossPromoTurn() const;
    bool IsNewCrossPromoDay() const;
    bool IsInterstitialDelayEnded() const;

    void ShowCrossPromo(const std::string& placement, Done done);
    void Show(AdUnit& unit, const std::string& placement, Done done);
    void ReportIfBlocked(AdModule module, const std::string& placement);
    void ReportMissed(AdModule module, const std::string& placement, std::string error);
    void UpdateBanner();
    Engine::Routine WatchInactivity(std::function<bool()> checkCondition);

    void OnAdEvent(AdUnit& unit, const AdUnit::Event& event);
    /// Calls `notify`, and then the callback of the game, unless that was called already.
    void Close(const AdUnit& unit, AdActionResultType result, const std::function<void()>& notify = {});

    AdvertisingManagerSettings* settings = nullptr;
    AdRules rules;
    float inactivity = 0; // in seconds
    Showing fullScreenAd, banner;
    std::string wantedBanner; // placement where the game wants a banner; empty: nowhere
    std::map<AdModule, std::vector<std::string>> locks;
    AdReports reports;
    bool isSubscriptionShowing = false;
    int interstitialsShown = 0;
    std::optional<double> lastClosedTime; // of a full-screen ad, in seconds since the start of the program

    // Number of cross promotion ads on the current day, and its start (Unix time). A day lasts 24 hours, and begins
    // with the first of these ads.
    CustomPref<int> crossPromosShown{"interstitialTimesShown"}, crossPromoDayStart{"interstitialFirstShown", -1};

    Engine::OwnRoutine watchingInactivity, resuming;
    Base::Connections connections;
};

/// Locks ads of one kind while it exists (see AdvertisingManager::LockAd).
class AdLock {
public:
    AdLock(AdModule module, std::string reason);
    AdLock(const AdLock&) = delete;
    ~AdLock();

private:
    const AdModule module;
    const std::string reason;
};

} // namespace Modules::General
