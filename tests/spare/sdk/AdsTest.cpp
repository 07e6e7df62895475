/*
 * Runs the simulated ad service inside the test application and checks how ads are closed, what
 * result the game gets and where the banner is placed. The settings must be complete before
 * Start(). Interstitials are closed by a key or directly through their network, and TakeResult()
 * then returns the outcome.
 */
#include "tests/sdk/ads/Ads.h"

#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"
#include "spare/sdk/ads/EditorAdvertising.h"

using namespace Modules::General;
using enum AdModule;
using enum AdActionResultType;

namespace {

TEST_F(Ads, SimulatedAdsCloseByKeysAndShowABanner) {
    AdvertisingEditorSettings editor;
    editor.supportedModules = static_cast<int>(Interstitial) + static_cast<int>(Banner);
    editor.customBannerSettings.hotKeys = {{'b', Skip}};
    // Added to the list instead of replacing it, unlike the banner's keys above. Escape, which is
    // not set here, still closes the ad with Success.
    editor.interstitialModuleSettings.hotKeys.push_back({static_cast<int>(Engine::Key::Space), NoInternet});
    settings.AdServices = {EditorAdvertisingService(editor)};
    // Without a delay, the requests below can follow each other closely.
    settings.InGame.delayBetweenInterstitials = 0;
    Start();
    // SentParameter() returns "nothing" if there is no such event.
    const auto isEventSent = [this](const char* name) { return SentParameter(name, "ad_identifier") != "nothing"; };
    ASSERT_TRUE(ads->IsBannerShowing());
    app.input.PressKey(Engine::Key('b'));
    Wait(1);
    EXPECT_FALSE(ads->IsBannerShowing());
    Wait(1.5);
    EXPECT_TRUE(ads->IsBannerShowing()) << "the next banner has been loaded";
    RequestAd(Interstitial);
    app.input.PressKey(Engine::Key::Escape);
    Wait(0.1);
    EXPECT_EQ(TakeResult(), Success);
    Wait(2.5);
    RequestAd(Interstitial);
    app.input.PressKey(Engine::Key::Space);
    Wait(0.1);
    EXPECT_EQ(TakeResult(), NoInternet) << "this key simulates a missing connection";
    EXPECT_FALSE(ads->IsAdModuleByPlacementAvailable(RewardedVideo, "shop"));
    EXPECT_FALSE(isEventSent("editor_interstitial_request") || isEventSent("ad_impression"))
        << "simulated ads send no analytics events";
    // The time before closing decides the result: 3 seconds count as skipped, 16 as watched.
    for (const auto& [seconds, result] : {std::pair(3, Skip), std::pair(16, Success)}) {
        Wait(2.5);
        RequestAd(Interstitial);
        Wait(seconds);
        static_cast<LocalAdNetwork&>(*settings.AdServices[0]->Network).Close();
        EXPECT_EQ(TakeResult(), result) << "after " << seconds << " seconds";
    }

    CustomBannerSettings banner;
    const auto place = banner.Place(); // above the home button's area of 44 pixels; the notch has 63
    EXPECT_EQ(place.size, Base::Vector2(960, 150));
    // The offset leads to the banner's center, so half its height, 75, is added to the 44 pixels.
    EXPECT_EQ(place.offset, Base::Vector2(0, 75 + 44));
    banner.currentDeviceDPI = DeviceDPI::Iphone7Plus;
    banner.position = BannerPosition::TopRight;
    // In a corner, half the width of 960 counts as well; the signs point away from the edges.
    EXPECT_EQ(banner.Place().offset, Base::Vector2(-480, -75 - 63));
    using enum ScreenOrientation;
    // The notch is now at the right edge, so its 63 pixels move from y to x.
    EXPECT_EQ(banner.Place(LandscapeLeft).offset, Base::Vector2(-480 - 63, -75));
    banner.position = BannerPosition::BottomLeft;
    EXPECT_EQ(banner.Place(LandscapeRight).offset, Base::Vector2(480 + 63, 75 + 44));
    // Here the notch is at the bottom, and its height adds to that of the home button's area.
    EXPECT_EQ(banner.Place(PortraitUpsideDown).offset, Base::Vector2(480, 75 + 44 + 63));

    app.screen.SetSize({2436, 1125}); // the device is turned
    ads->HideBanner();
    app.RunFrame(0);
    RequestAd(Banner);
    app.RunFrame(0);
    const auto* drawn = app.scenes.FindObject("LocalBanner");
    ASSERT_TRUE(drawn);
    // With one pixel per unit, the size below is in pixels.
    EXPECT_EQ(drawn->Get<Engine::Canvas>()->PixelsPerUnit(), 1);
    EXPECT_EQ(drawn->FindChild("Banner")->Rectangle()->Size(), Base::Vector2(960, 150));
}

} // namespace
