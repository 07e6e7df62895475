#pragma once

#include "widgets/TweenConfig.h"

namespace Engine {
class Text;
}

namespace Dodi {

class BattlePassController;
class BattlePassLevelBlock;

/// Part of the rewards window for a new level of the merge event's pass: shows the number of the level, and its row in
/// the pass with both rewards.
class BattlePassMergeRewardWindow final : public Engine::Component {
public:
    void InitializeLevelBlock(const BattlePassController& pass) const;
    /// Hides the number of the level, which then flies to the button of the pass. Returns its position in the world.
    Base::Vector3 HideLevelIcon() const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, battlePassLevelIcon, battlePassLevelText, currentLevelBlock, battlePassLevelIconScale);
    }

private:
    Engine::Ref<Engine::SceneObject> battlePassLevelIcon;
    Engine::Ref<Engine::Text> battlePassLevelText;
    Engine::Ref<BattlePassLevelBlock> currentLevelBlock;
    VectorAnimation battlePassLevelIconScale{{}, Base::Vector3::One, 0.5f}; // of the icon, as it appears
};

} // namespace Dodi
