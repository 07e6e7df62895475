#pragma once

#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

/// The tools of the editor itself: they open and close cells and borders, empty cells, and build walls.
std::vector<FeatureControl> MakeShapeTools();

} // namespace Puzzle::Match3
