#pragma once

#include <functional>

namespace Puzzle::Match3 {

/// A board component that has something to do between the building of the board and the first move.
class IGameStartItem {
public:
    /// Those of the lowest go first, all together. The next ones start when all of them have finished.
    virtual int Priority() const = 0;

    /// Calls `onProcessEnd` once when it has finished, perhaps at once.
    virtual void ProcessOnGameStart(std::function<void()> onProcessEnd) = 0;

protected:
    ~IGameStartItem() = default;
};

} // namespace Puzzle::Match3
