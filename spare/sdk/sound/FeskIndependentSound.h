#pragma once

#include <string>

namespace Modules::Sound {

/// For who wants a sound past the SoundManager: no switch, pause or limit reaches it. There is one at a time. This game
/// plays all of its sounds by the SoundManager.
class FeskIndependentSound {
public:
    /// A file of the content's sounds, with its extension or without. It lies in no folder: those are left out.
    void PlaySound(const std::string& filePath);
    void StopSound();
};

} // namespace Modules::Sound
