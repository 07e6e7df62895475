#pragma once

#include "base/Signal.h"

namespace Dodi {

/// How long the player waits for the game. While he answers questions, or is somewhere else, it doesn't load.
class LoadingTime final {
public:
    /// It has run since the program began.
    void Begin();
    /// Analysts learn of it.
    void End();

private:
    void Pause(bool isPaused);

    int pauses = 0;
    Base::Connections events;
};

} // namespace Dodi
