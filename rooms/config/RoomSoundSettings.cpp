#include "rooms/config/RoomSoundSettings.h"

namespace Dodi {

void RoomObjectSoundsSettings::Describe(Base::Fields& f) {
    f("appear", appearSoundName)("disappear", disappearSoundName)("tap", tapSoundName)("open", openSoundName);
}

void RoomSoundSettings::Describe(Base::Fields& f) { FIELDS(f, mainRoomSound, roomCompleteSound, slotsSounds); }

const std::string& RoomSoundSettings::GetSound(int slotId, int roomObjectId, RoomSoundType type) const {
    static const std::string silence;
    static const RoomObjectSoundsSettings usual, ofOldThings{"", "", "", ""};
    const RoomObjectSoundsSettings* sounds = roomObjectId == 0 ? &ofOldThings : &usual;
    if (const auto slot = slotsSounds.find(slotId); slot != slotsSounds.end())
        if (const auto object = slot->second.find(roomObjectId); object != slot->second.end()) sounds = &object->second;
    switch (type) {
    case RoomSoundType::Appear: return sounds->appearSoundName;
    case RoomSoundType::Disappear: return sounds->disappearSoundName;
    case RoomSoundType::Tap: return sounds->tapSoundName;
    case RoomSoundType::Open: return sounds->openSoundName;
    case RoomSoundType::None: break;
    }
    return silence;
}

} // namespace Dodi
