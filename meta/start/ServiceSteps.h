#pragma once

#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class MainManager;

/// The steps of the start that set up what serves the game from outside: what measures it, its pictures, analytics, ads
/// and the store.
AppFlow::Steps ServiceSteps(MainManager& game);

} // namespace Dodi
