#pragma once

#include "base/Math.h"

#include <memory>

namespace Engine {
class Texture;
}

namespace Dodi {

class Room;

/// Takes a picture of a room as it is now, `downscale` times smaller than the room itself. None without a graphics
/// device.
std::shared_ptr<Engine::Texture> RenderRoom(Room& room, int downscale = 1);

} // namespace Dodi
