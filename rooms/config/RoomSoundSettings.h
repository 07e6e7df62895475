#pragma once

#include "engine/content/Config.h"

#include <cstdint>
#include <map>

namespace Dodi {

/// When a room object is heard.
enum class RoomSoundType { None = 0, Appear = 1, Disappear = 2, Tap = 4, Open = 6 };

struct RoomObjectSoundsSettings {
    std::string appearSoundName = "DefaulRoomObjectAppear", disappearSoundName = "DefaultRoomObjectDisappear",
                tapSoundName = "DefaultRoomObjectTap", openSoundName = "DefaultRoomObjectOpen";
    void Describe(Base::Fields& f);
};

/// What is heard in one room.
class RoomSoundSettings final : public Engine::Config {
public:
    std::string mainRoomSound, roomCompleteSound;
    /// By slot, then by the object in it. Those that are not listed make no sound.
    std::map<std::int32_t, std::map<std::int32_t, RoomObjectSoundsSettings>> slotsSounds;

    /// Empty for what makes no sound.
    const std::string& GetSound(int slotId, int roomObjectId, RoomSoundType type) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
