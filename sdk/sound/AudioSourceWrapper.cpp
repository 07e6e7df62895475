/*
 * Drives one sound source: Initialize() copies the settings of a config and gets the recording,
 * Play() starts it, and ResetValues() lets go of it. A referenced recording may arrive later, so
 * Play() has to wait for onReady. Pausing and muting each keep a set of named reasons, and the
 * source goes on only when that set is empty.
 */
#include "sdk/sound/AudioSourceWrapper.h"

#include "base/Text.h"
#include "sdk/sound/SoundText.h"

namespace Modules::Sound {

void AudioSourceWrapper::Initialize(SoundConfig& config, Base::Vector3 position, std::function<void()> onReady) {
    const SoundProperties properties = config.Properties();
    typeOfSound = properties.soundType;
    canBeStoppedAutomatically = properties.canBeStoppedAutomatically;
    source->group = properties.outputGroup;
    source->loop = properties.loop;
    source->priority = properties.priority;
    source->volume = properties.volume;
    source->pitch = properties.pitch;
    source->pan = properties.stereoPan;
    source->spatial = properties.spatialBlend;
    source->doppler = properties.dopplerLevel;
    source->spread = properties.spread;
    source->rolloff = properties.rolloffMode;
    source->nearest = properties.minDistance;
    source->farthest = properties.maxDistance;
    Object().SetPosition(position);

    // Clears an earlier recording, so that the source has no clip while the referenced one loads.
    source->clip = config.isReferenceAsset ? nullptr : config.clip;
    if (!config.isReferenceAsset) return onReady();
    if (config.onlyManualUnload) config.LoadReferenceAsset();
    reference = config.assetReference;
    connections +=
        reference.Load().WhenDone([this, onReady = std::move(onReady)](std::shared_ptr<Engine::SoundClip> loaded) {
            // A null clip is possible here if loading failed. Once played, such a sound counts as
            // done, because its source never runs.
            source->clip = std::move(loaded);
            onReady();
        });
}

void AudioSourceWrapper::Play() {
    source->Play();
    isPlaying = true;
    // Pause() without a reason adds none, but clears isPlaying, so IsDone() does not take the
    // silent source for one that has ended.
    if (source->clip && !pausedReasons.empty()) Pause(); // paused while loading; without a clip, it just ends
}

void AudioSourceWrapper::Pause(const std::string& reason) {
    if (!reason.empty()) pausedReasons.insert(reason);
    source->Pause();
    isPlaying = false;
}

void AudioSourceWrapper::Unpause(const std::string& reason) {
    pausedReasons.erase(reason);
    // With the reasons "menu" and "ad", removing "ad" leaves one, and the sound stays paused.
    // Without a clip there is nothing to resume yet; a later Play() finds the reason gone.
    if (!pausedReasons.empty() || !source->clip) return;
    source->Resume();
    isPlaying = true;
}

void AudioSourceWrapper::Mute(const std::string& reason) {
    if (!reason.empty()) mutedReasons.insert(reason);
    source->muted = true;
}

void AudioSourceWrapper::Unmute(const std::string& reason) {
    mutedReasons.erase(reason);
    // Mute() without a reason stores nothing, so it lasts until an Unmute() that leaves the set
    // empty.
    if (mutedReasons.empty()) source->muted = false;
}

void AudioSourceWrapper::ResetValues() {
    source->Stop();
    source->clip.reset();
    reference.Release();
    isPlaying = false;
    mutedReasons.clear();
    pausedReasons.clear();
}

std::string ToText(const AudioSourceWrapper& sound) {
    const auto& clip = sound.Source().clip;
    return Base::Format("[AudioSourceWrapper] clip = {0}; isPlaying = {1}; loop = {2}", clip ? clip->Name() : "null",
                        sound.IsPlaying(), sound.Loop());
}

} // namespace Modules::Sound
