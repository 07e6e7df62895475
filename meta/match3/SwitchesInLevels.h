#pragma once

#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {
class IMatch3Event;
}

namespace Dodi {

class SettingsManager;

/// Sound, music and vibration: a level shows how they are set in the game, and sets them there.
class SwitchesInLevels : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    bool IsSFXMuted() const override;
    bool IsMusicMuted() const override;
    bool IsHapticEnable() const override;
    bool IsHapticAvailable() const override;
    bool HasHapticSwitch() const override;

protected:
    explicit SwitchesInLevels(SettingsManager& settings) : settings(settings) {}
    /// False when that is not what the level tells of.
    bool Switch(const Puzzle::Match3::IMatch3Event& event);

private:
    SettingsManager& settings;
};

} // namespace Dodi
