#pragma once

#include "sdk/sound/SoundManager.h"

#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// The sounds of something that may be gone before they have ended.
class UiSoundManagerWrapper final {
public:
    /// Those that were started here. Some may have ended.
    std::vector<Modules::Sound::SoundHandle> PlayingSounds;

    /// Empty when there is no such sound. Whoever stops it here is not called back.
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
