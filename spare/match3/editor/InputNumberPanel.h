#pragma once

#include "match3/tools/ToolWindow.h"

// Window of the level editor that asks for one number. The game's editor has number fields in its windows instead.
namespace Puzzle::Match3 {

class InputNumberPanel final {
public:
    InputNumberPanel();

    /// Shows the window with `value`. The callback gets the number that the designer applies; other texts can't be
    /// applied.
    void Show(int value, std::function<void(int)> callback);
    void Hide() { window.Show(false); }
    bool IsShown() const { return window.IsShown(); }

private:
    ToolWindow window;
};

} // namespace Puzzle::Match3
