#pragma once

#include "sdk/ads/LocalAdNetwork.h"
#include "sdk/singletons/AssetSingleton.h"

// Simulated ads with the layout of a phone, for developing a game without an ad library. The game itself uses only the
// LocalAdNetwork.
namespace Modules::General {

enum class BannerSizeType {
    BannerType_320x50,
    BannerType_300x250,
    BannerType_728x90,
    BannerType_160x600,
    BannerType_Custom
};
ENUM_NAMES(BannerSizeType, BannerType_320x50, BannerType_300x250, BannerType_728x90, BannerType_160x600,
           BannerType_Custom);
enum class BannerPosition { Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight };
ENUM_NAMES(BannerPosition, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight);
enum class DeviceDPI {
    None = 0,
    Iphone5 = 326,
    Iphone7Plus = 401,
    IphoneX = 463,
    IphoneXr = 324,
    IphoneXsMax = 456,
    SamsungS8 = 568,
    XiaomiRN5 = 403,
    Custom = 465,
};
ENUM_NAMES(DeviceDPI, None, Iphone5, Iphone7Plus, IphoneX, IphoneXr, IphoneXsMax, SamsungS8, XiaomiRN5, Custom);
enum class ScreenOrientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// Size and position of the simulated banner. The sizes of the areas for notch and home button are in pixels.
struct CustomBannerSettings : AdModuleSettings {
    BannerSizeType sizeType = BannerSizeType::BannerType_320x50;
    BannerPosition position = BannerPosition::Bottom;
    Base::Vector2 customBannerSize;
    bool useNotchArea = true, useHomeButtonArea = true;
    float notchAreaSize = 63, homeButtonAreaSize = 44;
    DeviceDPI currentDeviceDPI = DeviceDPI::IphoneX;
    std::int32_t customDeviceDPI = 0;

    int CurrentDeviceDPI() const;
    /// Returns position and size in pixels of the device.
    LocalAdNetwork::BannerPlace Place(ScreenOrientation orientation = ScreenOrientation::Portrait) const;
    void Describe(Base::Fields& f);
};

struct VideoSettings {
    float fullScreenAdDuration = 15, interstitialCloseButtonDelay = 5; // seconds
    bool shouldUseUnscaledDeltaTime = false;
    void Describe(Base::Fields& f) {
        FIELDS(f, fullScreenAdDuration, interstitialCloseButtonDelay, shouldUseUnscaledDeltaTime);
    }
};

class AdvertisingEditorSettings final : public AssetSingleton<AdvertisingEditorSettings> {
public:
    std::int32_t supportedModules = 7; // sum of AdModule values
    CustomBannerSettings customBannerSettings;
    VideoSettings videoSettings;
    AdModuleSettings interstitialModuleSettings, rewardedVideoModuleSettings;

    std::vector<AdModule> SupportedModules() const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, supportedModules, customBannerSettings, videoSettings, interstitialModuleSettings,
               rewardedVideoModuleSettings);
    }
};

/// Returns a service for `AdvertisingManagerSettings::AdServices`.
std::shared_ptr<AdService> EditorAdvertisingService(const AdvertisingEditorSettings& settings);

} // namespace Modules::General
