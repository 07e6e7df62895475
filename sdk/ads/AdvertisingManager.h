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

/// Shows ads where and when there may be any: one at a time over the whole screen, with the game silent, and a banner
/// for as long as the game wants one and its conditions hold.
class AdvertisingManager final : public ServicesInitializer, public IInitializableService {
public:
    using InQueue = InitQueueService<4, AdvertisingManager>;
    using Done = Engine::Completion<AdActionResultType>;

    AdvertisingManager() = default;

    Base::Signal<AdModule, AdActionResultType> OnAdRespond, OnAdShow, OnAdHide;
    Base::Signal<AdModule> OnAdClick;

    void InitializeService(ServiceContainer& services, ServiceStart start) override;

    /// Whoever asks learns how it went when the ad is closed, or at once when there is none.
    void TryShowAdByModule(AdModule module, const std::string& placement, Done done = {});
    void HideBanner();
    /// The same for whoever has the kind of ad from elsewhere. Only banners can be hidden; it throws for others, which
    /// the game then takes for gone.
    void TryHideAdByModule(AdModule module, Done done = {});
    /// Whoever asks why learns it in any case: "NoInternet", "AdIsShowing", "NoAdAvailable", or nothing where only the
    /// place may be against it.
    using WhyNot = std::function<void(AdModule, const std::string& placement, const std::string& error)>;
    bool IsAdModuleByPlacementAvailable(AdModule module, const std::string& placement, const WhyNot& tell = {}) const;
    bool IsFullScreenAdShowing() const { return shown.unit != nullptr; }
    bool IsBannerShowing() const { return banner.unit != nullptr; }

    /// What the place offers at the player's level. Throws for one that nobody has described, and before the start.
    RewardedVideoPlacementSettings GetPlacementSettings(const std::string& placement) const;

    /// No new ad of this kind until every reason is gone, each as often as it was given.
    void LockAd(AdModule module, const std::string& reason);
    void UnlockAd(AdModule module, const std::string& reason);
    /// A subscription is being offered.
    void SetSubscriptionShowing(bool isShowing);
    bool IsSubscriptionShowing() const { return isSubscriptionShowing; }

    /// The library of this class, when its service has started.
    template <class T>
    T* GetService() const {
        for (auto* available : AvailableServices())
            if (auto* found = dynamic_cast<T*>(static_cast<AdService&>(*available).Network.get())) return found;
        Engine::Log::Error("Service with type " + std::string(Base::TypeName<T>()) + " is empty");
        return nullptr;
    }

    /// From now on one may come when the player has done nothing for long. The time counts while the condition holds.
    void CreateInactivityTimer(std::function<bool()> checkCondition = {});
    /// In seconds.
    float InactivityTime() const { return inactivity; }
    void ResetInactivityTimer() { inactivity = 0; }
    /// For each second in which the player has done nothing.
    Base::Signal<> OnUpdateInactivityTimer;

private:
    struct Showing {
        AdUnit* unit = nullptr;
        std::string placement = "EMPTY_PLACEMENT"; // stays when it is over
        Done done;
    };

    struct Switch {
        const char *placement, *condition;
        const bool* isOn;
    };
    std::vector<Switch> Switches() const;
    void AddRules(const std::vector<Switch>& switches);
    void AddPlacements(const std::vector<Switch>& switches);

    /// Null when none has one ready. Those about other games stand apart.
    AdUnit* Ready(AdModule module, bool isCrossPromotion = false) const;
    /// Without the conditions of the place.
    bool IsFree(AdModule module, bool isCrossPromotion = false) const;
    std::string Obstacle(AdModule module) const;
    bool IsCrossPromoAvailable() const;
    const CrossPromoAdvertisingAbTestData& CrossPromo() const;
    bool IsCrossPromoTurn() const;
    bool IsNewCrossPromoDay() const;
    bool IsInterstitialDelayEnded() const;

    void ShowCrossPromo(const std::string& placement, Done done);
    void Show(AdUnit& unit, const std::string& placement, Done done);
    void ReportBlocked(AdModule module, const std::string& placement);
    void SendMissed(AdModule module, const std::string& placement, std::string error);
    void UpdateBanner();
    Engine::Routine WatchInactivity(std::function<bool()> checkCondition);

    void Told(AdUnit& unit, const AdUnit::Event& event);
    void Close(const AdUnit& unit, AdActionResultType result, const std::function<void()>& tell = {});

    AdvertisingManagerSettings* settings = nullptr;
    AdRules rules;
    float inactivity = 0; // in seconds
    Showing shown, banner;
    std::string wantedBanner; // its place
    std::map<AdModule, std::vector<std::string>> locks;
    AdReports reports;
    bool isSubscriptionShowing = false;
    int interstitialsShown = 0;
    std::optional<double> lastClosed;

    // Of a day that begins with the first one.
    CustomPref<int> crossPromosShown{"interstitialTimesShown"}, firstCrossPromo{"interstitialFirstShown", -1};

    Engine::OwnRoutine watching, resuming;
    Base::Connections connections;
};

} // namespace Modules::General
