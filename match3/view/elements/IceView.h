#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// Ice moves as the piece in it does.
class IceView final : public StateBasedCellObjectView {
protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void OnChangedCell() override;

private:
    bool followsPiece = false;
};

} // namespace Puzzle::Match3
