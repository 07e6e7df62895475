/*
 * Checks that a LockStack is locked as long as one of its locks is, including nested stacks, and
 * how it compares, keeps and drops locks.
 */
#include "puzzle/locks/LockStack.h"

#include <gtest/gtest.h>

using namespace Puzzle;

TEST(LockStack, IsLockedWhileAnyLockIsHeld) {
    LockStack stack;
    EXPECT_FALSE(stack.IsLocked());

    const auto first = std::make_shared<ReleasableLock>(), second = std::make_shared<ReleasableLock>();
    stack.AddLock(first);
    stack.AddLock(second);
    first->Release();
    EXPECT_TRUE(stack.IsLocked());
    second->Release();
    EXPECT_FALSE(stack.IsLocked());
    // One reference each is left, held by the two local variables.
    EXPECT_EQ(first.use_count() + second.use_count(), 2) << "the stack has to drop released locks";
}

TEST(LockStack, EvaluatesConditionsEachTime) {
    LockStack stack;
    bool active = true;
    const auto lock = std::make_shared<PredicateLock>([&] { return active; });
    stack.AddLock(lock);
    EXPECT_TRUE(stack.IsLocked());
    active = false;
    EXPECT_FALSE(stack.IsLocked());
    active = true;
    EXPECT_TRUE(stack.IsLocked());
    // Release wins over the condition, which is still true here.
    lock->Release();
    EXPECT_FALSE(stack.IsLocked());
}

TEST(LockStack, DistinguishesEqualLocks) {
    const auto inner = std::make_shared<LockStack>();
    LockStack stack;
    stack.AddLock(inner);
    EXPECT_FALSE(stack.IsLocked());

    EXPECT_TRUE(inner->TryAddLock(std::make_shared<ForeverLock>()));
    // Two ForeverLocks count as equal even as separate objects, so a temporary one can remove the
    // other below. ReleasableLocks are told apart by object.
    EXPECT_FALSE(inner->TryAddLock(ForeverLock::Instance()));
    EXPECT_TRUE(stack.IsLocked());
    inner->RemoveLock(ForeverLock());
    EXPECT_FALSE(stack.IsLocked());

    const auto lock = std::make_shared<ReleasableLock>();
    EXPECT_TRUE(stack.TryAddLock(lock));
    EXPECT_FALSE(stack.TryAddLock(lock));
    EXPECT_TRUE(stack.TryAddLock(std::make_shared<ReleasableLock>()));
    // Unlike TryAddLock, AddLock accepts a duplicate. The two remaining references are the local
    // variable and one entry.
    stack.AddLock(lock);
    stack.RemoveLock(*lock);
    EXPECT_EQ(lock.use_count(), 2) << "a lock that was added twice and removed once must still be held";
}
