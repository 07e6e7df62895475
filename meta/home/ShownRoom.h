#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/RoutineOf.h"
#include "meta/home/HomeRoomHost.h"
#include "meta/home/RoomCoins.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

class LoadingTask;
class MainManager;
class RoomManager;

/// Room behind the home screen, including its reactions to touches.
class ShownRoom final {
public:
    explicit ShownRoom(MainManager& game);
    ShownRoom(const ShownRoom&) = delete;
    ~ShownRoom();

    /// Loads and shows a room. With `isPreview` its renovation is replayed as a timelapse. Returns false if the room
    /// can't be shown.
    Engine::RoutineOf<bool> Show(RoomType type, LoadingTask& loading, bool isPreview = false);
    RoomManager& Manager() const { return *rooms; }

private:
    MainManager& game;
    HomeRoomHost host;
    RoomCoins coins;
    const Engine::Ref<RoomManager> rooms;
    Base::Connection touches;
};

} // namespace Dodi
