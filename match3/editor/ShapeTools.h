#pragma once

#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

/// The tools that belong to no element: they open and close cells and borders, and empty cells.
std::vector<FeatureControl> MakeShapeTools();

} // namespace Puzzle::Match3
