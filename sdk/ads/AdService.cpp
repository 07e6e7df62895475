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

constexpr int LongestWait = 6; // exponent: 2^6 seconds

double Now() { return Engine::App().clock.RealSinceStart(); }
int MillisecondsSince(double time) { return static_cast<int>(std::lrint((Now() - time) * 1000)); }

} // namespace

void AdServiceSettings::Describe(Base::Fields& f) {
    FIELDS(f, Name, SdkKey, BannerId, InterstitialId, RewardedId, IsCrossPromotion, IsBannerEnabled,
           IsInterstitialEnabled, IsRewardedEnabled, IsBannerAtTop, PhoneBannerWidth, TabletBannerWidth,
           EnableAdaptiveBanners, ForceBanners, ShouldStopAutoRefreshOnAdExpand, IsNonDefaultAdaptersInUse,
           AdaptersOverride);
}

/// Logs a message with the names of the ad library.
static void Note(AdModule module, const char* what, const std::string& more) {
    const char* const kind = module == AdModule::RewardedVideo  ? "RewardedAd"
                             : module == AdModule::Interstitial ? "Interstitial"
                                                                : "Banner";
    Engine::Log::Message(Base::Format("[Max{0}ModuleImplementor - {1}] {2}", kind, what, more));
}

void AdUnit::Load() {
    if (Module == AdModule::Interstitial) Note(Module, "LoadInterstitial", Id);
    if (Module == AdModule::Banner) Note(Module, "LoadBanner", Id);
    isAvailable = false;
    requested = Now();
    if (Module != AdModule::Banner && Service.Settings.TellsOfRequests) Service.Told.Raise(*this, {Event::Requested});
    Service.Network->Load(Module, Id, [this](const IAdNetwork::Loaded& answer) { OnLoaded(answer); });
}

void AdUnit::OnLoaded(const IAdNetwork::Loaded& answer) {
    isAvailable = answer.error.empty();
    responded = Now();
    failedLoads = isAvailable ? 0 : failedLoads + 1;
    if (!isAvailable)
        retry = Scheduler::Instance().CallMethodWithDelay([this] { Load(); },
                                                          std::exp2f(std::min(failedLoads, LongestWait)));
    Service.Told.Raise(*this, {.kind = Event::Responded,
                               .result = isAvailable ? Success : Error,
                               .delay = MillisecondsSince(requested),
                               .error = isAvailable ? "" : answer.error + " Info: " + answer.info,
                               .networkName = isAvailable ? answer.networkName : ""});
}

void AdUnit::Show(const std::string& placement) {
    outcome = Skip;
    isWatched = false;
    if (Module != AdModule::Banner) isAvailable = false;
    if (Module == AdModule::RewardedVideo) Note(Module, "ShowVideo", Id);
    Service.Network->Show(Module, Id, placement,
                          {[this](IAdNetwork::News news, const auto& failure) { OnNetworkNews(news, failure); },
                           [this, placement](const AdRevenue& brought) {
                               if (Module == AdModule::RewardedVideo)
                                   Engine::Log::Message(Base::Format("---> Rewarded1 revenue {0}", brought.revenue));
                               if (Module == AdModule::Interstitial)
                                   Engine::Log::Message(Base::Format("---> Inter1 revenue paid {0}", brought.revenue));
                               Service.Told.Raise(*this, {.kind = Event::Paid,
                                                          .revenue = static_cast<float>(brought.revenue),
                                                          .revenueJson = RevenueInfo(brought, placement)});
                           },
                           [this](AdActionResultType result) { outcome = result; }});
}

void AdUnit::HideBanner() {
    Service.Network->HideBanner();
    Service.Told.Raise(*this, {Event::Hidden});
}

void AdUnit::Expire() {
    const int delay = MillisecondsSince(responded);
    Load(); // loads the next ad
    Service.Told.Raise(*this, {.kind = Event::Expired, .delay = delay});
}

void AdUnit::OnNetworkNews(IAdNetwork::News news, const IAdNetwork::Failure& failure) {
    using enum IAdNetwork::News;
    const int delay = MillisecondsSince(responded);
    if (news == Rewarded && Module == AdModule::RewardedVideo && !std::exchange(isWatched, true))
        Service.Told.Raise(*this,
                           {.kind = Event::Hidden, .result = Success}); // the player may quit during the last frames
    if (news == Clicked) Service.Told.Raise(*this, {Event::Clicked});
    if (news == Displayed) Service.Told.Raise(*this, {.kind = Event::Shown, .delay = delay});
    if (news != DisplayFailed && news != Hidden) return;
    const AdActionResultType result = outcome;
    const bool isToldAlready = isWatched;
    Load(); // loads the next ad
    if (news == Hidden && !isToldAlready) Service.Told.Raise(*this, {.kind = Event::Hidden, .result = result});
    if (news == DisplayFailed)
        Service.Told.Raise(
            *this,
            {.kind = Event::Shown, .result = Error, .delay = delay, .error = failure.error + " Info: " + failure.info});
}

std::string AdUnit::RevenueInfo(const AdRevenue& brought, const std::string& placement) const {
    return Engine::Json::Object({{"ad_format", std::string(Base::NameOf(Module))},
                                 {"country_code", Service.Network->CountryCode()},
                                 {"id", brought.creativeId},
                                 {"max_ad_unit_id", Id},
                                 {"network_name", brought.networkName},
                                 {"revenue", Base::ToText(brought.revenue)},
                                 {"placement", placement},
                                 {"network_placement", brought.networkPlacement},
                                 {"app_version", TargetSettings::Instance().versionName},
                                 {"user_segment", brought.userSegment},
                                 {"waterfall_info_name", brought.waterfallName},
                                 {"waterfall_info_test_name", brought.waterfallTestName}})
        .ToText();
}

// --- the service

AdService::AdService(const AdServiceSettings& settings, std::unique_ptr<IAdNetwork> network)
    : Settings(settings), Network(std::move(network)) {
    const auto add = [this](AdModule module, bool isEnabled, const std::string& id) {
        if (isEnabled && !id.empty()) units.try_emplace(module, *this, module, id);
    };
    add(AdModule::Interstitial, Settings.IsInterstitialEnabled, Settings.InterstitialId);
    add(AdModule::RewardedVideo, Settings.IsRewardedEnabled, Settings.RewardedId);
    add(AdModule::Banner, Settings.IsBannerEnabled, Settings.BannerId);
    expiring = Network->Expired.Subscribe([this](AdModule module) {
        if (AdUnit* unit = Unit(module)) unit->Expire();
    });
}

IAdNetwork::BannerLook AdService::BannerLook() const {
    const auto text = [](bool isOn) { return isOn ? "true" : "false"; };
    return {Settings.IsBannerAtTop,
            Settings.PhoneBannerWidth,
            Settings.TabletBannerWidth,
            {{"adaptive_banner", text(Settings.EnableAdaptiveBanners)},
             {"force_banner", text(Settings.ForceBanners)},
             {"should_stop_auto_refresh_on_ad_expand", text(Settings.ShouldStopAutoRefreshOnAdExpand)}}};
}

void AdService::SetUserConsent(bool isAvailable) {
    hasConsent = isAvailable;
    Network->SetConsent(isAvailable);
}

AdUnit* AdService::Unit(AdModule module) {
    const auto found = units.find(module);
    return found == units.end() ? nullptr : &found->second;
}

void AdService::Initialize() {
    if (Settings.SdkKey.empty()) {
        Engine::Log::Error("[MaxAdvertisingServiceImplementor - Initialize] no SdkKey specified in FeskMaxSettings");
        return OnServiceInitialized.Raise(*this, InitializationStatus::Failed);
    }
    Network->SetVerboseLogging(BuildInfo::IsDebugBuild);
    IAdNetwork::Player player{.hasConsent = hasConsent};
    if (hasConsent)
        Services::GetOrCreateService<AdvertisingIdentifierService>().GetAdvertisingIdentifier(
            [&player](const std::string& id) {
                if (id != DeviceInfo::DefaultAdvertisingId) player.advertisingId = id;
            });
    if (const auto* tests = Services::AbTestService())
        if (const auto* data = tests->GetTestData<InGameAdvertisingAbTestData>())
            player.keywords = data->maxWaterfallKeywords;
    Network->SetBannerLook(BannerLook());
    OnServiceInitialized.Raise(*this, InitializationStatus::Success);
    Network->Start(Settings.SdkKey, player, [this] {
        Engine::Log::Message("[MaxAdvertisingServiceImplementor - OnMaxSdkInitialized]");
        for (const AdModule module : {AdModule::Interstitial, AdModule::RewardedVideo, AdModule::Banner})
            if (AdUnit* unit = Unit(module)) unit->Load();
    });
}

} // namespace Modules::General
