#pragma once

#include "widgets/TweenConfig.h"

namespace Engine {
class Text;
}

namespace Dodi {

class BattlePassController;
class BattlePassLevelBlock;

/// Above the rewards of a new level of the merge pass: its number, and what else waits for the player there.
class BattlePassMergeRewardWindow final : public Engine::Component {
public:
    void InitializeLevelBlock(const BattlePassController& pass) const;
    /// He has seen it: the number goes to the album. Answers from where.
    Base::Vector3 TakeBattlePassIcon() const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, battlePassLevelIcon, battlePassLevelText, currentLevelBlock, battlePassLevelIconScale);
    }

private:
    Engine::Ref<Engine::SceneObject> battlePassLevelIcon;
    Engine::Ref<Engine::Text> battlePassLevelText;
    Engine::Ref<BattlePassLevelBlock> currentLevelBlock;
    VectorAnimation battlePassLevelIconScale{{}, Base::Vector3::One, 0.5f}; // how large the icon is when it comes
};

} // namespace Dodi
