#pragma once

#include "rooms/RoomHost.h"
#include "sdk/sound/SoundManager.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

/// Voices that are glad with the player. One of the sounds is heard each time; a list without any is silence.
class VoiceOverConfig final : public Engine::Config {
public:
    using Voices = std::vector<std::string>;
    Voices setup, roomStart, roomFinish, cascade;
    bool enableSetup = true, enableRoomStarts = true, enableRoomFinishes = true, enableCascade = true;

    bool IsEnabled(Voices VoiceOverConfig::*occasion) const {
        return occasion == &VoiceOverConfig::setup        ? enableSetup
               : occasion == &VoiceOverConfig::roomStart  ? enableRoomStarts
               : occasion == &VoiceOverConfig::roomFinish ? enableRoomFinishes
                                                          : enableCascade;
    }
    void Describe(Base::Fields& f) override {
        FIELDS(f, setup, roomStart, roomFinish, cascade, enableSetup, enableRoomStarts, enableRoomFinishes,
               enableCascade);
    }
};

/// The sounds of the game around the levels.
class SoundConfigData final : public Engine::Config {
public:
    using Sounds = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;
    Sounds uiSounds, roomsSounds, featuresSounds;
    void Describe(Base::Fields& f) override { FIELDS(f, uiSounds, roomsSounds, featuresSounds); }
};

/// What is heard around the levels: of the UI and of the rooms.
class GameSounds final : public IUISoundManager, public IRoomSoundManager {
public:
    explicit GameSounds(Modules::Sound::SoundManager& sounds) : sounds(sounds) {}
    ~GameSounds() override;

    /// As long as the game lasts.
    void Add(const SoundConfigData& config);

    void Play(const std::string& name) override { Play(name, {}); }
    void Play(const std::string& sound, std::function<void()> onFinish) override;
    /// `PlayVoiceOver(&VoiceOverConfig::roomStart)`
    void PlayVoiceOver(std::vector<std::string> VoiceOverConfig::*occasion);
    void PlayMusic(const std::string& sound, float transitionTime) override;
    void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> list) override {
        sounds.AddDictionary(std::move(list));
    }
    void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>& list) override {
        sounds.RemoveDictionary(list);
    }

    /// Muffles the music, also what is played later.
    void Lowpass(bool enable);
    float TransitionLowpassTime() const { return transitionLowpassTime; }
    /// In seconds. What is no time becomes the usual one.
    void SetTransitionLowpassTime(float value) { transitionLowpassTime = value > 0 ? value : DefaultLowpassTime; }

private:
    static constexpr float DefaultLowpassTime = 0.4f;

    void MoveMixer(float seconds) const;

    Modules::Sound::SoundManager& sounds;
    std::vector<SoundConfigData::Sounds> sets;
    Modules::Sound::SoundHandle music;
    bool lowpass = false;
    float transitionLowpassTime = DefaultLowpassTime;
};

/// Where the music steps back.
class MetaLowpassSettings final : public Engine::Config {
public:
    std::vector<std::string> LowpassTabs, LowpassWindows; // these are also popups
    float TransitionDuration = 0.4f;

    void Describe(Base::Fields& f) override { FIELDS(f, LowpassTabs, LowpassWindows, TransitionDuration); }
};

/// Muffles the music while the player is in certain tabs and windows.
class MetaLowpassManager final {
public:
    MetaLowpassManager(std::shared_ptr<const MetaLowpassSettings> settings, const UiManager& ui, GameSounds& sounds);

private:
    void Refresh() const;

    const std::shared_ptr<const MetaLowpassSettings> settings;
    const UiManager& ui;
    GameSounds& sounds;
    Base::Connections events;
};

} // namespace Dodi
