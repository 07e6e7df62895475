#pragma once

#include "minigames/framework/MinigameConfig.h"
#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// Says whether there are crafts between levels, and has the experiments that the server runs in all crafts.
class MinigamesAbRemoteConfig final
    : public ZephOnline::RemoteConfigWithInstance<MinigamesAbRemoteConfig, ZephOnline::EnableFeatureRemoteConfig> {
public:
    std::vector<QuonMinigames::AbMinigameConfig> Configs;

    void Describe(Base::Fields& f) override {
        EnableFeatureRemoteConfig::Describe(f);
        REMOTE_FIELDS(f, Configs);
    }
};

} // namespace Dodi
