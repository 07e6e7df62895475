#include "app/settings/SettingsManager.h"

#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Dodi {

/// Not every Android device vibrates as one would like.
SettingsStorage::SettingsStorage() : IsHapticActive(Engine::App().device.platform != Engine::PlatformKind::Android) {}

SettingsStorage& SettingsManager::Data() { return Storage::GetOrCreate<SettingsStorage>(); }

void SettingsManager::Set(bool& value, bool isOn, const Base::Signal<bool>& changed) {
    if (value == isOn) return;
    value = isOn;
    Storage::MarkForSaving<SettingsStorage>();
    changed.Raise(isOn);
}

void SettingsManager::BroadcastSettingsEvents() const {
    OnMusicActiveChanged.Raise(IsMusicActive());
    OnSoundActiveChanged.Raise(IsSoundActive());
    OnHintActiveChanged.Raise(IsHintActive());
    OnHapticActiveChanged.Raise(IsHapticActive());
}

} // namespace Dodi
