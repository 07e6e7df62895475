/*
 * Fills the part of the rewards window that shows a reached pass level and lets its icon and row
 * grow; HideLevelIcon() later shrinks the icon to nothing and tells where it is.
 */
#include "features/merge/BattlePassMergeRewardWindow.h"

#include "engine/text/Text.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassTrack.h"

#include <algorithm>

namespace Dodi {

static void Grow(Engine::SceneObject& part, const VectorAnimation& animation) {
    part.SetLocalScale(animation.beginValue);
    animation.Play([&part](Base::Vector3 size) { part.SetLocalScale(size); }).TieTo(part);
}

void BattlePassMergeRewardWindow::InitializeLevelBlock(const BattlePassController& pass) const {
    BattlePassSkinChangeRouter::ApplySkin(Object(), pass.Config.SkinId);
    // Stage 0 counts as level 1, and a stage past the end as the last level. Rows count from zero,
    // so level 1 shows row 0. The pass must have at least one level.
    const int reached = std::clamp(pass.Stage(), 1, pass.LevelCount());
    battlePassLevelText->SetText(std::to_string(reached));
    Grow(*battlePassLevelIcon, battlePassLevelIconScale);
    currentLevelBlock->Show(pass, reached - 1, pass.ActualLevel(), true, nullptr);
    currentLevelBlock->PlaceMarker(1);
    Grow(currentLevelBlock->Object(), {{}, Base::Vector3::One, 0.4f});
}

Base::Vector3 BattlePassMergeRewardWindow::HideLevelIcon() const {
    // Scaling leaves the position intact, so it can still be read afterwards.
    battlePassLevelIcon->SetLocalScale({});
    return battlePassLevelIcon->Position();
}

} // namespace Dodi
