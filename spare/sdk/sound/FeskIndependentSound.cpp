/*
 * Plays one clip at a time on a single source of its own singleton object; each new sound first
 * stops the one before.
 */
#include "spare/sdk/sound/FeskIndependentSound.h"

#include "engine/app/Application.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "sdk/assets/ResourcesLoader.h"
#include "sdk/singletons/SingletonBehaviour.h"

#include <filesystem>

namespace Modules::Sound {

namespace {

class IndependentPlayer final : public General::SingletonBehaviour<IndependentPlayer> {};

} // namespace

void FeskIndependentSound::PlaySound(const std::string& filePath) {
    StopSound();
    // Only the stem names the resource, so "Effects/click.ogg" loads "click".
    const auto clip = Dodi::ResourcesLoader::Load<Engine::SoundClip>(std::filesystem::path(filePath).stem());
    if (!clip) return;
    auto& source = IndependentPlayer::Instance()->Object().GetOrAdd<Engine::SoundSource>();
    source.clip = clip;
    source.Play();
}

void FeskIndependentSound::StopSound() {
    // Uses the player only if it exists, so stopping before the first sound does nothing.
    if (const auto player = IndependentPlayer::InstanceIfExist())
        if (auto* source = player->Object().Get<Engine::SoundSource>()) source->Stop();
}

} // namespace Modules::Sound
