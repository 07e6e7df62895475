#pragma once

#include <memory>

namespace Puzzle {
class ILock;
}

namespace Puzzle::Match3 {

/// Rearranges the pieces of the board when the player has no move left.
class IReshuffleBoardComponent {
public:
    /// Requests a reshuffle as soon as the board is stable, even if there are moves.
    virtual void Force() = 0;

    /// Prevents reshuffles while `lock` is locked.
    virtual void Lock(std::shared_ptr<const ILock> lock) = 0;

protected:
    ~IReshuffleBoardComponent() = default;
};

} // namespace Puzzle::Match3
