#pragma once

#include "meta/home/ShownRoom.h"

namespace Dodi {

/// The player looks once more at how another room was renovated, and goes back to his own. Nothing else is seen.
class RoomPreview final {
public:
    explicit RoomPreview(MainManager& game) : game(game), room(game) {}
    RoomPreview(const RoomPreview&) = delete;
    ~RoomPreview();

    /// False when it can't be shown.
    Engine::RoutineOf<bool> Begin(RoomType type, LoadingTask& loading);

private:
    void OfferWayBack();

    MainManager& game;
    ShownRoom room;
    Base::Connection finished;
};

} // namespace Dodi
