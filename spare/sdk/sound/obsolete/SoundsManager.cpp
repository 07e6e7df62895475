/*
 * Starts sounds by name and controls those that are playing. Play() looks up the item, checks its
 * limits, lets it choose a variant and sets up a pooled SoundObject, which then runs by itself.
 * The manager keeps a reference to the current music only; for other sounds, the methods that stop
 * or pause search the registered SoundObjects. Items and categories point back to their owners,
 * and these pointers are renewed at each lookup, because the lists can change. A pointer to an
 * item should therefore not be kept across a wait, but looked up again by name.
 */
#include "spare/sdk/sound/obsolete/SoundsManager.h"

#include "base/Find.h"
#include "base/Random.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <cmath>

namespace Modules::Sound::Obsolete {

using Engine::App;
using Engine::SceneObject;
using General::HelperClasses::ObjectPoolController;
using General::HelperClasses::RegisteredComponentController;

namespace {

// Separate sources, so that returning to the application doesn't resume sounds that the game
// itself has paused.
constexpr const char *GamePauseSource = "DisableAudio", *DevicePauseSource = "ApplicationPause";

/// Returns a random number between -maxDeviation and maxDeviation.
float RandomDeviation(float maxDeviation) {
    // Without a deviation no number is drawn, so the random sequence doesn't advance.
    return maxDeviation != 0 ? App().random.Float(-maxDeviation, maxDeviation) : 0;
}

} // namespace

// Twelve semitones double the speed: 12 gives 2, 0 gives 1 and -12 gives 0.5.
float SoundUtility::TransformPitch(float pitchSemiTones) { return std::pow(2.0f, pitchSemiTones / 12); }

// --- variants

SoundClipType SoundSubItem::SubItemType() const {
    // A clip that is set directly takes precedence over the reference. Unknown has no prefab, so
    // PlayAudioSubItem() reports an error for it.
    if (clip) return SoundClipType::Clip;
    return clipref.IsStreamingAsset() ? SoundClipType::StreamingClip : SoundClipType::Unknown;
}

std::shared_ptr<Engine::SoundClip> SoundSubItem::Clip() { return clip ? clip : clipref.GetAsset(); }

// The deviation is added in semitones, before the conversion: a PitchShift of 2 with a RandomPitch
// of 1 gives 1 to 3 semitones, a factor between about 1.06 and 1.19.
float SoundSubItem::GetPitch() const { return SoundUtility::TransformPitch(PitchShift + RandomDeviation(RandomPitch)); }

void SoundSubItem::Describe(Base::Fields& f) {
    FIELDS(f, clip, clipref, Probability, Volume, PitchShift, Pan2D, Delay, RandomPitch, RandomVolume, RandomDelay);
    FIELDS(f, FadeIn, FadeOut, RandomStartPosition, AndroidIsStreaming);
}

// --- sounds

void SoundItem::Describe(Base::Fields& f) {
    FIELDS(f, Name, Loop, loopSequenceCount, DestroyOnLoad, Volume, SubItemPickMode, MaxInstanceCount, SkipWhenExeeded);
    FIELDS(f, Delay, OverlapTime, MinTimeBetweenPlays, overrideAudioSourceSettings, audioSource_MinDistance);
    FIELDS(f, audioSource_MaxDistance, delayBetweenSubItemsInSequence, SoundSettingsOverride, subItems);
}

// Turns the probabilities into running sums that end at 1: 1, 1 and 2 become 0.25, 0.5 and 1. They
// need not add up to anything particular. If their total is 0, each sum is 1, which avoids a
// division by zero.
void SoundItem::Initialize(SoundsCategory& owner) {
    Category = &owner;
    float total = 0, sum = 0;
    for (const SoundSubItem& subItem : subItems) total += subItem.Probability;
    for (SoundSubItem& subItem : subItems) {
        subItem.Item = this;
        sum += subItem.Probability;
        subItem.SummedProbability = total > 0 ? sum / total : 1;
    }
}

SoundSubItem* SoundItem::ChooseSubItem(SoundPickSubItemMode mode) {
    const int count = static_cast<int>(subItems.size());
    // Disabled only blocks items with several variants; a single one is played in each mode.
    if (count == 0 || (count > 1 && mode == SoundPickSubItemMode::Disabled)) return nullptr;
    // Modes other than the random ones take the variants in turn and begin again after the last:
    // of three, index 2 is followed by 0.
    if (count == 1)
        lastChosen = 0;
    else if (mode == SoundPickSubItemMode::Random || mode == SoundPickSubItemMode::RandomNotSameTwice)
        lastChosen = ChooseRandomSubitem(mode == SoundPickSubItemMode::Random);
    else
        lastChosen = (lastChosen + 1) % count;
    return &subItems[static_cast<std::size_t>(lastChosen)];
}

// Draws a number and returns the first variant whose running sum lies above it. To exclude the
// last choice, its share is cut out of the range and subtracted from the sums behind it. With sums
// 0.25, 0.5 and 1 and index 1 excluded, the number lies between 0 and 0.75: 0.2 gives index 0, and
// 0.6 gives index 2, whose sum is now 0.75.
int SoundItem::ChooseRandomSubitem(bool allowSameElementTwiceInRow) const {
    const auto sumOf = [this](int i) { return i < 0 ? 0 : subItems[static_cast<std::size_t>(i)].SummedProbability; };
    const bool excludesLastChosen = !allowSameElementTwiceInRow && lastChosen >= 0;
    const float excludedProbability = excludesLastChosen ? sumOf(lastChosen) - sumOf(lastChosen - 1) : 0;
    const float drawn = App().random.Float(0, 1 - excludedProbability);
    int lastCandidate = 0;
    for (int i = 0; i < static_cast<int>(subItems.size()); ++i) {
        if (excludesLastChosen && i == lastChosen) continue;
        if (drawn < sumOf(i) - (excludesLastChosen && i > lastChosen ? excludedProbability : 0)) return i;
        lastCandidate = i;
    }
    // Reached if the number isn't below the last sum, by rounding or because the excluded variant
    // holds the whole probability.
    return lastCandidate;
}

// --- categories

SoundsCategory* SoundsCategory::ParentCategory() const {
    if (parentCategoryName.empty()) return nullptr;
    if (!soundsManager) CustomDebug::LogWarning("_audioController == null");
    SoundsCategory* const parent = soundsManager ? soundsManager->GetCategory(parentCategoryName) : nullptr;
    // A category that names itself as its parent counts as having none.
    return parent == this ? nullptr : parent;
}

std::vector<const SoundsCategory*> SoundsCategory::WithParents() const {
    std::vector<const SoundsCategory*> categories;
    // Stops at a category that is already in the list, so parents that form a circle can't loop
    // forever: A with parent B, whose parent is A, gives A and B.
    for (const auto* category = this; category && std::ranges::find(categories, category) == categories.end();
         category = category->ParentCategory())
        categories.push_back(category);
    return categories;
}

// Parents scale their children: a category at 0.5 below one at 0.8 plays at 0.4.
float SoundsCategory::VolumeTotal() const {
    float total = 1;
    for (const SoundsCategory* category : WithParents()) total *= category->Volume;
    return total;
}

void SoundsCategory::Initialize(SoundsManager& owner) {
    // ParentCategory() needs the manager to find the parent by its name.
    soundsManager = &owner;
    for (SoundItem& item : AudioItems) item.Initialize(*this);
}

// --- the manager

void SoundsManager::Describe(Base::Fields& f) {
    FIELDS(f, AudioCategories, AudioListenerReference, SoundSettings, SimpleSoundPrefab, StreamingSoundPrefab);
    FIELDS(f, NativeSoundPrefab, PlayWithZeroVolume, streamingAudioBuffer, Persistent, UnloadAudioClipsOnDestroy);
    FIELDS(f, UsePooledAudioObjects);
}

void SoundsManager::Created() {
    SingletonBehaviour::Created();
    connections += App().Paused.Subscribe([this] { PauseAllSounds(true, DevicePauseSource); });
    connections += App().Resumed.Subscribe([this] { PauseAllSounds(false, DevicePauseSource); });
}

void SoundsManager::Destroyed() {
    // Sounds can hang below objects other than the manager's own, so they would play on after it
    // is gone.
    for (SoundObject* sound : RegisteredComponentController::GetAllOfType<SoundObject>()) sound->Stop(0);
    SingletonBehaviour::Destroyed();
}

void SoundsManager::Update() {
    const auto* const listener = GetCurrentAudioListener();
    if (!listener) return;
    const Base::Vector3 position = listener->Object().Position();
    // The exchange yields the previous position, so the phone's player is only called when the
    // listener has moved.
    if ((position - std::exchange(listenerLastPosition, position)).Length() >= 1e-5f)
        FeskSoundManager::Instance().SetListenerPosition(position);
}

Engine::SoundListener* SoundsManager::GetCurrentAudioListener() {
    // The listener found last is kept. The configured one comes next, and the scenes are searched
    // only if neither is there.
    if (!currentAudioListener) currentAudioListener = AudioListenerReference;
    if (!currentAudioListener) currentAudioListener = App().scenes.Find<Engine::SoundListener>();
    return currentAudioListener.Get();
}

SoundsCategory* SoundsManager::GetCategory(std::string_view name) {
    return Base::FindBy(AudioCategories, name, &SoundsCategory::Name);
}

SoundItem* SoundsManager::GetAudioItem(const std::string& name) {
    // Initializes all categories at each call, so that owners, variants and probabilities fit the
    // lists even after a change. If a name occurs twice, the first item wins and the other is
    // logged as an error.
    std::map<std::string_view, SoundItem*> items;
    for (SoundsCategory& category : AudioCategories) {
        category.Initialize(*this);
        for (SoundItem& item : category.AudioItems)
            if (!items.emplace(item.Name, &item).second) CustomDebug::LogError(item.Name + " " + category.Name);
    }
    const auto found = items.find(name);
    return found == items.end() ? nullptr : found->second;
}

// Lighter than GetAudioItem(), because SoundObject asks for its item in every frame of a playing
// sound. It renews only the pointers that the volume and the category check need.
SoundItem* SoundsManager::FindAudioItem(std::string_view name) {
    for (SoundsCategory& category : AudioCategories)
        if (SoundItem* const item = Base::FindBy(category.AudioItems, name, &SoundItem::Name)) {
            // All categories get the manager, not just the one found, since each parent must be
            // able to look up its own parent.
            for (SoundsCategory& otherCategory : AudioCategories) otherCategory.soundsManager = this;
            item->Category = &category;
            return item;
        }
    return nullptr;
}

SoundItem* SoundsManager::ItemOrWarn(const std::string& audioID) {
    SoundItem* const item = GetAudioItem(audioID);
    if (!item) CustomDebug::LogWarning("Audio item with name '" + audioID + "' does not exist");
    return item;
}

// The point lies one unit ahead of the listener: at (0, 0, 5) without rotation, this returns (0,
// 0, 6).
std::optional<Base::Vector3> SoundsManager::PositionInFrontOfListener() {
    if (const auto* const listener = GetCurrentAudioListener())
        return listener->Object().Position() + listener->Object().LocalToWorldDirection({0, 0, 1});
    CustomDebug::LogWarning("No AudioListener found in the scene");
    return {};
}

SoundObject* SoundsManager::Play(const std::string& audioID) {
    const auto position = PositionInFrontOfListener();
    return position ? Play(audioID, *position) : nullptr;
}

SoundObject* SoundsManager::Play(const std::string& audioID, SceneObject& parentObj) {
    return Play(audioID, parentObj.Position(), &parentObj);
}

SoundObject* SoundsManager::Play(const std::string& audioID, Base::Vector3 position, SceneObject* parentObj) {
    SoundItem* const item = audioDisabled ? nullptr : ItemOrWarn(audioID);
    if (!item) return nullptr;
    // A negative lastPlayedTime means that the item hasn't been played yet. With a
    // MinTimeBetweenPlays of 0.1 and a last play at 10.0, a call at 10.05 is dropped and one at
    // 10.2 plays.
    if (item->lastPlayedTime >= 0 && App().clock.UnscaledNow() < item->lastPlayedTime + item->MinTimeBetweenPlays)
        return nullptr;
    const auto playing = GetPlayingAudioObjects(audioID, false);
    if (item->MaxInstanceCount > 0 && playing.size() >= static_cast<std::size_t>(item->MaxInstanceCount)) {
        if (item->SkipWhenExeeded) return nullptr;
        // The list can't be empty here, as the limit is above 0. The oldest sound fades out while
        // the new one starts, so for that time one more than the limit can be heard.
        SoundObject* const oldest = *std::ranges::min_element(playing, {}, &SoundObject::StartPlayingTime);
        oldest->Stop(oldest->SubItem()->FadeOut);
    }
    if (item->SubItemPickMode != SoundPickSubItemMode::Simultaneously) return PlayAudioItem(*item, position, parentObj);
    // Makes the choice begin at the first variant. Each PlayAudioItem() after that takes the next
    // one.
    item->ResetLastChosen();
    SoundObject* const first = PlayAudioItem(*item, position, parentObj);
    // Whether there was a parent is passed separately, because an empty reference alone can't tell
    // a destroyed parent from none.
    StartRoutine([=, this, parent = Engine::Ref(parentObj)] {
        return PlayNextSubItems(audioID, position, parent, parentObj != nullptr);
    });
    return first;
}

Engine::Routine SoundsManager::PlayNextSubItems(std::string audioID, Base::Vector3 position,
                                                Engine::Ref<SceneObject> parentObj, bool hasParent) {
    // Starts at 1, since Play() has already started variant 0.
    for (std::size_t i = 1;; ++i) {
        SoundItem* item = GetAudioItem(audioID);
        if (!item || i >= item->subItems.size()) co_return;
        // A negative delay starts the variants without any wait between them. After a wait the
        // item is looked up again, because the lists may have changed.
        if (item->delayBetweenSubItemsInSequence >= 0) {
            co_await Engine::Seconds(item->delayBetweenSubItemsInSequence);
            item = GetAudioItem(audioID);
        }
        // If the parent was destroyed meanwhile, the remaining variants are dropped instead of
        // being played without it.
        if (hasParent && !parentObj) co_return;
        if (item) PlayAudioItem(*item, position, parentObj.Get());
    }
}

SoundObject* SoundsManager::PlayAudioItem(SoundItem& item, Base::Vector3 position, SceneObject* parentObj) {
    SoundSubItem* const chosen = item.ChooseSubItem(item.SubItemPickMode);
    if (!chosen) return nullptr;
    // Noted only if a variant was chosen, so an item without variants doesn't block itself through
    // MinTimeBetweenPlays.
    item.lastPlayedTime = App().clock.UnscaledNow();
    return PlayAudioSubItem(item, *chosen, position, parentObj);
}

SoundObject* SoundsManager::GetPrefabForSoundType(SoundClipType type) const {
    switch (type) {
    case SoundClipType::Clip: return SimpleSoundPrefab.Get();
    case SoundClipType::StreamingClip: return StreamingSoundPrefab.Get();
    case SoundClipType::Native: return NativeSoundPrefab.Get();
    case SoundClipType::Unknown: break;
    }
    return nullptr;
}

SoundObject* SoundsManager::PlayAudioSubItem(SoundItem& item, SoundSubItem& subItem, Base::Vector3 position,
                                             SceneObject* parentObj) {
    const SoundsCategory& category = *item.Category;
    const SoundObject* const prefab = GetPrefabForSoundType(subItem.SubItemType());
    if (!prefab) {
        CustomDebug::LogError("missing prefab for sound : " + category.Name + "/" + item.Name +
                              "   with type : " + Base::NameOf(subItem.SubItemType()));
        CustomDebug::LogError(subItem.clipref.FullPath());
        return nullptr;
    }
    // Clamped after the deviation: 0.9 with a RandomVolume of 0.2 could reach 1.1 and is cut to 1.
    const float volume = Base::Clamp01(subItem.Volume + RandomDeviation(subItem.RandomVolume));
    const float master = mainVolume * category.VolumeTotal() * item.Volume;
    // A silent sound isn't started at all, so raising the volume later doesn't bring it in, even
    // if it loops. PlayWithZeroVolume is for sounds that need this.
    if (!PlayWithZeroVolume && volume * master <= 0) return nullptr;

    SceneObject& object = ObjectPoolController::Instantiate(prefab->Object(), Engine::Pose{position, {}});
    if (!item.DestroyOnLoad && !parentObj) App().scenes.MakeSurvive(object);
    // Sounds without a parent go below the manager. Stop() compares this parent if it is to stop
    // only the sounds of one object.
    object.SetParent(parentObj ? parentObj : &Object(), Engine::Keep::World);
    object.SetName("SoundObject:" + subItem.Name());
    auto& sound = *object.Get<SoundObject>();
    // Must come before Play(), which needs the variant, and marks the object as in use, without
    // which LateUpdate() wouldn't return it to the pool.
    sound.SetSubItem(subItem);
    // The most specific settings win: those of the item, then of its category, then of the
    // manager, and finally those of the prefab.
    const auto settings = item.SoundSettingsOverride       ? item.SoundSettingsOverride
                          : category.SoundSettingsOverride ? category.SoundSettingsOverride
                                                           : SoundSettings;
    sound.CopyParameters(settings ? *settings : *prefab);
    // Changed in a copy and set together, so that the player gets them in one step.
    SoundParameters parameters = sound.Parameters();
    if (item.overrideAudioSourceSettings) {
        parameters.minDistance = item.audioSource_MinDistance;
        parameters.maxDistance = item.audioSource_MaxDistance;
    }
    parameters.volume = volume;
    parameters.masterVolume = master;
    parameters.loop = item.Loop == SoundLoopMode::LoopSubitem;
    parameters.pan = subItem.Pan2D;
    parameters.pitch = subItem.GetPitch();
    sound.SetParameters(parameters);
    // Play() compares these times to find the oldest sound when the limit is reached.
    sound.StartPlayingTime = static_cast<float>(App().clock.UnscaledNow());
    const float randomDelay = subItem.RandomDelay > 0 ? App().random.Float(0, subItem.RandomDelay) : 0;
    // The delays add up: 0.5 for the variant, 1 for the item and a RandomDelay of 0.2 start the
    // sound after 1.5 to 1.7 seconds.
    sound.Play(randomDelay + subItem.Delay + item.Delay, subItem.FadeIn);
    return &sound;
}

std::vector<SoundObject*> SoundsManager::GetPlayingAudioObjects(std::string_view soundID,
                                                                bool includePausedAudio) const {
    auto sounds = RegisteredComponentController::GetAllOfType<SoundObject>();
    std::erase_if(sounds, [&](SoundObject* sound) {
        // Objects without a variant, such as SoundSettings, are left out, and callers rely on
        // SubItem() not being null. An empty soundID selects all sounds.
        const bool isAudible = sound->IsPlaying() || (includePausedAudio && sound->IsPaused());
        return !sound->SubItem() || !isAudible || (!soundID.empty() && sound->SoundID() != soundID);
    });
    return sounds;
}

std::set<std::string> SoundsManager::GetUsedAudioClipNames() const {
    std::set<std::string> names;
    // Paused sounds are included, since they need their clips when they continue.
    for (const SoundObject* sound : GetPlayingAudioObjects({}, true)) names.insert(sound->SubItem()->Name());
    return names;
}

bool SoundsManager::Stop(const std::string& audioID, float fadeOut, const SceneObject* parent) {
    if (!ItemOrWarn(audioID)) return false;
    // Paused sounds are not among these and stay paused, unlike with StopAllSounds().
    const auto playing = GetPlayingAudioObjects(audioID, false);
    for (SoundObject* sound : playing)
        if (!parent || sound->Object().Parent() == parent) sound->Stop(fadeOut);
    return !playing.empty();
}

void SoundsManager::StopAllSounds(float fadeOut) {
    for (SoundObject* sound : GetPlayingAudioObjects({}, true)) sound->Stop(fadeOut);
}

void SoundsManager::PauseAllSounds(bool isPaused, const std::string& pauseSource) {
    // Resuming is sent to all sounds, too. Those without this source ignore it, and those that
    // other sources hold stay paused.
    for (SoundObject* sound : GetPlayingAudioObjects({}, true)) sound->Pause(isPaused, pauseSource, 0);
}

void SoundsManager::PauseCategory(const std::string& categoryName, const std::string& pauseSource) {
    for (SoundObject* sound : GetPlayingAudioObjects({}, false))
        if (sound->DoesBelongToCategory(categoryName)) sound->Pause(true, pauseSource, 0);
}

void SoundsManager::SetDisableAudio(bool value) {
    if (audioDisabled == value) return;
    // Running sounds are only paused, and Play() starts no new ones while audio is disabled, so
    // they go on from the same place afterwards.
    PauseAllSounds(value, GamePauseSource);
    audioDisabled = value;
}

void SoundsManager::SetCategoryVolume(const std::string& categoryName, float volume) {
    // Playing sounds pick up the new volume in their next Update(), so it needn't be passed to
    // them here.
    if (SoundsCategory* const category = GetCategory(categoryName))
        category->Volume = volume;
    else
        CustomDebug::LogWarning("No audio category with name " + categoryName);
}

float SoundsManager::GetCategoryVolume(const std::string& categoryName) {
    if (const SoundsCategory* const category = GetCategory(categoryName)) return category->Volume;
    CustomDebug::LogWarning("No audio category with name " + categoryName);
    return 0;
}

// --- music

SoundObject* SoundsManager::PlayMusic(const std::string& audioID) {
    const auto position = PositionInFrontOfListener();
    // Without a listener the present music plays on, since it is stopped only after this check.
    if (!position) return nullptr;
    if (currentMusic && (currentMusic->IsPlaying() || currentMusic->IsWaiting()))
        currentMusic->Stop(currentMusic->SubItem()->FadeOut);
    currentMusic = Play(audioID, *position);
    // Set after Play(), because Created() clears it. LateUpdate() uses it to start the overlapping
    // play through PlayMusic(), which makes that one the current music.
    if (currentMusic) currentMusic->IsMusic = true;
    return currentMusic.Get();
}

bool SoundsManager::StopMusic(float fadeOut) {
    if (!currentMusic) return false;
    // Forgotten before it stops, so music that is still fading out no longer counts as current,
    // and a second call returns false.
    std::exchange(currentMusic, nullptr)->Stop(fadeOut);
    return true;
}

bool SoundsManager::PauseMusic(float fadeOut) {
    // UnpauseMusic() must pass the same source, or the pause would not be lifted.
    if (currentMusic) currentMusic->Pause(true, "", fadeOut);
    return bool(currentMusic);
}

bool SoundsManager::UnpauseMusic(float fadeIn) {
    if (!IsMusicPaused()) return false;
    // Music that another source holds as well, such as the pause of the device, continues only
    // when that one resumes it, too.
    currentMusic->Pause(false, "", fadeIn);
    return true;
}

} // namespace Modules::Sound::Obsolete
