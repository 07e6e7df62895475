#pragma once

#include "app/storage/StorageItem.h"
#include "base/Signal.h"

#include <functional>

namespace Dodi {

class PushNotificationsManager;

/// Switches in the settings, and how they are set for a new player. Each line creates functions and a signal, such as
/// SetMusicActive, IsMusicActive and OnMusicActiveChanged, and a field in the save. The template of the settings screen
/// has a row for each.
#define PLAYER_SWITCHES(SWITCH)                                                                                        \
    SWITCH(Music, true)                                                                                                \
    SWITCH(Sound, true)                                                                                                \
    SWITCH(Hint, true)                                                                                                 \
    SWITCH(Haptic, VibratesWell())

class SettingsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Settings";
    static constexpr int StorageVersion = 1;

#define SWITCH(Name, forNewPlayers) bool Is##Name##Active = forNewPlayers;
    PLAYER_SWITCHES(SWITCH)
#undef SWITCH

    void Describe(Base::Fields& f) override {
#define SWITCH(Name, forNewPlayers) f("Is" #Name "Active", Is##Name##Active);
        PLAYER_SWITCHES(SWITCH)
#undef SWITCH
    }

private:
    /// Returns false for Android, where not every device vibrates well.
    static bool VibratesWell();
};

class SettingsManager {
public:
#define SWITCH(Name, forNewPlayers)                                                                                    \
    Base::Signal<bool> On##Name##ActiveChanged;                                                                        \
    bool Is##Name##Active() const { return Data().Is##Name##Active; }                                                  \
    void Set##Name##Active(bool isOn) { Set(Data().Is##Name##Active, isOn, On##Name##ActiveChanged); }
    PLAYER_SWITCHES(SWITCH)
#undef SWITCH

    /// Adds a switch for notifications, whose state is kept by the PushNotificationsManager.
    void Initialize(PushNotificationsManager& newNotifications) { notifications = &newNotifications; }
    Base::Signal<bool> OnNotificationActiveChanged;
    bool IsNotificationsActive() const;
    void SetNotificationsActive(bool isOn);

    /// Switch with its name, such as "Music" or "Notifications".
    struct Switch {
        std::string name;
        std::function<bool()> isOn;
        std::function<void(bool)> set;
        Base::Signal<bool>& changed;
    };
    std::vector<Switch> Switches();

    /// Raises the signals of all switches, for screens that have just opened.
    void BroadcastSettingsEvents();

private:
    static SettingsStorage& Data();
    static void Set(bool& value, bool isOn, const Base::Signal<bool>& changed);

    PushNotificationsManager* notifications = nullptr;
};

} // namespace Dodi
