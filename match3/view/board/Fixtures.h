#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/board/BorderObject.h"

namespace Puzzle::Match3 {

/// What stands between two cells: a wall.
class BorderObjectView final : public ViewOf<IBorderObject> {};

} // namespace Puzzle::Match3
