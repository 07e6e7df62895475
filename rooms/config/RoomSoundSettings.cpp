/*
 * Describes the sound config of a room and finds the sound for an object at a given moment.
 * GetSound goes from slot to object to moment, and a miss at either id ends in an empty name.
 */
#include "rooms/config/RoomSoundSettings.h"

namespace Dodi {

// The keys are shorter than the member names, so data must say "appear", not "appearSoundName".
void RoomObjectSoundsSettings::Describe(Base::Fields& f) {
    f("appear", appearSoundName)("disappear", disappearSoundName)("tap", tapSoundName)("open", openSoundName);
}

void RoomSoundSettings::Describe(Base::Fields& f) { FIELDS(f, mainRoomSound, roomCompleteSound, slotsSounds); }

const std::string& RoomSoundSettings::GetSound(int slotId, int roomObjectId, RoomSoundType type) const {
    // Static because the function returns a reference, which must not point to a local string.
    static const std::string silence;
    const auto slot = slotsSounds.find(slotId);
    if (slot == slotsSounds.end()) return silence;
    const auto object = slot->second.find(roomObjectId);
    if (object == slot->second.end()) return silence;
    const RoomObjectSoundsSettings& sounds = object->second;
    switch (type) {
    case RoomSoundType::Appear: return sounds.appearSoundName;
    case RoomSoundType::Disappear: return sounds.disappearSoundName;
    case RoomSoundType::Tap: return sounds.tapSoundName;
    case RoomSoundType::Open: return sounds.openSoundName;
    case RoomSoundType::None: break;
    }
    // Reached for None and for a number without a case, such as 3.
    return silence;
}

} // namespace Dodi
