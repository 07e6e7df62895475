#pragma once

#include "base/Function.h"

#include <memory>
#include <utility>
#include <vector>

namespace Puzzle {

/// Holds something back: a touch, a fall, a hit. It is shared by the one who releases it and the stacks it stands in.
class ILock {
public:
    virtual ~ILock() = default;

    /// Whether it holds now.
    virtual bool Value() const = 0;

    /// False for ever once it is released; stacks then drop it.
    virtual bool IsValid() const = 0;

    virtual bool Equals(const ILock& other) const { return this == &other; }
};

/// Holds from its making until it is released.
class ReleasableLock final : public ILock {
public:
    void Release() { released = true; }

    bool Value() const override { return true; }
    bool IsValid() const override { return !released; }

private:
    bool released = false;
};

/// Holds while a condition is true, until it is released.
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

/// What it stands on is locked while any of its locks holds. Being a lock itself, it can stand in another stack.
class LockStack final : public ILock {
public:
    bool IsLocked() const { return !locks.empty() && AskLocks(); }

    /// Without any it stays unlocked until one is added.
    bool IsEmpty() const { return locks.empty(); }

    /// The same lock may stand here more than once.
    void AddLock(std::shared_ptr<const ILock> lock) { locks.push_back(std::move(lock)); }

    /// Adds it unless its equal is here already, and says whether it did.
    bool TryAddLock(std::shared_ptr<const ILock> lock);

    /// Takes out the first equal one.
    void RemoveLock(const ILock& lock);

    bool Value() const override { return IsLocked(); }
    bool IsValid() const override { return true; }

private:
    using Locks = std::vector<std::shared_ptr<const ILock>>;

    bool AskLocks() const;
    Locks::iterator Find(const ILock& lock);

    mutable Locks locks; // reading drops the released ones
};

} // namespace Puzzle
