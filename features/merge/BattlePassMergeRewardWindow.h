#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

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
    void Describe(Base::Fields& f) override { FIELDS(f, battlePassLevelIcon, battlePassLevelText, currentLevelBlock); }

private:
    Engine::Ref<Engine::SceneObject> battlePassLevelIcon;
    Engine::Ref<Engine::Text> battlePassLevelText;
    Engine::Ref<BattlePassLevelBlock> currentLevelBlock;
};

} // namespace Dodi
