/*
 * Decides whether an ad may be shown at a named spot of the game, shows it through one of the ad
 * libraries, and tells the game how it ended. InitializeService() must run first: it fills the
 * rule table with conditions and placements, and subscribes to the events that drive everything
 * afterwards. A request passes the rules, picks a loaded unit and stores it as the current ad; the
 * library's events then come back through OnAdEvent() and Close(), which clear that state and call
 * the game. Banners work differently: the wanted placement is remembered, and UpdateBanner()
 * brings the screen in line with it whenever something relevant changes.
 */
#include "sdk/ads/AdvertisingManager.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/services/Services.h"
#include "sdk/sound/ChangeSoundStateEvent.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace Modules::General {

using enum AdActionResultType;
using enum AdModule;
using Engine::App;
namespace Rule = AdAvailabilityParameterType;

namespace {

constexpr int SecondsOfDay = 24 * 60 * 60;

const std::string MuteReason = "AdvertisingManager";

// Logs an error for a kind without a branch here, so callers can simply give up on false.
bool IsKnown(AdModule module) {
    const bool isKnown = module == Banner || module == Interstitial || module == RewardedVideo;
    if (!isKnown) Engine::Log::Error(Base::Format("{0} is not implemented!", module));
    return isKnown;
}

int UnixNow() { return static_cast<int>(App().clock.UtcNow().UnixSeconds()); }

} // namespace

void AdvertisingManager::InitializeService(ServiceContainer& services, ServiceStart done) {
    settings = services.GetService<AdvertisingManagerSettings>();
    if (!settings) return done(InitializationStatus::Failed);
    const auto& rewards = settings->RewardsSettings;
    // GetPlacementSettings() takes the first entry with a matching name, so a second one would be
    // silently ignored. Throwing here exposes the mistake at startup.
    for (const auto& reward : rewards)
        if (std::ranges::count(rewards, reward.PlacementName, &RvPlacementAbTestData::PlacementName) > 1)
            throw std::invalid_argument("There are two rewards for the ads at " + reward.PlacementName);
    reports.sendsOptimizationEvents = settings->ShouldSendMarketingOptimizationEvents;
    // The switches hold pointers to flags inside the settings, and the conditions keep these
    // pointers. The configs must therefore stay where they are for as long as the rules are used.
    const auto switches = Switches();
    AddRules(switches);
    AddPlacements(switches);

    std::vector<IInitializable*> adServices;
    for (auto& service : settings->AdServices) {
        // Subscribed before Initialize() runs below, so events that a library raises while it
        // starts are handled too.
        connections += service->EventRaised.Subscribe([this](AdUnit& unit, auto& event) { OnAdEvent(unit, event); });
        adServices.push_back(service.get());
    }
    connections += App().Resumed.Subscribe([this] { // waits for the first frame, when the player sees the game again
        resuming.Start([this]() -> Engine::Routine {
            co_await Engine::NextFrame();
            TryShowAdByModule(Interstitial, AdPlacementType::Background);
        });
    });
    // HideBanner() also forgets the wanted placement. After a purchase that rules out banners, one
    // comes back only when a placement is requested again, as on a level change.
    const auto hideUnwanted = [this] {
        if (!IsAdModuleByPlacementAvailable(Banner, AdPlacementType::DefaultPlacement)) HideBanner();
    };
    // A new level can satisfy the minimum level for banners, so the default placement is requested
    // again. The rules still decide whether anything appears.
    const auto levelChanged = [this](int) { TryShowAdByModule(Banner, AdPlacementType::DefaultPlacement); };
    AdvertisingNecessaryInfo& player = settings->AdvertisingInfo;
    player.Follow();
    connections += player.OnPersonalDataDeletingDetect.Subscribe([this] { HideBanner(); });
    connections += player.OnPurchasesListUpdate.Subscribe(hideUnwanted);
    connections += player.OnPlayerLevelUpdate.Subscribe(levelChanged);
    Initialize(adServices, std::move(done));
}

// --- placements

/// Returns the placements that configs can switch on and off. Without such a config, they are like all others.
std::vector<AdvertisingManager::Switch> AdvertisingManager::Switches() const {
    using namespace AdPlacementType;
    std::vector<Switch> switches;
    const auto warn = [](const char* configName) {
        CustomDebug::LogWarningFormat("Optional Interstitial Necessity Ab Test Data For {0} is not initialized.",
                                      configName);
    };
    if (!settings->ForPlacements) warn("Placements");
    if (!settings->ForGameState) warn("Game State");
    if (const auto& config = settings->ForPlacements)
        switches = {
            {NineChests, Rule::NineChestInterstitialAvailable, &config->isNeedShow9ChestInterstitial},
            {GalleryOpen, Rule::GalleryOpenInterstitialAvailable, &config->isNeedShowGalleryOpenInterstitials},
            {GalleryClose, Rule::GalleryCloseInterstitialAvailable, &config->isNeedShowGalleryCloseInterstitials},
            {SettingsOpen, Rule::SettingsOpenInterstitialAvailable, &config->isNeedShowSettingsOpenInterstitials},
            {SettingsClose, Rule::SettingsCloseInterstitialAvailable, &config->isNeedShowSettingsCloseInterstitials}};
    if (const auto& config = settings->ForGameState)
        switches.insert(
            switches.end(),
            {{Background, Rule::AfterBackgroundInterstitialAvailable, &config->isNeedShowInterstitialAfterBackground},
             {InGameRestart, Rule::InGameRestartInterstitialAvailable, &config->isNeedShowInGameRestartInterstitial},
             {BeforeResult, Rule::BeforeResultInterstitialAvailable, &config->isNeedShowInterstitialBeforeResult},
             {AfterResult, Rule::AfterResultInterstitialAvailable, &config->isNeedShowInterstitialAfterResult},
             {NextLevelSegment, Rule::InterstitialBetweenLevelSegmentsAvailable,
              &config->isNeedShowInterstitialAfterSegment}});
    return switches;
}

void AdvertisingManager::AddRules(const std::vector<Switch>& switches) {
    // Cheap or preparatory conditions get the low end of the priorities, and the search through
    // the loaded ads gets the high end.
    constexpr int checkedFirst = std::numeric_limits<int>::min(), checkedLast = std::numeric_limits<int>::max();
    // Wraps a condition that needs no argument into the form the rules expect. The condition is
    // evaluated at each check, not here, so later changes of level, purchases or configs take
    // effect.
    const auto add = [this](AdModule module, const char* name, std::function<bool()> isMet, int priority = 0) {
        rules.Add(
            AdAvailabilityParameter{module, name, [isMet = std::move(isMet)](auto&) { return isMet(); }, priority});
    };
    AdvertisingNecessaryInfo& player = settings->AdvertisingInfo;
    const InGameAdvertisingAbTestData& inGame = settings->InGame;

    // Rewarded videos get just the first two conditions. Subscriptions and purchases that remove
    // ads therefore don't block them.
    for (const AdModule module : {Interstitial, Banner, RewardedVideo}) {
        add(
            module, Rule::Default, [=, this] { return CanShow(module); }, checkedLast);
        add(module, Rule::PersonalDataNotDeleted, [&player] { return !player.IsPersonalDataDeleted(); });
        if (module == RewardedVideo) continue;
        add(
            module, Rule::NoActiveSubscription, [&player] { return !player.IsSubscriptionActive(); }, checkedFirst);
        add(
            module, Rule::NoActiveNoAds, [&player] { return !player.IsNoAdsActive(); }, checkedFirst);
        add(module, Rule::NoShowingSubscription, [this] { return !isSubscriptionShowing; });
    }
    // The comparison is strict: with a minimum of 5, level 5 gets no banner and level 6 does.
    // Capturing by reference is valid after this method returns, because `player` and `inGame` are
    // references to objects in the settings, not local objects.
    add(Banner, Rule::MinLevelForBannerShowing,
        [&] { return player.CurrentPlayerLevel() > inGame.minLevelForBannerShowing; });
    add(Interstitial, Rule::MinLevelForIntestitialShowing,
        [&] { return player.CurrentPlayerLevel() > inGame.minLevelForInterstitialShowing; });
    add(Interstitial, Rule::DelayBetweenInterstitials, [this] { return IsInterstitialDelayEnded(); });
    add(Interstitial, Rule::InactivityInterstitialAvailable, [&] { return inGame.isNeedShowInactivityInterstitial; });
    add(Interstitial, Rule::DelayBetweenInactivityInterstitials,
        [&, this] { return inactivity >= inGame.delayBetweenInactivityInterstitials; });

    // A condition that is always met: it resets the counter of the day before the other conditions are checked.
    const auto beginDay = [this] {
        if (IsNewCrossPromoDay() && crossPromosShown != 0) crossPromosShown = 0;
        return true;
    };
    // The order matters twice. The reset must precede the daily limit, or yesterday's count would
    // still block today's first ad. The test that the data exists must precede the two conditions
    // after it, because CrossPromo() throws without data.
    add(Interstitial, Rule::UpdateCrossPromoDailyData, beginDay, checkedFirst + 1);
    add(
        Interstitial, Rule::CrossPromoAbTestDataExist, [this] { return settings->CrossPromo.has_value(); },
        checkedFirst + 2);
    add(Interstitial, Rule::CrossPromoPresentationOffset, [this] { return IsCrossPromoTurn(); });
    add(Interstitial, Rule::CrossPromoDailyLimit,
        [this] { return crossPromosShown < CrossPromo().xPromoInterstitialMaxPerDay; });
    add(
        Interstitial, Rule::DefaultCrossPromoAvailability, [this] { return CanShow(Interstitial, true); }, checkedLast);

    // Copies the pointer, not the flag, so a config that changes later is respected at the next
    // check.
    for (const Switch& placementSwitch : switches)
        add(Interstitial, placementSwitch.condition, [isOn = placementSwitch.isOn] { return *isOn; });
    for (auto& condition : settings->AdAvailabilityParameters) rules.Add(condition);
}

void AdvertisingManager::AddPlacements(const std::vector<Switch>& switches) {
    using namespace AdPlacementType;
    const std::vector<std::string> commonConditions{Rule::NoActiveSubscription, Rule::NoActiveNoAds,
                                                    Rule::NoShowingSubscription, Rule::PersonalDataNotDeleted};
    auto bannerConditions = commonConditions;
    bannerConditions.insert(bannerConditions.end(), {Rule::MinLevelForBannerShowing, Rule::Default});
    rules.Add(
        {.PlacementModule = Banner, .PlacementName = DefaultPlacement, .AvailabilityParametersKeys = bannerConditions});
    rules.Add({.PlacementModule = RewardedVideo,
               .PlacementName = DefaultPlacement,
               .AvailabilityParametersKeys = {Rule::PersonalDataNotDeleted, Rule::Default}});
    rules.Add({.PlacementModule = Interstitial,
               .PlacementName = DefaultCrossPromoPlacement,
               .AvailabilityParametersKeys = {Rule::UpdateCrossPromoDailyData, Rule::CrossPromoAbTestDataExist,
                                              Rule::CrossPromoPresentationOffset, Rule::CrossPromoDailyLimit,
                                              Rule::DefaultCrossPromoAvailability}});
    // Rule::Default is left out of the common conditions because it looks just for ordinary ads.
    // The checker replaces it and also accepts a cross promotion that is due.
    rules.Add(
        {.PlacementModule = Interstitial,
         .PlacementName = DefaultPlacementWithoutTimeAndMinLevelLimit,
         .AvailabilityParametersKeys = commonConditions,
         .PlacementAvailabilityChecker = [this](auto&) { return IsCrossPromoAvailable() || CanShow(Interstitial); }});
    rules.Add({.PlacementModule = Interstitial,
               .PlacementName = DefaultPlacement,
               .ExistedPlacementName = DefaultPlacementWithoutTimeAndMinLevelLimit,
               .AvailabilityParametersKeys = {Rule::DelayBetweenInterstitials, Rule::MinLevelForIntestitialShowing}});
    // The nine chests placement refers to the variant without delay and minimum level. For
    // ordinary interstitials the delay applies to it all the same, since TryShowAdByModule() tests
    // it before looking at the placement.
    for (const Switch& placementSwitch : switches)
        rules.Add({.PlacementModule = Interstitial,
                   .PlacementName = placementSwitch.placement,
                   .ExistedPlacementName = placementSwitch.placement == std::string_view(NineChests)
                                               ? DefaultPlacementWithoutTimeAndMinLevelLimit
                                               : DefaultPlacement,
                   .AvailabilityParametersKeys = {placementSwitch.condition}});
    rules.Add({.PlacementModule = Interstitial,
               .PlacementName = Inactivity,
               .ExistedPlacementName = DefaultPlacement,
               .AvailabilityParametersKeys = {Rule::InactivityInterstitialAvailable,
                                              Rule::DelayBetweenInactivityInterstitials}});
    for (auto& placement : settings->AdvertisingPlacements) rules.Add(placement);
}

// While a full-screen ad is open, the rules are not evaluated at all. An unknown kind returns
// false without calling `callback`.
bool AdvertisingManager::IsAdModuleByPlacementAvailable(AdModule module, const std::string& placement,
                                                        const ObstacleCallback& callback) const {
    if (!IsKnown(module)) return false;
    const bool isAvailable = settings && !IsFullScreenAdShowing() && rules.IsAvailable(module, placement);
    if (callback) callback(module, placement, Obstacle(module));
    return isAvailable;
}

// The first match wins: offline with an ad open gives "NoInternet". A locked kind is reported as
// "NoAdAvailable", because CanShow() includes the locks. For banners, a missing ad is not reported
// as an obstacle.
std::string AdvertisingManager::Obstacle(AdModule module) const {
    if (!App().web.IsOnline()) return AdAvailabilityErrorType::NoInternet;
    if (IsFullScreenAdShowing()) return AdAvailabilityErrorType::AdIsShowing;
    return module == Banner || CanShow(module) ? "" : AdAvailabilityErrorType::NoAdAvailable;
}

// Takes the first match in the order of the available services, so that order decides between
// several loaded ads. The cast relies on InitializeService() passing nothing but ad services to
// Initialize().
AdUnit* AdvertisingManager::FindLoadedAd(AdModule module, bool isCrossPromotion) const {
    for (auto* available : AvailableServices()) {
        auto& service = static_cast<AdService&>(*available);
        AdUnit* unit = service.Settings.IsCrossPromotion == isCrossPromotion ? service.Unit(module) : nullptr;
        if (unit && unit->IsAvailable()) return unit;
    }
    return nullptr;
}

// UnlockAd() can leave an empty list behind, so an empty list counts as unlocked, just like a
// missing entry.
bool AdvertisingManager::CanShow(AdModule module, bool isCrossPromotion) const {
    const auto reasons = locks.find(module);
    return !IsFullScreenAdShowing() && (reasons == locks.end() || reasons->second.empty()) &&
           FindLoadedAd(module, isCrossPromotion);
}

// Before the first full-screen ad has closed there is nothing to wait for. Rewarded videos and
// cross promotions start the delay as well: with a delay of 60, a video closed at second 100 holds
// back ordinary interstitials until second 160.
bool AdvertisingManager::IsInterstitialDelayEnded() const {
    return !lastClosedTime ||
           App().clock.RealSinceStart() - *lastClosedTime >= settings->InGame.delayBetweenInterstitials;
}

// A conditional expression with a throw on one side keeps the reference of the other side, so the
// result refers to the settings and not to a temporary copy.
const CrossPromoAdvertisingAbTestData& AdvertisingManager::CrossPromo() const {
    return settings->CrossPromo ? *settings->CrossPromo
                                : throw std::logic_error("Empty value for advertisingAbTestData.");
}

// Works with the number that the next interstitial would have. With a first number of 3 and an
// interval of 2, the third, fifth and seventh are cross promotions: after 4 shown, 4 + 1 - 3 = 2,
// and 2 % 2 is 0. An interval of 0 leaves just the first one, and testing it beforehand avoids a
// division by zero.
bool AdvertisingManager::IsCrossPromoTurn() const {
    const int shownSinceFirst = interstitialsShown + 1 - CrossPromo().xPromoFirstInterstitialShowNumber;
    const int interval = CrossPromo().xPromoIntersititalPresentationOffset;
    return shownSinceFirst == 0 || (shownSinceFirst > 0 && interval > 0 && shownSinceFirst % interval == 0);
}

bool AdvertisingManager::IsCrossPromoAvailable() const {
    return rules.IsAvailable(Interstitial, AdPlacementType::DefaultCrossPromoPlacement);
}

// The stored start is -1 until the first cross promotion, which makes the very first check a new
// day. Exactly 86400 seconds after the start still belong to the old day.
bool AdvertisingManager::IsNewCrossPromoDay() const { return UnixNow() - crossPromoDayStart > SecondsOfDay; }

RewardedVideoPlacementSettings AdvertisingManager::GetPlacementSettings(const std::string& placement) const {
    if (!settings)
        throw std::logic_error("Empty value for advertisingNecessaryInfo. You should call Initialize before use them.");
    const auto& rewards = settings->RewardsSettings;
    const auto found = std::ranges::find(rewards, placement, &RvPlacementAbTestData::PlacementName);
    if (found == rewards.end()) throw std::invalid_argument("Placement " + placement + " is not valid");
    const int level = settings->AdvertisingInfo.CurrentPlayerLevel();
    // Checked before ForLevel(), so that a level which is not known yet doesn't select a reward.
    if (level <= 0) throw std::invalid_argument("Not valid level for " + placement);
    return found->RvSettings.ForLevel(level);
}

// --- showing ads

void AdvertisingManager::TryShowAdByModule(AdModule module, const std::string& placement, Done done) {
    if (module == Banner) {
        // Remembered even if no banner can be shown now. A later UpdateBanner(), for example after
        // a full-screen ad has closed, can then still show it.
        wantedBanner = placement;
        UpdateBanner();
    }
    // A cross promotion that is due takes the place of the ordinary ad and skips the delay check
    // below. The conditions of the placement itself still apply, and those of the default
    // placement include the delay. If it can't be shown, there is no fallback to an ordinary ad.
    const bool isCrossPromo = module == Interstitial && IsCrossPromoAvailable();
    if (module == Interstitial && !isCrossPromo && !IsInterstitialDelayEnded())
        return done(NotAvailable); // this delay counts for all placements
    const bool isAvailable = IsAdModuleByPlacementAvailable(module, placement);
    if (isCrossPromo) return isAvailable ? ShowCrossPromo(placement, std::move(done)) : done(NotAvailable);
    ReportIfBlocked(module, placement);
    if (!isAvailable) return done(App().web.IsOnline() ? NotAvailable : NoInternet);
    // UpdateBanner() above has already done the work, so this just reports the outcome.
    if (module == Banner) return done(IsBannerShowing() ? Success : NotAvailable);
    if (AdUnit* unit = FindLoadedAd(module)) {
        reports.ReportAvailable(*unit, placement);
        return Show(*unit, placement, std::move(done));
    }
    ReportMissed(module, placement, // the placement has no condition for this
                 Base::Format("{0}_{1}", AdAvailabilityErrorType::NoAdAvailable, reports.LastError(module)));
    done(NotAvailable);
}

void AdvertisingManager::ShowCrossPromo(const std::string& placement, Done done) {
    // Looked up before the counters are touched, so a missing ad uses up nothing of the daily
    // limit.
    AdUnit* const unit = FindLoadedAd(Interstitial, true);
    if (!unit) return done(NotAvailable);
    if (IsNewCrossPromoDay()) {
        crossPromosShown = 0;
        crossPromoDayStart = UnixNow();
    }
    // Counted before the library confirms anything; an ad that then fails to show still counts
    // towards the limit.
    crossPromosShown = crossPromosShown + 1;
    Show(*unit, placement, std::move(done));
}

void AdvertisingManager::Show(AdUnit& unit, const std::string& placement, Done done) {
    // The state must be set before the unit is asked to show, because Close() recognises the
    // current ad by it if an event arrives immediately. It also makes UpdateBanner() hide the
    // banner, while the wanted placement is kept for its return. Callers must make sure that no
    // other full-screen ad is open, as its callback would be overwritten.
    fullScreenAd = {&unit, placement, std::move(done)};
    UpdateBanner();
    unit.Show(placement);
}

/// Reports an ad that is blocked although the conditions of the placement are met. Does not prevent the ad: one that
/// was loaded earlier is shown even without a network.
void AdvertisingManager::ReportIfBlocked(AdModule module, const std::string& placement) {
    const std::string reason = Obstacle(module);
    if (reason.empty() || module == Banner || !rules.IsAvailableByConfig(module, placement)) return;
    const std::string& error = reports.LastError(module);
    // With the reason "NoInternet" and a last error "E", the text ends in "NoInternet_E"; without
    // an error it ends in "NoInternet".
    ReportMissed(module, placement, AdAvailabilityErrorType::BlockedBy + reason + (error.empty() ? "" : "_" + error));
}

void AdvertisingManager::ReportMissed(AdModule module, const std::string& placement, std::string error) {
    const AdUnit* reportedUnit = nullptr; // the first unit with an ad, else the last one
    for (auto* available : AvailableServices()) {
        auto& service = static_cast<AdService&>(*available);
        const AdUnit* unit = service.Settings.IsCrossPromotion ? nullptr : service.Unit(module);
        if (unit) reportedUnit = unit;
        if (unit && unit->IsAvailable()) break;
    }
    // Without an ordinary service that has a unit of this kind, nothing is reported.
    if (reportedUnit) reports.ReportMissed(*reportedUnit, placement, std::move(error));
}

void AdvertisingManager::HideBanner() {
    wantedBanner.clear();
    UpdateBanner();
}

void AdvertisingManager::TryHideAdByModule(AdModule module, Done done) {
    if (module == Banner) {
        HideBanner();
        return done(Success);
    }
    if (!IsKnown(module)) return;
    // An open ad of another kind is left alone.
    if (fullScreenAd.unit && fullScreenAd.unit->Module == module) GiveUpFullScreenAd();
    // Called before the exception, so the game gets its answer although this method doesn't return
    // normally.
    done(Error);
    throw std::logic_error(module == RewardedVideo ? "HideRewardedVideo method for IRewardedVideo not implemented"
                                                   : "HideInterstitial method for IInterstitial not implemented");
}

// Imitates the event of the library, so that sound, delay, reports and callbacks take their usual
// path. If the library reports the closing after all, Close() finds that the ad is no longer
// current and doesn't call the game's callback again.
void AdvertisingManager::GiveUpFullScreenAd() {
    if (fullScreenAd.unit) OnAdEvent(*fullScreenAd.unit, {.kind = AdUnit::Event::Hidden, .result = Error});
}

// Compares what should be visible with what is, and acts just on a difference, so it can be called
// after any change. A request for another placement while a banner is visible changes the reported
// name, not the banner.
void AdvertisingManager::UpdateBanner() {
    const bool mayShow = !wantedBanner.empty() && IsAdModuleByPlacementAvailable(Banner, wantedBanner);
    if (mayShow) banner.placement = wantedBanner; // for clicks that are reported later
    if (mayShow == (banner.unit != nullptr)) return;
    // Cleared before the call, so that an event raised during hiding already finds no current
    // banner.
    if (!mayShow) return std::exchange(banner.unit, nullptr)->HideBanner();
    // The unit may be null here. The banner then counts as not showing, and the next successful
    // response of a banner tries again.
    banner = {FindLoadedAd(Banner), wantedBanner, {}};
    if (banner.unit) banner.unit->Show(wantedBanner);
}

// Reasons are stacked, duplicates included. A visible banner is hidden at once, but a full-screen
// ad that is already open stays.
void AdvertisingManager::LockAd(AdModule module, const std::string& reason) {
    locks[module].push_back(reason);
    if (module == Banner) UpdateBanner();
}

void AdvertisingManager::UnlockAd(AdModule module, const std::string& reason) {
    auto& reasons = locks[module];
    // Removes one occurrence: after two locks with the same reason, one unlock leaves the kind
    // locked. An unknown reason is ignored.
    if (const auto found = std::ranges::find(reasons, reason); found != reasons.end()) reasons.erase(found);
    if (module == Banner) UpdateBanner();
}

AdLock::AdLock(AdModule module, std::string reason) : module(module), reason(std::move(reason)) {
    // The parameter has been moved from by now, so `this->` is needed to reach the member that
    // holds the text.
    if (auto* ads = Services::AdvertisingManager()) ads->LockAd(module, this->reason);
}

AdLock::~AdLock() {
    // Looked up again instead of being stored, because the manager may be gone by the time the
    // lock ends.
    if (auto* ads = Services::AdvertisingManager()) ads->UnlockAd(module, reason);
}

void AdvertisingManager::SetSubscriptionShowing(bool isShowing) {
    // A flag, not a counter: two calls with true are ended by a single call with false. Repeated
    // values don't reach the networks.
    if (std::exchange(isSubscriptionShowing, isShowing) == isShowing) return;
    if (settings)
        for (auto& service : settings->AdServices)
            if (service->Settings.IsCrossPromotion) service->Network->SetSubscriptionShowing(isShowing);
    UpdateBanner();
}

void AdvertisingManager::CreateInactivityTimer(std::function<bool()> checkCondition) {
    watchingInactivity.Start(
        [this, checkCondition = std::move(checkCondition)] { return WatchInactivity(checkCondition); });
}

// Takes the condition by value, because a coroutine keeps its parameters in its own frame. A
// reference could dangle after the first wait.
Engine::Routine AdvertisingManager::WatchInactivity(std::function<bool()> checkCondition) {
    // Longest time without input so far, in seconds. It is never reset, so the next signal and the next ad come only
    // when the player is idle for even longer.
    float lastInvokeTime = 0;
    for (;;) {
        co_await Engine::NextFrame();
        if (App().input.IsHeld())
            inactivity = 0;
        else if (!checkCondition || checkCondition())
            inactivity += App().clock.Delta();
        // With signals at 1.3 seconds, the next one comes at 2.3 or later, so signals are at least
        // one second of idle time apart.
        if (inactivity < lastInvokeTime + 1) continue;
        lastInvokeTime = inactivity;
        OnUpdateInactivityTimer.Raise();
        // Needed although TryShowAdByModule() checks again: a refused request would call the
        // callback below, which resets the time. With a delay of 30 seconds, the signal at second
        // 1 would already start the count anew.
        if (!IsAdModuleByPlacementAvailable(Interstitial, AdPlacementType::Inactivity)) continue;
        TryShowAdByModule(Interstitial, AdPlacementType::Inactivity, Done([this](auto) { inactivity = 0; }, Error));
    }
}

// --- events of the services

void AdvertisingManager::OnAdEvent(AdUnit& unit, const AdUnit::Event& event) {
    // Uses the placement stored with the ad, which survives its closing, so late clicks and
    // payments are still assigned to it.
    reports.ReportEvent(unit, event, (unit.Module == Banner ? banner : fullScreenAd).placement);
    const AdModule module = unit.Module;
    switch (event.kind) {
    case AdUnit::Event::Responded:
        if (module == Banner && event.result == Success) UpdateBanner(); // if a placement waits for a banner
        OnAdRespond.Raise(module, event.result);
        if (module == Banner && event.result == Success) TryShowAdByModule(Banner, AdPlacementType::DefaultPlacement);
        return;
    case AdUnit::Event::Shown:
        // A failed ad is neither counted nor does it start the delay, and the sound was not muted
        // for it. The game's callback runs before OnAdShow is raised.
        if (event.result != Success)
            Close(unit, event.result);
        else if (module != Banner) {
            // Includes cross promotions, because IsCrossPromoTurn() counts through both kinds.
            if (module == Interstitial) ++interstitialsShown;
            EventDispatcher::Dispatch(ChangeSoundStateEvent{true, MuteReason});
        }
        return OnAdShow.Raise(module, event.result);
    case AdUnit::Event::Hidden:
        if (module == Banner) {
            // The wanted placement is kept. If UpdateBanner() hid the banner itself, the unit is
            // already cleared, or a newer one that must not be touched.
            if (banner.unit == &unit) banner.unit = nullptr; // hidden by its library; allows the next one
            return OnAdHide.Raise(module, event.result);
        }
        // Set before the callbacks run, so that an interstitial requested from one of them is
        // already subject to the delay.
        lastClosedTime = App().clock.RealSinceStart();
        EventDispatcher::Dispatch(ChangeSoundStateEvent{false, MuteReason});
        return Close(unit, event.result, [&] { OnAdHide.Raise(module, event.result); });
    case AdUnit::Event::Clicked: return OnAdClick.Raise(module);
    case AdUnit::Event::Requested:
    case AdUnit::Event::Expired:
    case AdUnit::Event::Paid: return;
    }
}

/// Resets the state before calling anyone, because a callback may show the next ad.
void AdvertisingManager::Close(const AdUnit& unit, AdActionResultType result, const std::function<void()>& notify) {
    Showing& showing = unit.Module == Banner ? banner : fullScreenAd;
    // A repeated closing of the same ad, or one of an ad that was given up, informs the listeners
    // but leaves the state of a newer ad untouched.
    if (showing.unit != &unit) { // the game has gone on already, after a reward
        if (notify) notify();
        return;
    }
    showing.unit = nullptr;
    // Moved into a local variable, because a listener or the callback itself may show the next ad,
    // which overwrites the stored one. The banner is restored first, so it may already be visible
    // when the game is called.
    Done done = std::move(showing.done);
    UpdateBanner();
    if (notify) notify();
    done(result);
}

} // namespace Modules::General
