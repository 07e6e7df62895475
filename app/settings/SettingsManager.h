#pragma once

#include "app/storage/StorageItem.h"
#include "base/Signal.h"

namespace Dodi {

class SettingsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Settings";
    static constexpr int StorageVersion = 1;

    SettingsStorage();

    bool IsMusicActive = true, IsSoundActive = true, IsHintActive = true, IsHapticActive;

    void Describe(Base::Fields& f) override {
        f("IsMusicActive", IsMusicActive)("IsSoundActive", IsSoundActive)("IsHintActive", IsHintActive);
        f("IsHapticActive", IsHapticActive);
    }
};

/// The player's switches.
class SettingsManager {
public:
    Base::Signal<bool> OnMusicActiveChanged, OnSoundActiveChanged, OnHintActiveChanged, OnHapticActiveChanged;

    bool IsMusicActive() const { return Data().IsMusicActive; }
    bool IsSoundActive() const { return Data().IsSoundActive; }
    bool IsHintActive() const { return Data().IsHintActive; }
    bool IsHapticActive() const { return Data().IsHapticActive; }
    void SetMusicActive(bool isOn) { Set(Data().IsMusicActive, isOn, OnMusicActiveChanged); }
    void SetSoundActive(bool isOn) { Set(Data().IsSoundActive, isOn, OnSoundActiveChanged); }
    void SetHintActive(bool isOn) { Set(Data().IsHintActive, isOn, OnHintActiveChanged); }
    void SetHapticActive(bool isOn) { Set(Data().IsHapticActive, isOn, OnHapticActiveChanged); }

    /// For screens that have just opened.
    void BroadcastSettingsEvents() const;

private:
    static SettingsStorage& Data();
    static void Set(bool& value, bool isOn, const Base::Signal<bool>& changed);
};

} // namespace Dodi
