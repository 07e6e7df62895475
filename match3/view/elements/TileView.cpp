#include "match3/view/elements/TileView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/binding/ViewContext.h"

#include <utility>

namespace Puzzle::Match3 {

void TileView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("glow", glow)("sparkles", sparkles);
}

void TileView::OnInit() {
    isGlowing = false;
    StateBasedCellObjectView::OnInit();
    if (const auto* tile = dynamic_cast<const ITileCellObject*>(&Observer()))
        events += tile->GlowChanged.Subscribe([this](bool isOn) { Glow(isOn); });
    events += Observer().GetComponent<IHealthCellObjectComponent>()->UpdateHealth.Subscribe(
        [this](const auto&) { CatchUp(); });

    sparkles->SetActive(false);
    const auto* objectives = Observer().Owner()->Owner().GetComponent<ILevelObjectivesBoardComponent>();
    const ILevelObjective* moves = objectives ? objectives->UserActionObjective() : nullptr;
    if (!moves || Context().IsEditor()) return;
    ShowMovesLeft(moves->Progress());
    events +=
        moves->Updated.Subscribe([this](const ILevelObjective& left, auto&&...) { ShowMovesLeft(left.Progress()); });
}

const MeshAnimation& TileView::RestingAnimation() const {
    return isGlowing ? glow : StateBasedCellObjectView::RestingAnimation();
}

void TileView::Glow(bool isOn) {
    if (std::exchange(isGlowing, isOn) != isOn && IsAtRest()) Play(RestingAnimation());
}

void TileView::ShowMovesLeft(int moves) {
    constexpr int few = 5;
    sparkles->SetActive(moves <= few);
}

} // namespace Puzzle::Match3
