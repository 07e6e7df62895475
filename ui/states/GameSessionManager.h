#pragma once

#include "app/time/CheckedTime.h"
#include "base/Signal.h"

namespace Dodi {

class GameStateManager;

/// Keeps track of the player's sessions, and of how long the player was away. A session begins whenever the player
/// enters the home screen or returns to the game. The save is written when they leave the game.
class GameSessionManager final {
public:
    static constexpr int OfflineTimeInMinutes = 30;

    /// `now`: confirmed time, which stands still while the game is paused, until a server has answered again.
    /// `deviceTime`: clock of the device, which says how long the player was away.
    GameSessionManager(GameStateManager& states, CheckedTime now, CheckedTime deviceTime);

    Base::Signal<Base::DateTime> OnSessionStart;
    Base::Signal<> OnSessionPaused, OnSessionUnPaused, OnSessionEnd;
    /// Raised with the time that the player was away, and with true if that was more than OfflineTimeInMinutes.
    Base::Signal<Base::TimeSpan, bool> OnSessionPauseTerminated;

    /// Returns true until a session of this player has ended.
    bool IsFirstSession() const;
    /// Returns the time since the last session ended. Has no meaning while IsFirstSession() is true.
    Base::TimeSpan LastSessionEndDeltaTime() const;

    /// Must be called when the game is paused or resumed.
    void HandlePause(bool isPaused);

private:
    void StartSession();
    void EndPause();
    void EndSession();

    const CheckedTime now, deviceTime;
    bool isFirstSessionStarted = false;
    Base::Connections events;
};

} // namespace Dodi
