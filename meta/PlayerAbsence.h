#pragma once

#include "base/Signal.h"

namespace Dodi {

class MainManager;

/// Reacts when the player leaves the game for another app, returns, or quits: informs features and analytics, writes
/// the log, and checks the memory.
class PlayerAbsence final {
public:
    explicit PlayerAbsence(MainManager& game);

private:
    /// Ignores repeated calls with the same value, since pause and focus are both reported.
    void HandlePause(bool isNowPaused);
    void CheckMemory() const;
    /// Sends an event with the session's length and the number of lives.
    void SendSessionEvent(const char* event) const;

    MainManager& game;
    bool isPaused = false;
    Base::Connections events;
};

} // namespace Dodi
