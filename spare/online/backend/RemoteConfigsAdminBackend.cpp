/*
 * Decides whether an uploaded config may be stored, and prepares the record to store.
 * AddOrReplaceConfig() validates the upload, takes over the id of the stored config, then goes
 * through the active tests: a running one keeps its stored content, a starting one is frozen by
 * FreezeTest(). At the end it builds a RemoteConfigsBackend from the result as a trial. The Check
 * functions return the first complaint as text, and an empty text means success.
 */
#include "spare/online/backend/RemoteConfigsAdminBackend.h"

#include "base/Text.h"
#include "spare/online/backend/RemoteConfigsBackend.h"

#include <limits>
#include <set>

namespace ZephOnline {

namespace {

/// Text of the first error, or empty.
using Complaint = std::string;

Complaint CheckCondition(const ConditionDescription& condition) {
    if (condition.parameter.empty()) return "condition error";
    // Builds the condition just to learn whether that works; the result is thrown away.
    const auto built = Condition::FromDescription(condition);
    return built ? "" : "condition error: " + built.GetError().text;
}

Complaint CheckConditions(const std::vector<ConditionDescription>& conditions) {
    for (auto& condition : conditions)
        if (Complaint complaint = CheckCondition(condition); !complaint.empty()) return complaint;
    return "";
}

Complaint CheckVersion(const ApplicationConfigVersion& version) {
    if (version.id.empty()) return "Config Version ID must be filled";
    const std::string prefix = "Version id '" + version.id + "' name '" + version.name + "'";
    // Only checks that there is a text. Whether it is a JSON object shows later, when the fragment
    // is merged.
    if (version.replacementJsonFragment.empty()) return prefix + " replacement Json fragment must be filled";
    const Complaint complaint = CheckConditions(version.conditions);
    return complaint.empty() ? "" : prefix + ": " + complaint;
}

Complaint CheckTest(const ApplicationConfigTest& test) {
    if (test.id.empty()) return "Config Test ID must be filled";
    const std::string prefix = "Test id '" + test.id + "' name '" + test.name + "': ";
    constexpr std::int64_t latest = std::numeric_limits<std::int64_t>::max();
    // Missing limits become the widest possible range, so the comparisons below need no special
    // cases.
    const std::int64_t start = test.runningStartTime.value_or(0), end = test.runningEndTime.value_or(latest);
    // Without these two times players are recruited at any time, so a test with limited running times needs them.
    const std::int64_t recruitmentStart = test.recruitmentStartTime.value_or(1),
                       recruitmentEnd = test.recruitmentEndTime.value_or(latest - 1);
    if (start > end) return prefix + "has wrong running start-end times";
    if (recruitmentStart > recruitmentEnd) return prefix + "has wrong recruiting start-end times";
    if (recruitmentStart < start || recruitmentEnd > end)
        return prefix + "recruiting period must be inside running period";
    if (test.groups.empty()) return prefix + "must contains at least one group";
    if (const Complaint complaint = CheckConditions(test.conditions); !complaint.empty()) return prefix + complaint;
    for (auto& group : test.groups)
        if (group.id.empty()) return prefix + "has group without ID";
    return "";
}

template <class Record>
Complaint CheckAll(const std::vector<Record>& records, Complaint (*check)(const Record&), const char* duplicateError) {
    // Ids are compared exactly here, including the letter case.
    std::set<std::string> ids;
    for (auto& record : records) {
        // Two records with empty ids do not get this far: the check of the first one already
        // complains.
        if (!ids.insert(record.id).second) return duplicateError;
        if (Complaint complaint = check(record); !complaint.empty()) return complaint;
    }
    return "";
}

Complaint Check(const ApplicationConfig& config) {
    if (config.minAppVersion.empty()) return "Field minAppVersion must be filled";
    if (config.json.empty()) return "Base JSON must be filled";
    if (config.id.empty()) return "Config ID must be filled";
    Complaint complaint = CheckAll(config.versions, CheckVersion, "Versions has duplicated ids");
    // Tests are looked at only if the versions are in order, because a single complaint is
    // returned.
    return complaint.empty() ? CheckAll(config.tests, CheckTest, "Tests has duplicated ids") : complaint;
}

// --- tests

void UpdateRunningTest(ApplicationConfigTest& test, const ApplicationConfigTest& uploaded) {
    // What is not copied here stays as stored: conditions, group weights, fragments and all frozen
    // texts. Changing those would alter what the players of the running test get.
    test.participation = uploaded.participation;
    test.runningStartTime = uploaded.runningStartTime;
    test.runningEndTime = uploaded.runningEndTime;
    test.recruitmentStartTime = uploaded.recruitmentStartTime;
    test.recruitmentEndTime = uploaded.recruitmentEndTime;
    // Goes by the stored groups. An uploaded group without a stored partner is ignored, and a
    // stored group that is missing in the upload keeps its testers.
    for (auto& uploadedGroup : uploaded.groups)
        for (auto& group : test.groups)
            if (Base::EqualIgnoringCase(group.id, uploadedGroup.id)) group.forcedUserIDs = uploadedGroup.forcedUserIDs;
}

} // namespace

Base::Result<> Validate(const ApplicationConfig& config) {
    const Complaint complaint = Check(config);
    return complaint.empty() ? Base::Result<>() : Base::Error{complaint, ""};
}

// Fills two levels: first the texts of the test by config or version id, then the same keys for
// each group with its fragment on top. For config "c", active version "v" and two groups, that
// makes 2 texts in the test and 2 in each group. After an error the test is filled in part, so the
// caller must not store it.
Base::Result<> RemoteConfigsAdminBackend::FreezeTest(const ApplicationConfig& config, ApplicationConfigTest& test) {
    test.frozenActiveVersions.clear();
    // The config id is the key for players without a version. Assigning the whole map also drops
    // entries of earlier versions.
    test.frozenJsonByVersion = {{config.id, config.json}};
    for (auto& version : config.versions) {
        // Inactive versions are never chosen for a player, so they are not frozen.
        if (!version.isActive) continue;
        auto merged = MergeJson(config.json, version.replacementJsonFragment);
        if (!merged) return merged.GetError().Within(version.id);
        test.frozenActiveVersions.push_back(version);
        test.frozenJsonByVersion[version.id] = *std::move(merged);
    }
    for (auto& group : test.groups) {
        group.frozenAppConfigByVersion.clear();
        for (auto& [id, json] : test.frozenJsonByVersion) {
            // Starts from the text with the version merged in, so where both set a member, the
            // group wins over the version.
            auto merged = MergeJson(json, group.replacementJsonFragment);
            if (!merged) return merged.GetError().Within(group.id);
            group.frozenAppConfigByVersion[id] = *std::move(merged);
        }
    }
    return {};
}

Base::Result<RemoteConfigsAdminBackend::Added>
RemoteConfigsAdminBackend::AddOrReplaceConfig(const std::optional<ApplicationConfig>& existing,
                                              const ApplicationConfig& uploaded) {
    if (const auto valid = Validate(uploaded); !valid) return valid.GetError();
    // A config that was active before counts as in use even if the upload switches it off.
    Added added{uploaded, uploaded.isActive || (existing && existing->isActive)};
    // Must come before FreezeTest(), which uses the config id as a key of the frozen texts. The
    // backend later looks them up by the stored id.
    if (existing) added.config.id = existing->id;
    for (ApplicationConfigTest& test : added.config.tests) {
        // An inactive test is also taken from the upload as it is, even if the stored one was
        // running. That is how a test is stopped.
        if (!existing || !test.isActive) continue; // tests of a new config stay as they were uploaded
        const ApplicationConfigTest* running = nullptr;
        for (auto& stored : existing->tests)
            if (stored.id == test.id && stored.isActive) running = &stored;
        if (running) {
            // Puts the stored test in place and keeps the uploaded one in `changes`, from which
            // the permitted fields are then copied.
            const ApplicationConfigTest changes = std::exchange(test, *running);
            UpdateRunningTest(test, changes);
        } else if (const auto frozen = FreezeTest(added.config, test); !frozen) {
            return frozen.GetError();
        }
    }
    // The trial build parses conditions and merges the fragments of the versions, so what would
    // stop the server from loading this config is reported now. The backend itself is discarded.
    if (const auto backend = RemoteConfigsBackend::Create({added.config}); !backend) return backend.GetError();
    return added;
}

} // namespace ZephOnline
