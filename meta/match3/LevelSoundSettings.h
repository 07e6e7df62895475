#pragma once

#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {
class IMatch3Event;
}

namespace Dodi {

class SettingsManager;

/// Switches for sound, music and vibration in levels. They show and change the settings of the game.
class LevelSoundSettings : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    bool IsSFXMuted() const override;
    bool IsMusicMuted() const override;
    bool IsHapticEnable() const override;
    bool IsHapticAvailable() const override;
    bool HasHapticSwitch() const override;

protected:
    explicit LevelSoundSettings(SettingsManager& settings) : settings(settings) {}
    /// Changes a setting if the event asks for it. Returns false for all other events.
    bool Switch(const Puzzle::Match3::IMatch3Event& event);

private:
    SettingsManager& settings;
};

} // namespace Dodi
