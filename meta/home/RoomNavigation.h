#pragma once

#include "engine/time/OwnRoutine.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

class MainManager;

/// Takes the player to another room: to the next one after this was finished, or to a preview.
class RoomNavigation final {
public:
    explicit RoomNavigation(MainManager& game) : game(game) {}

    /// Moves on to the next room, whose content may have to be downloaded first.
    void OpenNext();
    /// For developers: moves to any room, whatever is left to do in this one.
    void ForceLoad(RoomType room);
    void Preview(RoomType room);
    bool IsLeaving() const { return leaving.IsRunning(); }

private:
    void MoveTo(RoomType room) const;

    MainManager& game;
    Engine::OwnRoutine leaving;
};

/// Ends the preview of another room and returns home.
void EndPreview(MainManager& game);

} // namespace Dodi
