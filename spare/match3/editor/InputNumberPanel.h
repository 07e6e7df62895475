#pragma once

#include "match3/tools/ToolWindow.h"

/// For windows of the level editor that ask for one number. Those that the game has show their numbers in fields.
namespace Puzzle::Match3 {

class InputNumberPanel final {
public:
    InputNumberPanel();

    /// Begins with a number. The callback gets the one that the designer applies; he can't apply anything else.
    void Show(int value, std::function<void(int)> callback);
    void Hide() { window.Show(false); }
    bool IsShown() const { return window.IsShown(); }

private:
    ToolWindow window;
};

} // namespace Puzzle::Match3
