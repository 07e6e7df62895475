#pragma once

#include "base/Signal.h"

namespace Puzzle::Match3 {

/// As long as it is there, the log of the game has what goes wrong in the simulation, which knows no log of its own.
class SimulationLog {
public:
    SimulationLog();

private:
    Base::Connections channels;
};

} // namespace Puzzle::Match3
