/*
 * Keeps a list of active sounds and works through it once per frame. Start finds a config, makes
 * room, takes a source from the pool and appends an entry; stopping merely sets isStopping. The
 * routine begun in the constructor calls Run, which advances the fades, marks finished sounds, and
 * then removes the marked entries, calls their callbacks and returns their sources. Entries are
 * erased in RemoveStopped alone, so callbacks can start or stop sounds. Whether a type of sound is
 * heard is decided in IsAudible.
 */
#include "sdk/sound/SoundManager.h"

#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/sound/ChangeSoundStateEvent.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::Sound {

using Engine::Log::Warning;

namespace {

struct CurrentManager {
    SoundManager* manager = nullptr;
};

SoundManager*& Latest() { return Engine::App().The<CurrentManager>().manager; }

} // namespace

SoundManager* SoundManager::Current() { return Latest(); }

SoundManager::SoundManager(Engine::Ref<AudioSourceWrapper> audioSourceWrapperPrefab, int maxSoundsCount,
                           bool silenceNoSoundExceptions)
    : prefab(std::move(audioSourceWrapperPrefab)), maxSoundsCount(maxSoundsCount),
      silenceNoSoundExceptions(silenceNoSoundExceptions) {
    if (!prefab) throw std::invalid_argument("audioSourceWrapperPrefab cannot be null");
    if (!SoundConfigsHolder::DoesInstanceExist()) throw std::logic_error("There is no valid SoundConfigsHolder object");
    // AddSound skips null entries, so every config in soundConfigs is non-null, and
    // InitializeService can use it unchecked.
    for (auto& [key, config] : SoundConfigsHolder::Instance().PresetSoundConfigs()) AddSound(key, config, false);
    sources.Preload(prefab->Object(), maxSoundsCount);

    connections += General::EventDispatcher::Subscribe<General::ChangeSoundStateEvent>(
        [this](auto& event) { SetBlocked(event.IsMuted, event.Reason); });
    running.Start([this]() -> Engine::Routine {
        for (;;) {
            co_await Engine::NextFrame();
            Run();
        }
    });
    // Comes last: if something above throws, the destructor does not run, and the pointer would be
    // left dangling.
    Latest() = this;
}

SoundManager::~SoundManager() {
    // A newer manager may have registered itself meanwhile; its pointer must stay.
    if (Latest() == this) Latest() = nullptr;
}

void SoundManager::InitializeService(General::ServiceContainer& services, General::ServiceStart done) {
    const auto* const statistics = services.GetService<General::StatisticsManager>();
    SetSoundEnabled(!statistics || statistics->IsSoundEnabled);
    SetMusicEnabled(!statistics || statistics->IsMusicEnabled);
    for (auto& [key, config] : soundConfigs)
        if (config->shouldBePreloaded) config->LoadReferenceAsset();
    done(General::InitializationStatus::Success);
}

// --- sound lists

void SoundManager::AddDictionary(std::shared_ptr<InterchangeableSoundConfigsHolder> configHolder) {
    if (!configHolder) return Warning("ConfigsHolder is null");
    if (std::find(additionalDictionaries.begin(), additionalDictionaries.end(), configHolder) !=
        additionalDictionaries.end())
        return Warning("SoundManager already contains dictionary " + configHolder->name);
    for (auto& [key, config] : configHolder->PresetSoundConfigs())
        if (config) AddLimit(key, *config);
    additionalDictionaries.push_back(std::move(configHolder));
}

void SoundManager::RemoveDictionary(const std::shared_ptr<InterchangeableSoundConfigsHolder>& configHolder) {
    if (!configHolder) return Warning("ConfigsHolder is null");
    if (!std::erase(additionalDictionaries, configHolder))
        Warning("SoundManager doesn't have dictionary " + configHolder->name);
}

void SoundManager::AddSound(const std::string& key, std::shared_ptr<SoundConfig> soundConfig, bool replaceIfExists) {
    // ContainsSound looks at the manager's own list alone: a key known only from an added list is
    // still added here, and FindConfig then prefers it.
    if (!soundConfig || (!replaceIfExists && ContainsSound(key))) return;
    AddLimit(key, *soundConfig);
    soundConfigs[key] = std::move(soundConfig);
}

void SoundManager::AddSound(const std::string& key, std::shared_ptr<Engine::SoundClip> soundClip, int limit,
                            bool replaceIfExists) {
    auto config = std::make_shared<SoundConfig>(std::move(soundClip));
    config->Override(&SoundProperties::soundLimit, limit);
    AddSound(key, std::move(config), replaceIfExists);
}

void SoundManager::AddLimit(const std::string& key, SoundConfig& config) {
    if (const int limit = config.Properties().soundLimit; limit > 0) soundLimits[key] = limit;
}

std::shared_ptr<SoundConfig> SoundManager::FindConfig(const std::string& key) const {
    if (const auto entry = soundConfigs.find(key); entry != soundConfigs.end()) return entry->second;
    for (auto& holder : additionalDictionaries)
        if (const auto found = holder->PresetSoundConfigs().find(key); found != holder->PresetSoundConfigs().end())
            return found->second;
    return nullptr;
}

// --- playing

SoundHandle SoundManager::Play(const SoundToPlay& sound, Base::Vector3 position, SoundCallback finishPlayCallback) {
    return Start(sound, position, std::move(finishPlayCallback), [](AudioSourceWrapper& source) { source.Play(); });
}

SoundHandle SoundManager::PlayWithFade(const SoundToPlay& sound, float targetVolume, float duration,
                                       SoundCallback finishPlayCallback) {
    // May run after Start has returned, if the recording has to load. The volume is set to 0 first
    // because Fade starts from the current volume.
    SoundHandle started = Start(sound, {}, std::move(finishPlayCallback), [=, this](AudioSourceWrapper& source) {
        source.SetVolume(0);
        Fade(&source, targetVolume, duration, {});
        source.Play();
    });
    if (started && !started->IsPlaying()) started->SetVolume(0); // still loading: a fade-out must start from 0
    return started;
}

SoundHandle SoundManager::AddSoundAndPlay(const std::string& key, const SoundToPlay& sound,
                                          SoundCallback finishPlayCallback) {
    if (auto* const config = std::get_if<std::shared_ptr<SoundConfig>>(&sound.sound)) AddSound(key, *config, false);
    return Play(key, {}, std::move(finishPlayCallback));
}

SoundHandle SoundManager::Start(const SoundToPlay& sound, Base::Vector3 position, SoundCallback finishPlayCallback,
                                std::function<void(AudioSourceWrapper&)> play) {
    const auto* const key = std::get_if<std::string>(&sound.sound);
    const auto config = key ? FindConfig(*key) : std::get<std::shared_ptr<SoundConfig>>(sound.sound);
    if (!silenceNoSoundExceptions && !(config && config->IsValidConfig())) {
        if (!key) throw std::invalid_argument("SoundConfig is invalid");
        throw std::out_of_range(config ? "SoundConfig with key " + *key + " has no sound"
                                       : "Sound with key " + *key + " not found");
    }
    if (!config) return {}; // a config without a recording ends in the next frame, with its callback
    // Room is made before the new sound joins the list, so it is neither counted nor chosen. A
    // sound marked for the total no longer counts for its key: with a key limit of 2 and one of
    // two such sounds just marked, the second call counts 1 and stops nothing more.
    MakeRoom(maxSoundsCount, nullptr);
    if (key)
        if (const auto limit = soundLimits.find(*key); limit != soundLimits.end()) MakeRoom(limit->second, key);

    AudioSourceWrapper& source = sources.TakeObject(*prefab);
    source.Object().SetActive(true);
    source.Object().SetName(key ? *key : config->Name()); // for debugging
    // Must precede Initialize: its callback may run at once, and Fade finds the sound only in
    // activeSounds.
    activeSounds.push_back({&source, key ? *key : std::string(), std::move(finishPlayCallback), config});
    source.SetMuted(!IsAudible(config->Properties().soundType)); // before loading: others may mute it meanwhile
    source.Initialize(*config, position, [&source, play = std::move(play)] { play(source); });
    return &source;
}

void SoundManager::MakeRoom(int maxCount, const std::string* key) {
    ActiveSound* newest = nullptr;
    int count = 0;
    for (ActiveSound& sound : activeSounds) {
        if (sound.isStopping || !sound.handle || (key && sound.key != *key)) continue;
        ++count;
        if (sound.handle->CanBeStoppedAutomatically()) newest = &sound;
    }
    // Marks at most one sound. With 10 playing and a maximum of 10, the newest stoppable one is
    // marked, but its entry stays until RemoveStopped, so the list briefly holds 11. If none may
    // be stopped, the new sound starts beyond the limit.
    if (count >= maxCount && newest) newest->isStopping = true;
}

// The pointer leads into a vector, so it is valid only until a sound is added or removed. An empty
// handle matches nothing, not even entries whose source is gone.
SoundManager::ActiveSound* SoundManager::FindActive(const SoundHandle& sound) {
    const auto found = std::find_if(activeSounds.begin(), activeSounds.end(),
                                    [&](const ActiveSound& active) { return sound && active.handle == sound; });
    return found == activeSounds.end() ? nullptr : &*found;
}

bool SoundManager::Stop(const SoundHandle& sound) {
    ActiveSound* const active = FindActive(sound);
    if (active) active->isStopping = true;
    return active != nullptr;
}

void SoundManager::StopAll() {
    for (ActiveSound& sound : activeSounds) sound.isStopping = true;
}

void SoundManager::StopWithFade(const SoundHandle& sound, float duration,
                                std::function<void()> callbackSoundFinishFadeOut) {
    if (!sound) return Engine::Log::Error("StopSoundWithFade error. Wrapper is null");
    // If the volume is already 0, as in a PlayWithFade sound that is still loading, Fade calls
    // this function at once, and the sound is marked without a fade.
    Fade(sound, 0, duration, [this, sound, callback = std::move(callbackSoundFinishFadeOut)] {
        Stop(sound);
        if (callback) Engine::Guarded("a callback of a fade", callback);
    });
}

// The new fade starts from the present volume, so it takes over from a running one without a jump.
// As the duration is above 0, onEnd is not called on starting the fade, but later in RunFades. A
// shorter duration is refused and onEnd is dropped; an equal volume counts as a fade that has
// ended.
void SoundManager::Fade(const SoundHandle& sound, float targetVolume, float duration, std::function<void()> onEnd) {
    ActiveSound* const active = FindActive(sound);
    if (!active) return;
    if (duration <= 0) return Engine::Log::Error("Fade Duration cannot be less or equal to 0");
    if (sound->Volume() == targetVolume) {
        Warning("Trying to fade to the same volume value");
        if (onEnd) onEnd();
        return;
    }
    active->fades.emplace_back().Fade(sound->Volume(), targetVolume, duration, std::move(onEnd));
}

void SoundManager::RunFades(float seconds) {
    for (std::size_t i = 0; i < activeSounds.size(); ++i) { // by index: callbacks may start further sounds and fades
        const SoundHandle sound = activeSounds[i].handle;
        if (!sound || !sound->IsPlaying() || activeSounds[i].fades.empty()) continue;
        // The list is moved out first: a callback in Run may add a fade to this sound, or start a
        // sound and so reallocate activeSounds. The index stays valid, as callbacks can only
        // append entries.
        auto fades = std::exchange(activeSounds[i].fades, {});
        for (SoundFader& fade : fades) fade.Run(seconds);
        // Older fades run merely for their callbacks; thus a StopWithFade still stops the sound
        // after a later fade has begun.
        sound->SetVolume(fades.back().Value());
        fades.remove_if([](const SoundFader& fade) { return !fade.IsFading(); });
        // Goes in front of the fades that callbacks added, so that back() remains the newest.
        activeSounds[i].fades.splice(activeSounds[i].fades.begin(), fades);
    }
}

void SoundManager::Run() {
    // Fades run first, so a sound whose fade-out ends now is marked by Stop and removed in this
    // same call.
    RunFades(Engine::App().clock.SteadyDelta());
    for (ActiveSound& sound : activeSounds)
        if (!sound.handle || sound.handle->IsDone()) sound.isStopping = true;
    RemoveStopped();
}

void SoundManager::RemoveStopped() {
    // Keeps the order of the remaining sounds, as MakeRoom relies on the oldest being first.
    const auto firstStopped = std::stable_partition(activeSounds.begin(), activeSounds.end(),
                                                    [](const ActiveSound& sound) { return !sound.isStopping; });
    // Moved to a vector of its own, since a callback may start sounds and so change activeSounds.
    // A sound stopped by such a callback waits for the next Run.
    std::vector<ActiveSound> ended(std::make_move_iterator(firstStopped), std::make_move_iterator(activeSounds.end()));
    activeSounds.erase(firstStopped, activeSounds.end());
    for (ActiveSound& sound : ended) {
        // The callback comes before Restore, while the handle still leads to this sound.
        if (sound.finishPlayCallback)
            Engine::Guarded("a callback of a sound", [&] { sound.finishPlayCallback(sound.handle); });
        if (!sound.config->onlyManualUnload) sound.config->UnloadReferenceAsset();
        if (sound.handle) sources.Restore(*sound.handle, true); // old handles must not reach the next sound
    }
}

// --- pausing and muting

void SoundManager::Pause(const SoundHandle& sound, const std::string& reason) {
    if (sound) sound->Pause(reason);
}

void SoundManager::Unpause(const SoundHandle& sound, const std::string& reason) {
    if (sound) sound->Unpause(reason);
}

void SoundManager::PauseAll(const std::string& reason) {
    for (ActiveSound& sound : activeSounds) Pause(sound.handle, reason);
}

void SoundManager::UnpauseAll(const std::string& reason) {
    for (ActiveSound& sound : activeSounds) Unpause(sound.handle, reason);
}

void SoundManager::SetMuted(const SoundHandle& sound, bool isMuted, const std::string& reason) {
    if (!sound) return;
    if (isMuted) return sound->Mute(reason);
    // Removes the reason even if this type of sound is switched off: else the sound would stay muted after it is
    // switched on.
    const bool wasMuted = sound->IsMuted();
    sound->Unmute(reason);
    if (!IsAudible(sound->TypeOfSound())) sound->SetMuted(wasMuted);
}

void SoundManager::SetMutedAll(bool isMuted, const std::string& reason) {
    for (ActiveSound& sound : activeSounds) SetMuted(sound.handle, isMuted, reason);
}

void SoundManager::SetEnabled(SoundType type, bool value) {
    if (type == SoundType::Music)
        isMusicOn = value;
    else
        isSoundOn = value;
    // The flag is stored before this loop, since IsAudible reads it. While sounds are blocked,
    // IsAudible stays false, and even switching a type on keeps its sounds muted.
    for (ActiveSound& sound : activeSounds)
        if (sound.handle && sound.handle->TypeOfSound() == type) SetMuted(sound.handle, !IsAudible(type), {});
}

void SoundManager::SetMutedGlobally(bool value) {
    if (value) return MuteAll({});
    SetSoundEnabled(isSoundOn);
    SetMusicEnabled(isMusicOn);
}

void SoundManager::SetBlocked(bool blocked, const std::string& reason) {
    // Must come first: while isBlocked is true, SetMuted brings back the former mute state, so
    // unblocking would leave the sounds muted. Sounds of a switched-off type do stay muted in this
    // way.
    isBlocked = blocked;
    SetMutedAll(blocked, reason);
}

} // namespace Modules::Sound
