#pragma once

#include "rooms/config/RoomSoundSettings.h"
#include "rooms/objects/AnimationModule.h"

namespace Dodi {

/// Plays the sounds of a room object when it disappears, opens or is touched. Room plays the sound of its appearance.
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
