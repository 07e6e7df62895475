#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/RoutineOf.h"
#include "meta/home/GameOfRoom.h"
#include "meta/home/RoomCoins.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

class LoadingTask;
class MainManager;
class RoomManager;

/// The room behind the home screen, which answers touches.
class ShownRoom final {
public:
    explicit ShownRoom(MainManager& game);
    ShownRoom(const ShownRoom&) = delete;
    ~ShownRoom();

    /// False when it can't be shown. A preview plays its renovation once more.
    Engine::RoutineOf<bool> Show(RoomType type, LoadingTask& loading, bool isPreview = false);
    RoomManager& Manager() const { return *rooms; }

private:
    MainManager& game;
    GameOfRoom host;
    RoomCoins coins;
    const Engine::Ref<RoomManager> rooms;
    Base::Connection touches;
};

} // namespace Dodi
