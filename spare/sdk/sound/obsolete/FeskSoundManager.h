#pragma once

#include "base/Math.h"
#include "base/SharedSignal.h"

#include <memory>
#include <string>

namespace Modules::Sound::Obsolete {

/// Interface to a sound player of the phone. This implementation, which Android uses, too, does nothing.
class NativeSoundPlayer {
public:
    /// Playback settings of a sound.
    struct Playback {
        float volume = 1, pitch = 1;
        bool looped = false;
        Base::Vector3 position;
        float minDistance = 1, maxDistance = 500, rolloff = 1;
    };
    using Callback = std::function<void(const std::string&)>;

    virtual ~NativeSoundPlayer() = default;
    virtual void Init(int /*sources*/, Callback /*onStopped*/, Callback /*onError*/) {}
    virtual void PlaySound(const std::string& /*uid*/, const std::string& /*filePath*/, const Playback&) {}
    virtual void UpdateSound(const std::string& /*uid*/, const Playback&) {}
    virtual void StopSound(const std::string& /*uid*/) {}
    virtual void PauseSound(const std::string& /*uid*/, bool /*pause*/) {}
    virtual void SetListenerPosition(Base::Vector3) {}
};

/// Passes sounds to the phone's player, which is initialized at the first use.
class FeskSoundManager {
public:
    static FeskSoundManager& Instance();

    std::unique_ptr<NativeSoundPlayer> player = std::make_unique<NativeSoundPlayer>();

    /// OnStoppedSound passes the id of a sound that has ended by itself, OnErrorSound an error message.
    Base::SharedSignal<const std::string&> OnStoppedSound, OnErrorSound;

    void PlaySound(const std::string& uid, const std::string& filePath, const NativeSoundPlayer::Playback& playback) {
        Player().PlaySound(uid, filePath, playback);
    }
    void PlaySound(const std::string& fileName) { PlaySound(fileName, fileName, {}); }
    void UpdateSound(const std::string& uid, const NativeSoundPlayer::Playback& playback) {
        Player().UpdateSound(uid, playback);
    }
    void StopSound(const std::string& uid) { Player().StopSound(uid); }
    void PauseSound(const std::string& uid, bool pause) { Player().PauseSound(uid, pause); }
    void SetListenerPosition(Base::Vector3 position) { Player().SetListenerPosition(position); }

private:
    NativeSoundPlayer& Player();
    bool initialized = false;
};

} // namespace Modules::Sound::Obsolete
