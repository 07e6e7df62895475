#include "features/merge/BattlePassMergeRewardWindow.h"

#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "features/battlepass/BattlePassTrack.h"

#include <algorithm>

namespace Dodi {

void BattlePassMergeRewardWindow::InitializeLevelBlock(const BattlePassController& pass) const {
    const int reached = std::clamp(pass.Stage(), 1, pass.LevelCount());
    battlePassLevelText->SetText(std::to_string(reached));
    Engine::PopIn(*battlePassLevelIcon, 0.5f);
    currentLevelBlock->Show(pass, reached - 1, pass.ActualLevel(), true, nullptr);
    Engine::PopIn(currentLevelBlock->Object(), 0.4f);
}

Base::Vector3 BattlePassMergeRewardWindow::TakeBattlePassIcon() const {
    battlePassLevelIcon->SetLocalScale({});
    return battlePassLevelIcon->Position();
}

} // namespace Dodi
