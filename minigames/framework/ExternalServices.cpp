/*
 * Plays a craft's sounds through a sound manager that may be null. To play, the code first builds
 * a configuration of its own for the sound, overrides some properties there and hands it to the
 * manager. The variants with a random pitch or an index choose their values and then go through
 * Play(). Without a manager or a matching sound, the caller gets an empty handle.
 */
#include "minigames/framework/ExternalServices.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "sdk/sound/SoundConfig.h"

#include <algorithm>

namespace QuonMinigames {

using Modules::Sound::SoundConfig;
using Modules::Sound::SoundHandle;
using Modules::Sound::SoundProperties;

/// Returns the settings of a sound: those of a loaded list of sounds, else the default ones. Null without such a sound.
static std::shared_ptr<SoundConfig> ConfigFor(const Modules::Sound::SoundManager& sounds, std::string_view sound) {
    // The new object takes this call's overrides, so that they don't end up in the listed
    // settings.
    if (const auto listed = sounds.FindConfig(std::string(sound))) return std::make_shared<SoundConfig>(*listed);
    const auto clip = sound.empty() ? nullptr : Engine::App().content.Load<Engine::SoundClip>(sound);
    return clip ? std::make_shared<SoundConfig>(clip) : nullptr;
}

SoundHandle ExternalServices::PlayMusic(std::string_view sound) const {
    const auto config = SoundManager ? ConfigFor(*SoundManager, sound) : nullptr;
    if (!config) return {};
    config->Override(&SoundProperties::soundType, Modules::Sound::SoundType::Music);
    config->Override(&SoundProperties::canBeStoppedAutomatically, false);
    config->Override(&SoundProperties::loop, true);
    config->Override(&SoundProperties::priority, 0);
    return SoundManager->Play(config);
}

SoundHandle ExternalServices::Play(std::string_view sound, bool loops, float pitch) const {
    const auto config = SoundManager ? ConfigFor(*SoundManager, sound) : nullptr;
    if (!config) return {};
    // Taken before the overrides, because both build on it: a listed pitch of 1.2 played with 0.9
    // gives 1.08, and a sound that is listed as looping loops even if `loops` is false.
    const SoundProperties defaults = config->Properties();
    config->Override(&SoundProperties::loop, loops || defaults.loop);
    config->Override(&SoundProperties::pitch, pitch * defaults.pitch);
    return SoundManager->Play(config);
}

void ExternalServices::PlayVaried(std::string_view sound) const {
    Play(sound, false, Engine::App().random.Float(0.9f, 1.12f));
}

void ExternalServices::PlayNth(std::string_view sound, int index) const {
    // Fourths and whole tones keep the sound in the key of the music.
    constexpr float notes[] = {0.667f, 0.891f, 1, 1.335f, 1.782f};
    // Negative indices count as 0, and from 5 on the notes repeat: index 7 gives 7 % 5 = 2, the
    // unchanged pitch 1.
    Play(sound, false, notes[std::size_t(std::max(index, 0)) % std::size(notes)]);
}

void ExternalServices::PlayNth(const std::vector<std::string>& sounds, int index) const {
    // A negative index becomes a huge unsigned number, so this one comparison rejects it too.
    if (std::size_t(index) < sounds.size()) Play(sounds[std::size_t(index)]);
}

void ExternalServices::Stop(Modules::Sound::SoundHandle& sound) const {
    if (SoundManager && sound) SoundManager->Stop(sound);
    // Emptied even without a manager, so that a second Stop() with this handle does nothing.
    sound = {};
}

void ExternalServices::Pause(const Modules::Sound::SoundHandle& sound, bool isPaused) const {
    constexpr const char* reason = "craft";
    if (!SoundManager || !sound) return;
    if (isPaused)
        SoundManager->Pause(sound, reason);
    else
        SoundManager->Unpause(sound, reason);
}

void LogEvent(const std::string& name, const EventData&) { Engine::Log::Message("Analytics event: " + name); }

} // namespace QuonMinigames
