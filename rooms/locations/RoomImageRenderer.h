#pragma once

#include "base/Math.h"

#include <functional>
#include <memory>
#include <string>

namespace Engine {
class Texture;
}

namespace Dodi {

class Room;

/// Takes a picture of a room as it is now, `downscale` times smaller than the room itself. None without a graphics
/// device.
std::shared_ptr<Engine::Texture> RenderRoom(Room& room, int downscale = 1);
/// The same, and a PNG file of it when that is ready. Nothing happens while one is still being made.
void RenderRoom(Room& room, int downscale, const std::function<void(std::shared_ptr<Engine::Texture>)>& onPicture,
                std::function<void(const std::string& png)> onFile);

} // namespace Dodi
