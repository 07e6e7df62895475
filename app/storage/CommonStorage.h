#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/Signal.h"

#include <string>

namespace Dodi {

/// Record of the player and of this installation, without anything of the features.
class CommonStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Common";
    static constexpr int StorageVersion = 1;

    std::int32_t SaveFormatVersion = 0;
    std::string ApplicationVersion; // of the last start
    bool IsFirstLaunch = true;
    std::string UserId, DeviceId;
    Base::DateTime SessionStartTime;
    std::int32_t GameLaunchId = 0; // number of starts

    std::string ProfileName, ProfileAvatar, ProfileFrame, ProfileNameColor;
    std::string AnalyticsQuestId;
    bool IsAppPaused = false, HasProgress = false;
    bool SoundEffects = false, Music = false; // not used: the switches are in SettingsStorage

    Base::DateTime LastGameEntryDate; // when the player last left the game, despite the name
    Base::DateTime LastTimeForOverallDaysCountUTC;
    Base::DateTime LastRealUtcTime; // confirmed by a server
    Base::DateTime RegistrationTime, LastSessionEndDate;
    bool IsRegistrationDateSaved = false;
    Base::DateTime RegistrationTimeUTC;

    std::int32_t Random = 0; // from 1 to 99, drawn once for each player
    bool SkipFirstLaunchNotification = false;
    std::string CachedCountryCode;
    Base::DateTime LastEnterMetaDate;
    std::int32_t LocalHourOffset = -100; // -100 = unknown

    void Describe(Base::Fields& f) override;
};

/// Access to the player's profile, with signals for its changes.
class CommonSavedData {
public:
    static constexpr int ClientSaveFormatVersion = 19;

    struct Changes {
        Base::Signal<const std::string&> OnNicknameChanged, OnAvatarChanged, OnProfileFrameChanged,
            OnProfileNameColorChanged;
    };
    static Changes& Events();

    /// Returns the id by which analytics and support know this device. It is kept in the save, but doesn't change while
    /// the game runs, even if another save is loaded.
    static std::string DeviceId();

    // Empty before there is a profile.
    static std::string ProfileName() { return Read(&CommonStorage::ProfileName); }
    static std::string ProfileAvatar() { return Read(&CommonStorage::ProfileAvatar); }
    static std::string ProfileFrame() { return Read(&CommonStorage::ProfileFrame); }
    static std::string ProfileNameColor() { return Read(&CommonStorage::ProfileNameColor); }

    static void SetProfileName(const std::string& value);
    static void SetProfileAvatar(const std::string& value);
    static void SetProfileFrame(const std::string& value);
    static void SetProfileNameColor(const std::string& value);

    /// Called after loading. Gives a new player an id, and notes the version of the game.
    static void Prepare(const std::string& applicationVersion);

private:
    static std::string Read(std::string CommonStorage::*field);
};

/// Where the player has heard of the game.
class ReferrerStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Referrer";
    static constexpr int StorageVersion = 1;

    bool IsReferrerValid = false, IsReferrerChecked = false;
    std::string ReferrerInfo, ReferrerScheme, Referrer;

    void Describe(Base::Fields& f) override {
        f("IsReferrerValid", IsReferrerValid)("IsReferrerChecked", IsReferrerChecked);
        f("ReferrerInfo", ReferrerInfo)("ReferrerScheme", ReferrerScheme)("Referrer", Referrer);
    }
};

} // namespace Dodi
