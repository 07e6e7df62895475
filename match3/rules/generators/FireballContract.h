#pragma once

#include <memory>

namespace Puzzle {
class ILock;
}

namespace Puzzle::Match3 {

/// Creates a fireball for each destroyed chip, in levels with a bank.
class IFireballSpawnerBoardComponent {
public:
    virtual void DisableFireball() = 0;

    /// No fireballs are created while the lock holds.
    virtual void AddLock(std::shared_ptr<const ILock> lock) = 0;
    virtual bool TryAddLock(std::shared_ptr<const ILock> lock) = 0;
    virtual void RemoveLock(const ILock& lock) = 0;

protected:
    ~IFireballSpawnerBoardComponent() = default;
};

} // namespace Puzzle::Match3
