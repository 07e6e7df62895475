/*
 * Turns the flat keys of an old save into the records of today's storage. MigrateOldSave parses
 * the text and builds a separate `records` object: tables of keys cover values that only move, and
 * helper functions cover nested JSON texts, groups of keys with a common prefix, and colours. The
 * storage is touched at the very end, when that object is complete, so a text is rejected before
 * anything has changed. Old keys that no table or helper asks for are dropped.
 */
#include "spare/app/storage/OldSave.h"

#include "app/economy/BoostersManager.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Json.h"

#include <cctype>
#include <span>

namespace Dodi {
namespace {

using Engine::Json;

/// Record and field that hold the value of an old key today.
struct OldKey {
    const char *key, *record, *field;
    const char* defaultJson = nullptr; // value if the old save lacks the key; null = that of a new player
};

// An entry without a default is skipped if the old save lacks its key: no `user_id` means that
// Common gets no UserId. With a default the field is written in any case: no `hard_currency_count`
// gives User a HardCurrency of 0.
constexpr OldKey Keys[] = {
    {"is_first_launch", "Common", "IsFirstLaunch", "false"},
    {"device_id", "Common", "DeviceId"},
    {"user_id", "Common", "UserId"},
    {"application_version", "Common", "ApplicationVersion"},
    {"session_start_time", "Common", "SessionStartTime"},
    {"profile_name", "Common", "ProfileName"},
    {"profile_avatar", "Common", "ProfileAvatar"},
    {"analytics_last_quest_id", "Common", "AnalyticsQuestId"},
    {"is_app_paused", "Common", "IsAppPaused"},
    {"Music", "Common", "Music"},
    {"SoundEffects", "Common", "SoundEffects"},
    {"last_game_entry_date", "Common", "LastGameEntryDate"},
    {"overall_days_time_utc", "Common", "LastTimeForOverallDaysCountUTC"},
    {"last_real_utc_time", "Common", "LastRealUtcTime"},
    {"registration_time", "Common", "RegistrationTime"},
    {"last_session_end_date", "Common", "LastSessionEndDate"},
    {"is_registration_date_saved", "Common", "IsRegistrationDateSaved"},
    {"registration_time_utc", "Common", "RegistrationTimeUTC"},
    {"random", "Common", "Random"},
    {"win_streak_streak_count", "WinStreak", "StreakCount"},
    {"is_winstreak_match_started", "WinStreak", "IsWinStreakMatchStarted"},
    {"offer_id", "OfferState", "OfferId"},
    {"offer_segment_id", "OfferState", "OfferSegmentId"},
    {"offer_ends_time", "OfferState", "EndTime"},
    {"offer_current_step", "OfferState", "CurrentStep"},
    {"multiplier_ends_time", "Multiplier", "MultiplierModeEndsTime"},
    {"multiplier_plays_count_available", "Multiplier", "MultiplierPlaysCountAvailable"},
    {"current_weather_index", "Room.Effects", "CurrentWeatherIndex"},
    {"cloud_spawn_remain_time", "Room.Effects", "CloudSpawnRemainTime"},
    {"current_weather_remain_time", "Room.Effects", "CurrentWeatherRemainTime"},
    {"quouteDay", "LoadingQuotes", "QuouteDay", "0"},
    {"quoteKey", "LoadingQuotes", "CurrentQuoteNumber"},
    {"MUSIC_ENABLED", "Settings", "IsMusicActive"},
    {"SOUND_ENABLED", "Settings", "IsSoundActive"},
    {"HINT_ENABLED", "Settings", "IsHintActive"},
    {"HAPTIC_ENABLED", "Settings", "IsHapticActive"},
    {"hard_currency_count", "User", "HardCurrency", "0"},
    {"soft_currency_count", "User", "SoftCurrency", "0"},
    {"match3_levels_played", "Match3", "Match3LevelsPlayed"},
    {"overall_days_played", "Match3", "OverallDaysPlayed"},
    {"referrer", "Referrer", "Referrer"},
    {"referrer_info", "Referrer", "ReferrerInfo"},
    {"referrer_scheme", "Referrer", "ReferrerScheme"},
    {"referrer_cheked", "Referrer", "IsReferrerChecked"},
    {"is_referrer_valid", "Referrer", "IsReferrerValid"},
};

// Kept apart from Keys because LivesData is not a record of its own but a part of User, so these
// entries are copied into that record.
constexpr OldKey LivesKeys[] = {
    {"were_lives_decremented_correctly", "LivesData", "WereLivesDecrementedCorrectly"},
    {"current_lives_count", "LivesData", "CurrentLivesCount"},
    {"life_recovery_start_time", "LivesData", "LifeRecoveryStartTime"},
    {"current_life_recover_time_span", "LivesData", "CurrentLifeRecoverSeconds", "0"},
    {"infinity_lives_mode_ends_time", "LivesData", "InfinityLivesModeEndsTime"},
    {"last_match3_game_start_time", "LivesData", "LastMatch3GameStartTime"},
};

// Copies values as they are, without converting their types. A default is parsed and dereferenced
// without a check, so each one in the tables must be valid JSON.
void CopyValues(const Json& old, std::span<const OldKey> keys, Json& records) {
    for (auto& [key, record, field, defaultJson] : keys)
        if (!old[key].IsNone() || defaultJson)
            records[record].Set(field, old[key].IsNone() ? *Json::Parse(defaultJson) : old[key]);
}

/// Parses JSON that is stored as a text.
Json ParseNested(const Json& old, const char* key) {
    auto nested = Json::Parse(old[key].Text());
    // A text that can't be parsed gives an empty Json instead of an error. Callers test for the
    // kind of value they need and otherwise leave that part out.
    return nested ? std::move(*nested) : Json();
}

/// Reads keys such as "start_boosters_Bomb": 3. Other groups of keys may begin in the same way; their names contain no
/// booster type and are skipped.
template <class Booster>
Json Boosters(const Json& old, std::string_view keyPrefix) {
    Json boosters = Json::List();
    for (auto& [key, amount] : old.Members()) {
        if (!key.starts_with(keyPrefix)) continue;
        // "start_boosters_infinity_mode_Bomb" also begins with "start_boosters_", but the rest,
        // "infinity_mode_Bomb", names no booster type. It is picked up by the call with the longer
        // prefix. The type is stored as its number in the enum, not as its name.
        if (const auto type = Base::ValueOf<Booster>(std::string_view(key).substr(keyPrefix.size())))
            boosters.Add(Json::Object({{"Type", static_cast<int>(*type)}, {"Amount", amount.Integer()}}));
    }
    return boosters;
}

/// "main_branch" becomes "mainBranch".
std::string ToLowCamel(std::string_view key) {
    std::string camel;
    bool isWordStart = false;
    for (const char c : key) {
        // An underscore is dropped and only marks the next character as the start of a word. While
        // `camel` is empty nothing is capitalised, so "_main" becomes "main" and the first word
        // stays as it was.
        if (c != '_') camel += isWordStart && !camel.empty() ? static_cast<char>(std::toupper(c)) : c;
        isWordStart = c == '_';
    }
    return camel;
}

/// Reads keys such as "level_number_main_branch": 12.
Json Branches(const Json& old, std::string_view keyPrefix) {
    // "level_number_main_branch": 12 gives "mainBranch": 12 and then also "stubBranch": 12. The
    // first name stays, and a "stubBranch" that comes from the old save itself is not overwritten.
    Json branches = Json::Object();
    for (auto& [key, count] : old.Members())
        if (key.starts_with(keyPrefix)) branches.Set(ToLowCamel(key.substr(keyPrefix.size())), count.Integer());
    // Today's saves call the main branch "stubBranch".
    if (branches.Has("mainBranch") && !branches.Has("stubBranch"))
        branches.Set("stubBranch", branches["mainBranch"].Integer());
    return branches;
}

/// Reads keys such as "interaction_module_state_lamp": true.
Json Interactions(const Json& old) {
    constexpr std::string_view keyPrefix = "interaction_module_state_";
    Json states = Json::Object();
    // What follows the prefix is used unchanged, without the camel case of branches: the example
    // above gives "lamp": true.
    for (auto& [key, isOn] : old.Members())
        if (key.starts_with(keyPrefix)) states.Set(key.substr(keyPrefix.size()), isOn);
    return states;
}

} // namespace

/// Converts colours of clouds from 0..255 to 0..1.
static Json WithNormalizedColors(const Json& clouds) {
    Json converted = Json::List();
    // Each cloud is a copy, because `clouds` is constant; the changed copy goes into the new list.
    for (Json cloud : clouds.Entries()) {
        Json color = std::as_const(cloud)["startColor"];
        // A part of 51 becomes 0.2. Parts that the colour lacks are not added.
        for (const char* part : {"r", "g", "b", "a"})
            if (color.Has(part)) color.Set(part, std::as_const(color)[part].Real() / 255);
        // A cloud without a colour object is kept as it is, so the list keeps its length and
        // order.
        if (color.IsObject()) cloud.Set("startColor", std::move(color));
        converted.Add(std::move(cloud));
    }
    return converted;
}

bool MigrateOldSave(StorageManager& storage, std::string_view json) {
    const auto parsed = Json::Parse(json);
    if (!parsed || !parsed->IsObject()) return false;
    const Json& old = *parsed;

    Json records = Json::Object();
    CopyValues(old, Keys, records);
    // The tables name LivesData as the record, so passing User as the target puts it one level
    // deeper, at User.LivesData.
    CopyValues(old, LivesKeys, records["User"]);
    if (old.Has("max_lives_info")) records["User"]["LivesData"].Set("MaxLivesInfo", ParseNested(old, "max_lives_info"));
    if (const Json streak = ParseNested(old, "winstreak_event"); streak.Has("type"))
        records["WinStreak"].Set("Type", streak["type"]);
    if (const Json clouds = ParseNested(old, "effect_clouds_setings"); clouds.IsList())
        records["Room.Effects"].Set("CloudEmitterSettings", WithNormalizedColors(clouds));
    // This object is taken over whole, under its new name. If it is absent or unreadable, no such
    // record is made.
    if (Json crafts = ParseNested(old, "quon_save_data"); crafts.IsObject()) records.Set("QUON", std::move(crafts));
    // The started events and the interactions have keys of their own, but they are stored inside
    // Rooms. Without readable room data they are left out too.
    if (const Json rooms = ParseNested(old, "rooms_save_data"); rooms.IsObject())
        records.Set("Rooms", Json::Object({{"CurrentBranch", rooms["currentBranch"]},
                                           {"BranchSaveInfos", rooms["branchSaveInfos"]},
                                           {"RoomStartedEvents", old["room_started_events"]},
                                           {"InteractionSates", Interactions(old)}}));
    // Written even if the old save has no boosters; the lists are then empty.
    records.Set(
        "Boosters",
        Json::Object({
            {"StartBoostersCount", Boosters<StartBoosterType>(old, "start_boosters_")},
            {"InGameBoostersCount", Boosters<InGameBoosterType>(old, "in_game_booster_")},
            {"AdsStartBoostersCount", Boosters<StartBoosterType>(old, "ads_start_boosters_")},
            {"InfiniteStartBoostersDurationStash", Boosters<StartBoosterType>(old, "start_boosters_infinity_mode_")},
            {"InGameBoostersUnlockStates", Boosters<InGameBoosterType>(old, "force_unlocked_in_game_booster_")},
            {"StartBoostersUnLockStates", Boosters<StartBoosterType>(old, "force_unlocked_start_boosters_")},
        }));
    // Adds to the record that CopyValues may have begun. Replacing Match3 as a whole would lose
    // the counts of played levels and days.
    records["Match3"].Set("BranchLevels", Branches(old, "level_number_"));
    records["Match3"].Set("LevelAttempts", Branches(old, "level_attempt_"));

    // Has to come after the last record is added, since it marks just those it finds. It looks up
    // names that exist, so no record is added during the loop.
    for (auto& [name, record] : records.Members()) records[name].Set("Version", 1);
    // Clearing comes first so that records which the old save has no values for don't survive next
    // to the migrated ones.
    storage.Clear();
    storage.ParseJson(records.ToText());
    storage.MarkForSaving();
    return true;
}

} // namespace Dodi
