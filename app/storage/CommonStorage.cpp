/*
 * Keeps the player's profile, device id and session data in one storage, and gives the rest of the
 * game access to it. Setters share one path: they log, store the value, mark the storage for
 * saving and then tell subscribers. The device id is also held by the application for the whole
 * run, so it stays the same even when the save is replaced. Prepare() fills in what a new save
 * lacks.
 */
#include "app/storage/CommonStorage.h"

#include "app/storage/StorageManager.h"
#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "sdk/device/DeviceInfo.h"

#include <utility>

namespace Dodi {

void CommonStorage::Describe(Base::Fields& f) {
    f("SaveFormatVersion", SaveFormatVersion)("ApplicationVersion", ApplicationVersion)("IsFirstLaunch", IsFirstLaunch);
    f("UserId", UserId)("DeviceId", DeviceId)("SessionStartTime", SessionStartTime);
    f("GameLaunchId", GameLaunchId, {.atLeast = 0, .atMost = 1'000'000'000}); // must not overflow
    f("ProfileName", ProfileName)("ProfileAvatar", ProfileAvatar)("ProfileFrame", ProfileFrame);
    f("ProfileNameColor", ProfileNameColor)("AnalyticsQuestId", AnalyticsQuestId)("IsAppPaused", IsAppPaused);
    f("HasProgress", HasProgress)("SoundEffects", SoundEffects)("Music", Music)("LastGameEntryDate", LastGameEntryDate);
    f("LastTimeForOverallDaysCountUTC", LastTimeForOverallDaysCountUTC)("LastRealUtcTime", LastRealUtcTime);
    f("RegistrationTime", RegistrationTime)("LastSessionEndDate", LastSessionEndDate);
    f("IsRegistrationDateSaved", IsRegistrationDateSaved)("RegistrationTimeUTC", RegistrationTimeUTC);
    f("Random", Random)("SkipFirstLaunchNotification", SkipFirstLaunchNotification);
    f("CachedCountryCode", CachedCountryCode)("LastEnterMetaDate", LastEnterMetaDate);
    f("LocalHourOffset", LocalHourOffset);
}

CommonSavedData::Changes& CommonSavedData::Events() { return Engine::App().The<Changes>(); }

// The first id seen in this run wins over whatever the save says later. An empty one in the save
// is filled from it, and the device is asked only if neither has one.
std::string CommonSavedData::DeviceId() {
    struct Known {
        std::string id, refused;
    };
    auto& [known, refused] = Engine::App().The<Known>();
    std::string& saved = Storage::GetOrCreate<CommonStorage>().DeviceId;
    if (saved.empty()) {
        saved = known.empty() ? Modules::General::DeviceInfo::RequestDeviceId() : known;
        Storage::MarkForSaving<CommonStorage>();
    }
    if (known.empty()) known = saved;
    // `refused` holds the last rejected id, so that frequent calls don't repeat the warning. With
    // "A" known and "B" in the save, the first call warns and later ones are silent; a change to
    // "C" warns once more. The save keeps its own value, and the caller gets "A".
    if (saved != known && std::exchange(refused, saved) != saved)
        Engine::Log::Warning("Overwriting DeviceId to a new value is prohibited!");
    return known;
}

// Reading does not create the storage; until it exists, the result is an empty string.
std::string CommonSavedData::Read(std::string CommonStorage::*field) {
    const auto* common = Storage::Get<CommonStorage>();
    return common ? common->*field : "";
}

namespace {

void Set(std::string CommonStorage::*field, const std::string& value, const char* name,
         Base::Signal<const std::string&>& changed) {
    Engine::Log::Message(std::string(name) + " set " + value);
    const std::string before = std::exchange(Storage::GetOrCreate<CommonStorage>().*field, value);
    Storage::MarkForSaving<CommonStorage>();
    // Raised last, so that subscribers who read the field find the new value. Setting the same
    // value again marks the storage for saving but raises nothing.
    if (value != before) changed.Raise(value);
}

} // namespace

void CommonSavedData::SetProfileName(const std::string& value) {
    Set(&CommonStorage::ProfileName, value, "ProfileName", Events().OnNicknameChanged);
}
void CommonSavedData::SetProfileAvatar(const std::string& value) {
    Set(&CommonStorage::ProfileAvatar, value, "ProfileAvatar", Events().OnAvatarChanged);
}
void CommonSavedData::SetProfileFrame(const std::string& value) {
    Set(&CommonStorage::ProfileFrame, value, "ProfileFrame", Events().OnProfileFrameChanged);
}
void CommonSavedData::SetProfileNameColor(const std::string& value) {
    Set(&CommonStorage::ProfileNameColor, value, "ProfileNameColor", Events().OnProfileNameColorChanged);
}

void CommonSavedData::Prepare(const std::string& applicationVersion) {
    auto& common = Storage::GetOrCreate<CommonStorage>();
    // Must be worked out before the next lines clear the flag and fill in the user id, or a new
    // save would not be recognised and marked for saving.
    const bool isNew = common.IsFirstLaunch || common.UserId.empty();
    // Only a first launch gets the current format version; an existing save keeps the one it has.
    if (std::exchange(common.IsFirstLaunch, false)) common.SaveFormatVersion = ClientSaveFormatVersion;
    common.ApplicationVersion = applicationVersion;
    // The game was closed while it was paused.
    if (common.IsAppPaused) common.LastSessionEndDate = common.LastGameEntryDate;
    if (common.UserId.empty()) common.UserId = Base::NewGuid();
    // For an existing save the changes above stay in memory until something else marks this
    // storage.
    if (isNew) Storage::MarkForSaving<CommonStorage>();
}

} // namespace Dodi
