#pragma once

#include "engine/time/Routine.h"

namespace Dodi {

class MainManager;
enum class RoomType : std::int32_t;

/// Waits until a room can be shown, whose content may have to come over the network first. The player sees how far that
/// is; `isReady` is false when he gives up, which the download does not.
Engine::Routine PrepareRoom(MainManager& game, RoomType room, bool& isReady);

} // namespace Dodi
