/*
 * Passes sounds and music on to the SoundManager, and remembers the handle of the current music so
 * that the next piece can fade it out.
 */
#include "meta/home/GameSounds.h"

#include <utility>

namespace Dodi {

void GameSounds::Play(const std::string& sound, std::function<void()> onFinish) {
    // Without a name, `onFinish` is not called either.
    if (sound.empty()) return;
    sounds.Play(sound, {}, [onFinish = std::move(onFinish)](auto&) {
        if (onFinish) onFinish();
    });
}

void GameSounds::PlayMusic(const std::string& sound, float transitionTime) {
    // Clears the handle first, so that an empty name just ends the music.
    if (const auto old = std::exchange(music, {})) sounds.StopWithFade(old, transitionTime);
    if (!sound.empty()) music = sounds.PlayWithFade(sound, 1, transitionTime);
}

} // namespace Dodi
