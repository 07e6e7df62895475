/*
 * Opens web pages of the game at addresses from remote configs. Both functions return false
 * without asking the device if their config is missing; otherwise the result of OpenAddress()
 * decides.
 */
#include "app/configs/StorePages.h"

#include "app/configs/GameConfigs.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "online/configs/RemoteFeaturesContainer.h"

namespace Dodi {

void RateUsManagerConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, GooglePlayUrl, AmazonUrl);
}

bool ShowStorePage() {
    const auto* links = ApplicationStoreLinksConfig::Instance();
    return links && Engine::App().device.OpenAddress(links->GetStoreLink());
}

bool ShowRateUs() {
    auto& device = Engine::App().device;
    const auto* page = RateUsManagerConfig::Instance();
    const bool isAndroid = device.platform == Engine::PlatformKind::Android;
    // The null check comes first, because GooglePlayUrl is read from the config.
    return page && isAndroid && device.OpenAddress(page->GooglePlayUrl);
}

} // namespace Dodi
