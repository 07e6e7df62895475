#pragma once

#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/CellObjectViewBinding.h"

namespace Puzzle::Match3 {

/// Hides a piece at the start of a level until the rules let it grow.
class GrowingAnimationViewComponent final : public ViewComponent {
public:
    GrowingAnimationViewComponent(CellObjectViewBinding& view, TransformAnimator& animator,
                                  TransformAnimator::Animation growth)
        : ViewComponent(view), piece(view), animator(animator), growth(std::move(growth)) {}

protected:
    void OnInit() override;
    void OnBeforeDestroy() override { growthStart.Disconnect(); }

private:
    CellObjectViewBinding& piece;
    TransformAnimator& animator;
    const TransformAnimator::Animation growth;
    Base::Connection growthStart;
};

} // namespace Puzzle::Match3
