#pragma once

#include "puzzle/diagnostics/Debug.h"

namespace Puzzle {

/// Runs an action that the rest of the game does not depend on. An exception is logged, and the game goes on.
template <class Action>
void Guard(Action&& action) {
    try {
        action();
    } catch (const std::exception& error) {
        Debug::Exception(error);
    }
}

} // namespace Puzzle
