#pragma once

#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

namespace Modules::General {

/// Facts about the player that modules of the SDK need without knowing the game. Kept in the preferences.
class StatisticsManager {
public:
    using InQueue = InitQueueService<-10, StatisticsManager>;

    CustomPref<bool> IsVibrationEnabled{"settings_vibration_state", true};
    CustomPref<bool> IsMusicEnabled{"settings_music_state", true};
    CustomPref<bool> IsSoundEnabled{"settings_sound_state", true};
    CustomPref<int> CurrentKeysCount{"current_keys_count"};
    CustomPref<int> CurrentStarsCount{"current_stars_count"};
    CustomPref<int> SoftCurrency{"soft_currency"};
    CustomPref<std::string> CountryCode{"country_code"};

    /// Compares with "ch", not with the ISO code "cn".
    bool IsLocatedInChina() const { return CountryCode.Get() == "ch"; }

    int CurrentLevelNumber() const { return currentLevelNumber; }
    void SetCurrentLevelNumber(int number) {
        if (currentLevelNumber.Set(number)) OnCurrentLevelChanged.Raise(number);
    }
    Base::Signal<int> OnCurrentLevelChanged;

private:
    CustomPref<int> currentLevelNumber{"current_level_number", 1};
};

} // namespace Modules::General
