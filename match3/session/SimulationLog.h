#pragma once

#include "base/Signal.h"

#include <mutex>
#include <string_view>

namespace Puzzle::Match3 {

/// The log of the game has what happens in the simulation, which knows no log of its own. Whoever begins to simulate
/// asks the application for it: `App().The<SimulationLog>()`.
class SimulationLog {
public:
    SimulationLog();

    /// Where many games are played, only what goes wrong is worth a line.
    void LeaveOutMessages() { messages.Disconnect(); }

private:
    void Write(void (*write)(std::string_view), std::string_view text);

    std::recursive_mutex mutex; // games run in several threads, the log in one at a time
    Base::Connection messages;
    Base::Connections problems;
};

} // namespace Puzzle::Match3
