#pragma once

#include "puzzle/tools/FeatureControl.h"

/// For rules of the level editor that let designers close borders, as they close cells. Those of the game have walls.
namespace Puzzle::Match3 {

FeatureControl MakeBorderActivator();

} // namespace Puzzle::Match3
