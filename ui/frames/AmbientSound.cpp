/*
 * Fades a frame's sound in when it is shown and out when it is hidden or destroyed.
 */
#include "ui/frames/AmbientSound.h"

#include <utility>

namespace Dodi {

void AmbientSound::ActiveChangeHandle(bool isShown) {
    constexpr float fadeSeconds = 0.6f;
    auto* sounds = Modules::Sound::SoundManager::Current();
    if (!sounds) return;
    // Clearing the handle first keeps a second hide from stopping the sound again.
    if (const auto old = std::exchange(playing, {})) sounds->StopWithFade(old, fadeSeconds);
    if (isShown) playing = sounds->PlayWithFade(sound, 1, fadeSeconds);
}

} // namespace Dodi
