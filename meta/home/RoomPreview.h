#pragma once

#include "meta/home/ShownRoom.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace Dodi {

/// Shows the renovation of another room as a timelapse, without the UI. Afterwards a button leads back home.
class RoomPreview final {
public:
    explicit RoomPreview(MainManager& game) : game(game), room(game) {}
    RoomPreview(const RoomPreview&) = delete;

    /// Returns false if the room can't be shown.
    Engine::RoutineOf<bool> Begin(RoomType type, LoadingTask& loading);

private:
    void ShowCloseButton();

    MainManager& game;
    ShownRoom room;
    std::optional<InputLock> swipeLock; // during the timelapse
    Base::Connection finished;
};

} // namespace Dodi
