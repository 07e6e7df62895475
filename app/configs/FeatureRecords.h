#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/AssetLoad.h"

// Parts of the configs of many features.
namespace Dodi {

/// What a feature shows at the bottom of the windows before and after a level. Only the feature with the highest
/// priority is shown.
struct BottomContentConfig {
    Engine::AssetLink<Engine::SceneObject> ContentPrefab;
    /// Priorities by the state of the feature. PriorityRewards: there are rewards to claim. PriorityRatingBriefing and
    /// PriorityRatingVictory: an event is running, and the window is that before or after a level. PriorityBase: the
    /// player can only join.
    std::int32_t PriorityBase = 0, PriorityRewards = 0, PriorityRatingBriefing = 0, PriorityRatingVictory = 0;

    /// Returns the template that the config names, or `defaultTemplate` if it names none.
    std::string TemplateOr(const char* defaultTemplate) const {
        return ContentPrefab ? ContentPrefab.Address() : defaultTemplate;
    }

    void Describe(Base::Fields& f) {
        FIELDS(f, ContentPrefab, PriorityBase, PriorityRewards, PriorityRatingBriefing, PriorityRatingVictory);
    }
};

/// Rewards that are handed over together.
struct FeatureRewardPackConfig {
    std::string PackRewardViewId; // id of the view that shows them
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f) { FIELDS(f, PackRewardViewId, RewardInfos); }
};

} // namespace Dodi
