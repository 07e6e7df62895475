#include "tests/sdk/ads/Ads.h"

#include "base/DateTime.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/ads/LocalAdNetwork.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "sdk/store/Store.h"
#include "tests/TestApplication.h"

using namespace Modules::General;
using enum AdModule;
using enum AdActionResultType;

namespace {

TEST_F(Ads, RewardedVideoReportsItsResult) {
    Start();
    Ask(RewardedVideo);
    EXPECT_TRUE(answers.empty());
    EXPECT_EQ(mutes, 1);
    Ask(Interstitial, AdPlacementType::DefaultPlacement);
    EXPECT_EQ(Answer(), NotAvailable) << "another ad is still shown";
    EXPECT_EQ(Told("max_interstitial_availability_check", "error_description"), "BlockedBy_AdIsShowing");
    Wait(10);
    EXPECT_EQ(Told("ad_impression", "value"), "0.01");
    EXPECT_EQ(Told("ad_impression", "placement"), "shop");
    network->Close();
    EXPECT_EQ(Answer(), Success);
    EXPECT_EQ(mutes, 0);

    Ask(RewardedVideo);
    EXPECT_EQ(Answer(), NotAvailable) << "the next film is still being loaded";
    Wait(1.5);
    Ask(RewardedVideo);
    Wait(4);
    network->Close();
    EXPECT_EQ(Answer(), Skip);
    EXPECT_EQ(Told("max_video_show", "ad_counter"), "2");

    network->ShowError = "black screen";
    Wait(1.5);
    Ask(RewardedVideo);
    EXPECT_EQ(Answer(), Error);
    EXPECT_EQ(Told("max_video_show", "error_description"), "black screen Info: it was told so");
    EXPECT_FALSE(ads->IsFullScreenAdShowing());
    app.web.SetReachability(Engine::Reachability::None);
    Ask(RewardedVideo);
    EXPECT_EQ(Answer(), NoInternet);
}

/// Part of the game below an ad. Counts the frames in which it sees a touch or the Escape key.
struct Feeling final : Engine::Component {
    int felt = 0;
    void Update() override {
        const Engine::Input& input = Engine::App().input;
        felt += input.IsHeld() || input.WentDown(Engine::Key::Escape);
    }
};

TEST_F(Ads, BlockTouchesAndTheBackButtonOfTheGame) {
    Start();
    auto& game = app.scenes.Add("game").Add<Feeling>();
    const auto goBack = [this] {
        app.input.PressKey(Engine::Key::Escape);
        Wait(0.25);
        app.input.ReleaseKey(Engine::Key::Escape);
        Wait(0.25);
    };
    Ask(RewardedVideo);
    app.input.PressMouse();
    Wait(10);
    app.input.ReleaseMouse();
    goBack();
    EXPECT_EQ(Answer(), Success);
    EXPECT_EQ(game.felt, 0);
    goBack();
    EXPECT_EQ(game.felt, 1);
}

/// Ad network of a phone, whose news the test sends through `film` and `banner`.
struct PhoneNetwork final : IAdNetwork {
    Viewer film, banner;
    int loads = 0;
    void Start(const std::string&, const Player&, std::function<void()> isUp) override { isUp(); }
    void SetConsent(bool) override {}
    std::string CountryCode() const override { return "US"; }
    void Load(AdModule, const std::string&, std::function<void(const Loaded&)> done) override { ++loads, done({}); }
    void Show(AdModule module, const std::string&, const std::string&, Viewer viewer) override {
        (module == Banner ? banner : film) = viewer;
        viewer.onEvent(ShowEvent::Displayed, {});
    }
    void SetBannerStyle(const BannerStyle&) override {}
    void HideBanner() override {}
};

TEST_F(Ads, RewardsCanArriveBeforeTheAdCloses) {
    auto made = std::make_unique<PhoneNetwork>();
    PhoneNetwork& phone = *made;
    const AdServiceSettings of{.SdkKey = "key", .BannerId = "banner", .RewardedId = "film"};
    settings.AdServices = {std::make_shared<AdService>(of, std::move(made))};
    Start();
    EXPECT_EQ(ads->GetService<PhoneNetwork>(), &phone);
    EXPECT_EQ(ads->GetService<LocalAdNetwork>(), nullptr);
    Ask(RewardedVideo);
    phone.film.onEvent(IAdNetwork::ShowEvent::Rewarded, {});
    EXPECT_EQ(Answer(), Success) << "the reward must not wait until the film closes";
    Ask(RewardedVideo);
    EXPECT_EQ(Answer(), NotAvailable) << "the old film is still shown";
    phone.film.onEvent(IAdNetwork::ShowEvent::Hidden, {});
    EXPECT_TRUE(answers.empty()) << "each film has only one result";

    ASSERT_TRUE(ads->IsBannerShowing());
    const int loads = std::exchange(phone.loads, 0);
    EXPECT_GT(loads, 0);
    phone.banner = {};
    settings.AdServices[0]->Unit(Banner)->HideBanner();
    EXPECT_FALSE(ads->IsBannerShowing());
    settings.AdServices[0]->Unit(Banner)->Load();
    EXPECT_TRUE(ads->IsBannerShowing() && phone.banner.onEvent) << "a loaded banner has to replace the hidden one";
    ads->TryHideAdByModule(Banner);
    EXPECT_FALSE(ads->IsBannerShowing());
    Ask(RewardedVideo); // the network never reports that it has closed
    EXPECT_THROW(ads->TryHideAdByModule(RewardedVideo), std::logic_error);
    EXPECT_EQ(Answer(), Error);
    EXPECT_FALSE(ads->IsFullScreenAdShowing());
}

TEST_F(Ads, InterstitialsHaveMinimumIntervals) {
    settings.InGame.minLevelForInterstitialShowing = 5;
    settings.ForGameState.emplace().isNeedShowInterstitialAfterBackground = false;
    Start();
    Ask(Interstitial);
    EXPECT_EQ(Answer(), NotAvailable) << "the player's level is too low for interstitials";
    Services::StatisticsManager()->SetCurrentLevelNumber(6);
    Ask(Interstitial, AdPlacementType::Background);
    EXPECT_EQ(Answer(), NotAvailable) << "interstitials after the background are switched off";
    Ask(Interstitial);
    Wait(4);
    network->Close();
    EXPECT_EQ(Answer(), Skip) << "the player has closed the ad before its end";
    Wait(28);
    for (const char* placement : {"shop", AdPlacementType::DefaultPlacementWithoutTimeAndMinLevelLimit}) {
        Ask(Interstitial, placement);
        EXPECT_EQ(Answer(), NotAvailable);
    }
    Wait(2);
    ads->LockAd(Interstitial, "guide");
    ads->LockAd(Interstitial, "guide");
    ads->UnlockAd(Interstitial, "guide");
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    ads->UnlockAd(Interstitial, "guide");
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    ads->SetSubscriptionShowing(true);
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    ads->SetSubscriptionShowing(false);

    int seconds = 0;
    const auto ticking = ads->OnUpdateInactivityTimer.Subscribe([&] { ++seconds; });
    ads->CreateInactivityTimer();
    Wait(30);
    EXPECT_EQ(seconds, 30);
    ads->ResetInactivityTimer();
    Wait(30);
    EXPECT_EQ(seconds, 30) << "after a reset, the seconds already reported are not reported again";
    Wait(28);
    EXPECT_EQ(seconds, 58);
    EXPECT_FLOAT_EQ(ads->InactivityTime(), 58);
    EXPECT_FALSE(network->IsShowing());
    Wait(3);
    EXPECT_TRUE(network->IsShowing()) << "an inactive player has to be shown an ad";
}

TEST_F(Ads, AreNotShownToPayingPlayers) {
    bool hasPaid = false, isDeleted = false;
    settings.AdvertisingInfo.IsNoAdsActive = [&] { return hasPaid; };
    settings.AdvertisingInfo.IsPersonalDataDeleted = [&] { return isDeleted; };
    settings.AdServices.clear();
    network = &AddService({.SdkKey = "key", .BannerId = "banner", .InterstitialId = "inter", .RewardedId = "film"});
    Start();
    const auto isBannerThere = [this] { return app.scenes.FindObject("LocalBanner") != nullptr; };
    EXPECT_TRUE(isBannerThere()) << "a banner is shown as soon as it is loaded";
    Ask(RewardedVideo);
    app.RunFrame(0);
    EXPECT_FALSE(isBannerThere());
    network->Close();
    app.RunFrame(0);
    EXPECT_TRUE(isBannerThere());
    std::string heard;
    auto& info = settings.AdvertisingInfo;
    Base::Connections news;
    news += info.OnPurchasesListUpdate.Subscribe([&] { heard += "purchases "; });
    news += info.OnPersonalDataDeletingDetect.Subscribe([&] { heard += "deletion "; });
    news += info.OnPlayerLevelUpdate.Subscribe([&](int level) { heard += std::to_string(level); });
    hasPaid = true;
    EventDispatcher::Dispatch(PurchasesListUpdated{});
    EventDispatcher::Dispatch(PrivacyPersonalDataDeletingDetected{});
    Services::GetRequiredService<StatisticsManager>().SetCurrentLevelNumber(77);
    EXPECT_EQ(heard, "purchases deletion 77");
    app.RunFrame(0);
    EXPECT_FALSE(isBannerThere());
    Wait(40);
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(Interstitial, "shop"));
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    isDeleted = true;
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
}

TEST_F(Ads, RequestsWithoutAdServicesAreAnsweredImmediately) {
    settings.AdServices.clear();
    Start();
    Ask(RewardedVideo);
    EXPECT_EQ(Answer(), NotAvailable);
}

TEST_F(Ads, NetworkReceivesTheConsentOfThePlayer) {
    Start();
    for (const bool isGiven : {true, false}) {
        settings.AdServices[0]->SetUserConsent(isGiven);
        EXPECT_EQ(network->CurrentPlayer.hasConsent, isGiven);
    }
}

TEST_F(Ads, NextAdCanBeRequestedWhenOneIsHidden) {
    Start();
    std::vector<bool> wasFree;
    const auto listening = ads->OnAdHide.Subscribe([&](auto...) { wasFree.push_back(!ads->IsFullScreenAdShowing()); });
    Ask(RewardedVideo);
    network->Close();
    EXPECT_EQ(wasFree, std::vector{true});
}

TEST_F(Ads, CrossPromotionReplacesSomeInterstitials) {
    settings.InGame.delayBetweenInterstitials = 0;
    settings.CrossPromo = {.xPromoFirstInterstitialShowNumber = 2,
                           .xPromoIntersititalPresentationOffset = 2,
                           .xPromoInterstitialMaxPerDay = 2};
    LocalAdNetwork& own =
        AddService({.Name = "crosspromo", .SdkKey = "key", .InterstitialId = "own", .IsCrossPromotion = true});
    Start();
    const auto see = [&](int count) {
        std::string seen;
        for (; count > 0; --count) {
            Ask(Interstitial);
            seen += own.IsShowing() ? 'o' : network->IsShowing() ? 'x' : '-';
            own.Close();
            network->Close();
            Wait(1.5);
        }
        answers.clear();
        return seen;
    };
    EXPECT_EQ(see(7), "xoxoxxx");
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(1.01)).Ticks());
    EXPECT_EQ(see(3), "oxo");
    EXPECT_EQ(Told("crosspromo_interstitial_show", "status"), "nothing");
}

TEST_F(Ads, FailedLoadsAreRetriedWithGrowingPauses) {
    network->LoadError = "no fill";
    Start();
    int asked = 0;
    std::string filledBy;
    const auto counting = settings.AdServices[0]->EventRaised.Subscribe([&](AdUnit& unit, auto& event) {
        asked += unit.Module == RewardedVideo && event.kind == event.Requested;
        if (event.kind == event.Responded) filledBy = event.networkName;
    });
    Ask(Interstitial);
    EXPECT_EQ(Answer(), NotAvailable);
    EXPECT_EQ(Told("max_interstitial_availability_check", "error_description"),
              "BlockedBy_NoAdAvailable_no fill Info: it was told so");
    Wait(2 + 4 + 8 + 16 + 32 + 64 + 64 + 8);
    EXPECT_EQ(asked, 7);
    network->LoadError.clear();
    Wait(66);
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    EXPECT_EQ(filledBy, "local");
}

TEST_F(Ads, ExpiredAdsAreReplaced) {
    Start();
    Wait(8.5);
    network->Expired.Raise(RewardedVideo);
    EXPECT_EQ(Told("max_video_expire", "unit_id"), "film");
    EXPECT_EQ(Told("max_video_expire", "delay"), "9000");
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    Wait(1.5);
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
}

TEST_F(Ads, LoadedAdIsShownWithoutANetworkAndReported) {
    Start();
    std::string reasons;
    const auto why = [&] {
        ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop",
                                            [&](auto, auto&, auto& error) { reasons += error + ";"; });
    };
    why();
    app.web.SetReachability(Engine::Reachability::None);
    why();
    EXPECT_EQ(reasons, ";NoInternet;");
    Ask(RewardedVideo);
    EXPECT_TRUE(network->IsShowing());
    std::vector<std::string> errors;
    for (auto& event : analysts->events)
        if (event.name == "max_video_availability_check") errors.push_back(event.parameters["error_description"]);
    EXPECT_EQ(errors, (std::vector<std::string>{"BlockedBy_NoInternet", ""}));
}

/// Settings may replace the usual placements, and with them the conditions that hold ads back.
TEST_F(Ads, PlacementsWithoutDefaultConditionsNeedALoadedAd) {
    EXPECT_THROW(AdvertisingManager().GetPlacementSettings("shop"), std::logic_error);
    AdvertisingManagerSettings unclear;
    unclear.RewardsSettings = {{"shop", {}}, {"shop", {}}};
    ServiceContainer own;
    own.AddSingletonService<AdvertisingManagerSettings>(unclear);
    EXPECT_THROW(AdvertisingManager().InitializeService(own, {}), std::invalid_argument);
    settings.InGame.delayBetweenInterstitials = 0;
    settings.AdvertisingPlacements = {{Interstitial, AdPlacementType::DefaultCrossPromoPlacement, "", {}, {}},
                                      {Interstitial, "daily", "", {"CrossPromoDailyLimit"}, {}},
                                      {Banner, "always", "", {}, {}}};
    Start();
    Ask(Interstitial);
    EXPECT_EQ(Answer(), NotAvailable);
    EXPECT_EQ(CustomPrefs::Get<int>("interstitialTimesShown"), 0);
    EXPECT_THROW(ads->IsAdModuleByPlacementAvailable(Interstitial, "daily"), std::logic_error);
    Ask(Banner, "always");
    EXPECT_EQ(Answer(), NotAvailable);
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(None, "shop"));
}

TEST_F(Ads, PlacementsHaveTheirOwnConditions) {
    bool isOpen = false;
    settings.AdAvailabilityParameters.push_back({RewardedVideo, "Open", [&](auto&) { return isOpen; }});
    settings.AdvertisingPlacements.push_back({RewardedVideo, "cinema", "Default", {"Open"}, {}});
    settings.AdvertisingPlacements.push_back({RewardedVideo, "always", "", {}, {}});
    settings.RewardsSettings.push_back({"cinema", {}});
    Start();
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "cinema"));
    isOpen = true;
    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "cinema"));
    std::string states;
    for (int level = 1; level <= 8; ++level) {
        Services::StatisticsManager()->SetCurrentLevelNumber(level);
        states += std::to_string(static_cast<int>(ads->GetPlacementSettings("cinema").showAdsState));
    }
    EXPECT_EQ(states, "02011010");
    EXPECT_THROW(ads->GetPlacementSettings("kitchen"), std::invalid_argument);

    EXPECT_TRUE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "always"));
    Ask(RewardedVideo, "always");
    network->Close();
    Answer();
    Ask(RewardedVideo, "always");
    EXPECT_EQ(Answer(), NotAvailable) << "the next film is still being loaded";
}

} // namespace
