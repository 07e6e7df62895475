#pragma once

#include "app/storage/StorageItem.h"
#include "base/Signal.h"

#include <functional>

namespace Dodi {

class PushNotificationsManager;

/// The player's switches, and how a new player finds them. A line here makes SetMusicActive, IsMusicActive and
/// OnMusicActiveChanged, and saves it; the settings screen has its row.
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
    /// Not every Android device does it as one would like.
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

    /// From now on notifications are a switch, too. They are kept by whoever sends them.
    void Initialize(PushNotificationsManager& newNotifications) { notifications = &newNotifications; }
    Base::Signal<bool> OnNotificationActiveChanged;
    bool IsNotificationsActive() const;
    void SetNotificationsActive(bool isOn);

    /// A switch by its name: "Music", "Notifications".
    struct Switch {
        std::string name;
        std::function<bool()> isOn;
        std::function<void(bool)> set;
        Base::Signal<bool>& changed;
    };
    std::vector<Switch> Switches();

    /// For screens that have just opened.
    void BroadcastSettingsEvents();

private:
    static SettingsStorage& Data();
    static void Set(bool& value, bool isOn, const Base::Signal<bool>& changed);

    PushNotificationsManager* notifications = nullptr;
};

} // namespace Dodi
