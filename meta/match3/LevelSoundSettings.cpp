/*
 * Connects the switches for sound, music and vibration in a level with the settings of the game.
 * The queries read the settings at each call and Switch() writes to them, so there is no copy here
 * that could differ. Levels mostly speak of muted and the settings of active, which is why values
 * are negated on the way.
 */
#include "meta/match3/LevelSoundSettings.h"

#include "app/settings/SettingsManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/sound/Haptics.h"
#include "match3/session/Match3Events.h"
#include "sdk/log/CustomDebug.h"

namespace Dodi {

using Engine::App;

bool LevelSoundSettings::IsSFXMuted() const { return !settings.IsSoundActive(); }
bool LevelSoundSettings::IsMusicMuted() const { return !settings.IsMusicActive(); }
bool LevelSoundSettings::IsHapticEnable() const { return settings.IsHapticActive(); }
bool LevelSoundSettings::IsHapticAvailable() const {
    // On Android this is false even if vibration is available, while HasHapticSwitch() is still
    // true there.
    return HasHapticSwitch() && App().device.platform != Engine::PlatformKind::Android;
}
bool LevelSoundSettings::HasHapticSwitch() const { return App().haptics.IsAvailable(); }

bool LevelSoundSettings::Switch(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
    if (const auto* effects = dynamic_cast<const MuteSFXEvent*>(&event)) {
        CustomDebug::LogFormat("Notify: MuteSFXEvent {0}", effects->IsMuted);
        settings.SetSoundActive(!effects->IsMuted);
    } else if (const auto* music = dynamic_cast<const MuteMusicEvent*>(&event)) {
        CustomDebug::LogFormat("Notify: MuteMusicEvent {0}", music->IsMuted);
        settings.SetMusicActive(!music->IsMuted);
    } else if (const auto* haptic = dynamic_cast<const IHapticEvent*>(&event)) {
        CustomDebug::LogFormat("Notify: MuteHapticEvent {0}", haptic->IsMuted);
        settings.SetHapticActive(!haptic->IsMuted);
    } else {
        // Tells the caller that no setting was changed and the event is still to be handled.
        return false;
    }
    return true;
}

} // namespace Dodi
