#pragma once

#include <string>

namespace Modules::Sound {

/// Plays one sound at a time without the SoundManager, so that its switches, pauses and limits do not apply. The game
/// plays all its sounds with the SoundManager.
class FeskIndependentSound {
public:
    /// `filePath` is a sound of the content, with or without extension. Its folders are ignored.
    void PlaySound(const std::string& filePath);
    void StopSound();
};

} // namespace Modules::Sound
