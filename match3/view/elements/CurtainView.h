#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// What hangs over a cell sways when a piece falls through. Where it grows in a wave, all of that wave stays above
/// everything else until the last has grown.
class CurtainView : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void Sway();

private:
    void GrowInFront();

    MeshAnimation sway{"sway"};
    DeltaTime growth{250};
};

} // namespace Puzzle::Match3
