#pragma once

#include "base/DateTime.h"
#include "engine/net/Web.h"

#include <optional>

namespace Modules::General {

/// Asks a server what time it is, in UTC; none when that could not be learned. The answer comes in a later frame, or at
/// once where the game has no such server.
Engine::WebHandle AskServerTime(std::function<void(std::optional<Base::DateTime>)> handler, double timeLimit = 0);

} // namespace Modules::General
