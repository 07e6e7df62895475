#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

#include <memory>
#include <utility>

namespace Puzzle::Match3 {

class UserInputLockBoardComponentData : public BoardComponentData<UserInputLockBoardComponentData> {
public:
    static constexpr std::string_view Name = "UserInputLock", Guid = "5CECA533-38B6-4B5F-A88C-B6FFB3A3F063";
};

/// Locks the player's input: while any of its locks is locked, swipes, taps and drags are ignored.
class IUserInputLockBoardComponent : public BoardComponent<UserInputLockBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    bool IsLocked() const { return locks.IsLocked(); }

    /// AddLock() also adds a lock that has been added before; TryAddLock() does not, and returns false.
    void AddLock(std::shared_ptr<const ILock> lock) { locks.AddLock(std::move(lock)); }
    bool TryAddLock(std::shared_ptr<const ILock> lock) { return locks.TryAddLock(std::move(lock)); }
    void RemoveLock(const ILock& lock) { locks.RemoveLock(lock); }

    void AddState(StateDigest& digest) const override;

private:
    LockStack locks;
};

class UserInputLockBoardComponentFeature
    : public BoardComponentFeature<UserInputLockBoardComponentFeature, IUserInputLockBoardComponent> {
public:
    static constexpr std::string_view Guid = "A0EEE722-AF8B-46A7-97EF-12F27DCF33CF";
};

} // namespace Puzzle::Match3
