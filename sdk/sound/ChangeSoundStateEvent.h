#pragma once

#include <string>

namespace Modules::General {

/// Asks for silence, or takes that back. Several may ask at once, each with a reason of its own.
struct ChangeSoundStateEvent {
    bool IsMuted = false;
    std::string Reason;
};

} // namespace Modules::General
