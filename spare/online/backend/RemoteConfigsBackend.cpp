/*
 * Answers config requests of players from records that are prepared once. Create() turns the
 * records into Configs with parsed conditions, merged texts and hashes, sorted from the highest
 * minAppVersion down. RequestConfig() then tries three sources in turn: a group that lists the
 * player as a tester, the test the player is in already, and a new choice from the config for
 * their application version. Each source yields a Choice that points to content inside the
 * configs, so these must not change while it is used. Requests do change one thing: the position
 * in the groupDeck of a test.
 */
#include "spare/online/backend/RemoteConfigsBackend.h"

#include "base/Find.h"
#include "base/Text.h"
#include "online/configs/UserData.h"
#include "spare/online/backend/RandomBowls.h"
#include "spare/online/backend/TextHashes.h"

#include <algorithm>

namespace ZephOnline {

namespace {

/// Config as it is sent to players.
struct Content {
    std::string json, hash;
};
using Contents = std::map<std::string, Content>; // by version id, or by config id without a version

// Returns null for an unknown id. For frozen contents, callers take this as a sign that the test
// can not be used.
const Content* FindIn(const Contents& contents, const std::string& id) {
    const auto found = contents.find(id);
    return found == contents.end() ? nullptr : &found->second;
}

struct Named {
    std::string id, name;
};

struct Group : Named {
    std::vector<std::string> forcedUserIDs;
    Contents contents;
};

struct Version : Named {
    bool isActive;
    std::vector<Condition> conditions;

    // Without conditions it is up to Evaluate() what an empty list means; an inactive version is
    // refused before that.
    bool CanApply(const ConditionInput& input) const { return isActive && Evaluate(conditions, input); }
};

/// Returns the first active version whose conditions are true, or null.
const Version* FindVersionFor(const ConditionInput& input, const std::vector<Version>& versions) {
    // The order of the list is the priority: if two versions fit, the earlier one wins.
    const auto found = std::ranges::find_if(versions, [&](auto& version) { return version.CanApply(input); });
    return found == versions.end() ? nullptr : &*found;
}

bool IsWithin(std::int64_t time, std::optional<std::int64_t> start, std::optional<std::int64_t> end) {
    // Both limits are included, so a test with the end time 500 still runs at 500.
    return (!start || time >= *start) && (!end || time <= *end);
}

/// Hash of an id. Makes players take part in different tests, not always in all or in none.
std::uint32_t IdHashCode(const std::string& id) {
    // The remainder is below 1,000,000,000, so it fits into 32 bits unchanged.
    return static_cast<std::uint32_t>(Base::StableHash(id) % 1'000'000'000);
}

/// Reads configs, and keeps the first error.
struct ConfigReader {
    std::vector<std::string>* warnings;
    std::optional<Base::Error> error = {};
    StringHashCache hashes = {}; // many groups have the same content

    Content ContentOf(const std::string& json) { return {json, hashes.GetHash(json)}; }
    Contents ContentsOf(const std::map<std::string, std::string>& frozen) {
        Contents contents;
        for (auto& [id, json] : frozen)
            if (!json.empty()) contents.emplace(id, ContentOf(json));
        return contents;
    }

    template <class T>
    T ValueOf(Base::Result<T> result, const std::string& id) {
        // After a failure an empty value is returned and reading goes on, so the constructors of
        // Test and Config need no error handling. Create() must check `error` before it gives out
        // the backend. Within() adds the id of the record that failed.
        if (result) return *std::move(result);
        if (!error) error = result.GetError().Within(id);
        return T();
    }
    std::vector<Condition> Conditions(const std::vector<ConditionDescription>& descriptions, const std::string& id) {
        std::vector<Condition> conditions;
        for (auto& description : descriptions)
            conditions.push_back(ValueOf(Condition::FromDescription(description, warnings), id));
        return conditions;
    }
    std::vector<Version> Versions(const std::vector<ApplicationConfigVersion>& records) {
        std::vector<Version> versions;
        for (auto& record : records)
            versions.push_back({{record.id, record.name}, record.isActive, Conditions(record.conditions, record.id)});
        return versions;
    }
};

} // namespace

struct RemoteConfigsBackend::Test : Named {
    bool isActive;
    std::optional<std::int64_t> runningStart, runningEnd, recruitmentStart, recruitmentEnd;
    std::vector<Condition> conditions;
    std::vector<Version> versions;
    std::vector<Group> groups;
    Contents contents;         // for players without a group
    RandomBowls participation; // bowl 0: the player enters the test; bowl 1: they do not
    RandomBowls groupDeck;     // bowls: indices of groups

    // Builds a test from its frozen data, not from the current versions of the config. With a
    // participation of 30 the first deck has 30 cards for bowl 0 and 70 for bowl 1. Values outside
    // 0 to 100 act like the nearest limit, as RandomBowls turns negative sizes into 0.
    Test(const ApplicationConfigTest& record, ConfigReader& reader)
        : Named{record.id, record.name}, isActive(record.isActive), runningStart(record.runningStartTime),
          runningEnd(record.runningEndTime), recruitmentStart(record.recruitmentStartTime),
          recruitmentEnd(record.recruitmentEndTime), conditions(reader.Conditions(record.conditions, record.id)),
          versions(reader.Versions(record.frozenActiveVersions)),
          contents(reader.ContentsOf(record.frozenJsonByVersion)),
          participation({record.participation, 100 - record.participation}), groupDeck(Weights(record)) {
        for (auto& group : record.groups)
            groups.push_back(
                {{group.id, group.name}, group.forcedUserIDs, reader.ContentsOf(group.frozenAppConfigByVersion)});
    }

    // Has the same order as `groups`, since a card of groupDeck is used as an index into that
    // list.
    static std::vector<int> Weights(const ApplicationConfigTest& record) {
        std::vector<int> weights;
        for (auto& group : record.groups) weights.push_back(group.participationDegree);
        return weights;
    }

    bool IsRunning(std::int64_t time) const { return isActive && IsWithin(time, runningStart, runningEnd); }

    // Looks at the recruitment times, not at the running times; Validate() demands that the first
    // lie inside the second. The player's number, the test id and the config id together select
    // the card, so repeated requests give the same answer while this object exists.
    bool CanEntry(const RemoteConfigUserAdditionalInfo& user, const ConditionInput& input, std::uint32_t seed) const {
        // Unsigned arithmetic, so an overflow wraps around. The cast below may make the seed
        // negative, which GetRandom() accepts.
        seed += static_cast<std::uint32_t>(user.userRandomInt) + IdHashCode(id);
        return isActive && IsWithin(user.serverTime, recruitmentStart, recruitmentEnd) &&
               participation.GetRandom(static_cast<std::int32_t>(seed)) == 0 && Evaluate(conditions, input);
    }
};

// Result of one of the three sources. Whoever returns a Choice must have set `content`, because
// RequestConfig() uses it without a check.
struct RemoteConfigsBackend::Choice {
    ZephOnline::UsingConfig usingConfig;
    const Content* content = nullptr;
    bool isSameTest = false; // the player stays in the test, even if its id has changed

    // Writes ids and names together. Names matter later: they are how a test is found again in
    // another config, where its ids may differ.
    void SetTest(const Named& test, const Group* group, const Version* version) {
        usingConfig.TestId = test.id;
        usingConfig.TestName = test.name;
        usingConfig.GroupId = group ? group->id : "";
        usingConfig.GroupName = group ? group->name : "";
        SetVersion(version);
    }
    void SetVersion(const Version* version) {
        usingConfig.VersionId = version ? version->id : "";
        usingConfig.VersionName = version ? version->name : "";
    }
};

struct RemoteConfigsBackend::Config : Named {
    bool isActive;
    VersionData minAppVersion;
    Content base;
    std::vector<Version> versions;
    Contents merged; // by version id
    std::vector<Test> tests;

    // Merges every version in advance, active or not, so a request only has to look up a finished
    // text.
    Config(const ApplicationConfig& record, ConfigReader& reader)
        : Named{record.id, ""}, isActive(record.isActive), minAppVersion(record.minAppVersion),
          base(reader.ContentOf(record.json)), versions(reader.Versions(record.versions)) {
        for (auto& version : record.versions)
            merged.emplace(version.id, reader.ContentOf(reader.ValueOf(
                                           MergeJson(record.json, version.replacementJsonFragment), version.id)));
        for (auto& test : record.tests) tests.emplace_back(test, reader);
    }

    /// Returns what the test has frozen for this config or one of its versions, or null.
    const Content* FindFrozen(const Test& test, const Group* group, const Version* version) const {
        // Uses the keys that FreezeTest() writes. In config "c", a player with version "v" gets
        // the entry "v", one without a version gets "c".
        return FindIn(group ? group->contents : test.contents, version ? version->id : id);
    }

    // Takes the first test that the player can enter and that has content; if there is none, the
    // current versions of the config, and at last its base text. Not const, because drawing a
    // group moves groupDeck on.
    Choice Choose(const RemoteConfigUserAdditionalInfo& user, const ConditionInput& input) {
        Choice choice;
        choice.usingConfig.ConfigId = id;
        for (Test& test : tests) {
            if (!test.CanEntry(user, input, IdHashCode(id))) continue;
            // Searches the frozen versions of the test. Those of the config may have changed since
            // the test started.
            const Version* version = FindVersionFor(input, test.versions);
            // The next card, not one derived from the player, so the groups fill evenly. The
            // player keeps the group later because ChooseRunningTest() reads it from the
            // UsingConfig.
            const Group* group =
                test.groups.empty() ? nullptr : &test.groups[static_cast<std::size_t>(test.groupDeck.GetRandom())];
            choice.content = FindFrozen(test, group, version);
            if (!choice.content) continue; // the test is not frozen
            choice.SetTest(test, group, version);
            return choice;
        }
        const Version* version = FindVersionFor(input, versions);
        choice.SetVersion(version);
        // `merged` has an entry for each version, so the result is not null here.
        choice.content = version ? FindIn(merged, version->id) : &base;
        return choice;
    }

    /// Whether a test that the player has entered with an older config continues in this one.
    bool ContinuesTest(const UsingConfig& current, std::int64_t time) {
        // Compares names, as the ids of the same test can differ between configs. A player with a
        // group also needs a group of that name.
        const Test* test = Base::FindBy(tests, current.TestName, &Named::name);
        return test && test->IsRunning(time) &&
               (!current.IsInGroup() || Base::FindBy(test->groups, current.GroupName, &Named::name));
    }
};

// Defined here, where Config is complete, since creating and destroying the backend needs its full
// definition.
RemoteConfigsBackend::RemoteConfigsBackend() = default;
RemoteConfigsBackend::~RemoteConfigsBackend() = default;

Base::Result<std::unique_ptr<RemoteConfigsBackend>>
RemoteConfigsBackend::Create(const std::vector<ApplicationConfig>& records, std::vector<std::string>* warnings) {
    std::unique_ptr<RemoteConfigsBackend> backend(new RemoteConfigsBackend());
    ConfigReader reader{warnings};
    for (auto& record : records) {
        if (Base::FindBy(backend->configs, record.id, &Named::id))
            return Base::Error{"There are two configs with the id '" + record.id + "'", ""};
        backend->configs.emplace_back(record, reader);
        // Collects the testers of all tests in one set, so that ChooseForced() can turn away other
        // players without a search.
        for (auto& test : record.tests)
            for (auto& group : test.groups)
                backend->forcedConfigUserIDs.insert(group.forcedUserIDs.begin(), group.forcedUserIDs.end());
    }
    // Checked once after all records are read. Until then the configs may contain empty values in
    // place of what failed.
    if (reader.error) return *reader.error;
    // FindApplicableConfig() and the loop in ChooseRunningTest() depend on this order. Configs
    // with equal versions keep the order of the records.
    std::ranges::stable_sort(backend->configs, std::greater(), &Config::minAppVersion);
    return backend;
}

// As the highest versions come first, the first match is the closest one. With configs for 3.0,
// 2.0 and 1.0, an application 2.5 gets the one for 2.0.
RemoteConfigsBackend::Config* RemoteConfigsBackend::FindApplicableConfig(const VersionData& appVersion) {
    const auto found = std::ranges::find_if(
        configs, [&](auto& config) { return config.isActive && config.minAppVersion <= appVersion; });
    return found == configs.end() ? nullptr : &*found;
}

// `reported` is what the application says it uses, `stored` what the server remembers. If they
// differ, the stored one decides. Without a fitting config the response has an empty usingConfig
// and no text.
RemoteConfigResponse RemoteConfigsBackend::RequestConfig(const RemoteConfigUserAdditionalInfo& user,
                                                         const ConditionInput& input, const UsingConfig& reported,
                                                         const std::optional<UsingConfig>& stored) {
    UsingConfig current = reported;
    if (stored && !stored->IsEquals(reported)) {
        current = *stored;
        current.ResultConfigHash.clear(); // what the player has is unknown
    }
    const DataItem* forcedId = input.Get(UserDataAccumulator::ForcedConfigUserIDKey);
    std::optional<Choice> choice = ChooseForced(forcedId ? forcedId->Value : "");
    const bool isForced = choice.has_value();
    if (!choice) choice = ChooseRunningTest(user, current);
    if (!choice)
        if (Config* config = FindApplicableConfig(user.userAppVersion)) {
            // A copy, because the values of the player are added for the conditions and the input
            // belongs to the caller.
            ConditionInput playerData = input;
            playerData.AddData(user);
            choice = config->Choose(user, playerData);
        }

    RemoteConfigResponse response;
    UsingConfig& chosen = response.usingConfig.emplace();
    if (choice) {
        chosen = choice->usingConfig;
        if (!isForced) chosen.ResultConfigHash = choice->content->hash; // testers get the whole config each time
        // Players who have this content already get just the ids and the hash.
        if (isForced || current.ResultConfigHash != chosen.ResultConfigHash) response.json = choice->content->json;
    }
    // Ids may change when a player moves to a newer config, so comparing them would look like a
    // change of test. isSameTest prevents that. Without a stored state the comparison is made with
    // an empty one.
    response.testStateChanging = choice && stored && choice->isSameTest
                                     ? UsingConfig::StateChange::StillInTest
                                     : chosen.FindStateChange(stored.value_or(UsingConfig()));
    return response;
}

// Looks neither at the application version nor at times or at whether config and test are active.
// The first group that lists the user and has frozen content wins, in the order of the sorted
// configs.
std::optional<RemoteConfigsBackend::Choice> RemoteConfigsBackend::ChooseForced(const std::string& userId) const {
    // At least one group must list the id with the same letter case. After that, the case does not matter.
    if (userId.empty() || !forcedConfigUserIDs.contains(userId)) return {};
    const auto isThisUser = [&](const std::string& id) { return Base::Lower(id) == Base::Lower(userId); };
    for (const Config& config : configs)
        for (const Test& test : config.tests)
            for (const Group& group : test.groups) {
                if (std::ranges::none_of(group.forcedUserIDs, isThisUser)) continue;
                Choice choice;
                // Testers get no version, so this is the text frozen under the config id.
                choice.content = config.FindFrozen(test, &group, nullptr);
                if (!choice.content) continue;
                choice.usingConfig.ConfigId = config.id;
                choice.SetTest(test, &group, nullptr);
                return choice;
            }
    return {};
}

// Keeps a player in the test they have entered, without checking its conditions, participation or
// recruitment times again. An empty result means that the player is treated like one without a
// test.
std::optional<RemoteConfigsBackend::Choice>
RemoteConfigsBackend::ChooseRunningTest(const RemoteConfigUserAdditionalInfo& user, const UsingConfig& current) {
    const Config* const currentConfig = Base::FindBy(configs, current.ConfigId, &Named::id);
    Config* const applicable = FindApplicableConfig(user.userAppVersion);
    if (!current.IsInTest() || !currentConfig || !currentConfig->isActive || !applicable) return {};
    // Ids are right here, since this is the config in which the player got them. Names are used
    // further down, for other configs.
    const Test* test = Base::FindBy(currentConfig->tests, current.TestId, &Named::id);
    if (!test || !test->IsRunning(user.serverTime)) return {};
    const Version* version = Base::FindBy(test->versions, current.VersionId, &Named::id);
    if (!version && !current.VersionId.empty()) return {}; // the test was restarted with other versions

    Choice choice;
    // after a restart of the test the group may be missing: the player stays in the test without one
    choice.usingConfig = current;
    // Without the group, FindFrozen() falls back to the texts of the test itself.
    choice.content = currentConfig->FindFrozen(*test, Base::FindBy(test->groups, current.GroupId, &Named::id), version);
    choice.isSameTest = true;
    if (!choice.content) return {};
    if (applicable == currentConfig) return choice;

    // The player has a newer application, with a newer config. All configs in between must continue the test.
    for (Config* config = applicable; config < currentConfig; ++config)
        if (!config->ContinuesTest(current, user.serverTime)) return {};
    // Needed in addition to the loop, which has no steps if `applicable` stands behind
    // currentConfig in the order.
    test = Base::FindBy(applicable->tests, current.TestName, &Named::name);
    if (!test || !test->IsRunning(user.serverTime)) return {};
    const Group* group = Base::FindBy(test->groups, current.GroupName, &Named::name);
    // If the newer config has no version of this name, `version` is null and the text frozen under
    // the config id is used.
    version = Base::FindBy(test->versions, current.VersionName, &Named::name);
    choice.content = applicable->FindFrozen(*test, group, version);
    if (!choice.content) return {};
    // The hash in usingConfig is still the old one. RequestConfig() replaces it with that of the
    // new content.
    choice.usingConfig.ConfigId = applicable->id;
    choice.SetTest(*test, group, version);
    return choice;
}

} // namespace ZephOnline
