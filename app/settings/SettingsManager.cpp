#include "app/settings/SettingsManager.h"

#include "app/storage/StorageManager.h"

namespace Dodi {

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
