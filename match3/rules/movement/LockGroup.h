#pragma once

#include "base/Signal.h"

#include <deque>
#include <vector>

namespace Puzzle {
class IEntity;
}

namespace Puzzle::Match3 {

class IntBasedLockGroup;

/// Lock of one holder in a group. The group is locked while at least one of its tokens is locked. A holder creates its
/// token at the start, locks it while it has unfinished work, and releases it at the end.
class ILockToken {
public:
    ILockToken(IntBasedLockGroup& group, const IEntity* owner) : group(group), owner(owner) {}
    ILockToken(const ILockToken&) = delete;

    bool IsLocked() const { return isLocked; }
    void Lock() { SetState(true); }
    void Unlock() { SetState(false); }
    void SetState(bool locked) {
        if (isLocked != locked && !isReleased) Change(locked);
    }

    /// Unlocks the token for good; later calls of Lock() do nothing.
    void Release();
    bool IsReleased() const { return isReleased; }

    /// Holder of the token, for diagnostics.
    const IEntity* Owner() const { return owner; }
    void SetOwner(const IEntity* newOwner) { owner = newOwner; }
    const IntBasedLockGroup& Group() const { return group; }

private:
    void Change(bool locked);

    IntBasedLockGroup& group;
    const IEntity* owner;
    bool isLocked = false, isReleased = false;
};

/// Group of tokens, which is locked while at least one of them is locked.
class IntBasedLockGroup {
public:
    /// Raised when the first token is locked, and when the last one is unlocked.
    mutable Base::Signal<> Changed;

    IntBasedLockGroup() = default;
    IntBasedLockGroup(const IntBasedLockGroup&) = delete;

    /// Returns a new, unlocked token, which lives as long as the group.
    ILockToken* CreateLock(const IEntity* owner) { return &tokens.emplace_back(*this, owner); }

    /// Throws if the token belongs to another group.
    void ReleaseLock(ILockToken& token);

    bool IsLocked() const { return lockedTokenCount > 0; }

    /// Returns the tokens that have not been released, whether locked or not.
    std::vector<const ILockToken*> GetActiveLocks() const;

private:
    friend ILockToken;

    std::deque<ILockToken> tokens;
    int lockedTokenCount = 0;
};

} // namespace Puzzle::Match3
