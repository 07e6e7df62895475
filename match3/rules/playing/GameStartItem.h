#pragma once

#include <functional>

namespace Puzzle::Match3 {

/// Board component that has something to do after the start of the level, before the first move.
class IGameStartItem {
public:
    /// Items with the lowest number start first, all at once. The next ones start when all of these have finished.
    virtual int Priority() const = 0;

    /// Must call `onProcessEnd` exactly once when the item has finished, which may be inside this call.
    virtual void ProcessOnGameStart(std::function<void()> onProcessEnd) = 0;

protected:
    ~IGameStartItem() = default;
};

} // namespace Puzzle::Match3
