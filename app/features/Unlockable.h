#pragma once

#include "engine/app/Completion.h"

#include <cstdint>

namespace Dodi {

/// Lock on the button of a feature. It is shown at home in advance, and opens before the player's eyes when they come
/// home with the level that the feature needs.
class IUnlockable {
public:
    enum class UnlockState : std::uint8_t { None, Locked, Unlocked };

    /// Returns the level that opens the feature.
    virtual int GetPriority() const = 0;
    /// Returns true if the feature should be shown as locked.
    virtual bool IsCanBeLocked() const = 0;
    /// Returns true if the lock is shown as soon as possible. The locks of other features appear one at a time: each
    /// waits until the feature before it has been opened.
    virtual bool IsCanBeLockedOutOfSequence() const = 0;
    /// Returns true from the moment when the player has seen the lock, until they have seen it open.
    virtual bool IsUnlocking() const = 0;
    /// Removes a lock that the player has seen, if the feature has opened in the meantime.
    virtual void Refresh() = 0;
    /// Shows the lock.
    virtual void Announce() = 0;
    /// Calls `done` at the end, or at once if the feature doesn't open now.
    virtual void PlayUnlockAnimation(Engine::Completion<> done) = 0;

protected:
    ~IUnlockable() = default;
};

/// Feature with a lock.
class IUnlockableHandler {
public:
    virtual IUnlockable& Unlockable() = 0;
    /// Updates the feature's button. Called before locks are shown.
    virtual void RefreshWidget() = 0;

protected:
    ~IUnlockableHandler() = default;
};

} // namespace Dodi
