#include "rooms/room/RoomObjectDependence.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Dodi {

void RoomObjectDependence::Describe(Base::Fields& f) {
    f("masterSlot", MasterSlot)("dependencies", Dependencies);
    FIELDS(f, isNeedPlayAnimation);
}

RoomObject* RoomObjectDependence::GetActiveRoomObjectSlot(const RoomObject* masterRoomObject) const {
    const auto own =
        std::ranges::find_if(Dependencies, [&](const auto& one) { return one.master == masterRoomObject; });
    if (masterRoomObject && own != Dependencies.end() && own->slave) return own->slave.Get();
    const auto* slot = Object().Get<RoomObjectSlot>();
    return slot ? slot->TryGetDefaultObject() : nullptr;
}

void RoomObjectDependence::Created() {
    if (!MasterSlot) return;
    connections += MasterSlot->ActiveObjectChanged.Subscribe(
        [this](RoomObjectSlot& master, RoomObject& object, bool isAnimationNeeded, AppearSequenceMode mode) {
            // A master that shows its old thing lets the slave show its own.
            RoomObject* next = GetActiveRoomObjectSlot(&object == master.TryGetDefaultObject() ? nullptr : &object);
            auto* slot = Object().Get<RoomObjectSlot>();
            if (slot && next) slot->SetActiveObject(*next, mode, isAnimationNeeded && isNeedPlayAnimation);
        });
}

} // namespace Dodi
