#pragma once

#include "app/configs/AbTestConfigs.h"
#include "base/DateTime.h"
#include "minigames/framework/MinigameConfig.h"

namespace Dodi {

struct AbStartFlowConfig {
    bool useNewStartFlow = true;
    std::int32_t noMatch3ChainLength = 3, maxTaskTutorialQuestNumber = 2;
    void Describe(Base::Fields& f) { FIELDS(f, useNewStartFlow, noMatch3ChainLength, maxTaskTutorialQuestNumber); }
};
struct ABMatch3Config {
    std::string RulesId;
    void Describe(Base::Fields& f) { FIELDS(f, RulesId); }
};
struct ABMergeConfig {
    bool LimitByMaxDate = false;
    Base::DateTime MaxDateEnd;
    void Describe(Base::Fields& f) { FIELDS(f, LimitByMaxDate, MaxDateEnd); }
};

/// Settings of former experiments, from before each feature had its own config. The game no longer uses them; they are
/// kept so that old settings stay readable.
class GameAbTestConfig final : public Engine::Config {
public:
    std::string remoteConfigName = "config";
    std::vector<AbQuestConfig> questConfigs;
    std::vector<AbQuestGraphConfig> questGraphConfigs;
    bool moneyBoxEnabled = true, mergeEnabled = true, minigamesInCoreEnabled = true, socialMediaEnabled = true;
    AbStartFlowConfig startFlowConfig;
    QuonMinigames::AbMinigamesConfig minigamesConfig;
    ABMatch3Config match3Config;
    ABMergeConfig mergeConfig;

    void Describe(Base::Fields& f) override {
        FIELDS(f, remoteConfigName, questConfigs, questGraphConfigs, moneyBoxEnabled, mergeEnabled,
               minigamesInCoreEnabled, socialMediaEnabled, startFlowConfig, minigamesConfig, match3Config, mergeConfig);
    }
};

} // namespace Dodi
