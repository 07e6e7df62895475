/*
 * Keeps the ads of one service loaded and reports what happens to them. AdService creates a unit
 * for each usable kind of ad, and Initialize() hands the player's data to the network and starts
 * it. Once the network is ready, each unit runs its own cycle: load, wait, show, load again, with
 * pauses after failed loads. Network callbacks arrive in the units, which update their state and
 * raise the service's EventRaised for the listeners.
 */
#include "sdk/ads/AdService.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Json.h"
#include "engine/time/Clock.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/ads/AdvertisingSettings.h"
#include "sdk/device/AdvertisingIdentifierService.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/Services.h"
#include "sdk/time/Scheduler.h"

#include <algorithm>
#include <cmath>

namespace Modules::General {

using enum AdActionResultType;

namespace {

constexpr int MaxRetryExponent = 6; // the pauses between failed requests grow up to 2^6 seconds

double Now() { return Engine::App().clock.RealSinceStart(); }
// Rounds to the nearest millisecond: from 12.5 to 14.25 seconds gives 1750.
int MillisecondsSince(double time) { return static_cast<int>(std::lrint((Now() - time) * 1000)); }

} // namespace

void AdServiceSettings::Describe(Base::Fields& f) {
    FIELDS(f, Name, SdkKey, BannerId, InterstitialId, RewardedId, IsCrossPromotion, IsBannerEnabled,
           IsInterstitialEnabled, IsRewardedEnabled, IsBannerAtTop, PhoneBannerWidth, TabletBannerWidth,
           EnableAdaptiveBanners, ForceBanners, ShouldStopAutoRefreshOnAdExpand, IsNonDefaultAdaptersInUse,
           AdaptersOverride);
}

/// Logs a message with the names of the ad library.
static void LogNetworkCall(AdModule module, const char* function, const std::string& details) {
    // Kinds other than the two named here are logged as Banner.
    const char* const kind = module == AdModule::RewardedVideo  ? "RewardedAd"
                             : module == AdModule::Interstitial ? "Interstitial"
                                                                : "Banner";
    Engine::Log::Message(Base::Format("[Max{0}ModuleImplementor - {1}] {2}", kind, function, details));
}

// Starts one request; OnLoadEnded() gets the answer. It serves the first load, retries and
// replacements alike, so the old ad is given up first and the time is taken anew for the delay in
// Responded.
void AdUnit::Load() {
    if (Module == AdModule::Interstitial) LogNetworkCall(Module, "LoadInterstitial", Id);
    if (Module == AdModule::Banner) LogNetworkCall(Module, "LoadBanner", Id);
    isAvailable = false;
    requestTime = Now();
    // Banners raise no Requested event, whatever the setting says.
    if (Module != AdModule::Banner && Service.Settings.ReportsRequests)
        Service.EventRaised.Raise(*this, {Event::Requested});
    Service.Network->Load(Module, Id, [this](const IAdNetwork::LoadResult& answer) { OnLoadEnded(answer); });
}

// The state is updated before the event is raised, so that a listener that calls IsAvailable()
// already sees the result of this answer.
void AdUnit::OnLoadEnded(const IAdNetwork::LoadResult& answer) {
    isAvailable = answer.error.empty();
    responseTime = Now();
    failedLoads = isAvailable ? 0 : failedLoads + 1;
    // The pause doubles with each failure in a row: 2 seconds after the first, 4 after the second,
    // and 64 from the sixth on. A success sets the count back to 0.
    if (!isAvailable)
        retry = Scheduler::Instance().CallMethodWithDelay([this] { Load(); },
                                                          std::exp2f(std::min(failedLoads, MaxRetryExponent)));
    Service.EventRaised.Raise(*this, {.kind = Event::Responded,
                                      .result = isAvailable ? Success : Error,
                                      .delay = MillisecondsSince(requestTime),
                                      .error = isAvailable ? "" : answer.error + " Info: " + answer.info,
                                      .networkName = isAvailable ? answer.networkName : ""});
}

// Does not check IsAvailable(), so the caller has to. The state of the previous ad is reset before
// the network is called, because its callbacks write to the same members.
void AdUnit::Show(const std::string& placement) {
    // Stands unless the network calls onResult before the ad is hidden.
    outcome = Skip;
    isWatched = false;
    // An interstitial or video is used up by showing it and must not be offered again before the
    // next load has succeeded. A banner stays available.
    if (Module != AdModule::Banner) isAvailable = false;
    if (Module == AdModule::RewardedVideo) LogNetworkCall(Module, "ShowVideo", Id);
    Service.Network->Show(Module, Id, placement,
                          {[this](IAdNetwork::ShowEvent event, const auto& failure) { OnShowEvent(event, failure); },
                           [this, placement](const AdRevenue& adRevenue) {
                               if (Module == AdModule::RewardedVideo)
                                   Engine::Log::Message(Base::Format("---> Rewarded1 revenue {0}", adRevenue.revenue));
                               if (Module == AdModule::Interstitial)
                                   Engine::Log::Message(
                                       Base::Format("---> Inter1 revenue paid {0}", adRevenue.revenue));
                               Service.EventRaised.Raise(*this, {.kind = Event::Paid,
                                                                 .revenue = static_cast<float>(adRevenue.revenue),
                                                                 .revenueJson = RevenueInfo(adRevenue, placement)});
                           },
                           [this](AdActionResultType result) { outcome = result; }});
}

// Raises Hidden itself and loads nothing, unlike a Hidden that comes from the network.
void AdUnit::HideBanner() {
    Service.Network->HideBanner();
    Service.EventRaised.Raise(*this, {Event::Hidden});
}

void AdUnit::Expire() {
    // Taken before Load(), because an answer to the new request overwrites responseTime.
    const int delay = MillisecondsSince(responseTime);
    Load(); // loads the next ad
    Service.EventRaised.Raise(*this, {.kind = Event::Expired, .delay = delay});
}

// Translates the network's events into those of the unit. Displayed, Clicked and Rewarded leave
// the ad open; Hidden and DisplayFailed end it and load the next one.
void AdUnit::OnShowEvent(IAdNetwork::ShowEvent event, const IAdNetwork::Failure& failure) {
    using enum IAdNetwork::ShowEvent;
    const int delay = MillisecondsSince(responseTime);
    // A watched video counts as closed already now: the player may quit the game during its last frames.
    if (event == Rewarded && Module == AdModule::RewardedVideo && !std::exchange(isWatched, true))
        Service.EventRaised.Raise(*this, {.kind = Event::Hidden, .result = Success});
    if (event == Clicked) Service.EventRaised.Raise(*this, {Event::Clicked});
    if (event == Displayed) Service.EventRaised.Raise(*this, {.kind = Event::Shown, .delay = delay});
    if (event != DisplayFailed && event != Hidden) return;
    // Both are copied before Load(), which can raise events: a listener that reacts with Show()
    // would reset them for the next ad.
    const AdActionResultType result = outcome;
    const bool isReported = isWatched;
    Load(); // loads the next ad
    // An interstitial that closes without a reported result gives Skip. A video whose reward has
    // come was already reported as Hidden with Success, so it is not reported again.
    if (event == Hidden && !isReported) Service.EventRaised.Raise(*this, {.kind = Event::Hidden, .result = result});
    // A failed display is raised as Shown with an error, and no Hidden follows from here.
    // Listeners that wait for the end of an ad must treat it as the end, too.
    if (event == DisplayFailed)
        Service.EventRaised.Raise(
            *this,
            {.kind = Event::Shown, .result = Error, .delay = delay, .error = failure.error + " Info: " + failure.info});
}

// Builds the JSON text for the Paid event. The revenue is written as text like the other values,
// and ad_format holds the enum's name, such as RewardedVideo, not the video that AdReports uses.
std::string AdUnit::RevenueInfo(const AdRevenue& adRevenue, const std::string& placement) const {
    return Engine::Json::Object({{"ad_format", std::string(Base::NameOf(Module))},
                                 {"country_code", Service.Network->CountryCode()},
                                 {"id", adRevenue.creativeId},
                                 {"max_ad_unit_id", Id},
                                 {"network_name", adRevenue.networkName},
                                 {"revenue", Base::ToText(adRevenue.revenue)},
                                 {"placement", placement},
                                 {"network_placement", adRevenue.networkPlacement},
                                 {"app_version", TargetSettings::Instance().versionName},
                                 {"user_segment", adRevenue.userSegment},
                                 {"waterfall_info_name", adRevenue.waterfallName},
                                 {"waterfall_info_test_name", adRevenue.waterfallTestName}})
        .ToText();
}

// --- the service

AdService::AdService(const AdServiceSettings& settings, std::unique_ptr<IAdNetwork> network)
    : Settings(settings), Network(std::move(network)) {
    const auto add = [this](AdModule module, bool isEnabled, const std::string& id) {
        // Units are built in place, because they cannot be copied and their callbacks hold their
        // address, which std::map keeps stable. A kind that is disabled or has no id gets no unit,
        // so Unit() returns null for it.
        if (isEnabled && !id.empty()) units.try_emplace(module, *this, module, id);
    };
    add(AdModule::Interstitial, Settings.IsInterstitialEnabled, Settings.InterstitialId);
    add(AdModule::RewardedVideo, Settings.IsRewardedEnabled, Settings.RewardedId);
    add(AdModule::Banner, Settings.IsBannerEnabled, Settings.BannerId);
    expiring = Network->Expired.Subscribe([this](AdModule module) {
        if (AdUnit* unit = Unit(module)) unit->Expire();
    });
}

// The network takes the extra options as text, hence the words true and false instead of flags.
IAdNetwork::BannerStyle AdService::BannerStyle() const {
    const auto text = [](bool isOn) { return isOn ? "true" : "false"; };
    return {Settings.IsBannerAtTop,
            Settings.PhoneBannerWidth,
            Settings.TabletBannerWidth,
            {{"adaptive_banner", text(Settings.EnableAdaptiveBanners)},
             {"force_banner", text(Settings.ForceBanners)},
             {"should_stop_auto_refresh_on_ad_expand", text(Settings.ShouldStopAutoRefreshOnAdExpand)}}};
}

// Kept for Initialize() as well as passed on. Consent given after Initialize() reaches the
// network, but the advertising identifier is not handed over later, since it is part of the data
// for Start().
void AdService::SetUserConsent(bool isConsentAvailable) {
    hasConsent = isConsentAvailable;
    Network->SetConsent(isConsentAvailable);
}

AdUnit* AdService::Unit(AdModule module) {
    const auto found = units.find(module);
    return found == units.end() ? nullptr : &found->second;
}

// Call SetUserConsent() first, as the consent decides which data goes into Player. Logging and
// banner style are set before the network starts. Without a key, the method raises Failed, and no
// ad is ever requested from here.
void AdService::Initialize() {
    if (Settings.SdkKey.empty()) {
        Engine::Log::Error("[MaxAdvertisingServiceImplementor - Initialize] no SdkKey specified in FeskMaxSettings");
        return OnServiceInitialized.Raise(*this, InitializationStatus::Failed);
    }
    Network->SetVerboseLogging(BuildInfo::IsDebugBuild);
    IAdNetwork::Player player{.hasConsent = hasConsent};
    // Without consent, the identifier is not even asked for and stays empty, which tells the
    // network that the player withholds it.
    if (hasConsent)
        Services::GetOrCreateService<AdvertisingIdentifierService>().GetAdvertisingIdentifier(
            [&player](const std::string& id) {
                // The default identifier does not tell players apart, so it is treated like a
                // withheld one.
                if (id != DeviceInfo::DefaultAdvertisingId) player.advertisingId = id;
            });
    // Without a test service or a record, the keywords stay empty.
    if (const auto* tests = Services::AbTestService())
        if (const auto* data = tests->GetTestData<InGameAdvertisingAbTestData>())
            player.keywords = data->maxWaterfallKeywords;
    Network->SetBannerStyle(BannerStyle());
    // Raised before Start(), so Success does not mean that ads can be loaded yet; that is known
    // when the callback below runs.
    OnServiceInitialized.Raise(*this, InitializationStatus::Success);
    Network->Start(Settings.SdkKey, player, [this] {
        Engine::Log::Message("[MaxAdvertisingServiceImplementor - OnMaxSdkInitialized]");
        // Makes the first request for each kind that has a unit. From then on, the units reload by
        // themselves.
        for (const AdModule module : {AdModule::Interstitial, AdModule::RewardedVideo, AdModule::Banner})
            if (AdUnit* unit = Unit(module)) unit->Load();
    });
}

} // namespace Modules::General
