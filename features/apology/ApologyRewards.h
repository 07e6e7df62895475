#pragma once

#include "features/GameFeature.h"

namespace Dodi {

class ApologyRewardsFeatureConfig final : public RemoteConfigForControllerWithInstance<ApologyRewardsFeatureConfig> {
public:
    std::int32_t ShowPriority = 0;
    std::int32_t ActiveHours = 0; // not used
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        REMOTE_FIELDS(f, ShowPriority, ActiveHours);
    }
};

/// Apology that the player has not seen yet. Written by a patch from the server.
class ApologyRewardsSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ApologyRewards";
    static constexpr int StorageVersion = 1;

    std::string Message; // empty: the default text
    std::vector<RewardInfo> Rewards;

    void Describe(Base::Fields& f) override { f("Message", Message)("Rewards", Rewards); }
};

/// Hands over the rewards with which the developers apologize for a problem.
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
