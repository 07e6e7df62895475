#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/AssetLoad.h"

/// Parts of the configs of many features.
namespace Dodi {

/// What a feature shows at the bottom of the windows before and after a level. There is room for one: that with the
/// highest priority.
struct BottomContentConfig {
    Engine::AssetLink<Engine::SceneObject> ContentPrefab;
    std::int32_t PriorityBase = 0, PriorityRewards = 0, PriorityRatingBriefing = 0, PriorityRatingVictory = 0;

    /// The template that the designer has chosen, or the usual one.
    std::string LookOr(const char* usual) const { return ContentPrefab ? ContentPrefab.Address() : usual; }

    void Describe(Base::Fields& f) {
        FIELDS(f, ContentPrefab, PriorityBase, PriorityRewards, PriorityRatingBriefing, PriorityRatingVictory);
    }
};

/// Rewards that are handed over together.
struct FeatureRewardPackConfig {
    std::string PackRewardViewId; // what presents them
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f) { FIELDS(f, PackRewardViewId, RewardInfos); }
};

} // namespace Dodi
