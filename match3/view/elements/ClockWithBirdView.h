#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// The bird looks out after the first hit, and flies off with the second.
class ClockWithBirdView final : public StateBasedCellObjectView {
protected:
    void OnInit() override;
    int Health() const override;
    bool CanHideView() const override { return true; }
};

} // namespace Puzzle::Match3
