#pragma once

#include "base/Fields.h"
#include "base/Find.h"
#include "sdk/ads/AdPlacements.h"
#include "sdk/startup/ServicesInitializer.h"

#include <map>
#include <memory>
#include <vector>

namespace Modules::General {

/// What an ad that was seen has brought, as the library says.
struct AdRevenue {
    double revenue = 0; // in dollars
    std::string creativeId, networkName, networkPlacement, userSegment, waterfallName, waterfallTestName;
};

/// The outside library that fetches ads and shows them. It answers on the main thread.
class IAdNetwork {
public:
    struct Player {
        std::string advertisingId; // empty when he doesn't want to be known
        bool hasConsent = false;
        std::vector<std::string> keywords;
    };
    /// An empty error means that there is one. The info says more about it.
    struct Loaded {
        std::string error, networkName, info;
    };
    /// The widths are those of a phone and of a tablet; the network knows which of them this is.
    struct BannerLook {
        static constexpr float PhoneHeight = 50, TabletHeight = 90;
        bool isAtTop = false;
        int phoneWidth = 320, tabletWidth = 728;
        std::map<std::string, std::string> parameters;
    };
    enum class News { Displayed, DisplayFailed, Clicked, Rewarded, Hidden };
    struct Viewer {
        std::function<void(News, const std::string& error)> tell; // with its info, as a failed load
        std::function<void(const AdRevenue&)> paid;
        /// For networks that know how it went; told before it is hidden. Without it an ad counts as skipped. One that
        /// was rewarded is over for the game from then on, although it may still be there.
        std::function<void(AdActionResultType)> ended;
    };

    virtual ~IAdNetwork() = default;
    /// Before its start: how much it writes into the log.
    virtual void SetVerboseLogging(bool /*isVerbose*/) {}
    /// For developers: which ads it gets from whom.
    virtual void ShowMediationDebugger() {}
    /// Ads can be loaded as soon as it is up.
    virtual void Start(const std::string& key, const Player& player, std::function<void()> isUp) = 0;
    /// The player may change his mind at any time.
    virtual void SetConsent(bool isGiven) = 0;
    /// Meanwhile ads for other games have to keep quiet.
    virtual void SetSubscriptionShowing(bool /*isShowing*/) {}
    virtual std::string CountryCode() const = 0;
    virtual void Load(AdModule module, const std::string& unitId, std::function<void(const Loaded&)> done) = 0;
    virtual void Show(AdModule module, const std::string& unitId, const std::string& placement, Viewer viewer) = 0;
    virtual void SetBannerLook(const BannerLook& look) = 0;
    virtual void HideBanner() = 0;
    /// A loaded one has become too old to be shown.
    Base::Signal<AdModule> Expired;
};

/// What a library is started with. A kind of ads without an id is not used.
struct AdServiceSettings {
    std::string Name = "max", SdkKey, BannerId, InterstitialId, RewardedId;
    /// Its interstitials are about other games of the same makers.
    bool IsCrossPromotion = false;
    bool TellsOfRequests = true;

    bool IsBannerEnabled = true, IsInterstitialEnabled = true, IsRewardedEnabled = true;
    bool IsBannerAtTop = false;
    std::int32_t PhoneBannerWidth = 320, TabletBannerWidth = 728;
    bool EnableAdaptiveBanners = false, ForceBanners = false, ShouldStopAutoRefreshOnAdExpand = true;

    /// From whom the library gets ads: from all that it knows, or only from these.
    bool IsNonDefaultAdaptersInUse = false;
    std::vector<std::string> AdaptersOverride;
    bool IsAdapterEnabled(const std::string& adapterName) const {
        return !IsNonDefaultAdaptersInUse || Base::Contains(AdaptersOverride, adapterName);
    }

    void Describe(Base::Fields& f);
};

class AdService;

/// One kind of ads of a service. It always has one ready, or tries to get it, less and less often.
class AdUnit {
public:
    struct Event {
        enum Kind { Requested, Responded, Shown, Hidden, Clicked, Paid, Expired } kind;
        AdActionResultType result = AdActionResultType::Success;
        int delay = 0; // in milliseconds: of the answer since the request, of what follows since the answer
        std::string error;
        float revenue = 0;
        std::string revenueJson;
        std::string networkName = {}; // that has an ad for the request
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
    void Answered(const IAdNetwork::Loaded& answer);
    void Told(IAdNetwork::News news, const std::string& error);
    std::string RevenueInfo(const AdRevenue& revenue, const std::string& placement) const;

    bool isAvailable = false;
    AdActionResultType outcome = AdActionResultType::Skip;
    bool isWatched = false; // a film, and the game has been told
    int failedLoads = 0;    // in a row
    double requested = 0, responded = 0;
    Base::Connection retry;
};

/// Gets its ads from one library.
class AdService final : public IInitializable {
public:
    AdService(const AdServiceSettings& settings, std::unique_ptr<IAdNetwork> network);

    const AdServiceSettings Settings;
    const std::unique_ptr<IAdNetwork> Network;
    Base::Signal<AdUnit&, const AdUnit::Event&> Told;

    /// Null when it has none of the kind.
    AdUnit* Unit(AdModule module);

    void SetUserConsent(bool isAvailable) override;
    void Initialize() override;

private:
    IAdNetwork::BannerLook BannerLook() const;

    std::map<AdModule, AdUnit> units;
    bool hasConsent = false;
    Base::Connection expiring;
};

} // namespace Modules::General
