/*
 * Runs the advertising manager against simulated networks and checks what players, the game and
 * analytics get to see. A test first changes the fixture's settings, then calls Start(), which
 * builds the services and waits until the first ads have had time to load. After that it requests
 * ads, lets frames pass, closes the ad through the network and takes the result. Since
 * TakeResult() demands exactly one result, each request must be answered before the next is
 * checked. Timings follow from the fixture's network: 1 second to load, 3 until an ad can be
 * closed and 10 for a whole film.
 */
#include "tests/sdk/ads/Ads.h"

#include "base/DateTime.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/ads/LocalAdNetwork.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/store/Store.h"
#include "tests/TestApplication.h"

using namespace Modules::General;
using enum AdModule;
using enum AdActionResultType;

namespace {

TEST_F(Ads, RewardedVideoReportsItsResult) {
    Start();
    RequestAd(RewardedVideo);
    EXPECT_TRUE(results.empty());
    EXPECT_EQ(mutes, 1);
    // The refusal comes at once and joins no queue, so the single result taken next belongs to
    // this request, while the film's own result is still pending.
    RequestAd(Interstitial, AdPlacementType::DefaultPlacement);
    EXPECT_EQ(TakeResult(), NotAvailable) << "no second ad may be shown over the first";
    EXPECT_EQ(SentParameter("max_interstitial_availability_check", "error_description"), "BlockedBy_AdIsShowing");
    Wait(10);
    EXPECT_EQ(SentParameter("ad_impression", "value"), "0.01");
    EXPECT_EQ(SentParameter("ad_impression", "placement"), "shop");
    network->Close();
    EXPECT_EQ(TakeResult(), Success);
    EXPECT_EQ(mutes, 0);

    RequestAd(RewardedVideo);
    // The film just shown is used up and loading the next takes 1 second, but no frame has run
    // since the close.
    EXPECT_EQ(TakeResult(), NotAvailable) << "a film must not be available before it is loaded";
    Wait(1.5);
    RequestAd(RewardedVideo);
    // After 4 seconds the film can be closed, as 3 have passed, but it has not run its 10, so the
    // result is Skip.
    Wait(4);
    network->Close();
    EXPECT_EQ(TakeResult(), Skip);
    // The refused request in between does not count, so this is the second film.
    EXPECT_EQ(SentParameter("max_video_show", "ad_counter"), "2");

    network->ShowError = "black screen";
    Wait(1.5);
    RequestAd(RewardedVideo);
    EXPECT_EQ(TakeResult(), Error);
    EXPECT_EQ(SentParameter("max_video_show", "error_description"), "black screen Info: simulated");
    EXPECT_FALSE(ads->IsFullScreenAdShowing());
    app.web.SetReachability(Engine::Reachability::None);
    RequestAd(RewardedVideo);
    // No time has passed since the failed show, so no new film is ready and the missing connection
    // is the reason given. A film that is already loaded would still be shown offline.
    EXPECT_EQ(TakeResult(), NoInternet);
}

/// Part of the game below an ad. Counts the frames in which it sees a touch or the Escape key.
struct InputCounter final : Engine::Component {
    int frames = 0;
    void Update() override {
        const Engine::Input& input = Engine::App().input;
        // Adds at most 1 per frame, even if a touch and the key coincide.
        frames += input.IsHeld() || input.WentDown(Engine::Key::Escape);
    }
};

TEST_F(Ads, BlockTouchesAndTheBackButtonOfTheGame) {
    Start();
    auto& game = app.scenes.Add("game").Add<InputCounter>();
    // Each step is followed by one frame of 0.25 seconds, so that components can see the key go
    // down and then up.
    const auto goBack = [this] {
        app.input.PressKey(Engine::Key::Escape);
        Wait(0.25);
        app.input.ReleaseKey(Engine::Key::Escape);
        Wait(0.25);
    };
    RequestAd(RewardedVideo);
    app.input.PressMouse();
    // The touch is held for all 40 frames of the film, and the Escape key that follows closes the
    // ad. The game must notice neither, so its count stays at 0 until the second goBack(), when no
    // ad is left.
    Wait(10);
    app.input.ReleaseMouse();
    goBack();
    EXPECT_EQ(TakeResult(), Success);
    EXPECT_EQ(game.frames, 0);
    goBack();
    EXPECT_EQ(game.frames, 1);
}

/// Ad network of a phone, whose news the test sends through `film` and `banner`.
struct PhoneNetwork final : IAdNetwork {
    // The callbacks of the latest Show() for each kind of ad. Calling onEvent on them plays the
    // part of the phone.
    ShowCallbacks film, banner;
    int loads = 0;
    void Start(const std::string&, const Player&, std::function<void()> onReady) override { onReady(); }
    void SetConsent(bool) override {}
    std::string CountryCode() const override { return "US"; }
    // Answers within the call, so an ad is ready as soon as it is requested and these tests need
    // no waiting between films.
    void Load(AdModule, const std::string&, std::function<void(const LoadResult&)> done) override {
        ++loads;
        done({});
    }
    void Show(AdModule module, const std::string&, const std::string&, ShowCallbacks callbacks) override {
        (module == Banner ? banner : film) = callbacks;
        // Reported before Show() returns, so callers must be ready for events while they are still
        // inside the call.
        callbacks.onEvent(ShowEvent::Displayed, {});
    }
    void SetBannerStyle(const BannerStyle&) override {}
    // Raises no event, so a banner has to count as hidden without any news from the network.
    void HideBanner() override {}
};

TEST_F(Ads, RewardsCanArriveBeforeTheAdCloses) {
    auto phoneNetwork = std::make_unique<PhoneNetwork>();
    // Taken before the pointer is moved into the service. The object itself stays where it is, so
    // the reference remains valid.
    PhoneNetwork& phone = *phoneNetwork;
    const AdServiceSettings adSettings{.SdkKey = "key", .BannerId = "banner", .RewardedId = "film"};
    // Replacing the list drops the service that owns the fixture's `network`, so this test must
    // use `phone` instead.
    settings.AdServices = {std::make_shared<AdService>(adSettings, std::move(phoneNetwork))};
    Start();
    EXPECT_EQ(ads->GetService<PhoneNetwork>(), &phone);
    EXPECT_EQ(ads->GetService<LocalAdNetwork>(), nullptr);
    RequestAd(RewardedVideo);
    phone.film.onEvent(IAdNetwork::ShowEvent::Rewarded, {});
    EXPECT_EQ(TakeResult(), Success) << "the reward must not wait until the film closes";
    RequestAd(RewardedVideo);
    EXPECT_EQ(TakeResult(), NotAvailable) << "no second film may be shown over the first";
    // Hidden ends the film, which until now has blocked the second request. The result was already
    // given with Rewarded, so nothing may be added here.
    phone.film.onEvent(IAdNetwork::ShowEvent::Hidden, {});
    EXPECT_TRUE(results.empty()) << "each film must have only one result";

    ASSERT_TRUE(ads->IsBannerShowing());
    const int loads = std::exchange(phone.loads, 0);
    EXPECT_GT(loads, 0);
    // Forgets the callbacks of the first banner, so that a set onEvent further down proves that
    // Show() was called again.
    phone.banner = {};
    settings.AdServices[0]->Unit(Banner)->HideBanner();
    EXPECT_FALSE(ads->IsBannerShowing());
    // As the phone loads within the call, the new banner is already on show when Load() returns.
    settings.AdServices[0]->Unit(Banner)->Load();
    EXPECT_TRUE(ads->IsBannerShowing() && phone.banner.onEvent) << "a loaded banner must replace the hidden one";
    ads->TryHideAdByModule(Banner);
    EXPECT_FALSE(ads->IsBannerShowing());
    RequestAd(RewardedVideo); // the network never reports that it has closed
    // A film cannot be hidden like a banner. The call throws, yet it must still answer the waiting
    // request, end the show and give the game its sound back.
    EXPECT_THROW(ads->TryHideAdByModule(RewardedVideo), std::logic_error);
    EXPECT_EQ(TakeResult(), Error);
    EXPECT_FALSE(ads->IsFullScreenAdShowing());
    EXPECT_EQ(mutes, 0);
}

TEST_F(Ads, InterstitialsHaveMinimumIntervals) {
    // Start() sets level 5, which is still too low: interstitials begin above this number, at
    // level 6.
    settings.InGame.minLevelForInterstitialShowing = 5;
    settings.ForGameState.emplace().isNeedShowInterstitialAfterBackground = false;
    Start();
    RequestAd(Interstitial);
    EXPECT_EQ(TakeResult(), NotAvailable) << "below the minimum level there must be no interstitials";
    Services::StatisticsManager()->SetCurrentLevelNumber(6);
    RequestAd(Interstitial, AdPlacementType::Background);
    EXPECT_EQ(TakeResult(), NotAvailable)
        << "after the background there must be no interstitial, as they are switched off";
    RequestAd(Interstitial);
    Wait(4);
    network->Close();
    EXPECT_EQ(TakeResult(), Skip) << "an ad that is closed before its end must count as skipped";
    // 28 seconds after the close is too early, even for the placement without a time limit, and
    // the 2 seconds added below make it enough. Loading takes 1 second, so it is not what holds
    // the ad back.
    Wait(28);
    for (const char* placement : {"shop", AdPlacementType::DefaultPlacementWithoutTimeAndMinLevelLimit}) {
        RequestAd(Interstitial, placement);
        EXPECT_EQ(TakeResult(), NotAvailable);
    }
    Wait(2);
    // Locks are counted, even under the same name: after two locks and one unlock the ad is still
    // locked.
    ads->LockAd(Interstitial, "guide");
    ads->LockAd(Interstitial, "guide");
    ads->UnlockAd(Interstitial, "guide");
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    ads->UnlockAd(Interstitial, "guide");
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    ads->SetSubscriptionShowing(true);
    // A subscription offer holds back interstitials but not films, which players ask for
    // themselves.
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    ads->SetSubscriptionShowing(false);

    int seconds = 0;
    const auto ticking = ads->OnUpdateInactivityTimer.Subscribe([&] { ++seconds; });
    ads->CreateInactivityTimer();
    Wait(30);
    EXPECT_EQ(seconds, 30);
    ads->ResetInactivityTimer();
    // The timer starts again from zero and reaches 30, which is no more than what was reported, so
    // no signal is raised. The next 28 seconds report 31 to 58.
    Wait(30);
    EXPECT_EQ(seconds, 30) << "after a reset, the seconds already reported must not be reported again";
    Wait(28);
    EXPECT_EQ(seconds, 58) << "seconds must be reported again as soon as there are more than before the reset";
    EXPECT_FLOAT_EQ(ads->InactivityTime(), 58);
    EXPECT_FALSE(network->IsShowing());
    // Brings the inactivity from 58 to 61 seconds, past the point at which an ad appears without a
    // request.
    Wait(3);
    EXPECT_TRUE(network->IsShowing()) << "an inactive player must be shown an ad";
}

TEST_F(Ads, GameStandsStillBehindTheAdAfterAReturn) {
    Start();
    // Leaving the game and coming back brings up an ad without any request.
    app.Pause();
    app.Resume();
    Wait(0.5);
    ASSERT_TRUE(network->IsShowing());
    const double time = app.clock.Now();
    Wait(4);
    EXPECT_EQ(app.clock.Now(), time);
    EXPECT_EQ(app.clock.UnscaledDelta(), 0) << "crafts must stand still, too";
    EXPECT_EQ(app.clock.SteadyDelta(), 0) << "unscaled animations must stand still, too";
    const auto* closeButton = app.scenes.FindObject("LocalAd")->FindDescendant("Close");
    ASSERT_TRUE(closeButton->IsActive()) << "the ad must count its own time";
    closeButton->Get<Engine::Button>()->Press();
    Wait(2);
    EXPECT_DOUBLE_EQ(app.clock.Now(), time + 2);
    RequestAd(RewardedVideo); // the game waits for this ad
    Wait(1);
    // Unlike the ad after a return, a requested ad does not stop the clock: the 2 seconds from
    // before and this 1 make 3.
    EXPECT_DOUBLE_EQ(app.clock.Now(), time + 3);
}

TEST_F(Ads, AreNotShownToPayingPlayers) {
    bool hasPaid = false, isDeleted = false;
    // The flags are captured by reference, so the test can change the answers after Start().
    settings.AdvertisingInfo.IsNoAdsActive = [&] { return hasPaid; };
    settings.AdvertisingInfo.IsPersonalDataDeleted = [&] { return isDeleted; };
    // Clearing the list destroys the service with the old `network`, so the pointer has to be set
    // again. The new service also has a banner, which the fixture's lacks.
    settings.AdServices.clear();
    network = &AddService({.SdkKey = "key", .BannerId = "banner", .InterstitialId = "inter", .RewardedId = "film"});
    Start();
    const auto isBannerVisible = [this] { return app.scenes.FindObject("LocalBanner") != nullptr; };
    EXPECT_TRUE(isBannerVisible()) << "a banner must be shown as soon as it is loaded";
    RequestAd(RewardedVideo);
    // A frame of no length lets the banner disappear or return without moving any timer.
    app.RunFrame(0);
    EXPECT_FALSE(isBannerVisible());
    network->Close();
    app.RunFrame(0);
    EXPECT_TRUE(isBannerVisible());
    std::string signals;
    auto& info = settings.AdvertisingInfo;
    Base::Connections connections;
    connections += info.OnPurchasesListUpdate.Subscribe([&] { signals += "purchases "; });
    connections += info.OnPersonalDataDeletingDetect.Subscribe([&] { signals += "deletion "; });
    connections += info.OnPlayerLevelUpdate.Subscribe([&](int level) { signals += std::to_string(level); });
    // Set before the events are sent, so that whoever reacts to them already finds the new answer.
    hasPaid = true;
    EventDispatcher::Dispatch(PurchasesListUpdated{});
    EventDispatcher::Dispatch(PrivacyPersonalDataDeletingDetected{});
    Services::GetRequiredService<StatisticsManager>().SetCurrentLevelNumber(77);
    EXPECT_EQ(signals, "purchases deletion 77");
    app.RunFrame(0);
    EXPECT_FALSE(isBannerVisible());
    // Longer than the pause between interstitials, so that the purchase, not the pause, is what
    // holds them back. Films remain available until the personal data is deleted.
    Wait(40);
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    isDeleted = true;
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
}

TEST_F(Ads, RequestsWithoutAdServicesAreAnsweredImmediately) {
    settings.AdServices.clear();
    Start();
    RequestAd(RewardedVideo);
    // Nothing can load or show an ad, yet the request must still get its one result within the
    // call.
    EXPECT_EQ(TakeResult(), NotAvailable);
}

TEST_F(Ads, NetworkReceivesTheConsentOfThePlayer) {
    Start();
    // Both values are tried, so that a default cannot pass for a consent that was handed over.
    for (const bool isGiven : {true, false}) {
        settings.AdServices[0]->SetUserConsent(isGiven);
        EXPECT_EQ(network->CurrentPlayer.hasConsent, isGiven);
    }
}

TEST_F(Ads, NextAdCanBeRequestedWhenOneIsHidden) {
    Start();
    std::vector<bool> isNextAdPossible;
    // Looks at the state from within the signal: the show must already be over when listeners hear
    // of it, so that they can request the next ad at once. The single entry also proves that the
    // signal comes once.
    const auto connection =
        ads->OnAdHide.Subscribe([&](auto...) { isNextAdPossible.push_back(!ads->IsFullScreenAdShowing()); });
    RequestAd(RewardedVideo);
    network->Close();
    EXPECT_EQ(isNextAdPossible, std::vector{true});
}

TEST_F(Ads, CrossPromotionReplacesSomeInterstitials) {
    // Without a pause, interstitials can follow each other as fast as they load.
    settings.InGame.delayBetweenInterstitials = 0;
    settings.CrossPromo = {.xPromoFirstInterstitialShowNumber = 2,
                           .xPromoIntersititalPresentationOffset = 2,
                           .xPromoInterstitialMaxPerDay = 2};
    LocalAdNetwork& crossPromotion =
        AddService({.Name = "crosspromo", .SdkKey = "key", .InterstitialId = "own", .IsCrossPromotion = true});
    Start();
    // Shows ads. Returns an "o" for each ad of our own, and an "x" for each of the network.
    const auto showAds = [&](int count) {
        std::string shown;
        for (; count > 0; --count) {
            RequestAd(Interstitial);
            shown += crossPromotion.IsShowing() ? 'o' : network->IsShowing() ? 'x' : '-';
            crossPromotion.Close();
            network->Close();
            // Gives both networks time to load the next ad, which takes 1 second. Otherwise the
            // next round would show "-".
            Wait(1.5);
        }
        results.clear();
        return shown;
    };
    // Own ads start with show 2 and return every 2 shows, so they take shows 2 and 4. Show 6 would
    // be next, but the daily limit of 2 is reached.
    EXPECT_EQ(showAds(7), "xoxoxxx");
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(1.01)).Ticks());
    // The new day resets the limit but not the count of shows: these are shows 8, 9 and 10, and
    // the even ones are our own.
    EXPECT_EQ(showAds(3), "oxo");
    EXPECT_EQ(SentParameter("crosspromo_interstitial_show", "status"), "nothing")
        << "ads of our own must not be reported, because other services do that";
}

TEST_F(Ads, FailedLoadsAreRetriedWithGrowingPauses) {
    // Set before Start(), so that even the first attempt fails. It ends before the counting below
    // begins, which therefore covers retries alone.
    network->LoadError = "no fill";
    Start();
    int requestCount = 0;
    std::string filledBy;
    const auto connection = settings.AdServices[0]->EventRaised.Subscribe([&](AdUnit& unit, auto& event) {
        // Interstitials are retried by the same service and would otherwise be counted, too.
        requestCount += unit.Module == RewardedVideo && event.kind == event.Requested;
        if (event.kind == event.Responded) filledBy = event.networkName;
    });
    RequestAd(Interstitial);
    EXPECT_EQ(TakeResult(), NotAvailable);
    EXPECT_EQ(SentParameter("max_interstitial_availability_check", "error_description"),
              "BlockedBy_NoAdAvailable_no fill Info: simulated");
    Wait(2 + 4 + 8 + 16 + 32 + 64 + 64 + 8); // 7 pauses, and a second for each attempt to load
    EXPECT_EQ(requestCount, 7);
    network->LoadError.clear();
    // The pause has stopped growing at 64 seconds. With 1 second to load, 66 are enough for the
    // next attempt to succeed.
    Wait(66);
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    EXPECT_EQ(filledBy, "local");
}

TEST_F(Ads, ExpiredAdsAreReplaced) {
    Start();
    // With the 1.5 seconds in Start() this makes 10 since loading began. The film was ready after
    // 1, so it is 9 seconds old, reported as 9000 milliseconds.
    Wait(8.5);
    network->Expired.Raise(RewardedVideo);
    EXPECT_EQ(SentParameter("max_video_expire", "unit_id"), "film");
    EXPECT_EQ(SentParameter("max_video_expire", "delay"), "9000");
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    Wait(1.5);
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
}

TEST_F(Ads, LoadedAdIsShownWithoutANetworkAndReported) {
    Start();
    std::string reasons;
    const auto addReason = [&] {
        ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop",
                                            [&](auto, auto&, auto& error) { reasons += error + ";"; });
    };
    // The first check finds no error and adds just ";". The second names the missing connection,
    // although the request after it still shows the loaded film.
    addReason();
    app.web.SetReachability(Engine::Reachability::None);
    addReason();
    EXPECT_EQ(reasons, ";NoInternet;");
    RequestAd(RewardedVideo);
    EXPECT_TRUE(network->IsShowing());
    std::vector<std::string> errors;
    for (auto& event : analyticsService->events)
        if (event.name == "max_video_availability_check") errors.push_back(event.parameters["error_description"]);
    EXPECT_EQ(errors, (std::vector<std::string>{"BlockedBy_NoInternet", ""}));
}

/// Settings may replace the usual placements, and with them the conditions that hold ads back.
TEST_F(Ads, PlacementsWithoutDefaultConditionsNeedALoadedAd) {
    EXPECT_THROW(AdvertisingManager().GetPlacementSettings("shop"), std::logic_error);
    AdvertisingManagerSettings ambiguous;
    // Two entries for one placement would leave open which of them applies, so initialization must
    // refuse them.
    ambiguous.RewardsSettings = {{"shop", {}}, {"shop", {}}};
    ServiceContainer container;
    container.AddSingletonService<AdvertisingManagerSettings>(ambiguous);
    EXPECT_THROW(AdvertisingManager().InitializeService(container, {}), std::invalid_argument);
    settings.InGame.delayBetweenInterstitials = 0;
    settings.AdvertisingPlacements = {{Interstitial, AdPlacementType::DefaultCrossPromoPlacement, "", {}, {}},
                                      {Interstitial, "daily", "", {"CrossPromoDailyLimit"}, {}},
                                      {Banner, "always", "", {}, {}}};
    Start();
    RequestAd(Interstitial);
    EXPECT_EQ(TakeResult(), NotAvailable);
    // A refused request must not count as a show.
    EXPECT_EQ(CustomPrefs::Get<int>("interstitialTimesShown"), 0);
    EXPECT_THROW(ads->IsAdModuleByPlacementAvailable(Interstitial, "daily"), std::logic_error);
    RequestAd(Banner, "always");
    // This placement has no conditions at all, but the fixture's service has no banner to show.
    EXPECT_EQ(TakeResult(), NotAvailable);
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(None, "shop"));
}

TEST_F(Ads, PlacementsHaveTheirOwnConditions) {
    bool isOpen = false;
    // "Open" is registered here and used by name in the placement below. It is evaluated anew with
    // each check, so changing isOpen takes effect at once.
    settings.AdAvailabilityParameters.push_back({RewardedVideo, "Open", [&](auto&) { return isOpen; }});
    settings.AdvertisingPlacements.push_back({RewardedVideo, "cinema", "Default", {"Open"}, {}});
    settings.AdvertisingPlacements.push_back({RewardedVideo, "always", "", {}, {}});
    settings.RewardsSettings.push_back({"cinema", {}});
    Start();
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "cinema"));
    isOpen = true;
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "cinema"));
    std::string states; // for each level 0 without an ad, 1 with one, 2 for a reward without an ad
    for (int level = 1; level <= 8; ++level) {
        Services::StatisticsManager()->SetCurrentLevelNumber(level);
        states += std::to_string(static_cast<int>(ads->GetPlacementSettings("cinema").showAdsState));
    }
    // Read by level: 4, 5 and 7 have an ad, 2 gives the reward without one, and 1, 3, 6 and 8 have
    // none.
    EXPECT_EQ(states, "02011010");
    EXPECT_THROW(ads->GetPlacementSettings("kitchen"), std::invalid_argument);

    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "always"));
    RequestAd(RewardedVideo, "always");
    network->Close();
    // Empties the list of results, whatever the outcome, because the next TakeResult() accepts
    // exactly one.
    TakeResult();
    RequestAd(RewardedVideo, "always");
    EXPECT_EQ(TakeResult(), NotAvailable) << "a film must not be available before it is loaded";
}

} // namespace
