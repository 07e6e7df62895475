#pragma once

#include "base/Signal.h"
#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class MainManager;

/// The steps of the start that set up what serves the game from outside: what measures it, its pictures, analytics, ads
/// and the store. What they wait for ends with `events`.
AppFlow::Steps ServiceSteps(MainManager& game, Base::Connections& events);

} // namespace Dodi
