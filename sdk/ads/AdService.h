#pragma once

#include "base/Fields.h"
#include "base/Find.h"
#include "sdk/ads/AdPlacements.h"
#include "sdk/startup/ServicesInitializer.h"

#include <map>
#include <memory>
#include <vector>

namespace Modules::General {

/// Revenue of one ad, as reported by the ad library.
struct AdRevenue {
    double revenue = 0; // in dollars
    std::string creativeId, networkName, networkPlacement, userSegment, waterfallName, waterfallTestName;
};

/// Interface to an outside library that loads and shows ads. All callbacks come on the main thread.
class IAdNetwork {
public:
    struct Player {
        std::string advertisingId; // empty if the player withholds it
        bool hasConsent = false;
        std::vector<std::string> keywords;
    };
    /// Why an ad could not be shown, in the words of the library.
    struct Failure {
        std::string error, info;
    };
    /// `error` is empty if an ad was loaded.
    struct LoadResult {
        std::string error, networkName, info;
    };
    /// Style of a banner, with sizes in device-independent pixels. The network chooses the width for a phone or for a
    /// tablet.
    struct BannerStyle {
        static constexpr float PhoneHeight = 50;
        bool isAtTop = false;
        int phoneWidth = 320, tabletWidth = 728;
        std::map<std::string, std::string> parameters;
    };
    /// What can happen while an ad is shown.
    enum class ShowEvent { Displayed, DisplayFailed, Clicked, Rewarded, Hidden };
    /// Callbacks for one call of Show().
    struct ShowCallbacks {
        std::function<void(ShowEvent, const Failure&)> onEvent; // the failure is empty except for DisplayFailed
        std::function<void(const AdRevenue&)> onPaid;
        /// Reports the result before the ad is hidden. Only some networks call this; without it, an ad counts as
        /// skipped, unless it is a video that was Rewarded. After a reward, the game goes on at once, even if the ad is
        /// still visible.
        std::function<void(AdActionResultType)> onResult;
    };

    virtual ~IAdNetwork() = default;
    /// Must be called before Start().
    virtual void SetVerboseLogging(bool /*isVerbose*/) {}
    /// Shows a debug view with the sources of ads, for developers.
    virtual void ShowMediationDebugger() {}
    /// `onReady` is called when ads can be loaded.
    virtual void Start(const std::string& key, const Player& player, std::function<void()> onReady) = 0;
    /// Can be called at any time, because the player may change the decision.
    virtual void SetConsent(bool isGiven) = 0;
    /// While a subscription is offered, ads for other games must be silent.
    virtual void SetSubscriptionShowing(bool /*isShowing*/) {}
    virtual std::string CountryCode() const = 0;
    virtual void Load(AdModule module, const std::string& unitId, std::function<void(const LoadResult&)> done) = 0;
    virtual void Show(AdModule module, const std::string& unitId, const std::string& placement,
                      ShowCallbacks callbacks) = 0;
    virtual void SetBannerStyle(const BannerStyle& style) = 0;
    virtual void HideBanner() = 0;
    /// Raised when a loaded ad has become too old to be shown.
    Base::Signal<AdModule> Expired;
};

/// Settings of an ad service. Kinds of ads without an id are not used.
struct AdServiceSettings {
    std::string Name = "max", SdkKey, BannerId, InterstitialId, RewardedId;
    /// The interstitials of this service advertise other games of the same developers.
    bool IsCrossPromotion = false;
    bool ReportsRequests = true; // raises Event::Requested, too, except for banners

    bool IsBannerEnabled = true, IsInterstitialEnabled = true, IsRewardedEnabled = true;
    bool IsBannerAtTop = false;
    std::int32_t PhoneBannerWidth = 320, TabletBannerWidth = 728;
    bool EnableAdaptiveBanners = false, ForceBanners = false, ShouldStopAutoRefreshOnAdExpand = true;

    /// Sources of ads: all known ones, or only those of AdaptersOverride.
    bool IsNonDefaultAdaptersInUse = false;
    std::vector<std::string> AdaptersOverride;
    bool IsAdapterEnabled(const std::string& adapterName) const {
        return !IsNonDefaultAdaptersInUse || Base::Contains(AdaptersOverride, adapterName);
    }

    void Describe(Base::Fields& f);
};

class AdService;

/// One kind of ads of a service. Loads the next ad as soon as one has closed or expired. Failed requests are repeated,
/// with growing pauses.
class AdUnit {
public:
    struct Event {
        enum Kind { Requested, Responded, Shown, Hidden, Clicked, Paid, Expired } kind;
        AdActionResultType result = AdActionResultType::Success;
        int delay = 0; // milliseconds since the request (Responded), or since the response (Shown, Expired)
        std::string error;
        float revenue = 0;
        std::string revenueJson;
        std::string networkName = {}; // source of the loaded ad
    };

    AdUnit(AdService& service, AdModule module, std::string id) : Service(service), Module(module), Id(std::move(id)) {}
    AdUnit(const AdUnit&) = delete;

    AdService& Service;
    const AdModule Module;
    const std::string Id;

    bool IsAvailable() const { return isAvailable; }
    void Load();
    void Show(const std::string& placement);
    void HideBanner();
    void Expire();

private:
    void OnLoadEnded(const IAdNetwork::LoadResult& answer);
    void OnShowEvent(IAdNetwork::ShowEvent event, const IAdNetwork::Failure& failure);
    std::string RevenueInfo(const AdRevenue& adRevenue, const std::string& placement) const;

    bool isAvailable = false;
    AdActionResultType outcome = AdActionResultType::Skip; // result of the current ad, as reported by the network
    bool isWatched = false;                                // the reward of a video has been reported
    int failedLoads = 0;                                   // since the last success
    double requestTime = 0, responseTime = 0;
    Base::Connection retry;
};

/// Ad service that uses one ad library.
class AdService final : public IInitializable {
public:
    AdService(const AdServiceSettings& settings, std::unique_ptr<IAdNetwork> network);

    const AdServiceSettings Settings;
    const std::unique_ptr<IAdNetwork> Network;
    /// Raised for each event of an ad.
    Base::Signal<AdUnit&, const AdUnit::Event&> EventRaised;

    /// Returns null if the service has no ads of this kind.
    AdUnit* Unit(AdModule module);

    void SetUserConsent(bool isConsentAvailable) override;
    void Initialize() override;

private:
    IAdNetwork::BannerStyle BannerStyle() const;

    std::map<AdModule, AdUnit> units;
    bool hasConsent = false;
    Base::Connection expiring;
};

} // namespace Modules::General
