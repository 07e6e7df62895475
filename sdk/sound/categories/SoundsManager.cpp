/*
 * Plays items by name: finds the item, checks its limits, chooses a variant, takes an object for
 * it from the pool, sets it up and starts it. Stopping and pausing work on the registered
 * SoundObjects, found anew at each call; only the current music is remembered. Playing sounds
 * point into AudioCategories and ask MasterVolume() again as they play, so volume changes are
 * heard at once, and the lists must not be rebuilt while something plays.
 */
#include "sdk/sound/categories/SoundsManager.h"

#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/pools/ObjectPoolController.h"
#include "sdk/sound/categories/StreamingAudioBuffer.h"

#include <algorithm>

namespace Modules::Sound {

using Engine::SceneObject;
using Engine::Log::Warning;

namespace {

/// The first one of this name.
template <class Categories>
auto* GetCategory(Categories& categories, const std::string& name) {
    const auto category = std::find_if(categories.begin(), categories.end(), [&](auto& c) { return c.Name == name; });
    if (category == categories.end()) Warning("No audio category with name " + name);
    return category == categories.end() ? nullptr : &*category;
}

} // namespace

void SoundsManager::Describe(Base::Fields& f) {
    f("AudioListenerReference", AudioListenerReference)("AudioCategories", AudioCategories)("SoundSettings", Settings);
    f("SimpleSoundPrefab", SimpleSoundPrefab)("StreamingSoundPrefab", StreamingSoundPrefab);
    f("NativeSoundPrefab", NativeSoundPrefab)("PlayWithZeroVolume", PlayWithZeroVolume);
}

void SoundsManager::Created() {
    SingletonBehaviour::Created();
    // Seeded by the time, so that the choices differ from one run to the next.
    random = Base::Random(static_cast<std::uint64_t>(Engine::App().clock.UtcTicks()));
    // The pause has a source name of its own, so coming back to the game does not wake sounds that
    // something else has paused.
    connections += Engine::App().Paused.Subscribe([this] { PauseAllSounds(true, "ApplicationPause"); });
    connections += Engine::App().Resumed.Subscribe([this] { PauseAllSounds(false, "ApplicationPause"); });
}

void SoundsManager::Destroyed() {
    StopAllSounds();
    SingletonBehaviour::Destroyed();
}

// --- categories and items

std::vector<const SoundsCategory*> SoundsManager::CategoriesAbove(const SoundsCategory& category) const {
    // The chain cannot be longer than the number of categories, which ends a loop: with just A and
    // B standing in each other, A gives A, B and no more.
    std::vector<const SoundsCategory*> above;
    // By mistake, categories may stand in each other.
    for (const SoundsCategory* next = &category; next && above.size() < AudioCategories.size();) {
        above.push_back(next);
        next = next->parentCategoryName.empty() ? nullptr : GetCategory(AudioCategories, next->parentCategoryName);
    }
    return above;
}

void SoundsManager::SetCategoryVolume(const std::string& categoryName, float volume) {
    // Sounds that already play take this over at their next Refresh().
    if (auto* const category = GetCategory(AudioCategories, categoryName)) category->Volume = volume;
}

float SoundsManager::GetCategoryVolume(const std::string& categoryName) const {
    const auto* const category = GetCategory(AudioCategories, categoryName);
    return category ? category->Volume : 0;
}

float SoundsManager::MasterVolume(const SoundsCategory& category, const SoundItem& item) const {
    // Main volume 0.5, item 0.8, category 0.5 and its parent 1 give 0.2.
    float volume = mainVolume * item.Volume;
    for (const SoundsCategory* part : CategoriesAbove(category)) volume *= part->Volume;
    return volume;
}

SoundsManager::Found SoundsManager::GetAudioItem(const std::string& audioID) {
    Found found;
    // Goes on after the first match only to report others of the same name; the first one is what
    // plays.
    for (SoundsCategory& category : AudioCategories)
        for (SoundItem& item : category.AudioItems) {
            if (item.Name != audioID) continue;
            if (found.item)
                Engine::Log::Error(item.Name + " " + category.Name);
            else
                found = {&category, &item};
        }
    if (!found.item) Warning("Audio item with name '" + audioID + "' does not exist");
    return found;
}

// --- playing

Engine::SoundListener* SoundsManager::GetCurrentAudioListener() {
    // The listener is looked for again once the remembered one is gone: first the one that
    // designers set, then whichever the scenes have.
    if (!currentAudioListener) currentAudioListener = AudioListenerReference;
    if (!currentAudioListener) currentAudioListener = Engine::App().scenes.Find<Engine::SoundListener>();
    return currentAudioListener.Get();
}

StreamingAudioBuffer& SoundsManager::AudioBuffer() { return Object().GetOrAdd<StreamingAudioBuffer>(); }

SoundsManager::Sound SoundsManager::Play(const std::string& audioID) {
    const auto* const listener = GetCurrentAudioListener();
    if (!listener) {
        Warning("No AudioListener found in the scene");
        return {};
    }
    const SceneObject& ear = listener->Object();
    return Play(audioID, ear.Position() + ear.LocalToWorldDirection(Base::Vector3::Forward));
}

SoundsManager::Sound SoundsManager::Play(const std::string& audioID, SceneObject& parentObj) {
    return Play(audioID, parentObj.Position(), &parentObj);
}

SoundsManager::Sound SoundsManager::Play(const std::string& audioID, Base::Vector3 worldPosition,
                                         SceneObject* parentObj) {
    // While audio is disabled the name is not even looked up, so a wrong one gives no warning.
    const Found found = audioDisabled ? Found() : GetAudioItem(audioID);
    if (!found.item || !CanPlay(*found.item)) return {};
    if (found.item->SubItemPickMode != SoundPickSubItemMode::Simultaneously)
        return PlayAudioItem(found, worldPosition, parentObj);
    // The limits were checked once for the whole set; the other variants start through
    // PlayAudioItem() without asking CanPlay() again. Only the first sound is returned, so
    // stopping it leaves the others playing.
    found.item->lastChosen = -1;
    Sound first = PlayAudioItem(found, worldPosition, parentObj);
    StartRoutine(PlayNextSubItems(found, worldPosition, parentObj));
    return first;
}

bool SoundsManager::CanPlay(const SoundItem& item) {
    // A negative time means never played. With 0.05 between plays, an item played at 10.00 is
    // refused until 10.05.
    if (item.lastPlayedTime >= 0 &&
        Engine::App().clock.UnscaledNow() < item.lastPlayedTime + static_cast<double>(item.MinTimeBetweenPlays))
        return false;
    if (item.MaxInstanceCount <= 0) return true;
    // Paused sounds and those already fading out do not count. With a maximum of 2 and two
    // playing, the oldest begins to fade and the new one may start, so for a moment three can be
    // heard.
    auto playing = GetPlayingAudioObjects(item.Name, false);
    std::erase_if(playing, [](SoundObject* sound) { return sound->IsStopped(); });
    if (playing.size() < static_cast<std::size_t>(item.MaxInstanceCount)) return true;
    if (item.SkipWhenExeeded) return false;
    playing.front()->Stop(playing.front()->subItem->FadeOut); // the oldest
    return true;
}

Engine::Routine SoundsManager::PlayNextSubItems(Found found, Base::Vector3 worldPosition,
                                                Engine::Ref<SceneObject> parent) {
    // Remembers whether there was a parent at all: without one the rest still plays, but when the
    // parent has gone during a wait, the rest is dropped.
    const bool hadParent = bool(parent);
    for (std::size_t i = 1; i < found.item->subItems.size(); ++i) {
        // With three variants and a delay of 0.5, the second starts after 0.5 seconds and the
        // third after 1. Below 0 there is no wait between them.
        if (found.item->delayBetweenSubItemsInSequence >= 0)
            co_await Engine::Seconds(found.item->delayBetweenSubItemsInSequence);
        if (hadParent && !parent) co_return;
        PlayAudioItem(found, worldPosition, parent.Get());
    }
}

const SceneObject* SoundsManager::GetPrefabForSoundType(SoundClipType type) const {
    switch (type) {
    case SoundClipType::Clip: return SimpleSoundPrefab.Get();
    case SoundClipType::StreamingClip: return StreamingSoundPrefab.Get();
    case SoundClipType::Native: return NativeSoundPrefab.Get();
    default: return nullptr;
    }
}

SoundsManager::Sound SoundsManager::PlayAudioItem(Found found, Base::Vector3 worldPosition, SceneObject* parentObj) {
    auto& [category, item] = found;
    const SoundSubItem* const subItem = item->ChooseSubItem(random);
    if (!subItem) return {};
    // Set before the checks below, so a play that comes to nothing also counts for
    // MinTimeBetweenPlays.
    item->lastPlayedTime = Engine::App().clock.UnscaledNow();

    const SceneObject* const prefab = GetPrefabForSoundType(subItem->SubItemType());
    if (!prefab) {
        Engine::Log::Error("missing prefab for sound : " + category->Name + "/" + item->Name + "   with type : " +
                           Base::NameOf(subItem->SubItemType()) + " " + subItem->clipref.FullPath());
        return {};
    }
    float volume = subItem->Volume;
    // Volume 0.9 with RandomVolume 0.2 is drawn from 0.7 to 1.1, and what lies above 1 becomes 1.
    if (subItem->RandomVolume != 0)
        volume = std::clamp(volume + random.Real(-subItem->RandomVolume, subItem->RandomVolume), 0.0f, 1.0f);
    // Judged once, at the start: a sound left out here does not appear when the volume is raised
    // later.
    if (!PlayWithZeroVolume && volume * MasterVolume(*category, *item) <= 0) return {};

    const Engine::Pose pose{worldPosition, {}};
    SceneObject& object = General::ObjectPoolController::Instantiate(*prefab, &pose);
    object.SetName("SoundObject:" + subItem->Name());
    const Sound sound = object.Get<SoundObject>();
    sound->category = category;
    sound->item = item;
    sound->subItem = subItem;
    // The closest settings are taken whole, not mixed field by field: the item's, else the
    // category's, else the general ones.
    sound->settings = item->SoundSettingsOverride       ? *item->SoundSettingsOverride
                      : category->SoundSettingsOverride ? *category->SoundSettingsOverride
                                                        : Settings;
    if (item->overrideAudioSourceSettings) {
        sound->settings.minDistance = item->audioSource_MinDistance;
        sound->settings.maxDistance = item->audioSource_MaxDistance;
    }
    sound->volume = volume;
    sound->loop = item->Loop == SoundLoopMode::LoopSubitem;
    sound->pan = subItem->Pan2D;
    sound->pitch = subItem->GetPitch(random);
    // Keeps the world position, so the sound stays where it was asked for and from then on moves
    // with its parent. Without one it hangs below the manager.
    object.SetParent(parentObj ? parentObj : &Object(), Engine::Keep::World);
    // Comes last, since a streaming sound reads its subItem in Play(). The delays add up: 0.5 of
    // the item, 0.2 of the variant and up to 0.3 at random make 0.7 to 1 second.
    if (sound) sound->Play(random.Real(0, subItem->RandomDelay) + subItem->Delay + item->Delay, subItem->FadeIn);
    return sound;
}

// --- what plays

std::vector<SoundObject*> SoundsManager::GetPlayingAudioObjects(const std::string& soundID,
                                                                bool includePausedAudio) const {
    // Sounds that still wait for their delay or their file count as playing, and so do those that
    // fade out. The pointers are for use at once, as the pool may take the objects back.
    auto all = General::RegisteredComponentController::GetAllOfType<SoundObject>();
    std::erase_if(all, [&](SoundObject* sound) {
        return !(sound->IsPlaying() || (includePausedAudio && sound->IsPaused())) ||
               !(soundID.empty() || sound->SoundID() == soundID);
    });
    return all;
}

bool SoundsManager::Stop(const std::string& audioID, float fadeOut, const SceneObject* parent) {
    if (!GetAudioItem(audioID).item) return false;
    // Paused sounds are left alone here, unlike in StopAllSounds().
    const auto playing = GetPlayingAudioObjects(audioID, false);
    for (SoundObject* sound : playing)
        if (!parent || sound->Object().Parent() == parent) sound->Stop(fadeOut);
    return !playing.empty();
}

void SoundsManager::StopAllSounds(float fadeOut) {
    // Paused sounds are included and stop without a fade.
    for (SoundObject* sound : GetPlayingAudioObjects({}, true)) sound->Stop(fadeOut);
}

void SoundsManager::PauseAllSounds(bool isPaused, const std::string& pauseSource) {
    // Sounds that are paused already get this source as well, and then wait for both to let them
    // go.
    for (SoundObject* sound : GetPlayingAudioObjects({}, true)) sound->Pause(isPaused, pauseSource, 0);
}

void SoundsManager::PauseCategory(const std::string& categoryName, const std::string& pauseSource) {
    // Looks through the whole chain of each sound, so pausing an outer category reaches the sounds
    // of the inner ones. PauseAllSounds(false) with the same source lets them go on.
    for (SoundObject* sound : GetPlayingAudioObjects({}, false))
        for (const SoundsCategory* category : CategoriesAbove(*sound->category))
            if (category->Name == categoryName) sound->Pause(true, pauseSource, 0);
}

void SoundsManager::SetDisableAudio(bool value) {
    // Pauses only on a change; new sounds are turned away in Play() for as long as this is set.
    if (audioDisabled != value) PauseAllSounds(value, "DisableAudio");
    audioDisabled = value;
}

// --- music

SoundsManager::Sound SoundsManager::PlayMusic(const std::string& audioID) {
    // The old music must be stopped first: it then no longer counts in CanPlay(), so an item with
    // a maximum of 1 can follow itself. It fades out while the new one fades in. If the new one
    // cannot play, there is no current music afterwards.
    if (currentMusic) currentMusic->Stop(currentMusic->subItem->FadeOut);
    currentMusic = Play(audioID);
    // Makes the restart after OverlapTime go through PlayMusic(), so that currentMusic follows it.
    if (currentMusic) currentMusic->isMusic = true;
    return currentMusic;
}

bool SoundsManager::StopMusic(float fadeOut) {
    if (!currentMusic) return false;
    // Forgotten at once, though it may still be heard fading out.
    std::exchange(currentMusic, nullptr)->Stop(fadeOut);
    return true;
}

bool SoundsManager::PauseMusic(float fadeOut) {
    if (currentMusic) currentMusic->Pause(true, {}, fadeOut);
    return bool(currentMusic);
}

bool SoundsManager::UnpauseMusic(float fadeIn) {
    if (!IsMusicPaused()) return false;
    // Takes away only the pause that PauseMusic() made; with another source left, the music stays
    // paused.
    currentMusic->Pause(false, {}, fadeIn);
    return true;
}

} // namespace Modules::Sound
