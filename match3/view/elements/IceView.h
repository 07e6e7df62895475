#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class IMirrorMovementCellComponent;

/// View of ice around a piece. Plays all animations of that piece, too.
class IceView final : public StateBasedCellObjectView {
protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    const IMirrorMovementCellComponent* ride = nullptr;
    const ICellObject* followed = nullptr;
};

} // namespace Puzzle::Match3
