#pragma once

#include "sdk/flow/AppFlowGraph.h"

namespace Base {
class Lifetime;
}

namespace Dodi {

class MainManager;

/// Returns the steps of the start that set up services: monitoring, sprite atlases, analytics, ads and the store. Their
/// callbacks do nothing once `start` has been destroyed.
AppFlow::Steps ServiceSteps(MainManager& game, const Base::Lifetime& start);

} // namespace Dodi
