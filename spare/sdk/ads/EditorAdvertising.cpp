/*
 * Simulates ads for development by turning layout and timing settings into an AdService on top of
 * a LocalAdNetwork. EditorAdvertisingService() fills the ids of the supported modules, copies the
 * timings, and hands the network a callback that asks CustomBannerSettings::Place() for the
 * banner's rectangle. Place() in turn scales the banner by the density that CurrentDeviceDPI()
 * chooses.
 */
#include "spare/sdk/ads/EditorAdvertising.h"

#include "engine/app/Application.h"
#include "engine/window/Screen.h"

#include <cmath>

namespace Modules::General {

using Base::Vector2;

void CustomBannerSettings::Describe(Base::Fields& f) {
    AdModuleSettings::Describe(f);
    FIELDS(f, sizeType, position, customBannerSize, useNotchArea, notchAreaSize, useHomeButtonArea, homeButtonAreaSize,
           currentDeviceDPI, customDeviceDPI);
}

int CustomBannerSettings::CurrentDeviceDPI() const {
    // Custom is only a marker here: its numeric value is not used as a density. Both None and
    // Custom lead to customDeviceDPI, and to the IphoneX value if that is 0.
    if (currentDeviceDPI != DeviceDPI::None && currentDeviceDPI != DeviceDPI::Custom)
        return static_cast<int>(currentDeviceDPI);
    return customDeviceDPI != 0 ? customDeviceDPI : static_cast<int>(DeviceDPI::IphoneX);
}

LocalAdNetwork::BannerPlace CustomBannerSettings::Place(ScreenOrientation orientation) const {
    using enum ScreenOrientation;
    // Indexed by BannerSizeType, so the order must match the enum. BannerType_Custom has no entry
    // and must not be looked up here.
    static constexpr Vector2 sizes[] = {{320, 50}, {300, 250}, {728, 90}, {160, 600}};
    // Per BannerPosition: x from 0 (left) to 1 (right), and whether the banner is at the top.
    static constexpr std::pair<float, bool> places[] = {{0.5f, true}, {0.5f, false}, {0, true},
                                                        {1, true},    {0, false},    {1, false}};
    constexpr float baseDensity = 160; // dots per inch at which a banner has one pixel per unit
    // Rounded to a whole factor: 463 / 160 = 2.89 gives 3, so a 320x50 banner becomes 960x150
    // pixels. Custom sizes are scaled too.
    const float density = std::nearbyint(static_cast<float>(CurrentDeviceDPI()) / baseDensity);
    const Vector2 size =
        (sizeType == BannerSizeType::BannerType_Custom ? customBannerSize : sizes[static_cast<int>(sizeType)]) *
        density;
    const auto [x, isAbove] = places[static_cast<int>(position)];
    const float home = useHomeButtonArea ? homeButtonAreaSize : 0, notch = useNotchArea ? notchAreaSize : 0;
    // Leads from the anchor on the screen edge to the banner's centre. With the default settings
    // at the bottom, y is 150 / 2 + 44 = 119.
    Vector2 offset((0.5f - x) * size.x, isAbove ? -size.y / 2 : size.y / 2 + home);
    // The notch moves only banners at the edge where it lies in this orientation. Upside down, its
    // area is added to that of the home button.
    if (orientation == Portrait && isAbove) offset.y -= notch;
    if (orientation == PortraitUpsideDown && !isAbove) offset.y += notch;
    if (orientation == LandscapeLeft && x == 1) offset.x -= notch;
    if (orientation == LandscapeRight && x == 0) offset.x += notch;
    return {{x, isAbove ? 1.0f : 0.0f}, offset, size};
}

std::vector<AdModule> AdvertisingEditorSettings::SupportedModules() const {
    std::vector<AdModule> supported;
    // The result follows the order of this list, whatever the mask contains.
    for (const AdModule module : {AdModule::Banner, AdModule::Interstitial, AdModule::RewardedVideo})
        if (supportedModules & static_cast<int>(module)) supported.push_back(module);
    return supported;
}

std::shared_ptr<AdService> EditorAdvertisingService(const AdvertisingEditorSettings& settings) {
    AdServiceSettings service{.Name = "editor", .SdkKey = "editor", .ReportsRequests = false};
    // Only supported modules get an id, while the settings of all three are passed on below.
    for (const AdModule module : settings.SupportedModules()) {
        if (module == AdModule::Banner) service.BannerId = "adIdentifier";
        if (module == AdModule::Interstitial) service.InterstitialId = "adIdentifier";
        if (module == AdModule::RewardedVideo) service.RewardedId = "adIdentifier";
    }
    LocalAdNetwork::Settings adSettings{.FilmSeconds = settings.videoSettings.fullScreenAdDuration,
                                        .CloseSeconds = settings.videoSettings.interstitialCloseButtonDelay,
                                        .Revenue = 0};
    adSettings.UsesGameTime = !settings.videoSettings.shouldUseUnscaledDeltaTime;
    adSettings.Modules = {{AdModule::Banner, settings.customBannerSettings},
                          {AdModule::Interstitial, settings.interstitialModuleSettings},
                          {AdModule::RewardedVideo, settings.rewardedVideoModuleSettings}};
    // Holds a copy of the banner settings, so it does not depend on the lifetime of `settings`.
    // The orientation is read at each call, so a rotated screen gives a new place.
    adSettings.Banner = [banner = settings.customBannerSettings] {
        const bool isLandscape = Engine::App().screen.GetOrientation() == Engine::Orientation::Landscape;
        return banner.Place(isLandscape ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
    };
    return std::make_shared<AdService>(service, std::make_unique<LocalAdNetwork>(std::move(adSettings)));
}

} // namespace Modules::General
