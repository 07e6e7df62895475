#pragma once

#include "engine/time/RoutineOf.h"

namespace Dodi {

class MainManager;
enum class RoomType : std::int32_t;

/// Waits until the content of a room has been downloaded, and shows the progress. Returns false if the player closes
/// the window before; the download goes on then.
Engine::RoutineOf<bool> PrepareRoom(MainManager& game, RoomType room);

} // namespace Dodi
