/*
 * Makes the sound components, both kinds of sound records and the holder of interchangeable
 * configs known to the content.
 */
#include "sdk/sound/RegisterSound.h"

#include "sdk/sound/SoundDecorator.h"
#include "sdk/sound/categories/SoundsManager.h"
#include "sdk/sound/categories/StreamingAudioBuffer.h"

namespace Modules::Sound {

void RegisterSound(Engine::Content& content) {
    content.components.Add<AudioSourceWrapper, SoundDecorator>();
    content.components.Add<SoundsManager, SingleSoundObject, StreamingSoundObject, NativeSoundObject>();
    // Configs and templates are separate record types registered under the same name.
    content.AddRecords<SoundConfig>("sounds");
    content.AddRecords<SoundConfigTemplate>("sounds");
    content.configs.Add<InterchangeableSoundConfigsHolder>();
}

} // namespace Modules::Sound
