#pragma once

#include "engine/sound/SoundListener.h"
#include "sdk/singletons/SingletonBehaviour.h"
#include "sdk/sound/categories/SoundObject.h"

namespace Modules::Sound {

class StreamingAudioBuffer;

/// Plays sounds that designers have sorted into categories, each with variants to choose from. The SDK's first sound
/// system; the game uses the SoundManager.
class SoundsManager : public General::SingletonBehaviour<SoundsManager> {
public:
    /// The sound of one play; empty as soon as it has ended.
    using Sound = Engine::Ref<SoundObject>;

    // What designers set, before the first sound.
    Engine::Ref<Engine::SoundListener> AudioListenerReference;
    std::vector<SoundsCategory> AudioCategories;
    SoundSettings Settings;
    Engine::Ref<Engine::SceneObject> SimpleSoundPrefab, StreamingSoundPrefab, NativeSoundPrefab;
    bool PlayWithZeroVolume = false;

    void Describe(Base::Fields& f) override;

    /// One step in front of the listener.
    Sound Play(const std::string& audioID);
    Sound Play(const std::string& audioID, Engine::SceneObject& parentObj);
    Sound Play(const std::string& audioID, Base::Vector3 worldPosition, Engine::SceneObject* parentObj = nullptr);

    /// In place of the music that plays.
    Sound PlayMusic(const std::string& audioID);
    /// These answer whether there was anything to do it to.
    bool StopMusic(float fadeOut = 0);
    bool PauseMusic(float fadeOut = 0);
    bool UnpauseMusic(float fadeIn = 0);
    bool IsMusicPaused() const { return currentMusic && currentMusic->IsPaused(); }
    const Sound& GetCurrentMusic() const { return currentMusic; }

    /// All of this item, or those below a parent. Answers whether any was playing.
    bool Stop(const std::string& audioID, float fadeOut = 0, const Engine::SceneObject* parent = nullptr);
    void StopAllSounds(float fadeOut = 0);
    bool IsPlaying(const std::string& audioID) const { return !GetPlayingAudioObjects(audioID, false).empty(); }
    /// Of any item when the name is empty.
    std::vector<SoundObject*> GetPlayingAudioObjects(const std::string& soundID, bool includePausedAudio) const;

    /// With those that stand in it.
    void PauseCategory(const std::string& categoryName, const std::string& pauseSource);
    void PauseAllSounds(bool isPaused, const std::string& pauseSource);
    void SetCategoryVolume(const std::string& categoryName, float volume);
    float GetCategoryVolume(const std::string& categoryName) const;
    void SetVolume(float value) { mainVolume = value; }
    float Volume() const { return mainVolume; }
    void SetDisableAudio(bool value);
    bool DisableAudio() const { return audioDisabled; }

    /// What a sound is made softer by: its item, its categories and the main volume.
    float MasterVolume(const SoundsCategory& category, const SoundItem& item) const;
    Engine::SoundListener* GetCurrentAudioListener();
    StreamingAudioBuffer& AudioBuffer();

protected:
    void Created() override;
    void Destroyed() override;

private:
    struct Found {
        SoundsCategory* category = nullptr;
        SoundItem* item = nullptr;
    };
    Found GetAudioItem(const std::string& audioID);
    /// The category itself and those that it stands in, from the inside out.
    std::vector<const SoundsCategory*> CategoriesAbove(const SoundsCategory& category) const;
    const Engine::SceneObject* GetPrefabForSoundType(SoundClipType type) const;
    /// Whether the item may play now; makes room for it.
    bool CanPlay(const SoundItem& item);
    Sound PlayAudioItem(Found found, Base::Vector3 worldPosition, Engine::SceneObject* parentObj);
    Engine::Routine PlayNextSubItems(Found found, Base::Vector3 worldPosition, Engine::Ref<Engine::SceneObject> parent);

    bool audioDisabled = false;
    float mainVolume = 1;
    Engine::Ref<Engine::SoundListener> currentAudioListener;
    Sound currentMusic;
    Base::Random random{1};
};

} // namespace Modules::Sound
