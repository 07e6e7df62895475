/*
 * Manages a list of shared locks, finds them by Equals(), and drops released ones while it looks
 * for an active one.
 */
#include "puzzle/locks/LockStack.h"

#include <algorithm>

namespace Puzzle {

std::shared_ptr<ForeverLock> ForeverLock::Instance() {
    static const auto instance = std::make_shared<ForeverLock>();
    return instance;
}

bool ForeverLock::Equals(const ILock& other) const { return dynamic_cast<const ForeverLock*>(&other); }

bool LockStack::TryAddLock(std::shared_ptr<const ILock> lock) {
    if (Find(*lock) != locks.end()) return false;
    AddLock(std::move(lock));
    return true;
}

void LockStack::RemoveLock(const ILock& lock) {
    if (const auto found = Find(lock); found != locks.end()) locks.erase(found);
}

bool LockStack::HasActiveLock() const {
    // Runs backwards because removal moves the last lock into the gap. That lock was already
    // checked, so none is skipped. The order of the locks may change, and the search ends at the
    // first active one.
    for (std::size_t i = locks.size(); i-- > 0;) {
        if (!locks[i]->IsValid()) {
            std::swap(locks[i], locks.back());
            locks.pop_back();
        } else if (locks[i]->Value()) {
            return true;
        }
    }
    return false;
}

LockStack::Locks::iterator LockStack::Find(const ILock& lock) {
    return std::find_if(locks.begin(), locks.end(), [&](const auto& other) { return other->Equals(lock); });
}

} // namespace Puzzle
