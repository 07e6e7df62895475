#pragma once

namespace Puzzle::Match3 {

/// Switch of the developer tools, reached as `App().The<TutorialCheats>()`: levels that begin while it is off have no
/// tutorials.
struct TutorialCheats {
    bool IsEnabled = true;
};

} // namespace Puzzle::Match3
