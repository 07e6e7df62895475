#pragma once

#include "base/DateTime.h"
#include "engine/net/Web.h"

#include <optional>

namespace Modules::General {

/// Asks a server for the time in UTC. `handler` gets nothing if the request fails. It is called in a later frame, or at
/// once if TargetSettings::timeHost is empty. `timeLimit` is in seconds; 0 = the default.
Engine::WebHandle AskServerTime(std::function<void(std::optional<Base::DateTime>)> handler, double timeLimit = 0);

} // namespace Modules::General
