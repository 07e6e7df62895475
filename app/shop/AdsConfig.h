#pragma once

#include "sdk/ads/AdvertisingSettings.h"
#include "sdk/ads/LocalAdNetwork.h"

namespace Dodi {

/// Which ads the game starts with. What each of its places does stands in the AdvertisementConfig.
class AdsConfig final : public Engine::Config {
public:
    Modules::General::AdServiceSettings Service;
    Modules::General::LocalAdNetwork::Settings Films;

    void Describe(Base::Fields& f) override { FIELDS(f, Service, Films); }
};

} // namespace Dodi
