#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "rooms/config/RoomType.h"

#include <map>
#include <memory>
#include <vector>

namespace Dodi {

class MainManager;
class MetaScreen;
class RoomObject;

/// How many coins there are in the things of a room, by slot.
class RoomCoinsConfig final : public Engine::Config {
public:
    struct RoomSlotCoinsData {
        std::int32_t slotId = 0, coinsCount = 0;
        void Describe(Base::Fields& f) { FIELDS(f, slotId, coinsCount); }
    };
    std::vector<RoomSlotCoinsData> Datas;
    void Describe(Base::Fields& f) override { FIELDS(f, Datas); }
};

/// Some things in the room give a coin when they are touched, until nothing is left in them.
class RoomCoins {
public:
    explicit RoomCoins(MainManager& game) : game(game) {}

    /// The player sees this room now.
    void Enter(RoomType shown) { room = shown; }
    void Touched(RoomObject& object);

private:
    struct Taps {
        int waiting = 0;        // each is worth a coin
        bool isPausing = false; // after one: until the next all taps count as one
        Engine::OwnRoutine giving;
    };
    MetaScreen* Screen() const;
    int Left(int slot) const;
    Engine::Routine Give(Engine::Ref<RoomObject> object, int slot);
    void Earn(const RoomObject& object, int slot);

    MainManager& game;
    RoomType room = RoomType::None;
    std::map<int, Taps> taps; // by slot
};

} // namespace Dodi
