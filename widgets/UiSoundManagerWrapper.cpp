/*
 * Starts named sounds through the current SoundManager and remembers their handles. The lambda
 * given to the manager owns the finish callback, and only a weak reference stays here. Through it
 * Stop() can empty the callback while the manager still holds the lambda.
 */
#include "widgets/UiSoundManagerWrapper.h"

#include <utility>

namespace Dodi {

using Modules::Sound::SoundCallback;
using Modules::Sound::SoundHandle;
using Modules::Sound::SoundManager;

SoundHandle UiSoundManagerWrapper::Play(const std::string& soundName,
                                        Modules::Sound::SoundCallback finishPlayCallback) {
    std::erase_if(PlayingSounds, [](const SoundHandle& sound) { return !sound; });
    auto* const sounds = SoundManager::Current();
    if (!sounds || soundName.empty()) return {};
    std::erase_if(awaited, [](const Awaited& entry) { return entry.callback.expired(); });
    const auto callback = std::make_shared<SoundCallback>(std::move(finishPlayCallback));
    const SoundHandle sound = sounds->Play(soundName, {}, [callback](const SoundHandle& ended) {
        if (const SoundCallback call = *callback) call(ended); // copied: it may stop this sound
    });
    if (!sound) return {};
    PlayingSounds.push_back(sound);
    awaited.push_back({sound, callback});
    return sound;
}

void UiSoundManagerWrapper::Stop(SoundHandle sound) {
    if (!sound) return;
    std::erase(PlayingSounds, sound);
    for (const Awaited& entry : awaited) {
        if (entry.sound != sound) continue;
        // Emptied before the manager stops the sound, so the lambda finds nothing to call if
        // stopping triggers it.
        if (const auto callback = entry.callback.lock()) *callback = nullptr;
    }
    if (auto* const sounds = SoundManager::Current()) sounds->Stop(sound);
}

void UiSoundManagerWrapper::StopAllPlayingSounds() {
    // Stop() erases from PlayingSounds, so the loop runs over a list already taken out of it.
    for (SoundHandle& sound : std::exchange(PlayingSounds, {})) Stop(std::move(sound));
}

} // namespace Dodi
