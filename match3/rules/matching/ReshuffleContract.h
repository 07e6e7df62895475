#pragma once

#include <memory>

namespace Puzzle {
class ILock;
}

namespace Puzzle::Match3 {

/// Exchanges the pieces of the board when no move is left.
class IReshuffleBoardComponent {
public:
    /// Holds it back for as long as the lock holds.
    virtual void Lock(std::shared_ptr<const ILock> lock) = 0;

protected:
    ~IReshuffleBoardComponent() = default;
};

} // namespace Puzzle::Match3
