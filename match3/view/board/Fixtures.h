#pragma once

#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/board/BorderObject.h"

namespace Puzzle::Match3 {

/// What stands between two cells: a wall.
class BorderObjectView final : public ViewOf<IBorderObject> {};

/// One end of a pair of portals, on the side of its cell where pieces go in or come out. Both have one colour.
class PortalView final : public CellObjectViewBinding {
protected:
    void OnChangedCell() override;
};

} // namespace Puzzle::Match3
