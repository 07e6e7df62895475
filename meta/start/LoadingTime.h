#pragma once

#include "base/Signal.h"

namespace Dodi {

/// Measures how long the game loads. Time during which the player answers questions or is in another app doesn't count.
class LoadingTime final {
public:
    /// Starts the measurement, which includes the time since the start of the program.
    void Begin();
    /// Reports the time to analytics and monitoring.
    void End();

private:
    void SetPaused(bool isPaused);

    int pauses = 0; // that have not ended; they can overlap
    Base::Connections events;
};

} // namespace Dodi
