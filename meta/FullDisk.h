#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class MainManager;

/// Tells the player at home that his progress can't be written. He plays on, and all is kept as soon as there is room.
class FullDisk final {
public:
    explicit FullDisk(MainManager& game);

private:
    Engine::Routine Tell();

    MainManager& game;
    Engine::OwnRoutine telling;
    Base::Connection full;
};

} // namespace Dodi
