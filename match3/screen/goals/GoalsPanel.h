#pragma once

#include "match3/screen/windows/Match3GameUI.h"
#include "match3/session/Windows.h"

namespace Puzzle::Match3 {

/// Shows the goals of the level and the moves that are left.
class IGoalsPanel : public virtual IUIWindowControl, public IUIElementHideable {};

} // namespace Puzzle::Match3
