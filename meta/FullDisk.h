#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class MainManager;

/// Tells the player at home when the save can't be written because the disk is full. The game goes on, and everything
/// is saved as soon as there is space again.
class FullDisk final {
public:
    explicit FullDisk(MainManager& game);

private:
    Engine::Routine ShowWarning();

    MainManager& game;
    Engine::OwnRoutine showing;
    Base::Connection diskFull;
};

} // namespace Dodi
