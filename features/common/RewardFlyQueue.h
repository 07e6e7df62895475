#pragma once

#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"

#include <span>

namespace Dodi {

/// What a stage has brought pops up over it, in rows, and leaves one after the other.
class RewardFlyQueue : public Engine::Component {
public:
    struct AnimationConfig {
        // Of all but the first one the delay counts, too.
        TweenConfig showUp{0.35f, "OutBack", 0.08f}, flyUpMove{0.7f, "InQuad", 0.1f}, flyUpFade{0.7f, "InQuad"};
        void Describe(Base::Fields& f) { FIELDS(f, showUp, flyUpMove, flyUpFade); }
    };

    /// One that has no picture ends the row.
    Engine::Sequence Play(std::span<const RewardInfo> rewards);
    /// Some of it is still to be seen.
    bool IsRising() const { return Object().IsActive(); }

    void Describe(Base::Fields& f) override { FIELDS(f, rewardView, floorTemplate, itemsByFloor, animationConfig); }

private:
    void Clear();

    std::vector<Engine::Ref<Engine::SceneObject>> floors;
    std::vector<Engine::Ref<Engine::SceneObject>> items;
    Engine::Ref<RewardView> rewardView;               // templates
    Engine::Ref<Engine::RectTransform> floorTemplate; // a row
    int itemsByFloor = 3;
    AnimationConfig animationConfig;
    Engine::Sequence playing;
};

class MergeRewardViewFlyQueue final : public RewardFlyQueue {};
class BattlePassRewardViewFlyQueue final : public RewardFlyQueue {};

} // namespace Dodi
