#pragma once

#include "engine/content/Config.h"

#include <cstdint>
#include <map>

namespace Dodi {

/// Moments at which a room object plays a sound.
enum class RoomSoundType { None = 0, Appear = 1, Disappear = 2, Tap = 4, Open = 6 };

struct RoomObjectSoundsSettings {
    std::string appearSoundName = "DefaulRoomObjectAppear", disappearSoundName = "DefaultRoomObjectDisappear",
                tapSoundName = "DefaultRoomObjectTap", openSoundName = "DefaultRoomObjectOpen";
    void Describe(Base::Fields& f);
};

/// Config of one room's sounds: its music, the fanfare for the finished room, and the sounds of its objects.
class RoomSoundSettings final : public Engine::Config {
public:
    std::string mainRoomSound, roomCompleteSound;
    /// Slot id -> object id -> sounds of the object. Objects that are not listed are silent.
    std::map<std::int32_t, std::map<std::int32_t, RoomObjectSoundsSettings>> slotsSounds;

    /// Returns the name of a sound; empty if the object is silent.
    const std::string& GetSound(int slotId, int roomObjectId, RoomSoundType type) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
