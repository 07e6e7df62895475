/*
 * Reads and changes the player's settings and tells subscribers about it. The switches of
 * PLAYER_SWITCHES are kept in the save, while the state of notifications is asked from their
 * manager, which Initialize() has to provide first. Setting a switch to the value it has does
 * nothing; BroadcastSettingsEvents() raises the signals regardless.
 */
#include "app/settings/SettingsManager.h"

#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Dodi {

bool SettingsStorage::VibratesWell() { return Engine::App().device.platform != Engine::PlatformKind::Android; }

SettingsStorage& SettingsManager::Data() { return Storage::GetOrCreate<SettingsStorage>(); }

void SettingsManager::Set(bool& value, bool isOn, const Base::Signal<bool>& changed) {
    if (value == isOn) return;
    // `value` is a field of the save itself. It is written before the signal is raised, so that
    // subscribers who ask for the setting get the new state.
    value = isOn;
    Storage::MarkForSaving<SettingsStorage>();
    changed.Raise(isOn);
}

bool SettingsManager::IsNotificationsActive() const { return notifications && notifications->IsNotificationsEnabled(); }

void SettingsManager::SetNotificationsActive(bool isOn) {
    // Until Initialize() has been called, the switch reads as off and can't be changed.
    if (!notifications || isOn == IsNotificationsActive()) return;
    notifications->SetNotificationsEnabled(isOn);
    OnNotificationActiveChanged.Raise(isOn);
}

std::vector<SettingsManager::Switch> SettingsManager::Switches() {
    // A new line in PLAYER_SWITCHES appears here by itself. The entries hold `this` and references
    // to the signals, so the list must not outlive the manager.
    return {
#define SWITCH(Name, forNewPlayers)                                                                                    \
    {#Name, [this] { return Is##Name##Active(); }, [this](bool isOn) { Set##Name##Active(isOn); },                     \
     On##Name##ActiveChanged},
        PLAYER_SWITCHES(SWITCH)
#undef SWITCH
            {"Notifications", [this] { return IsNotificationsActive(); },
             [this](bool isOn) { SetNotificationsActive(isOn); }, OnNotificationActiveChanged}};
}

void SettingsManager::BroadcastSettingsEvents() {
    for (const auto& setting : Switches()) setting.changed.Raise(setting.isOn());
}

} // namespace Dodi
