/*
 * Makes the components and configs of the SDK known to the engine's content, with those for sound
 * grouped in a helper that RegisterSdk calls last.
 */
#include "sdk/RegisterSdk.h"

#include "sdk/assets/SpriteAtlases.h"
#include "sdk/effects/DynamicObjectMovement.h"
#include "sdk/effects/TutorialStepOverlay.h"
#include "sdk/log/CustomGUI.h"
#include "sdk/log/ScreenshotMaker.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/startup/InitializationQueueConfiguration.h"

namespace Modules::General {

/// Configs of sounds are in the folder "sounds", like their recordings.
static void RegisterSound(Engine::Content& content) {
    using namespace Sound;
    content.components.Add<AudioSourceWrapper, SoundDecorator>();
    content.AddRecords<SoundConfig>("sounds");
    // Shares its folder with SoundConfig, so moving the configs means changing both calls.
    content.AddRecords<SoundConfigTemplate>("sounds");
    content.configs.Add<InterchangeableSoundConfigsHolder>();
}

void RegisterSdk(Engine::Content& content) {
    // ScreenshotMaker needs its qualifier because it belongs to Dodi, not to this namespace.
    content.components.Add<TutorialStepOverlay, DynamicObjectMovement, CustomGUI, Dodi::ScreenshotMaker>();
    content.configs.Add<InitializationQueueConfiguration>().Add<PreloadSpriteAtlas::PreloadSpriteAtlasConfig>();
    RegisterSound(content);
}

} // namespace Modules::General
