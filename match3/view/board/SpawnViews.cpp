/*
 * Keeps a piece hidden with a constant pose until its rule component fires AnimationStart, and
 * then plays the growth animation instead.
 */
#include "match3/view/board/SpawnViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/CellObjectView.h"
#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle::Match3 {

static constexpr int RootLayer = CellObjectView::RootLayer;

void GrowingAnimationViewComponent::OnInit() {
    const ICellObject& object = piece.Observer();
    const auto* component = object.GetComponent<IGrowingAnimationCellObjectComponent>();
    const Cell* cell = object.Owner();
    // Pieces that appear after gameplay has started are shown at once, as are those in the editor,
    // without a cell or without the component.
    if (Context().IsEditor() || !component || !cell || piece.Game().Observer().Board().IsGameplayStarted()) return;
    if (cell->FindTopObject() != &object) return; // covered by another object
    animator.AddAnimation("growingInit", RootLayer,
                          std::make_shared<ConstTransformAnimation>(TransformPose{{}, {}, Base::Vector3::Zero}));
    growthStart = component->AnimationStart.Subscribe([this] {
        // Both animations use RootLayer, so the hiding one is removed, by the same name and layer,
        // before the growth starts.
        animator.CancelAnimation("growingInit", RootLayer);
        animator.AddAnimation("growing", RootLayer, growth);
    });
}

} // namespace Puzzle::Match3
