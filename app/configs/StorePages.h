#pragma once

#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// The page where players rate the game.
class RateUsManagerConfig final : public ZephOnline::RemoteConfigWithInstance<RateUsManagerConfig> {
public:
    std::string GooglePlayUrl, AmazonUrl;
    void Describe(Base::Fields& f) override;
};

/// Opens the page of the game in the store. Answers whether there is one.
bool ShowStorePage();
/// The same where it can be rated.
bool ShowRateUs();

} // namespace Dodi
