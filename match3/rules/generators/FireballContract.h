#pragma once

#include <memory>

namespace Puzzle {
class ILock;
}

namespace Puzzle::Match3 {

/// Makes fireballs of pieces that are destroyed.
class IFireballSpawnerBoardComponent {
public:
    virtual void DisableFireball() = 0;

    /// None is made while the lock holds.
    virtual void AddLock(std::shared_ptr<const ILock> lock) = 0;
    virtual bool TryAddLock(std::shared_ptr<const ILock> lock) = 0;
    virtual void RemoveLock(const ILock& lock) = 0;

protected:
    ~IFireballSpawnerBoardComponent() = default;
};

} // namespace Puzzle::Match3
