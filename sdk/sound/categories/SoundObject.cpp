/*
 * Takes one sound from its delay through fade-in, pauses and fade-out to its return to the object
 * pool. Play() only fills in the state; Update() counts the delay down, begins the sound and then
 * passes on its parameters each frame, and LateUpdate() ends what neither plays nor is paused. The
 * kinds below supply the actual sound through OnPlay, OnPause, OnStop, Refresh and IsSounding, and
 * hasBegun keeps pause and stop calls from reaching them before OnPlay.
 */
#include "sdk/sound/categories/SoundObject.h"

#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "sdk/pools/ObjectPoolController.h"
#include "sdk/sound/FeskSoundManager.h"
#include "sdk/sound/categories/SoundsManager.h"
#include "sdk/sound/categories/StreamingAudioBuffer.h"

namespace Modules::Sound {

// --- the life of one sound

void SoundObject::Created() {
    RegisteredComponent::Created();
    // The delay of a fresh state is infinite, so Update() keeps waiting until Play() sets a real
    // one.
    state = {};
    playingDuration = 0;
    isMusic = false;
    onStopCallback = {};
}

void SoundObject::Play(float delay, float fadeIn) {
    if (!Object().IsLive()) return;
    state = {};
    state.delay = std::max(0.0f, delay);
    state.fadeIn = fadeIn;
}

void SoundObject::Pause(bool pause, const std::string& pauseSource, float fadeTime) {
    // A sound that fades to its end must not be paused, since a new fade would take the place of
    // the one that stops it.
    if (state.isStopped) return;
    if (pause) {
        state.pauseSources.insert(pauseSource);
        state.fader.Fade(state.fader.Value(), 0, fadeTime, [this] { SetPaused(true); });
    } else if (state.pauseSources.erase(pauseSource) && state.pauseSources.empty()) {
        // Goes on before the fade starts, because Update() does not run the fader while the sound
        // is paused.
        SetPaused(false);
        state.fader.Fade(state.fader.Value(), 1, fadeTime);
    }
}

void SoundObject::SetPaused(bool value) {
    if (state.isPaused == value) return;
    state.isPaused = value;
    if (state.hasBegun) OnPause(value);
}

void SoundObject::Stop(float fadeOut) {
    // The first stop decides: a later one changes nothing, not even with a shorter fade.
    if (std::exchange(state.isStopped, true)) return;
    // A fade needs Update() to run it. A sound that is waiting, paused or no longer live would
    // never get to the end of one, so it stops at once.
    if (fadeOut > 0 && state.hasBegun && !state.isPaused && Object().IsLive())
        state.fader.Fade(state.fader.Value(), 0, fadeOut, [this] { StopSound(); });
    else
        StopSound();
}

void SoundObject::StopSound() {
    if (state.hasBegun) OnStop();
    state.isPlaying = state.isPaused = state.hasBegun = false;
}

void SoundObject::Update() {
    if (!state.isPlaying || state.isPaused) return;
    const auto& clock = Engine::App().clock;
    if (!state.hasBegun) {
        // A paused sound does not get here, so a pause also holds the delay.
        state.delay -= clock.UnscaledDelta();
        if (state.delay > 0) return;
        state.hasBegun = true;
        state.fader.Fade(0, 1, state.fadeIn);
        Refresh();
        return OnPlay();
    }
    // Fades follow the game's clock, while the delay and the playing time use the unscaled one.
    state.fader.Run(clock.Delta());
    if (!state.isPlaying || state.isPaused) return; // the fade was to a pause or the end
    Refresh();
    state.playingTime += clock.UnscaledDelta();
    state.isPlaying = IsSounding();
    if (playingDuration > 0 && state.playingTime > playingDuration) End();
}

void SoundObject::LateUpdate() {
    // With OverlapTime 10 and FadeOut 2, the item is played again just after 10 seconds and this
    // one fades away over the next 2. The flag is set last in the condition, so it marks only a
    // real restart.
    if (item && item->OverlapTime > 0 && !state.isStopped && state.playingTime > item->OverlapTime &&
        !std::exchange(state.scheduledNextItem, true)) {
        auto& manager = *SoundsManager::Instance();
        if (isMusic)
            manager.PlayMusic(SoundID());
        else
            manager.Play(SoundID(), *Object().Parent());
        Stop(subItem->FadeOut);
    }
    if (!state.isPlaying && !state.isPaused) End();
}

void SoundObject::End() {
    // The callback is taken out before it is called, so it runs once even if it leads back here.
    if (onStopCallback) std::exchange(onStopCallback, nullptr)();
    General::ObjectPoolController::Destroy(Object());
}

void SoundObject::Disabled() {
    Stop(0);
    General::ObjectPoolController::Destroy(Object());
}

void SoundObject::Destroyed() {
    Stop(0);
    RegisteredComponent::Destroyed();
}

float SoundObject::TotalVolume() const {
    // Does not create a manager just to ask for a volume. For example, volume 0.5, master 0.8 and
    // a fade at 0.5 give 0.2.
    const auto manager = SoundsManager::InstanceIfExist();
    const float master = manager && item && category ? manager->MasterVolume(*category, *item) : 1;
    return volume * master * state.fader.Value();
}

// --- the kinds

void SingleSoundObject::OnPlay() {
    if (subItem->clip) Source().clip = subItem->clip;
    Source().Play();
}

void SingleSoundObject::OnPause(bool isPaused) { isPaused ? Source().Pause() : Source().Resume(); }

void SingleSoundObject::OnStop() {
    Source().Stop();
    Source().clip.reset();
}

void SingleSoundObject::Refresh() {
    source->muted = settings.mute;
    source->loop = loop;
    source->priority = settings.priority;
    source->volume = TotalVolume();
    source->pitch = pitch;
    source->pan = pan;
    source->spatial = settings.spatialBlend;
    source->spread = settings.spread;
    source->nearest = settings.minDistance;
    source->farthest = settings.maxDistance;
}

void StreamingSoundObject::Play(float delay, float fadeIn) {
    loaded.reset();
    // Until the clip arrives, the infinite delay holds the sound back, so the given delay counts
    // from then on. Without a clip, Stop(0) clears isPlaying and LateUpdate() ends the sound.
    connections +=
        SoundsManager::Instance()->AudioBuffer().LoadClip(subItem->clipref.StreamingAssetPath(), [=, this](auto clip) {
            if (!clip) {
                Engine::Log::Warning("Loaded audio clip is null. Name : " + subItem->Name());
                return Stop(0);
            }
            loaded = std::move(clip);
            SingleSoundObject::Play(delay, fadeIn);
        });
}

void StreamingSoundObject::OnPlay() {
    Source().clip = loaded;
    SingleSoundObject::OnPlay();
}

void NativeSoundObject::OnPlay() {
    static int globalCounter = 0;
    auto& player = *FeskSoundManager::Instance();
    // The counter is shared by all native sounds, so two plays of the same file get different
    // names, ending in "__1" and "__2" for instance.
    uniqueID = subItem->clipref.ToText() + "__" + std::to_string(++globalCounter);
    const auto end = [this](const std::string& uid) {
        if (uid == uniqueID) uniqueID.clear();
    };
    connections += player.OnStoppedSound.Subscribe(end);
    player.PlaySound(uniqueID, subItem->clipref.StreamingAssetPath(), {});
    // The Refresh() just before OnPlay() did nothing, as there was no uniqueID yet.
    Refresh();
}

void NativeSoundObject::OnPause(bool isPaused) { FeskSoundManager::Instance()->PauseSound(uniqueID, isPaused); }

void NativeSoundObject::OnStop() {
    if (const auto player = FeskSoundManager::InstanceIfExist()) player->StopSound(uniqueID);
    uniqueID.clear();
}

void NativeSoundObject::Refresh() {
    if (uniqueID.empty()) return;
    Base::Vector3 position = Object().Position();
    position.z = settings.zAxisPosition.value_or(position.z);
    FeskSoundManager::Instance()->UpdateSound(uniqueID, {.volume = settings.mute ? 0 : TotalVolume(),
                                                         .pitch = pitch,
                                                         .looped = loop,
                                                         .position = position,
                                                         .minDistance = settings.minDistance,
                                                         .maxDistance = settings.maxDistance,
                                                         .isPlaced = settings.spatialBlend > 0});
}

} // namespace Modules::Sound
