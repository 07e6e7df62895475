#pragma once

#include "sdk/ads/AdvertisingSettings.h"
#include "sdk/ads/LocalAdNetwork.h"

namespace Dodi {

/// Settings of the services that bring ads. What each place in the game shows is in the AdvertisementConfig.
class AdsConfig final : public Engine::Config {
public:
    Modules::General::AdServiceSettings Service;
    Modules::General::LocalAdNetwork::Settings Films;

    void Describe(Base::Fields& f) override { FIELDS(f, Service, Films); }
};

} // namespace Dodi
