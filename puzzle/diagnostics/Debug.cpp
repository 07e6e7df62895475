/*
 * Detaches the log handlers, and turns a failed assertion into a logged error followed by an
 * exception.
 */
#include "puzzle/diagnostics/Debug.h"

#include <stdexcept>

namespace Puzzle {

void Debug::Reset() {
    OnLog.DisconnectAll();
    OnWarning.DisconnectAll();
    OnError.DisconnectAll();
    OnException.DisconnectAll();
}

void Debug::Fail(const char* message) {
    Error(message);
    throw std::runtime_error(message);
}

} // namespace Puzzle
