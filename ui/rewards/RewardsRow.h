#pragma once

#include "base/Math.h"
#include "engine/scene/SceneObject.h"
#include "ui/rewards/PaidRewards.h"

#include <memory>
#include <vector>

namespace Dodi {

class CurvePositionPlace;
class RewardView;
class RewardViewConfig;

/// Views of the rewards in a window, and their places.
class RewardsRow {
public:
    void Describe(Base::Fields& f);

    /// Creates the views, which can't be seen yet. If all of them come from one place, the first lies on top there.
    void LayOut(const PaidRewards& paid, bool isFromOnePlace);
    void Clear();
    const std::vector<Engine::Ref<RewardView>>& Views() const { return views; }
    Base::Vector3 Place() const { return rewardsRoot->Position(); }
    /// Returns the templates of rewards and chests that have their own, or null.
    const RewardViewConfig* OwnViews() const { return rewardViewConfig.get(); }

private:
    /// Places and scale for a certain number of rewards. Without places they stand on the arc.
    struct Layout {
        std::vector<Base::Vector3> places;
        float scale = 1;
        void Describe(Base::Fields& f) { FIELDS(f, places, scale); }
    };

    void CreateViews(const PaidRewards& paid, bool isFromOnePlace);
    std::vector<Base::Vector3> PlacesOnArc(int count) const;

    Engine::Ref<Engine::SceneObject> rewardsRoot;
    Engine::Ref<RewardView> rewardSample;                                      // a template
    std::shared_ptr<RewardViewConfig> rewardViewConfig, chestRewardViewConfig; // the second one for rewards in a chest
    std::vector<Layout> layouts;                                               // for one reward, for two …
    Engine::Ref<CurvePositionPlace> curvePositionPlace;                        // the arc
    Engine::Ref<Engine::SceneObject> backFx; // template of the glow behind each reward; may be missing
    /// Scales of the glow: behind moves, and behind other rewards.
    float backFxStepsScaleMultiplier = 1, backFxCommonRewardsScaleMultiplier = 1;

    std::vector<Engine::Ref<RewardView>> views;
};

} // namespace Dodi
