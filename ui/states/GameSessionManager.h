#pragma once

#include "app/time/CheckedTime.h"
#include "base/Signal.h"

namespace Dodi {

class GameStateManager;

/// Knows when the player has come, and how long he was away. A session begins whenever he comes home or back to the
/// game, and the save is written when he turns away from it.
class GameSessionManager final {
public:
    static constexpr int OfflineTimeInMinutes = 30;

    /// While the game stands still, so does the confirmed time, until a server has answered again. How long the player
    /// was away says the clock of the device.
    GameSessionManager(GameStateManager& states, CheckedTime now, CheckedTime deviceTime);

    Base::Signal<Base::DateTime> OnSessionStart;
    Base::Signal<> OnSessionPaused, OnSessionUnPaused, OnSessionEnd;
    /// How long the player was away, and whether that was long.
    Base::Signal<Base::TimeSpan, bool> OnSessionPauseTerminated;

    /// No session of this player has ended yet.
    bool IsFirstSession() const;
    Base::TimeSpan LastSessionEndDeltaTime() const;

    /// The player turns to something else, or back.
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
