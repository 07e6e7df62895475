#pragma once

#include "engine/app/Completion.h"

#include <cstdint>

namespace Dodi {

/// What the player sees of a feature before he may use it: it stands locked at home, and opens before his eyes when he
/// comes home with the level that it waits for.
class IUnlockable {
public:
    enum class UnlockState : std::uint8_t { None, Locked, Unlocked };

    /// The level with which it opens.
    virtual int GetPriority() const = 0;
    /// There is something to announce.
    virtual bool IsCanBeLocked() const = 0;
    /// It need not wait until others are open.
    virtual bool IsCanBeLockedOutOfSequence() const = 0;
    /// The player has been shown that it is locked, and not yet that it is open.
    virtual bool IsUnlocking() const = 0;
    /// What has opened without him is not locked any more.
    virtual void Refresh() = 0;
    virtual void Announce() = 0;
    /// Answers at once when it does not open now.
    virtual void PlayUnlockAnimation(Engine::Completion<> done) = 0;

protected:
    ~IUnlockable() = default;
};

/// A feature with something to unlock.
class IUnlockableHandler {
public:
    virtual IUnlockable& Unlockable() = 0;
    /// Says anew how things stand, before anything is announced.
    virtual void RefreshWidget() = 0;

protected:
    ~IUnlockableHandler() = default;
};

} // namespace Dodi
