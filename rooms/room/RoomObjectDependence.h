#pragma once

#include "rooms/room/RoomObjectSlot.h"

namespace Dodi {

/// Makes the slot on its object follow another one: what stands there decides what stands here.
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

    /// What goes with an object of the master; the default object of this slot when nothing does.
    RoomObject* GetActiveRoomObjectSlot(const RoomObject* masterRoomObject) const;
    /// For designers: what may still be said, of each object of the master that nothing goes with yet.
    std::vector<Dependence> GetMasterSlotRoomObjects() const;

    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override;
    void Created() override;
};

} // namespace Dodi
