#pragma once

#include "puzzle/tools/FeatureControl.h"

// Tool of the level editor that turns the borders of cells on and off. In the game's rules designers use walls
// instead.
namespace Puzzle::Match3 {

FeatureControl MakeBorderActivator();

} // namespace Puzzle::Match3
