#pragma once

#include "sdk/ads/AdvertisingSettings.h"
#include "sdk/ads/LocalAdNetwork.h"

namespace Dodi {

/// Which ads the game starts with, and how often all its places together may have one. What each place does stands in
/// the AdvertisementConfig.
class AdsConfig final : public Engine::Config {
public:
    Modules::General::AdServiceSettings Service;
    Modules::General::LocalAdNetwork::Settings Films;
    Modules::General::InGameAdvertisingAbTestData InGame;
    Modules::General::InterstitialForGameStateAbTestData ForGameState;
    std::string NoAdsItem; // of the store: who has it sees films for rewards only

    void Describe(Base::Fields& f) override { FIELDS(f, Service, Films, InGame, ForGameState, NoAdsItem); }
};

} // namespace Dodi
