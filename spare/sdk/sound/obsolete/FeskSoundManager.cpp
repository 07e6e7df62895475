/*
 * Initializes the phone's player at its first use and passes its callbacks on as signals.
 */
#include "spare/sdk/sound/obsolete/FeskSoundManager.h"

#include "engine/app/Application.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::Sound::Obsolete {

FeskSoundManager& FeskSoundManager::Instance() { return Engine::App().The<FeskSoundManager>(); }

NativeSoundPlayer& FeskSoundManager::Player() {
    constexpr int voices = 28;
    // The flag is set before Init() runs, so a callback that uses the manager meanwhile can't
    // initialize the player twice.
    if (!std::exchange(initialized, true))
        player->Init(
            voices, [this](const std::string& uid) { OnStoppedSound.Raise(uid); },
            [this](const std::string& error) {
                CustomDebug::Log(error);
                OnErrorSound.Raise(error);
            });
    return *player;
}

} // namespace Modules::Sound::Obsolete
