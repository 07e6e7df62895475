#pragma once

#include "engine/time/OwnRoutine.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

class MainManager;

/// From the room where the player is to the others: on to the next one, or only to look at one.
class WaysToRooms final {
public:
    explicit WaysToRooms(MainManager& game) : game(game) {}

    /// He has finished this one.
    void OpenNext();
    /// Whatever there is still to do here.
    void ForceLoad(RoomType room);
    void Preview(RoomType room);
    bool IsLeaving() const { return leaving.IsRunning(); }

private:
    void MoveTo(RoomType room) const;

    MainManager& game;
    Engine::OwnRoutine leaving;
};

/// From a look at another room back to his own.
void EndPreview(MainManager& game);

} // namespace Dodi
