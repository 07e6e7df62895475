/*
 * Lets the UI and the rooms play through one object, which forwards their requests to a shared
 * SoundManager and keeps only the music's handle itself.
 */
#pragma once

#include "rooms/RoomHost.h"
#include "sdk/sound/SoundManager.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

/// What is heard around the levels: of the UI and of the rooms.
class GameSounds final : public IUISoundManager, public IRoomSoundManager {
public:
    explicit GameSounds(Modules::Sound::SoundManager& sounds) : sounds(sounds) {}

    // The empty callback selects the other overload, which checks for it before calling.
    void Play(const std::string& name) override { Play(name, {}); }
    void Play(const std::string& sound, std::function<void()> onFinish) override;
    void PlayMusic(const std::string& sound, float transitionTime) override;
    void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> list) override {
        sounds.AddDictionary(std::move(list));
    }
    void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>& list) override {
        sounds.RemoveDictionary(list);
    }

private:
    // Not owned: it has to outlive this object.
    Modules::Sound::SoundManager& sounds;
    // Set by PlayMusic() alone; empty before the first piece and after a call with an empty name.
    Modules::Sound::SoundHandle music;
};

} // namespace Dodi
