#include "match3/view/elements/TileView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/Tiles.h"

#include <utility>

namespace Puzzle::Match3 {

void TileView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, glow, sparkles);
}

void TileView::OnInit() {
    isGlowing = false;
    StateBasedCellObjectView::OnInit();
    if (const auto* tile = dynamic_cast<const ITileCellObject*>(&Observer()))
        events += tile->GlowChanged.Subscribe([this](bool isOn) { Glow(isOn); });
    events += Observer().GetComponent<IHealthCellObjectComponent>()->UpdateHealth.Subscribe(
        [this](const auto&) { CatchUp(); });
    ShowWhenFewMovesAreLeft(*sparkles);
}

const MeshAnimation& TileView::RestingAnimation() const {
    return isGlowing ? glow : StateBasedCellObjectView::RestingAnimation();
}

/// Its ground shows at once what is left, whatever is still to be seen of earlier hits.
void TileView::OnDamaged(const Damage& damage) {
    StateBasedCellObjectView::OnDamaged(damage);
    if (Health() > 0) ShowLook(GradeOf(Health()));
}

void TileView::Glow(bool isOn) {
    if (std::exchange(isGlowing, isOn) != isOn && IsAtRest()) Play(RestingAnimation());
}

} // namespace Puzzle::Match3
