#pragma once

#include "base/Signal.h"

namespace Dodi {

class MainManager;

/// The player turns to something else, comes back, or leaves the game: features and analysts hear of it, and memory is
/// looked after.
class PlayerAbsence final {
public:
    explicit PlayerAbsence(MainManager& game);

private:
    /// That may be told twice.
    void HandlePause(bool isNowPaused);
    void CheckMemory() const;
    /// How long, and how far, he has played: when he turns to something else, and when he leaves.
    void SendLeaving(const char* event) const;

    MainManager& game;
    bool isPaused = false;
    Base::Connections events;
};

} // namespace Dodi
