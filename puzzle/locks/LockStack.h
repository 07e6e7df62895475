#pragma once

#include "base/Function.h"

#include <memory>
#include <utility>
#include <vector>

namespace Puzzle {

/// Condition that blocks something, such as a touch, a fall or a hit. Shared by its creator, who releases it, and the
/// lock stacks that contain it.
class ILock {
public:
    virtual ~ILock() = default;

    /// Whether the lock is active now.
    virtual bool Value() const = 0;

    /// False once the lock is released for good. Lock stacks then remove it.
    virtual bool IsValid() const = 0;

    virtual bool Equals(const ILock& other) const { return this == &other; }
};

/// Lock that is active from its creation until its release.
class ReleasableLock final : public ILock {
public:
    void Release() { released = true; }

    bool Value() const override { return true; }
    bool IsValid() const override { return !released; }

private:
    bool released = false;
};

/// Lock that is active while a condition is true, until its release.
class PredicateLock final : public ILock {
public:
    explicit PredicateLock(std::function<bool()> isActive) : isActive(std::move(isActive)) {}

    void Release() {
        released = true;
        isActive = nullptr;
    }

    bool Value() const override { return isActive && isActive(); }
    bool IsValid() const override { return !released; }

private:
    std::function<bool()> isActive;
    bool released = false;
};

class ForeverLock final : public ILock {
public:
    static std::shared_ptr<ForeverLock> Instance();

    bool Value() const override { return true; }
    bool IsValid() const override { return true; }
    bool Equals(const ILock& other) const override;
};

/// List of locks, which is locked while any of them is active. It is a lock itself, so it can be part of another stack.
class LockStack final : public ILock {
public:
    bool IsLocked() const { return !locks.empty() && HasActiveLock(); }

    /// True if there is no lock at all, active or not.
    bool IsEmpty() const { return locks.empty(); }

    /// Adds a lock. The same lock may be added more than once.
    void AddLock(std::shared_ptr<const ILock> lock) { locks.push_back(std::move(lock)); }

    /// Adds a lock unless there is an equal one already. Returns whether it was added.
    bool TryAddLock(std::shared_ptr<const ILock> lock);

    /// Removes the first lock that is equal to `lock`.
    void RemoveLock(const ILock& lock);

    bool Value() const override { return IsLocked(); }
    bool IsValid() const override { return true; }

private:
    using Locks = std::vector<std::shared_ptr<const ILock>>;

    bool HasActiveLock() const;
    Locks::iterator Find(const ILock& lock);

    mutable Locks locks; // mutable, as reading removes released ones
};

} // namespace Puzzle
