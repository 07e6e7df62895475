#pragma once

#include "rooms/config/RoomSoundSettings.h"
#include "rooms/objects/AnimationModule.h"

namespace Dodi {

/// Lets a room object be heard when it goes, opens or is touched. How it comes is heard by the room.
class SoundModule final : public RoomObjectModule {
public:
    void PlaySound(RoomSoundType type);

protected:
    void Enabled() override;
    void Disabled() override { playing.Disconnect(); }

private:
    Base::Connection playing;
};

} // namespace Dodi
