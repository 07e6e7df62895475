#include "widgets/UiSoundManagerWrapper.h"

#include <utility>

namespace Dodi {

using Modules::Sound::SoundHandle;
using Modules::Sound::SoundManager;

SoundHandle UiSoundManagerWrapper::Play(const std::string& soundName,
                                        Modules::Sound::SoundCallback finishPlayCallback) {
    std::erase_if(PlayingSounds, [](const SoundHandle& sound) { return !sound; });
    auto* const sounds = SoundManager::Current();
    if (!sounds || soundName.empty()) return {};
    const SoundHandle sound = sounds->Play(soundName, {}, std::move(finishPlayCallback));
    if (sound) PlayingSounds.push_back(sound);
    return sound;
}

void UiSoundManagerWrapper::Stop(SoundHandle sound) {
    if (!sound) return;
    std::erase(PlayingSounds, sound);
    if (auto* const sounds = SoundManager::Current()) sounds->Stop(sound);
}

void UiSoundManagerWrapper::StopAllPlayingSounds() {
    for (SoundHandle& sound : std::exchange(PlayingSounds, {})) Stop(std::move(sound));
}

} // namespace Dodi
