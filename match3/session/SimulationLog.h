#pragma once

#include "base/Signal.h"

namespace Puzzle::Match3 {

/// The log of the game has what happens in the simulation, which knows no log of its own. Whoever begins to simulate
/// asks the application for it: `App().The<SimulationLog>()`.
class SimulationLog {
public:
    SimulationLog();

private:
    Base::Connections channels;
};

} // namespace Puzzle::Match3
