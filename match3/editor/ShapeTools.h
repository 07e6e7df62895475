#pragma once

#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

/// The tools of the editor itself: they open and close cells, and empty them.
std::vector<FeatureControl> MakeShapeTools();

/// Clicks configure elements in place of adding to them, or remove them, as long as one of these is on.
std::vector<FeatureControl> MakeEditorModes();
FeatureControlId ConfigurateElement();
FeatureControlId RemoveElement();

/// What has a window of its own. Their tools can do nothing but open it.
std::vector<FeatureControl> MakeWindowControls();
FeatureId PresetWindow();
FeatureId GuideWindow();

} // namespace Puzzle::Match3
