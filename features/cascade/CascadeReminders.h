#pragma once

#include "base/DateTime.h"

namespace Dodi {

class CascadeEventControllerConfig;
class MainManager;
struct CascadeEventConfig;

/// Registers reminders for a player who is away: of the running event until its end, and of the next one. `running` is
/// null if no event runs, or if the player has finished it.
void RegisterCascadeReminders(MainManager& game, const CascadeEventControllerConfig& config,
                              const CascadeEventConfig* running, Base::DateTime endTime);

} // namespace Dodi
