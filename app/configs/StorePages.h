#pragma once

#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// Address of the page where players rate the game.
class RateUsManagerConfig final : public ZephOnline::RemoteConfigWithInstance<RateUsManagerConfig> {
public:
    std::string GooglePlayUrl, AmazonUrl;
    void Describe(Base::Fields& f) override;
};

/// Opens the page of the game in the store. Returns false if there is none.
bool ShowStorePage();
/// Opens the page where players rate the game. Returns false if there is none, as on a desktop.
bool ShowRateUs();

} // namespace Dodi
