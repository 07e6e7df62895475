/*
 * Runs the life of a pooled sound from its start delay to its return to the pool. SetSubItem() and
 * SetParameters() prepare the object, and Play() starts a routine that waits for the delay and for
 * open pauses. After that, Update() moves the fade and refreshes the volume, and LateUpdate()
 * starts an overlapping next play and hands finished objects back. The derived classes only fill
 * in hooks such as OnPlay() and ApplyPause(), for an engine source or the phone's player.
 * Streaming sounds get their clip from a cache that loads files on request and shrinks when it
 * grows too large.
 */
#include "spare/sdk/sound/obsolete/SoundObjects.h"

#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"
#include "spare/sdk/sound/obsolete/SoundsManager.h"

#include <algorithm>
#include <filesystem>

namespace Modules::Sound::Obsolete {

using Engine::App;

namespace {

bool HasMoved(Base::Vector3 from, Base::Vector3 to) { return (to - from).Length() >= 1e-5f; }

} // namespace

// --- SoundObject

void SoundObject::Created() {
    // Clears what an earlier use has left. isStopped is reset nowhere else, and while it is set,
    // Stop(), Pause() and the fades have no effect.
    RegisteredComponent::Created();
    isPlaying = true;
    isPaused = isStopped = isWaiting = hasScheduledNextItem = IsMusic = false;
    playingTime = totalPlayingTime = PlayingDuration = 0;
    pauseSources.clear();
    fader = {};
    Callback = nullptr;
}

void SoundObject::Destroyed() {
    Stop(0);
    RegisteredComponent::Destroyed();
}

void SoundObject::SetParameters(const SoundParameters& changed) {
    // Update() passes the parameters in each frame of a playing sound, so equal ones must end here
    // without touching the player.
    if (parameters == changed) return;
    parameters = changed;
    isDirty = true;
    ApplyParameters();
}

void SoundObject::CopyParameters(const SoundObject& source) {
    SoundParameters copied = source.parameters;
    copied.loop = parameters.loop;
    SetParameters(copied);
}

void SoundObject::SetSubItem(const SoundSubItem& value) {
    soundID = value.Item ? value.Item->Name : "";
    auto copy = std::make_shared<SoundSubItem>(value);
    // The item belongs to the manager's lists, so a pointer to it could dangle once they change.
    // Only its name is kept, and Item() looks it up again at each call.
    copy->Item = nullptr;
    subItem = std::move(copy);
    isInUse = true;
    ApplySubItem();
}

const SoundItem* SoundObject::Item() const {
    const auto manager = SoundsManager::InstanceIfExist();
    return manager && !soundID.empty() ? manager->FindAudioItem(soundID) : nullptr;
}

bool SoundObject::DoesBelongToCategory(std::string_view categoryName) const {
    const SoundItem* const item = Item();
    return item && std::ranges::any_of(item->Category->WithParents(),
                                       [&](auto* category) { return category->Name == categoryName; });
}

void SoundObject::BeginWaiting() {
    // Only the first call clears the pauses. A streaming sound calls this when loading begins and
    // again when its clip has arrived, and pauses made in between must survive.
    if (!std::exchange(isWaiting, true)) pauseSources.clear();
}

void SoundObject::Play(float delay, float fadeIn) {
    StopRoutines();
    if (!Object().IsLive()) return DestroySoon();
    BeginWaiting();
    StartRoutine([this, delay, fadeIn]() -> Engine::Routine {
        // A pause holds up the start even after the delay is over: with a delay of 2 seconds and a
        // pause from second 1 to second 5, the sound starts at about second 5. Stop() cancels this
        // routine.
        co_await Engine::RealSeconds(delay);
        while (!pauseSources.empty()) co_await Engine::NextFrame();
        playingTime = 0;
        isPaused = isWaiting = false;
        isPlaying = true;
        // The fade is set and applied before OnPlay(), so that the sound doesn't begin with the
        // volume of an earlier fade.
        fader.Fade(0, 1, fadeIn);
        ApplyParameters();
        OnPlay();
    });
}

void SoundObject::Fade(float start, float target, float seconds) {
    if (isStopped || !pauseSources.empty()) return; // would replace the fade that ends in the pause or the stop
    fader.Fade(fader.IsFading() ? fader.Value() : start, target, seconds);
    ApplyParameters();
}

void SoundObject::SetPaused(bool value) {
    if (std::exchange(isPaused, value) != value) ApplyPause();
}

// The source is noted at once, but isPaused changes only when the fade-out has ended. If sources A
// and B both pause, resuming A changes nothing and resuming B continues the sound. A source that
// hasn't paused is not found by erase(), so its resume is ignored.
void SoundObject::Pause(bool pause, const std::string& pauseSource, float fadeTime) {
    if (isStopped) return;
    if (pause) {
        pauseSources.insert(pauseSource);
        fader.Fade(fader.Value(), 0, fadeTime, [this] { SetPaused(true); });
        ApplyParameters();
    } else if (pauseSources.erase(pauseSource) && pauseSources.empty()) {
        SetPaused(false);
        FadeIn(fadeTime);
    }
}

// Only the first call counts, so a later one can't shorten the fade-out. A sound that is paused,
// still waiting or on an inactive object has nothing to fade and gets a fade of 0 seconds.
// isWaiting must be cleared, or IsFinish() would stay false and LateUpdate() would not return the
// object to its pool.
void SoundObject::Stop(float fadeOut) {
    if (std::exchange(isStopped, true)) return;
    StopRoutines();
    const bool hasBegun = !std::exchange(isWaiting, false);
    const bool fades = fadeOut > 0 && Object().IsLive() && !isPaused && hasBegun;
    fader.Fade(fader.Value(), 0, fades ? fadeOut : 0, [this] { StopSound(); });
}

void SoundObject::StopSound() {
    playingTime = 0;
    isPaused = isPlaying = hasScheduledNextItem = false;
    pauseSources.clear();
}

void SoundObject::Update() {
    if (fader.IsFading()) {
        fader.Run(App().clock.Delta());
        isDirty = true;
        ApplyParameters();
    }
    if (!isPlaying || isPaused || isWaiting) return;
    if (const SoundItem* const item = Item()) {
        SoundParameters current = parameters;
        // Computed afresh so that volume changes reach sounds that are already playing. With 0.5
        // for the manager, 0.8 for the item and 0.5 for the category, masterVolume is 0.2. The
        // sound's own volume stays separate in `volume`.
        current.masterVolume = SoundsManager::Instance()->Volume() * item->Volume * item->Category->VolumeTotal();
        SetParameters(current);
    }
    playingTime += App().clock.UnscaledDelta();
    totalPlayingTime += App().clock.UnscaledDelta();
    if (PlayingDuration > 0 && totalPlayingTime > PlayingDuration) DestroyAudioObject();
}

void SoundObject::LateUpdate() {
    const SoundItem* const item = isStopped || hasScheduledNextItem ? nullptr : Item();
    // Overlaps two plays of the same sound: with an OverlapTime of 28 and a FadeOut of 2 seconds,
    // the next play begins just after second 28 while this one fades out. PlayMusic() already
    // stops the current music, in which case the Stop() below has no effect.
    if (item && item->OverlapTime > 0 && playingTime > item->OverlapTime) {
        hasScheduledNextItem = true;
        const auto manager = SoundsManager::Instance();
        Engine::SceneObject* const parent = Object().Parent();
        if (IsMusic)
            manager->PlayMusic(soundID);
        else
            manager->Play(soundID, (parent ? *parent : Object()).Position(), parent);
        Stop(subItem->FadeOut);
    }
    // isInUse is tested first because IsFinish() of a streaming sound calls its Callback, which
    // must not happen again after the object has been returned.
    if (isInUse && IsFinish()) DestroyAudioObject();
    // Cleared last: NativeSoundObject::LateUpdate() reads the flag before it calls this method.
    isDirty = false;
}

void SoundObject::Disabled() {
    Stop(0);
    // isInUse is already false if the object is on its way to the pool, so only a deactivation
    // from elsewhere asks for the return.
    if (isInUse) DestroySoon();
}

void SoundObject::DestroyAudioObject() {
    StopRoutines();
    // Must precede the return to the pool. If that deactivates the object, Disabled() would
    // otherwise request a second return.
    isInUse = false;
    General::HelperClasses::ObjectPoolController::Destroy(Object());
}

void SoundObject::DestroySoon() {
    if (Object().IsDestroyed()) return; // destroyed with its scene or the application
    // By the time this runs, the object may have been destroyed or returned already, so both are
    // checked again.
    App().Post([sound = Engine::Ref(this)] {
        if (sound && sound->isInUse) sound->DestroyAudioObject();
    });
}

// --- SingleSoundObject and StreamingSoundObject

void SingleSoundObject::Update() {
    // The source stops by itself at the end of its clip, and this is how the sound notices. During
    // the start delay the source isn't playing yet, which must not be taken for the end.
    if (!isWaiting && !isPaused) isPlaying = Source().IsPlaying();
    SoundObject::Update();
}

void SingleSoundObject::ApplySubItem() { Source().clip = SubItem()->clip; }

void SingleSoundObject::ApplyParameters() {
    Engine::SoundSource& source = Source();
    const SoundParameters& p = Parameters();
    source.muted = p.mute;
    source.loop = p.loop;
    source.priority = p.priority;
    source.volume = TotalVolume();
    source.pitch = p.pitch;
    source.pan = p.pan;
    source.spatial = p.spatialBlend;
    source.spread = p.spread;
    source.nearest = p.minDistance;
    source.farthest = p.maxDistance;
}

void SingleSoundObject::ApplyPause() {
    if (IsPaused())
        Source().Pause();
    else
        Source().Resume();
}

void SingleSoundObject::StopSound() {
    // Destroyed() leads here, too, so the source is checked for null, which Source() doesn't do.
    if (auto* const source = Object().Get<Engine::SoundSource>()) {
        source->Stop();
        // Gives up the share in the clip, or an idle object in the pool would keep the clip in
        // memory.
        source->clip = nullptr;
    }
    SoundObject::StopSound();
}

void StreamingSoundObject::Play(float delay, float fadeIn) {
    if (!Object().IsLive()) return DestroySoon();
    BeginWaiting();
    isPaused = true; // must not count as playing before the clip is loaded
    const auto& link = SubItem()->clipref;
    SoundsManager::Instance()->AudioBuffer().LoadClip(
        link.Name(), link.FullPath(),
        [sound = Engine::Ref(this), name = link.Name(), delay, fadeIn](StreamingAudioBuffer::Clip clip) {
            // A cached clip arrives during the call of LoadClip(), others at least a frame later.
            // The sound may have been stopped or destroyed by then.
            if (!sound || sound->isStopped) return;
            if (!clip) {
                CustomDebug::LogWarning("Loaded audio clip is null. Name : " + name);
                return sound->Stop(0);
            }
            sound->Source().clip = std::move(clip);
            sound->SingleSoundObject::Play(delay, fadeIn);
        });
}

bool StreamingSoundObject::IsFinish() {
    if (!SingleSoundObject::IsFinish()) return false;
    if (Callback) Callback();
    return true;
}

// --- NativeSoundObject

void NativeSoundObject::Created() {
    SoundObject::Created();
    connections += FeskSoundManager::Instance().OnStoppedSound.Subscribe([this](const std::string& uid) {
        // The signal reports the sounds of all objects, so other ids are skipped. Clearing
        // isPlaying lets LateUpdate() return the object to its pool.
        if (uid != uniqueID) return;
        isPlaying = false;
        if (Callback) Callback();
    });
}

NativeSoundPlayer::Playback NativeSoundObject::Playback() const {
    const SoundParameters& p = Parameters();
    Base::Vector3 position = Object().Position();
    if (p.overrideZAxis) position.z = p.zAxisPosition;
    return {TotalVolume(), p.pitch, p.loop, position, p.minDistance, p.maxDistance};
}

void NativeSoundObject::OnPlay() {
    struct Counter {
        int last = 0;
    };
    const auto& link = SubItem()->clipref;
    // The counter is shared by the whole application, so two plays of one file get different ids,
    // such as "abc__1" and "abc__2", and can be updated and stopped separately.
    uniqueID = link.GUID() + "__" + std::to_string(++App().The<Counter>().last);
    FeskSoundManager::Instance().PlaySound(uniqueID, link.StreamingAssetPath(), Playback());
}

void NativeSoundObject::LateUpdate() {
    const Base::Vector3 position = Object().Position();
    // The right side of |= is evaluated even if isDirty is already true, so lastPosition stays
    // current.
    isDirty |= HasMoved(std::exchange(lastPosition, position), position);
    if (isDirty && !uniqueID.empty()) FeskSoundManager::Instance().UpdateSound(uniqueID, Playback());
    SoundObject::LateUpdate();
}

void NativeSoundObject::StopSound() {
    SoundObject::StopSound();
    // The id is emptied before the player is called. A stop message that arrives during the call
    // no longer matches and doesn't trigger Callback.
    if (!uniqueID.empty()) FeskSoundManager::Instance().StopSound(std::exchange(uniqueID, {}));
}

// --- StreamingAudioBuffer

void StreamingAudioBuffer::LoadClip(const std::string& clipName, const std::string& clipPath,
                                    std::function<void(Clip)> onFinish) {
    if (const auto cached = cachedClips.find(clipName); cached != cachedClips.end()) {
        cached->second.lastLoadTime = App().clock.RealSinceStart();
        if (onFinish) onFinish(cached->second.clip);
        return;
    }
    // Requests for a clip that is still loading only queue their callback: three requests in a row
    // read the file once and get the same clip. Empty callbacks are queued as well, since the size
    // of the list shows whether loading has begun.
    auto& callbacks = loadingClips[clipName];
    callbacks.push_back(std::move(onFinish));
    if (callbacks.size() > 1) return;
    StartRoutine([this, clipName, clipPath]() -> Engine::Routine {
        co_await Engine::NextFrame();
        // "Assets/StreamingAssets/a.ogg" is used as it is, while "music/a.ogg" becomes
        // "StreamingAssets/music/a.ogg".
        const bool isInProject = clipPath.find("StreamingAssets/") != clipPath.npos; // else relative to that folder
        const std::string path =
            General::HelperClasses::AssetPath::Of((isInProject ? "" : "StreamingAssets/") + clipPath)
                .StreamingAssetPath();
        std::error_code error;
        const auto bytes = std::filesystem::file_size(path, error);
        const Clip clip = error ? nullptr : Engine::SoundClip::Load(path);
        // Removed before the callbacks run, so that a callback can request the same clip again: it
        // finds the clip in the cache or, after a failure, starts a new load.
        const auto callbacks = std::move(loadingClips.extract(clipName).mapped());
        if (clip) {
            constexpr float megabytesPerByte = 9.7e-7f;
            // The size of the file stands for the memory of the clip: 4,000,000 bytes count as
            // 3.88 megabytes.
            const float size = static_cast<float>(bytes) * megabytesPerByte;
            cachedClips[clipName] = {clip, size};
            currentBufferSize += size;
        }
        for (auto& onFinish : callbacks)
            if (onFinish) onFinish(clip);
        if (currentBufferSize > FeskSoundsSettings::Instance().maxBufferSize) UnloadAssets();
    });
}

void StreamingAudioBuffer::UnloadClip(const std::string& clipName, float seconds) {
    const auto cached = cachedClips.extract(clipName);
    if (!cached) return;
    // Subtracted at once, although the clip stays in memory for `seconds` and for as long as a
    // source shares it. A request in that time loads the file again, because the entry is gone.
    currentBufferSize -= cached.mapped().memorySize;
    // The routine only keeps the clip in memory for this time.
    StartRoutine([clip = cached.mapped().clip, seconds]() -> Engine::Routine { co_await Engine::Seconds(seconds); });
}

void StreamingAudioBuffer::UnloadAssets() {
    const auto used = SoundsManager::Instance()->GetUsedAudioClipNames();
    std::vector<std::pair<double, std::string>> unused;
    // The names are copied, since UnloadClip() removes the map entries that hold them.
    for (auto& [name, item] : cachedClips)
        if (!used.contains(name)) unused.emplace_back(item.lastLoadTime, name);
    // Clips that were not requested again carry the maximum time and go last. Among equal times
    // the alphabetical order of the map remains.
    std::ranges::stable_sort(unused, {}, [](auto& clip) { return clip.first; });

    const auto& settings = FeskSoundsSettings::Instance();
    float unloaded = 0, delay = 0;
    for (auto& [time, name] : unused) {
        // Tested before adding, so the limit is exceeded by the last clip: with a limit of 5 and
        // clips of 3 megabytes, two are unloaded, 6 megabytes in all. With a delay of 0.5, they
        // are released after 0 and 0.5 seconds.
        if (unloaded > settings.clipsSizeToUnload) break;
        unloaded += cachedClips.at(name).memorySize;
        UnloadClip(name, delay);
        delay += settings.delayToUnloadClip;
    }
}

} // namespace Modules::Sound::Obsolete
