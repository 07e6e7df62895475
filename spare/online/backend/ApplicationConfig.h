#pragma once

#include "online/configs/UserData.h"
#include "online/services/VersionData.h"
#include "spare/online/conditions/Condition.h"

#include <map>
#include <optional>

namespace ZephOnline {

/// For the server of configs. What one changes for some players: all for whom the conditions are true.
struct ApplicationConfigVersion {
    std::string id, name;
    bool isActive = false;
    std::vector<ConditionDescription> conditions;
    std::string replacementJsonFragment;

    void Describe(Base::Fields& f);
};

/// The players of a test who get the same.
struct ApplicationConfigTestGroup {
    std::string id, name;
    int participationDegree = 0; // its weight among the groups
    std::string replacementJsonFragment;
    std::vector<std::string> forcedUserIDs;                      // testers who are in it in any case
    std::map<std::string, std::string> frozenAppConfigByVersion; // as in the test

    void Describe(Base::Fields& f);
};

/// An A/B test. Its players keep what they got, whatever happens to the config meanwhile: that is frozen when the test
/// starts. Times are of the server; a missing one is no limit.
struct ApplicationConfigTest {
    std::string id, name;
    bool isActive = false;
    std::optional<std::int64_t> runningStartTime, runningEndTime, recruitmentStartTime, recruitmentEndTime;
    std::vector<ConditionDescription> conditions;
    int participation = 0; // per cent of those who could enter
    std::vector<ApplicationConfigTestGroup> groups;
    std::vector<ApplicationConfigVersion> frozenActiveVersions;
    std::map<std::string, std::string> frozenJsonByVersion; // by the id of the version, or of the config for none

    void Describe(Base::Fields& f);
};

/// All settings of the game from one version of the application on.
struct ApplicationConfig {
    std::string id;
    bool isActive = false, stopsSmallerVersionTests = false;
    std::string minAppVersion, json;
    ApplicationConfigVariables variables;
    std::vector<ApplicationConfigVersion> versions;
    std::vector<ApplicationConfigTest> tests;

    void Describe(Base::Fields& f);
};

/// One of them in a list of all.
struct ApplicationConfigShortInfo {
    std::string id;
    bool isActive = false;
    std::string minAppVersion;

    void Describe(Base::Fields& f) { FIELDS(f, id, isActive, minAppVersion); }
};

/// What the server itself knows of a player who asks.
struct RemoteConfigUserAdditionalInfo {
    bool isNewUser = false;
    std::int64_t serverTime = 0, userCreatedAt = 0;
    int userRandomInt = 0; // always the same for him
    std::string locale;
    VersionData userAppVersion;

    /// What conditions may ask.
    void Describe(Base::Fields& f);
};

/// What becomes of a list when there is another one under its name.
enum class MergeArrayHandling { Concat, Union, Replace, Merge };

/// A JSON object with the members of another one put over it; members that are null change nothing. Without another one
/// it stays as it is.
Base::Result<std::string> MergeJson(const std::string& main, const std::string& additional,
                                    MergeArrayHandling arrays = MergeArrayHandling::Replace);

} // namespace ZephOnline
