#include "match3/view/elements/TileView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/Tiles.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void TileView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, fewMoves, sparkles);
}

void TileView::OnInit() {
    isGlowing = false;
    StateBasedCellObjectView::OnInit();
    if (const auto* tile = dynamic_cast<const ITileCellObject*>(&Observer()))
        events += tile->GlowChanged.Subscribe([this](bool isOn) { Glow(isOn); });
    events += Observer().GetComponent<IHealthCellObjectComponent>()->UpdateHealth.Subscribe([this](const auto&) {
        UpdateLook();
        ShowSparkles();
    });
    ShowSparkles();
    ShowWhenFewMovesAreLeft(*fewMoves);
}

void TileView::ShowSparkles() const {
    for (std::size_t i = 0; i < sparkles.size(); ++i)
        sparkles[i]->SetActive(static_cast<int>(i) == std::min(Health(), static_cast<int>(sparkles.size())) - 1);
}

const MeshAnimation& TileView::RestingAnimation() const {
    return isGlowing ? CurrentGrade().glow : StateBasedCellObjectView::RestingAnimation();
}

/// Switches to the look of the remaining health at once, even while earlier hits are being shown.
void TileView::OnDamaged(const Damage& damage) {
    StateBasedCellObjectView::OnDamaged(damage);
    if (Health() < 1) return;
    ShowLook(GradeOf(Health()));
    ShowSparkles();
}

/// Starts or ends the glow. Interrupts all animations, so that all tiles glow in step.
void TileView::Glow(bool isOn) {
    if (!std::exchange(isGlowing, isOn) && !isOn) return;
    SkipAnimations();
    if (!IsAtRest()) return;
    ResetArt();
    Play(RestingAnimation());
}

} // namespace Puzzle::Match3
