/*
 * Makes an editor tool that maps the two border actions to on and off: incrementing activates a
 * border, decrementing deactivates it.
 */
#include "spare/match3/editor/BorderActivator.h"

#include "puzzle/board/Board.h"

namespace Puzzle::Match3 {

// Returns whether the border has changed, so incrementing an active border gives false and leaves
// it untouched.
static bool Switch(Border& border, bool isActive) {
    if (border.IsActive() == isActive) return false;
    border.SetActive(isActive);
    return true;
}

class BorderActivator final : public IBorderActions {
    bool Increment(Border& border) override { return Switch(border, true); }
    bool Decrement(Border& border) override { return Switch(border, false); }
};

FeatureControl MakeBorderActivator() {
    FeatureControl control;
    control.Id.FeatureId = {FeatureType::Command, "BorderActivator"};
    control.UserHint = "Выключатель стенок";
    control.RequiresEditorToolButton = false;
    control.BorderActions = std::make_shared<BorderActivator>();
    return control;
}

} // namespace Puzzle::Match3
