#pragma once

namespace Puzzle::Match3 {

/// Base of views that stay in place while the board moves onto the screen at the start of a level.
class IIgnorePreGameAnimation {
protected:
    ~IIgnorePreGameAnimation() = default;
};

} // namespace Puzzle::Match3
