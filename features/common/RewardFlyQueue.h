#pragma once

#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"

#include <span>

namespace Dodi {

/// Animation of the rewards of a stage: they pop up above it, in rows, and fly up, the first one ahead.
class RewardFlyQueue : public Engine::Component {
public:
    struct AnimationConfig {
        // The delays do not apply to the first reward.
        TweenConfig showUp{0.35f, "OutBack", 0.08f}, flyUpMove{0.7f, "InQuad", 0.1f}, flyUpFade{0.7f, "InQuad"};
        void Describe(Base::Fields& f) { FIELDS(f, showUp, flyUpMove, flyUpFade); }
    };

    /// Shows the rewards up to the first one that has no picture.
    Engine::Sequence Play(std::span<const RewardInfo> rewards);
    /// True while rewards are visible.
    bool IsRising() const { return Object().IsActive(); }

    void Describe(Base::Fields& f) override { FIELDS(f, rewardView, floorTemplate, itemsByFloor, animationConfig); }

private:
    void Clear();

    std::vector<Engine::Ref<Engine::SceneObject>> floors;
    std::vector<Engine::Ref<Engine::SceneObject>> items;
    Engine::Ref<RewardView> rewardView;               // template of a reward
    Engine::Ref<Engine::RectTransform> floorTemplate; // template of a row
    int itemsByFloor = 3;
    AnimationConfig animationConfig;
    Engine::Sequence playing;
};

// The names that templates use.
class MergeRewardViewFlyQueue final : public RewardFlyQueue {};
class BattlePassRewardViewFlyQueue final : public RewardFlyQueue {};

} // namespace Dodi
