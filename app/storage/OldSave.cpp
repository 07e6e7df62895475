/*
 * Turns the text of an old save, one flat JSON object, into the records that StorageManager keeps.
 * MigrateOldSave clears the storage, then runs one pass per record: the tables pair each old key
 * with the field that receives its value, and Take copies the values across. Boosters have no
 * table, because their type is part of the key; TakeBoosters finds them by the beginning of the
 * key. The result stays in memory, marked for saving, and no file is written here.
 */
#include "app/storage/OldSave.h"

#include "app/economy/BoostersManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/UserStorage.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/content/JsonFields.h"

#include <span>

namespace Dodi {
namespace {

using Engine::Json;

// A dot in `field` leads into a nested record, so "LivesData.CurrentLivesCount" is the field
// CurrentLivesCount of LivesData.
struct OldKey {
    const char *key, *field;
};

// Fields of CommonStorage without a row here keep their defaults after a migration;
// LocalHourOffset, for one, stays at -100.
constexpr OldKey CommonKeys[] = {
    {"is_first_launch", "IsFirstLaunch"},
    {"device_id", "DeviceId"},
    {"user_id", "UserId"},
    {"application_version", "ApplicationVersion"},
    {"session_start_time", "SessionStartTime"},
    {"profile_name", "ProfileName"},
    {"profile_avatar", "ProfileAvatar"},
    {"analytics_last_quest_id", "AnalyticsQuestId"},
    {"is_app_paused", "IsAppPaused"},
    {"Music", "Music"},
    {"SoundEffects", "SoundEffects"},
    {"last_game_entry_date", "LastGameEntryDate"},
    {"overall_days_time_utc", "LastTimeForOverallDaysCountUTC"},
    {"last_real_utc_time", "LastRealUtcTime"},
    {"registration_time", "RegistrationTime"},
    {"last_session_end_date", "LastSessionEndDate"},
    {"is_registration_date_saved", "IsRegistrationDateSaved"},
    {"registration_time_utc", "RegistrationTimeUTC"},
    {"random", "Random"},
};

constexpr OldKey MultiplierKeys[] = {
    {"multiplier_ends_time", "MultiplierModeEndsTime"},
    {"multiplier_plays_count_available", "MultiplierPlaysCountAvailable"},
};

constexpr OldKey UserKeys[] = {
    {"hard_currency_count", "HardCurrency"},
    {"soft_currency_count", "SoftCurrency"},
    {"were_lives_decremented_correctly", "LivesData.WereLivesDecrementedCorrectly"},
    {"current_lives_count", "LivesData.CurrentLivesCount"},
    {"life_recovery_start_time", "LivesData.LifeRecoveryStartTime"},
    {"current_life_recover_time_span", "LivesData.CurrentLifeRecoverSeconds"},
    {"infinity_lives_mode_ends_time", "LivesData.InfinityLivesModeEndsTime"},
    {"last_match3_game_start_time", "LivesData.LastMatch3GameStartTime"},
    {"max_lives_info", "LivesData.MaxLivesInfo"},
};

constexpr OldKey SettingsKeys[] = {
    {"MUSIC_ENABLED", "IsMusicActive"},
    {"SOUND_ENABLED", "IsSoundActive"},
    {"HINT_ENABLED", "IsHintActive"},
    {"HAPTIC_ENABLED", "IsHapticActive"},
};

constexpr OldKey ReferrerKeys[] = {
    {"referrer", "Referrer"},
    {"referrer_info", "ReferrerInfo"},
    {"referrer_scheme", "ReferrerScheme"},
    {"referrer_cheked", "IsReferrerChecked"},
    {"is_referrer_valid", "IsReferrerValid"},
};

/// What is missing, or of another type, stays as it is for a new player.
template <class Record>
void Take(StorageManager& storage, const Json& old, std::span<const OldKey> keys) {
    auto& record = storage.GetOrCreateItem<Record>();
    for (auto& [key, field] : keys) {
        // The result is used without a check, so each field name in the tables must be one that
        // the record's Describe gives. Rename a field there, and its row here must follow.
        const Base::FoundField found = Base::FindField(record, field);
        const bool isNested = found.type->kind == Base::FieldKind::Map; // then it is JSON within a text
        const auto value = isNested ? Json::Parse(old[key].Text()) : Base::Result<Json>(old[key]);
        // A nested text that can't be parsed leaves `value` without a result, and the field is
        // skipped like one whose key is missing. One bad value therefore doesn't stop the others
        // from being read.
        if (old.Has(key) && value) (void)Engine::ReadJson(*value, *found.type, found.field);
    }
}

/// "start_boosters_Bomb": 3. Some beginnings are also those of longer ones; what follows is then no booster.
template <class Booster>
void TakeBoosters(const Json& old, std::string_view keyBegin, std::vector<BoosterSaveData<Booster>>& boosters) {
    for (auto& [key, value] : old.Members()) {
        if (!key.starts_with(keyBegin)) continue;
        // For "start_boosters_infinity_mode_Bomb" and the beginning "start_boosters_", the rest is
        // "infinity_mode_Bomb". That names no booster, so the key is left to the pass with the
        // longer beginning.
        if (const auto type = Base::ValueOf<Booster>(std::string_view(key).substr(keyBegin.size())))
            boosters.push_back({*type, static_cast<std::int32_t>(value.Integer())});
    }
}

} // namespace

// Returns false, with the storage untouched, if the text isn't a JSON object. An object without
// any known key does count as a save: it gives the records of a new player.
bool MigrateOldSave(StorageManager& storage, std::string_view json) {
    const auto read = Json::Parse(json);
    if (!read || !read->IsObject()) return false;
    const Json& old = *read;

    // Must come before the records are filled: fields without an old value then have their
    // defaults, and the booster lists, which are only appended to, start empty. Subscribers to
    // StorageChanged run at this point and see an empty storage.
    storage.Clear();
    Take<CommonStorage>(storage, old, CommonKeys);
    Take<MultiplierStorage>(storage, old, MultiplierKeys);
    Take<UserStorage>(storage, old, UserKeys);
    Take<SettingsStorage>(storage, old, SettingsKeys);
    Take<ReferrerStorage>(storage, old, ReferrerKeys);

    auto& boosters = storage.GetOrCreateItem<BoostersStorage>();
    TakeBoosters(old, "start_boosters_", boosters.StartBoostersCount);
    TakeBoosters(old, "in_game_booster_", boosters.InGameBoostersCount);
    TakeBoosters(old, "ads_start_boosters_", boosters.AdsStartBoostersCount);
    TakeBoosters(old, "start_boosters_infinity_mode_", boosters.InfiniteStartBoostersDurationStash);
    TakeBoosters(old, "force_unlocked_in_game_booster_", boosters.InGameBoostersUnlockStates);
    TakeBoosters(old, "force_unlocked_start_boosters_", boosters.StartBoostersUnLockStates);

    // No record has to be named here. Clear took them all out of the save, and getting each one
    // again dropped its cached text.
    storage.MarkForSaving();
    return true;
}

} // namespace Dodi
