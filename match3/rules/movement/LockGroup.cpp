/*
 * Counts the locked tokens of a group, so that Changed is raised only when the count leaves zero
 * or returns to it: a second token locked meanwhile raises nothing.
 */
#include "match3/rules/movement/LockGroup.h"

#include <stdexcept>

namespace Puzzle::Match3 {

void ILockToken::Change(bool locked) {
    isLocked = locked;
    const bool wasLocked = group.IsLocked();
    group.lockedTokenCount += locked ? 1 : -1;
    if (group.IsLocked() != wasLocked) group.Changed.Raise();
}

void ILockToken::Release() {
    // Must come before the flag is set, because SetState() ignores a released token.
    Unlock();
    isReleased = true;
}

void IntBasedLockGroup::ReleaseLock(ILockToken& token) {
    if (&token.Group() != this) throw std::invalid_argument("lock handler must be part of this lock group");
    token.Release();
}

std::vector<const ILockToken*> IntBasedLockGroup::GetActiveLocks() const {
    std::vector<const ILockToken*> active;
    for (const ILockToken& token : tokens)
        if (!token.IsReleased()) active.push_back(&token);
    return active;
}

} // namespace Puzzle::Match3
