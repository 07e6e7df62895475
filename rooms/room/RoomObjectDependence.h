#pragma once

#include "rooms/room/RoomObjectSlot.h"

namespace Dodi {

/// Makes the slot on the same scene object follow a master slot: the room object in the master decides what this slot
/// shows.
class RoomObjectDependence final : public Engine::Component {
public:
    struct Dependence {
        Engine::Ref<RoomObject> master, slave;
        void Describe(Base::Fields& f) { FIELDS(f, master, slave); }
        std::string ToText() const;
    };

    Engine::Ref<RoomObjectSlot> MasterSlot;
    std::vector<Dependence> Dependencies;
    bool isNeedPlayAnimation = true;

    /// Returns what this slot shows together with an object of the master: its default object if nothing else is
    /// listed.
    RoomObject* GetActiveRoomObjectSlot(const RoomObject* masterRoomObject) const;
    /// For tools of designers: returns all dependencies that can still be added, for objects of the master that have
    /// none.
    std::vector<Dependence> GetMasterSlotRoomObjects() const;

    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override;
    void Created() override;
};

} // namespace Dodi
