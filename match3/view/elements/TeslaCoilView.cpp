#include "match3/view/elements/TeslaCoilView.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/TeslaCoil.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"

namespace Puzzle::Match3 {

void TeslaCoilView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("line", line)("discharge", discharge)("top", top)("deathDelayMs", deathDelayMs);
    f("aura", aura)("auraColors", auraColors);
}

void TeslaCoilView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& coil = static_cast<const ITeslaCoilCellObject&>(Observer());
    aura->Object().SetActive(false);
    events += coil.DistributionStarted.Subscribe([this](Color color) { Charge(color); });
    events += coil.RepaintStarted.Subscribe([this](const ICellObject& piece) {
        if (rays.Hold(*this, *top, line, piece)) PlayOwn("Activate");
        if (auto* glow = Game().Board().GetBoardComponent<GlowCellView>()) glow->GlowCell(piece.Owner()->Position());
    });
    events += coil.Finished.Subscribe([this] { Finish(); });
}

void TeslaCoilView::Charge(Match3::Color color) {
    Sorter.SetActiveOn();
    const auto index = static_cast<std::size_t>(color.IsColorless() ? -1 : color.ColorId());
    if (index < auraColors.size()) aura->color = auraColors[index];
    aura->Object().SetActive(true);
}

void TeslaCoilView::Finish() {
    rays.LetGo();
    aura->Object().SetActive(false);
    PlayOwn("Open");
    if (Engine::SceneObject* effect = PlayVFX(discharge, Object().Parent())) effect->SetPosition(top->Position());
    ActionScheduler.AddAction("die", DeltaTime(deathDelayMs), [this] { Game().Board().Destroy(Observer()); });
}

void TeslaCoilView::OnBeforeDestroy() {
    rays.LetGo();
    StateBasedCellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
