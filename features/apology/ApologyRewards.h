#pragma once

#include "features/GameFeature.h"

namespace Dodi {

class ApologyRewardsFeatureConfig final : public RemoteConfigForControllerWithInstance<ApologyRewardsFeatureConfig> {
public:
    std::int32_t ShowPriority = 0;
    std::int32_t ActiveHours = 0; // nothing asks for it
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        REMOTE_FIELDS(f, ShowPriority, ActiveHours);
    }
};

/// What the server writes when something has gone wrong.
class ApologyRewardsSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ApologyRewards";
    static constexpr int StorageVersion = 1;

    std::string Message; // none: the usual words
    std::vector<RewardInfo> Rewards;

    void Describe(Base::Fields& f) override { f("Message", Message)("Rewards", Rewards); }
};

/// Hands over the presents with which the makers of the game say sorry.
class ApologyRewardsFeatureController final : public GameFeature<ApologyRewardsFeatureConfig, ApologyRewardsSave>,
                                              public IEnterMetaShowChainHandler {
public:
    ApologyRewardsFeatureController(MainManager& game, const ApologyRewardsFeatureConfig& config);

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return !save.Rewards.empty(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;

protected:
    bool IsNeedToBeActive() const override { return IsEnabled(); }
    std::vector<std::string> Windows() const override { return {"ApologyRewardsWindow"}; }
};

} // namespace Dodi
