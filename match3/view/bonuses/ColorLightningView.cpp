#include "match3/view/bonuses/ColorLightningView.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

void ColorLightningView::Describe(Base::Fields& f) {
    BonusPieceView::Describe(f);
    f("line", line)("aura", aura)("burst", burst);
}

void ColorLightningView::OnInit() {
    BonusPieceView::OnInit();
    const auto& lightning = static_cast<const IColorLightningCellObject&>(Observer());
    const auto* voice = Game().Observer().Board().GetComponent<IColorLightningSpawnVoiceCooldownBoardComponent>();
    if (voice && !Context().IsEditor() && voice->TrySpeak()) PlayOwn("SpawnVoice");
    events += lightning.BeforeStart.Subscribe([this, &lightning] {
        if (!shownAura) shownAura = PlayVFX(aura, nullptr, false);
        Sorter.SetActiveOn();
        PlayOwn("Damage");
        if (lightning.IsFusionBonus()) PlayOwn("FusionVoice");
    });
    events += lightning.BeforeInfect.Subscribe([this](const ICellObject& chip) { Hold(chip); });
    events += lightning.AfterInfect.Subscribe(
        [this](const ICellObject& piece, const ICellObject& chip) { Exchange(piece, chip); });
    events += lightning.BeforeEnd.Subscribe([this] {
        LetGo();
        PlayHere(burst);
        PlayOwn("Destroy");
        if (auto* shake = Game().Board().GetBoardComponent<BoardShakeView>()) shake->Shake(boardShake);
    });
}

/// It changes places with a chip, and lets other special pieces come. Only of two lightnings one goes.
void ColorLightningView::Fuse(const ICellObject& other, bool isFirstRole) {
    if (isFirstRole && dynamic_cast<const IColorLightningCellObject*>(&other))
        return BonusPieceView::Fuse(other, isFirstRole);
    PlayShared("Merge");
    Sorter.SetSwapOn(isFirstRole);
    if (!other.GetComponent<IColorCellObjectComponent>()) return;
    const Direction way = ToDirection(other.Owner()->Position() - CellPosition());
    Swap(way, isFirstRole, false);
    if (auto* chip = Game().Board().FindCellObject(other)) chip->Swap(Reverse(way), !isFirstRole, false);
}

/// It stays as long as the rules need it.
void ColorLightningView::GoOff() { Play("work"); }

void ColorLightningView::Hold(const ICellObject& chip) {
    if (rays.Hold(*this, Object(), line, chip)) PlayOwn("Activate");
}

void ColorLightningView::Exchange(const ICellObject& piece, const ICellObject& chip) {
    if (auto* view = Game().Board().FindCellObject(piece)) rays.Exchange(chip, view->Object());
}

void ColorLightningView::LetGo() {
    rays.LetGo();
    if (shownAura) DestroyWithPool(*shownAura);
    shownAura = nullptr;
}

void ColorLightningView::OnBeforeDestroy() {
    LetGo();
    BonusPieceView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
