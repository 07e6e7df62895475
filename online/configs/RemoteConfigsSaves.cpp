/*
 * Keeps the last remote config in files and finds out whether the game survives starting with it.
 * CountStart raises a counter in the preferences before the config is used, and ConfirmStart
 * deletes it once the game runs. A pause or an orderly end in between takes the count back, so
 * what remains at the next start stands for starts that broke off. The constructor judges that
 * number before it reads the files.
 */
#include "online/configs/RemoteConfigsSaves.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/utilities/HashUtilities.h"

namespace ZephOnline {

namespace Files = Engine::Files;

namespace {

// Files: the config, its UsingConfig, and a checksum of both.
constexpr const char *ConfigFileName = "cdb.data", *UserDataFileName = "cdu.data", *ConfigFileNameChck = "cdbc.data";
constexpr const char* AppVersionPrefsKey = "RemoteConfigsSavesAppVersionKey";
// Preferences: number of starts that have failed with the current config, hash of that config, hash of the rejected
// one.
constexpr const char *StartsKey = "RemoteConfigStarts", *AnswerKey = "RemoteConfigAnswer",
                     *RejectedKey = "RemoteConfigHarmful";
// Two broken starts raise the counter from 0 to 1 and from 1 to 2; the third start finds 2 and
// rejects the config.
constexpr int MaxFailedStarts = 2;

std::string PathOf(const char* file) { return Engine::App().settings.dataFolder + "/" + file; }
const std::string& AppVersion() { return Modules::General::TargetSettings::Instance().versionName; }

// Hashes UTF-16 units up to the first zero character, or the whole text if there is none. Changing
// this makes checksums in existing files invalid.
std::uint32_t StringHash(std::string_view text) {
    return Modules::General::HashUtilities::Interleaved(Base::ToUtf16(text.substr(0, text.find('\0'))), 5381);
}

// Signed, because the number is stored as text and read back as std::int32_t; it can be negative.
std::int32_t CheckNumber(std::string_view config, std::string_view user) {
    return static_cast<std::int32_t>(StringHash(config) ^ StringHash(user));
}

/// Identifies an answer by its hash and the game's version, because another version may work with the same config.
std::string NameOf(const std::string& answer) {
    return AppVersion() + " " + Modules::General::HashUtilities::Sha256Hash(answer);
}

} // namespace

RemoteConfigsSaves::RemoteConfigsSaves(bool discardObsoleteCache) {
    // Must come before ReadStored, so that the files of a rejected config are deleted and not
    // loaded.
    if (Engine::App().preferences.GetInteger(StartsKey) >= MaxFailedStarts) RejectConfig();
    if (!ReadStored() || !discardObsoleteCache) return;
    // Files written by the same version are kept. After an update they are deleted, and the values
    // just read are emptied too.
    if (Engine::App().preferences.GetText(AppVersionPrefsKey) == AppVersion()) return;
    ClearCache();
    configJson.clear();
    usingConfig = {};
}

// Returns whether all three files could be read, not whether their content is used. With a wrong
// checksum the config stays empty, yet the result is true, so the constructor can still delete the
// files of another version.
bool RemoteConfigsSaves::ReadStored() {
    auto config = Files::Read(PathOf(ConfigFileName));
    const auto user = Files::Read(PathOf(UserDataFileName)), check = Files::Read(PathOf(ConfigFileNameChck));
    if (!config || !user || !check) return false;
    if (Base::ParseNumber<std::int32_t>(Base::Trim(*check)).value_or(0) != CheckNumber(*config, *user)) return true;
    configJson = *std::move(config);
    // A failed reading may have filled some fields, so all are reset. The config itself is kept.
    if (!Engine::FromJsonText(*user, usingConfig)) usingConfig = {};
    return true;
}

void RemoteConfigsSaves::CountStart(const std::string& answer) {
    auto& preferences = Engine::App().preferences;
    // With neither an answer nor a stored config, the start depends on no remote values and is not
    // counted.
    if (answer.empty() && configJson.empty()) return;
    // A different answer begins its own count. The same answer, or an empty one for the stored
    // config, goes on with the old count.
    if (!answer.empty() && preferences.GetText(AnswerKey) != NameOf(answer)) {
        preferences.SetText(AnswerKey, NameOf(answer));
        preferences.SetInteger(StartsKey, 0);
    }
    const std::int64_t earlierStarts = preferences.GetInteger(StartsKey);
    preferences.SetInteger(StartsKey, earlierStarts + 1);
    // Saved at once, since a crash would otherwise lose the very count that is meant to record it.
    preferences.Save();
    // A paused game may be ended by the system without notice, so pausing counts as an orderly
    // end. If this start raised the counter from 1 to 2, either signal sets it to 1 again.
    for (auto* signal : {&Engine::App().Paused, &Engine::App().Quitting})
        leaving += signal->Subscribe([&preferences, earlierStarts] {
            preferences.SetInteger(StartsKey, earlierStarts);
            preferences.Save();
        });
}

void RemoteConfigsSaves::ConfirmStart() {
    // Without this, a later pause would write the earlier count back after it has been deleted.
    leaving.Clear();
    if (auto& preferences = Engine::App().preferences; preferences.Has(StartsKey)) preferences.Delete(StartsKey);
}

// The name contains the game's version, so after an update the same config is given another
// chance.
bool RemoteConfigsSaves::IsRejected(const std::string& answer) const {
    return !answer.empty() && Engine::App().preferences.GetText(RejectedKey) == NameOf(answer);
}

void RemoteConfigsSaves::RejectConfig() {
    Engine::Log::Error("The game ended unexpectedly twice with the server's config, which is ignored from now on");
    auto& preferences = Engine::App().preferences;
    // AnswerKey still names the config that was counted last. The counter is deleted afterwards,
    // or the next start would reject again.
    preferences.SetText(RejectedKey, preferences.GetText(AnswerKey));
    preferences.Delete(StartsKey);
    ClearCache();
}

void RemoteConfigsSaves::TrySet(std::string config, ZephOnline::UsingConfig newUsingConfig) {
    if (config == configJson && usingConfig.IsEquals(newUsingConfig)) return;
    configJson = std::move(config);
    usingConfig = std::move(newUsingConfig);
    // This text goes into both the file and the checksum, so the two are sure to match.
    const std::string user = Engine::ToJson(usingConfig).ToText();
    const std::pair<const char*, std::string> files[] = {
        {ConfigFileName, configJson},
        {UserDataFileName, user},
        {ConfigFileNameChck, std::to_string(CheckNumber(configJson, user))}};
    for (auto& [name, content] : files)
        // If only some files are written, the checksum does not fit, and the next start ignores them.
        if (Files::Write(PathOf(name), content) != Engine::FileResult::Done)
            return Engine::Log::Error("The remote config cannot be kept in " + PathOf(name));
    // Reached after all three files are written. The constructor compares this version at the next
    // start.
    Engine::App().preferences.SetText(AppVersionPrefsKey, AppVersion());
    Engine::App().preferences.Save();
}

// Deletes the files alone; the values in memory are left to the caller.
void RemoteConfigsSaves::ClearCache() {
    for (const char* file : {ConfigFileName, UserDataFileName, ConfigFileNameChck}) Files::Delete(PathOf(file));
}

} // namespace ZephOnline
