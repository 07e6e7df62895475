#pragma once

#include "sdk/flow/AppFlowGraph.h"

namespace Base {
class Lifetime;
}

namespace Dodi {

class MainManager;

/// The steps of the start that set up what serves the game from outside: what measures it, its pictures, analytics, ads
/// and the store. Nothing that they wait for outlives `start`.
AppFlow::Steps ServiceSteps(MainManager& game, const Base::Lifetime& start);

} // namespace Dodi
