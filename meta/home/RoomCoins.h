#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"

#include <map>
#include <memory>
#include <vector>

namespace Dodi {

class MainManager;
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

    void Touched(RoomObject& object);

private:
    int Left(int slot) const;
    void Earn(const RoomObject& object, int slot);
    Engine::Routine EarnLater(Engine::Ref<RoomObject> object, int slot);

    MainManager& game;
    struct Pause {
        double until = 0;
        Engine::OwnRoutine waiting; // for it: quick touches count as one
    };
    std::map<int, Pause> pauses; // after each coin of a slot
};

} // namespace Dodi
