#pragma once

#include <string>

namespace Modules::General {

/// Asks for silence, or takes that back. Several may ask at once, each with a reason of its own: what plays is silent
/// until none is left. What begins later goes by the last word.
struct ChangeSoundStateEvent {
    bool IsMuted = false;
    std::string Reason;
};

} // namespace Modules::General
