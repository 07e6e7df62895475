#pragma once

namespace Puzzle::Match3 {

/// A view that stands still while the board comes onto the screen.
class IIgnorePreGameAnimation {
protected:
    ~IIgnorePreGameAnimation() = default;
};

} // namespace Puzzle::Match3
