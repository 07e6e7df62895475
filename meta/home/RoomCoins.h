#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "rooms/config/RoomType.h"

#include <map>
#include <vector>

namespace Dodi {

class MainManager;
class MetaScreen;
class RoomObject;

/// Number of coins that the player can find in a room, by slot.
class RoomCoinsConfig final : public Engine::Config {
public:
    struct RoomSlotCoinsData {
        std::int32_t slotId = 0, coinsCount = 0;
        void Describe(Base::Fields& f) { FIELDS(f, slotId, coinsCount); }
    };
    std::vector<RoomSlotCoinsData> Datas;
    void Describe(Base::Fields& f) override { FIELDS(f, Datas); }
};

/// Gives the player a coin for touching certain objects of the room, until all coins of the object have been found.
class RoomCoins {
public:
    explicit RoomCoins(MainManager& game) : game(game) {}

    /// Must be called when another room is shown.
    void Enter(RoomType shown) { room = shown; }
    void Touched(RoomObject& object);

private:
    struct Taps {
        int waiting = 0;        // taps that are still to be paid with a coin each
        bool isPausing = false; // for 0.6 s after each coin; further taps during this time count as one
        Engine::OwnRoutine giving;
    };
    MetaScreen* Screen() const;
    int CoinsLeft(int slot) const;
    /// Pays one coin for each waiting tap, with a pause after each.
    Engine::Routine PayTaps(Engine::Ref<RoomObject> object, int slot);
    void PayCoin(const RoomObject& object, int slot);

    MainManager& game;
    RoomType room = RoomType::None;
    std::map<int, Taps> taps; // by slot
};

} // namespace Dodi
