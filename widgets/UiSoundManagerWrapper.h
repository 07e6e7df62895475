#pragma once

#include "sdk/sound/SoundManager.h"

#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// Sounds of an owner that may close before they end. StopAllPlayingSounds() then ends them, and drops their callbacks.
class UiSoundManagerWrapper final {
public:
    /// Sounds that were started here. Some may have ended.
    std::vector<Modules::Sound::SoundHandle> PlayingSounds;

    /// Returns an empty handle if there is no such sound. The callback is called when the sound has ended, but not
    /// after Stop().
    Modules::Sound::SoundHandle Play(const std::string& soundName,
                                     Modules::Sound::SoundCallback finishPlayCallback = {});
    void Stop(Modules::Sound::SoundHandle sound);
    void StopAllPlayingSounds();

private:
    struct Awaited {
        Modules::Sound::SoundHandle sound;
        std::weak_ptr<Modules::Sound::SoundCallback> callback;
    };
    std::vector<Awaited> awaited;
};

} // namespace Dodi
