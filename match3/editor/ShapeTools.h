#pragma once

#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

/// Tools of the editor that shape the board: they open and close cells, empty them, and place walls.
std::vector<FeatureControl> MakeShapeTools();

/// Switches for what clicks do: configure elements or remove them, instead of adding to them.
std::vector<FeatureControl> MakeEditorModes();
FeatureControlId ConfigurateElement();
FeatureControlId RemoveElement();

/// Tools that only open a window of their own.
std::vector<FeatureControl> MakeWindowControls();
FeatureId PresetWindow();
FeatureId GuideWindow();

} // namespace Puzzle::Match3
