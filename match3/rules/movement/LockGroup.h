#pragma once

#include "base/Signal.h"

#include <deque>
#include <vector>

namespace Puzzle {
class IEntity;
}

namespace Puzzle::Match3 {

class IntBasedLockGroup;

/// What one holder says in a group: the group is locked while any of its tokens is. A holder takes one when it begins,
/// locks it while it has work to finish, and releases it when it goes.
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

    /// Unlocks it for good.
    void Release();
    bool IsReleased() const { return isReleased; }

    /// For diagnostics.
    const IEntity* Owner() const { return owner; }
    void SetOwner(const IEntity* newOwner) { owner = newOwner; }
    const IntBasedLockGroup& Group() const { return group; }

private:
    void Change(bool locked);

    IntBasedLockGroup& group;
    const IEntity* owner;
    bool isLocked = false, isReleased = false;
};

/// Counts how many of its tokens are locked.
class IntBasedLockGroup {
public:
    /// Raised with the first token that is locked and with the last that is unlocked.
    mutable Base::Signal<> Changed;

    IntBasedLockGroup() = default;
    IntBasedLockGroup(const IntBasedLockGroup&) = delete;

    /// The token is unlocked, and is there as long as the group. No second holder ever gets it.
    ILockToken* CreateLock(const IEntity* owner) { return &tokens.emplace_back(*this, owner); }

    /// A token of another group is an error.
    void ReleaseLock(ILockToken& token);

    bool IsLocked() const { return counter > 0; }

    /// Those that have not been released, locked or not.
    std::vector<const ILockToken*> GetActiveLocks() const;

private:
    friend ILockToken;

    std::deque<ILockToken> tokens;
    int counter = 0;
};

} // namespace Puzzle::Match3
