#include "rooms/config/RoomSoundSettings.h"

namespace Dodi {

void RoomObjectSoundsSettings::Describe(Base::Fields& f) {
    f("appear", appearSoundName)("disappear", disappearSoundName)("tap", tapSoundName)("open", openSoundName);
}

void RoomSoundSettings::Describe(Base::Fields& f) { FIELDS(f, mainRoomSound, roomCompleteSound, slotsSounds); }

const std::string& RoomSoundSettings::GetSound(int slotId, int roomObjectId, RoomSoundType type) const {
    static const std::string silence;
    const auto slot = slotsSounds.find(slotId);
    if (slot == slotsSounds.end()) return silence;
    const auto object = slot->second.find(roomObjectId);
    if (object == slot->second.end()) return silence;
    switch (type) {
    case RoomSoundType::Appear: return object->second.appearSoundName;
    case RoomSoundType::Disappear: return object->second.disappearSoundName;
    case RoomSoundType::Tap: return object->second.tapSoundName;
    case RoomSoundType::Open: return object->second.openSoundName;
    case RoomSoundType::None: break;
    }
    return silence;
}

} // namespace Dodi
