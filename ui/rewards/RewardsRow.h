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

/// The rewards of a window: what each looks like, and where it stands.
class RewardsRow {
public:
    void Describe(Base::Fields& f);

    /// Nothing of them can be seen yet. Of those that come from one place the first lies on top there.
    void LayOut(const PaidRewards& paid, bool isFromOnePlace);
    void Clear();
    const std::vector<Engine::Ref<RewardView>>& Views() const { return views; }
    Base::Vector3 Place() const { return rewardsRoot->Position(); }
    /// Which rewards and chests have a view of their own; null for none.
    const RewardViewConfig* OwnViews() const { return rewardViewConfig.get(); }

private:
    /// Where so many rewards stand, and how large. Without places they stand on the arc.
    struct Layout {
        std::vector<Base::Vector3> places;
        float scale = 1;
        void Describe(Base::Fields& f) { FIELDS(f, places, scale); }
    };

    void CreateViews(const PaidRewards& paid, bool isFromOnePlace);
    std::vector<Base::Vector3> PlacesOnArc(int count) const;

    Engine::Ref<Engine::SceneObject> rewardsRoot;
    Engine::Ref<RewardView> rewardSample;                                      // a template
    std::shared_ptr<RewardViewConfig> rewardViewConfig, chestRewardViewConfig; // the second for what was in a chest
    std::vector<Layout> layouts;                                               // for one reward, for two …
    Engine::Ref<CurvePositionPlace> curvePositionPlace;                        // the arc
    Engine::Ref<Engine::SceneObject> backFx; // another template, behind each reward; may be missing
    float backFxStepsScaleMultiplier = 1, backFxCommonRewardsScaleMultiplier = 1; // behind moves, and behind the others

    std::vector<Engine::Ref<RewardView>> views;
};

} // namespace Dodi
