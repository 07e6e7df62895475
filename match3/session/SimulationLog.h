#pragma once

#include "base/Signal.h"

#include <mutex>
#include <string_view>

namespace Puzzle::Match3 {

/// Passes messages of the simulation, which knows no log, on to the game's log. Code that simulates levels creates it
/// with `App().The<SimulationLog>()`.
class SimulationLog {
public:
    SimulationLog();

    /// Keeps only warnings and errors, for tools that simulate thousands of levels.
    void LeaveOutMessages() { messages.Disconnect(); }

private:
    void Write(void (*write)(std::string_view), std::string_view text);

    std::recursive_mutex mutex; // simulations run in several threads, the log takes one message at a time
    Base::Connection messages;
    Base::Connections problems;
};

} // namespace Puzzle::Match3
