/*
 * Lets one slot follow another by listening to ActiveObjectChanged of the master. Each change is
 * translated into an object of the own slot, which is then shown through SetActiveObject. As that
 * raises ActiveObjectChanged in turn, further slots can follow this one.
 */
#include "rooms/room/RoomObjectDependence.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Dodi {

std::string RoomObjectDependence::Dependence::ToText() const {
    return Base::Format("{0} -> {1}", master ? master->ToText() : "", slave ? slave->ToText() : "");
}

void RoomObjectDependence::Describe(Base::Fields& f) {
    f("masterSlot", MasterSlot)("dependencies", Dependencies);
    FIELDS(f, isNeedPlayAnimation);
}

RoomObject* RoomObjectDependence::GetActiveRoomObjectSlot(const RoomObject* masterRoomObject) const {
    const auto found = std::ranges::find_if(
        Dependencies, [&](const auto& dependence) { return dependence.master == masterRoomObject; });
    // The null check matters although a match was found: an entry whose master is empty would
    // match a null argument. An entry without a slave counts as not listed, so the default object
    // is used.
    if (masterRoomObject && found != Dependencies.end() && found->slave) return found->slave.Get();
    const auto* slot = Object().Get<RoomObjectSlot>();
    return slot ? slot->TryGetDefaultObject() : nullptr;
}

// Example: if the master has objects 0, 1 and 2, of which 1 is listed, and this slot has 0, 1 and
// 2, the result is 2 -> 1 and 2 -> 2.
auto RoomObjectDependence::GetMasterSlotRoomObjects() const -> std::vector<Dependence> {
    std::vector<Dependence> possible;
    const auto* slot = Object().Get<RoomObjectSlot>();
    if (!MasterSlot || !slot) return possible;
    for (const auto& master : MasterSlot->RoomObjects) {
        const bool isListed =
            std::ranges::any_of(Dependencies, [&](auto& dependence) { return dependence.master == master; });
        if (master->Id == 0 || isListed) continue;
        for (const auto& slave : slot->RoomObjects)
            if (slave->Id != 0) possible.push_back({master, slave});
    }
    return possible;
}

void RoomObjectDependence::Loaded() {
    // Replaces the type from the template. IsObject() is false from then on, so the slot counts as
    // open without a quest.
    if (auto* slot = Object().Get<RoomObjectSlot>()) slot->Type = RoomObjectType::Dependence;
}

void RoomObjectDependence::Created() {
    if (!MasterSlot) return;
    connections += MasterSlot->ActiveObjectChanged.Subscribe(
        [this](RoomObjectSlot& master, RoomObject& object, bool isAnimationNeeded, AppearSequenceMode mode) {
            // If the master shows its default object, this slot shows its own default object, too.
            RoomObject* next = GetActiveRoomObjectSlot(&object == master.TryGetDefaultObject() ? nullptr : &object);
            auto* slot = Object().Get<RoomObjectSlot>();
            // An animation needs the consent of both sides: the change of the master must be
            // animated, and this slot must allow it. Whatever the mode, this slot raises no
            // AppearSequence signals, because of its type.
            if (slot && next) slot->SetActiveObject(*next, mode, isAnimationNeeded && isNeedPlayAnimation);
        });
}

} // namespace Dodi
