/*
 * Plays sound files through engine sources, one child object for each id chosen by the caller.
 * PlaySound() fills the map of voices, the other calls find their voice there by id, and Update()
 * removes those that have ended and reports them. FeskIndependentSound uses the same manager under
 * one fixed id, so its sounds replace each other.
 */
#include "sdk/sound/FeskSoundManager.h"

#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/SoundClip.h"

#include <filesystem>

namespace Modules::Sound {

void FeskSoundManager::PlaySound(const std::string& uid, const std::string& filePath, const Parameters& parameters) {
    // Comes before the limit check, so replaying a known id frees its own voice: with 28 in use,
    // 27 remain and the new sound fits. The old sound ends even if the new file cannot be loaded.
    StopSound(uid);
    if (voices.size() >= SOURCE_AMOUNT) return Fail("There is no free voice for " + filePath);
    auto clip = Engine::SoundClip::Load(filePath);
    if (!clip) return Fail("There is no sound " + filePath);
    auto& source = Object().AddChild(uid).Add<Engine::SoundSource>();
    source.clip = std::move(clip);
    voices[uid] = {&source};
    // Needs the entry made just above, since it looks the voice up by id and ignores unknown ones.
    UpdateSound(uid, parameters);
    source.Play();
}

void FeskSoundManager::UpdateSound(const std::string& uid, const Parameters& parameters) {
    const auto voice = voices.find(uid);
    if (voice == voices.end()) return;
    auto& source = *voice->second.source;
    source.volume = parameters.volume;
    source.pitch = parameters.pitch;
    source.loop = parameters.looped;
    source.nearest = parameters.minDistance;
    source.farthest = parameters.maxDistance;
    source.spatial = parameters.isPlaced ? 1 : 0;
    source.Object().SetPosition(parameters.position);
}

void FeskSoundManager::StopSound(const std::string& uid) {
    // The entry leaves the map first, and the object is destroyed only if it still exists. No
    // signal is raised here; OnStoppedSound comes from Update() alone.
    const auto voice = voices.extract(uid);
    if (voice && voice.mapped().source) voice.mapped().source->Object().Destroy();
}

void FeskSoundManager::PauseSound(const std::string& uid, bool pause) {
    const auto voice = voices.find(uid);
    if (voice == voices.end()) return;
    voice->second.isPaused = pause;
    pause ? voice->second.source->Pause() : voice->second.source->Resume();
}

void FeskSoundManager::Update() {
    // Ids are collected first, because StopSound() erases from the map that the loop walks
    // through. Paused voices are left out, as their sources are silent without having ended.
    std::vector<std::string> ended;
    for (auto& [uid, voice] : voices)
        if (!voice.isPaused && !voice.source->IsPlaying()) ended.push_back(uid);
    for (const std::string& uid : ended) {
        // Removed before the signal, so a listener can start a new sound under the same id.
        StopSound(uid);
        OnStoppedSound.Raise(uid);
    }
}

void FeskSoundManager::Fail(const std::string& error) {
    Engine::Log::Message(error);
    OnErrorSound.Raise(error);
}

namespace {
constexpr auto IndependentSound = "FeskIndependentSound";
}

void FeskIndependentSound::PlaySound(const std::string& filePath) {
    // Folder and extension are replaced: "music/theme.ogg" becomes "theme.wav", looked up in the
    // content's sounds folder.
    const std::string name = std::filesystem::path(filePath).stem().string() + ".wav";
    FeskSoundManager::Instance()->PlaySound(IndependentSound, Engine::App().settings.contentFolder + "/sounds/" + name,
                                            {});
}

void FeskIndependentSound::StopSound() {
    // Stopping does not create a manager if there is none.
    if (const auto manager = FeskSoundManager::InstanceIfExist()) manager->StopSound(IndependentSound);
}

} // namespace Modules::Sound
