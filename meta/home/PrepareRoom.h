#pragma once

#include "engine/time/RoutineOf.h"

namespace Dodi {

class MainManager;
enum class RoomType : std::int32_t;

/// Waits until a room can be shown, whose content may have to come over the network first. The player sees how far that
/// is. False when he gives up, which the download does not.
Engine::RoutineOf<bool> PrepareRoom(MainManager& game, RoomType room);

} // namespace Dodi
