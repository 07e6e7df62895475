#pragma once

#include "base/DateTime.h"

namespace Dodi {

class CascadeEventControllerConfig;
class MainManager;
struct CascadeEventConfig;

/// While the player is away he is reminded of the event that runs, until its end, and of the next one. Null: none runs.
void RegisterCascadeReminders(MainManager& game, const CascadeEventControllerConfig& config,
                              const CascadeEventConfig* running, Base::DateTime end);

} // namespace Dodi
