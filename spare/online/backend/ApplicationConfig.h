#pragma once

#include "online/configs/UserData.h"
#include "online/services/VersionData.h"
#include "spare/online/conditions/Condition.h"

#include <map>
#include <optional>

namespace ZephOnline {

/// Variant of a config for players who meet all conditions. `replacementJsonFragment` is merged into the config.
struct ApplicationConfigVersion {
    std::string id, name;
    bool isActive = false;
    std::vector<ConditionDescription> conditions;
    std::string replacementJsonFragment;

    void Describe(Base::Fields& f);
};

/// Group of an A/B test. All its players get the same.
struct ApplicationConfigTestGroup {
    std::string id, name;
    int participationDegree = 0; // weight among the groups
    std::string replacementJsonFragment;
    std::vector<std::string> forcedUserIDs;                      // testers who are always in this group
    std::map<std::string, std::string> frozenAppConfigByVersion; // keys as in the test

    void Describe(Base::Fields& f);
};

/// A/B test. When it starts, its configs are frozen, that is copied, so that its players are not affected by later
/// changes of the config. Times have the unit of RemoteConfigUserAdditionalInfo::serverTime; a missing one means no
/// limit.
struct ApplicationConfigTest {
    std::string id, name;
    bool isActive = false;
    std::optional<std::int64_t> runningStartTime, runningEndTime, recruitmentStartTime, recruitmentEndTime;
    std::vector<ConditionDescription> conditions;
    int participation = 0; // percentage of the suitable players who take part
    std::vector<ApplicationConfigTestGroup> groups;
    std::vector<ApplicationConfigVersion> frozenActiveVersions;
    // by version id, or by config id for players without a version
    std::map<std::string, std::string> frozenJsonByVersion;

    void Describe(Base::Fields& f);
};

/// All settings of the game, for applications from `minAppVersion` on.
struct ApplicationConfig {
    std::string id;
    bool isActive = false, stopsSmallerVersionTests = false;
    std::string minAppVersion, json;
    ApplicationConfigVariables variables;
    std::vector<ApplicationConfigVersion> versions;
    std::vector<ApplicationConfigTest> tests;

    void Describe(Base::Fields& f);
};

/// Short form of a config, for lists.
struct ApplicationConfigShortInfo {
    std::string id;
    bool isActive = false;
    std::string minAppVersion;

    void Describe(Base::Fields& f) { FIELDS(f, id, isActive, minAppVersion); }
};

/// What the server knows of a player who requests a config.
struct RemoteConfigUserAdditionalInfo {
    bool isNewUser = false;
    std::int64_t serverTime = 0, userCreatedAt = 0; // in any unit that the tests use, too
    int userRandomInt = 0;                          // never changes for a player
    std::string locale;
    VersionData userAppVersion;

    /// Lists the values that conditions can use.
    void Describe(Base::Fields& f);
};

/// How two lists with the same name are merged.
enum class MergeArrayHandling {
    Concat,  // the second list follows the first
    Union,   // as Concat, but without entries that are in the list already
    Replace, // only the second list stays
    Merge,   // entries with the same index are merged
};

/// Merges the members of `additional` into the JSON object `main`. Members that are null are ignored. If `additional`
/// is empty, `main` is returned unchanged.
Base::Result<std::string> MergeJson(const std::string& main, const std::string& additional,
                                    MergeArrayHandling arrays = MergeArrayHandling::Replace);

} // namespace ZephOnline
