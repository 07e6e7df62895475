#pragma once

#include <string>

namespace Modules::General {

/// Event that mutes all sounds, or ends that. There can be several reasons at once: sounds that are playing stay muted
/// until all reasons have been removed. New sounds follow the latest event only.
struct ChangeSoundStateEvent {
    bool IsMuted = false;
    std::string Reason;
};

} // namespace Modules::General
