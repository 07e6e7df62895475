#pragma once

#include "puzzle/diagnostics/Debug.h"

namespace Puzzle {

/// Does what the rest of the game does not depend on: when it fails, that is reported, and the game goes on.
template <class Action>
void Guard(Action&& action) {
    try {
        action();
    } catch (const std::exception& error) {
        Debug::Exception(error);
    }
}

} // namespace Puzzle
