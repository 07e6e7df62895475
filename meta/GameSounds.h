#pragma once

#include "rooms/RoomHost.h"
#include "sdk/sound/SoundManager.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

/// Lists of voice sounds that cheer at certain occasions. One sound of the list is played at random; an empty list is
/// silent.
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

/// Lists the sounds of everything but the levels: UI, rooms and features.
class SoundConfigData final : public Engine::Config {
public:
    using Sounds = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;
    Sounds uiSounds, roomsSounds, featuresSounds;
    void Describe(Base::Fields& f) override { FIELDS(f, uiSounds, roomsSounds, featuresSounds); }
};

/// Plays sounds, voices and music of the UI and the rooms.
class GameSounds final : public IUISoundManager, public IRoomSoundManager {
public:
    explicit GameSounds(Modules::Sound::SoundManager& sounds) : sounds(sounds) {}
    ~GameSounds() override;

    /// Makes the sounds of a config known by name until this object is destroyed.
    void Add(const SoundConfigData& config);

    void Play(const std::string& name) override { Play(name, {}); }
    void Play(const std::string& sound, std::function<void()> onFinish) override;
    /// Plays a random voice for an occasion, and stops the last one if it still speaks:
    /// `PlayVoiceOver(&VoiceOverConfig::roomStart)`.
    void PlayVoiceOver(std::vector<std::string> VoiceOverConfig::*occasion);
    void PlayMusic(const std::string& sound, float transitionTime) override;
    void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> list) override {
        sounds.AddDictionary(std::move(list));
    }
    void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>& list) override {
        sounds.RemoveDictionary(list);
    }

    /// Muffles the music or ends that, with a transition of TransitionLowpassTime(). Music that starts later is
    /// muffled, too.
    void Lowpass(bool enable);
    float TransitionLowpassTime() const { return transitionLowpassTime; }
    /// Sets the time of the transition in seconds. 0 or less restores the default.
    void SetTransitionLowpassTime(float value) { transitionLowpassTime = value > 0 ? value : DefaultLowpassTime; }

private:
    static constexpr float DefaultLowpassTime = 0.4f;

    void MoveMixer(float seconds) const;

    Modules::Sound::SoundManager& sounds;
    std::vector<SoundConfigData::Sounds> addedLists;
    Modules::Sound::SoundHandle music, voice;
    bool lowpass = false;
    float transitionLowpassTime = DefaultLowpassTime;
};

/// Tabs and windows in which the music is muffled.
class MetaLowpassSettings final : public Engine::Config {
public:
    std::vector<std::string> LowpassTabs, LowpassWindows; // LowpassWindows also lists popups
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
