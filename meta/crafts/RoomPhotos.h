#pragma once

#include "rooms/config/RoomType.h"

#include <map>
#include <memory>

namespace Engine {
class Texture;
}

namespace Dodi {

class Room;

/// Photographs of the player's rooms with all that he has made there, for the map. Those of finished rooms are kept.
class RoomPhotos final {
public:
    std::shared_ptr<Engine::Texture> Take(Room& room, RoomType type, bool isFinished);
    /// None of a room that was finished before there were any, until the player has looked at it again.
    std::shared_ptr<Engine::Texture> Of(RoomType type);

private:
    std::map<RoomType, std::weak_ptr<Engine::Texture>> seen; // for as long as somebody shows them
};

} // namespace Dodi
