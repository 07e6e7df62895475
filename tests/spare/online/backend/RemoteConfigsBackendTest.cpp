/*
 * Uploads configs through the admin side and requests them as players do, checking which JSON,
 * version, test and group they get. The fixture links both sides: Upload puts a config into the
 * list and rebuilds the backend, and Request sends the stored selection and keeps the new one for
 * the next call. The order of uploads and requests therefore matters, and `stored` decides whether
 * a player is new or known. The remaining tests cover validation, freezing, hashes and the merging
 * of JSON.
 */
#include "spare/online/backend/RemoteConfigsBackend.h"

#include "online/configs/UserData.h"
#include "spare/online/backend/RemoteConfigsAdminBackend.h"
#include "spare/online/backend/TextHashes.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ZephOnline;
using State = UsingConfig::StateChange;

namespace {

const ConditionDescription ForWinners{TypeOfCondition::Formula, "return level > 10;"};

/// Config in which "color" is red, or blue for winners. All players test "size": a quarter of them gets 1, the others
/// 2.
ApplicationConfig Uploaded(const std::string& id = "one", const std::string& minAppVersion = "1.0") {
    ApplicationConfig config{id, true, false, minAppVersion, R"({"color":"red"})"};
    config.versions = {{"winners", "For winners", true, {ForWinners}, R"({"color":"blue"})"}};
    // The IDs of the test and its groups contain the config's ID, but the names do not. Two
    // configs can thus hold what counts as the same test under different IDs.
    ApplicationConfigTest test{"size-" + id, "Size", true};
    test.participation = 100;
    test.groups = {{"small-" + id, "Small", 1, R"({"size":1})"}, {"large-" + id, "Large", 3, R"({"size":2})"}};
    config.tests = {test};
    return config;
}

ApplicationConfig WithoutTests(ApplicationConfig config) {
    config.tests.clear();
    return config;
}

struct BackendTest : testing::Test {
    std::vector<ApplicationConfig> configs;
    std::unique_ptr<RemoteConfigsBackend> backend;
    // The periods in the tests are set around this time: recruitment that ends at 50 is over,
    // while a run until 200 goes on.
    RemoteConfigUserAdditionalInfo user{.serverTime = 100, .userAppVersion = VersionData("1.5")};
    ConditionInput input;
    std::optional<UsingConfig> stored;
    State change = State::Unknown;

    /// Stores the config without its tests first, because only tests that are added to a stored config are frozen.
    void Upload(const ApplicationConfig& config) {
        auto existing = std::ranges::find(configs, config.id, &ApplicationConfig::id);
        // insert() may move the whole vector, so the iterator it returns has to replace the old
        // one.
        if (existing == configs.end()) existing = configs.insert(existing, WithoutTests(config));
        const auto added = RemoteConfigsAdminBackend::AddOrReplaceConfig(*existing, config);
        ASSERT_TRUE(added) << added.GetError().ToText();
        *existing = added->config;
        // A new backend forgets whatever the last one held in memory, so only `stored` carries a
        // player's membership from one upload to the next.
        backend = *RemoteConfigsBackend::Create(configs);
    }
    /// Requests the config of a player who still has the last one. Returns its JSON, or nothing if the player has it
    /// already.
    std::string Request() {
        // The stored config is passed twice, as what the player reports and as what the server
        // remembers. A new player reports an empty one.
        const RemoteConfigResponse answer = backend->RequestConfig(user, input, stored.value_or(UsingConfig()), stored);
        stored = answer.usingConfig;
        change = answer.testStateChanging;
        return answer.json;
    }
    // Without a stored config the request is that of a new player, who may enter a test and gets
    // the whole JSON.
    std::string RequestAnew() {
        stored.reset();
        return Request();
    }
};

} // namespace

TEST_F(BackendTest, SelectsAConfigByApplicationAndConditions) {
    auto config = Uploaded();
    config.tests.clear();
    Upload(config);
    config.id = "two";
    // Versions are compared part by part, so 1.10 is newer than the player's 1.5 and this config
    // is not for them yet.
    config.minAppVersion = "1.10";
    config.json = R"({"color":"green"})";
    Upload(config);

    EXPECT_EQ(Request(), R"({"color":"red"})");
    EXPECT_EQ(change, State::StillNoTest);
    EXPECT_EQ(Request(), "") << "the player has this config already";
    input.AddItem("level", 11);
    EXPECT_EQ(Request(), R"({"color":"blue"})");
    EXPECT_EQ(stored->VersionName, "For winners");

    // The hash is right and the config's ID is wrong. An equal hash alone is not enough to leave
    // the JSON out of the answer.
    const UsingConfig reported{.ConfigId = "another", .ResultConfigHash = stored->ResultConfigHash};
    EXPECT_EQ(backend->RequestConfig(user, input, reported, stored).json, R"({"color":"blue"})")
        << "the player reports another config than the stored one";

    input = {};
    // 1.10 satisfies both configs and gets the one with the higher minimum. 0.9 satisfies neither,
    // so both the JSON and the stored config's ID stay empty.
    for (auto& [version, json] : {std::pair("1.10", R"({"color":"green"})"), std::pair("0.9", "")}) {
        user.userAppVersion = VersionData(version);
        EXPECT_EQ(RequestAnew(), json);
        EXPECT_EQ(stored->ConfigId.empty(), std::string_view(json).empty());
    }
    config.id = "one";
    // Two configs with one ID make the whole creation fail, whereas the statement after `return`
    // added below only causes a warning.
    EXPECT_FALSE(RemoteConfigsBackend::Create({config, config}));
    config.versions[0].conditions[0].parameter += "int more = 1;";
    std::vector<std::string> warnings;
    EXPECT_TRUE(RemoteConfigsBackend::Create({config}, &warnings));
    EXPECT_EQ(warnings.size(), 1);
}

TEST_F(BackendTest, PlayersStayInTheirTests) {
    Upload(Uploaded());
    std::map<std::string, int> sizes;
    // 40 new players with weights of 1 and 3 give exactly 10 and 30, so the groups are dealt out
    // in proportion and not drawn by chance for each player.
    for (int i = 0; i < 40; ++i) ++sizes[RequestAnew()];
    EXPECT_EQ(sizes,
              (std::map<std::string, int>{{R"({"color":"red","size":1})", 10}, {R"({"color":"red","size":2})", 30}}));
    EXPECT_EQ(change, State::EnterInTest);
    // The last of the 40 players may be in either group; the checks below hold for both.
    const UsingConfig member = *stored;

    // The next upload changes everything, but not for players who are in the test already.
    auto next = Uploaded();
    next.json = R"({"color":"black"})";
    next.tests[0].groups = {{"huge", "Huge", 1, R"({"size":9})"}};
    // At time 100 this end has passed but the one of the run has not. Members keep their JSON, and
    // new players get the plain config without a test.
    next.tests[0].recruitmentEndTime = 50;
    next.tests[0].runningEndTime = 200;
    Upload(next);
    EXPECT_EQ(Request(), "");
    EXPECT_EQ(change, State::StillInTest);
    EXPECT_EQ(RequestAnew(), R"({"color":"black"})");
    EXPECT_EQ(change, State::StillNoTest);

    // The request for a new player has overwritten `stored`, so the member has to be put back.
    stored = member;
    // One past the end of the run at 200, which takes the member out of the test.
    user.serverTime = 201;
    EXPECT_EQ(Request(), R"({"color":"black"})");
    EXPECT_EQ(change, State::ExitFromTest);

    // The test is uploaded once inactive and once active. This restarts it, and its JSON is frozen
    // anew from the black base and the group "huge". With both end times removed, the server time
    // of 201 no longer keeps players out.
    next.tests[0].isActive = false;
    Upload(next);
    next.tests[0].isActive = true;
    next.tests[0].recruitmentEndTime.reset();
    next.tests[0].runningEndTime.reset();
    Upload(next);
    EXPECT_EQ(RequestAnew(), R"({"color":"black","size":9})") << "the test was restarted with another group";

    stored = member;
    // The player's size came from the removed group and disappears, while the membership and the
    // group's ID are kept.
    EXPECT_EQ(Request(), R"({"color":"black"})") << "the player's group was removed, but the test continues";
    EXPECT_EQ(change, State::StillInTest);
    EXPECT_EQ(stored->GroupId, member.GroupId);
}

TEST_F(BackendTest, ShareOfParticipantsIsExactAndStable) {
    auto config = Uploaded();
    config.tests[0].participation = 30;
    Upload(config);
    const auto entered = [&] {
        std::string players;
        // Runs over 100 consecutive values, half of them negative, so a participation of 30
        // percent must give exactly 30 players. The fixture's own user is the counter, as the
        // requests read it.
        for (user.userRandomInt = -50; user.userRandomInt < 50; ++user.userRandomInt) {
            // Each request starts without a stored config; otherwise a player who entered in an
            // earlier round would count as still in the test, not as entering.
            RequestAnew();
            players += change == State::EnterInTest ? '1' : '0';
        }
        return players;
    };
    const std::string players = entered();
    EXPECT_EQ(std::ranges::count(players, '1'), 30);
    EXPECT_EQ(entered(), players);
    // The same configs in a new backend select other players. The choice is stable within one
    // backend only and does not follow from userRandomInt and the config alone.
    backend = *RemoteConfigsBackend::Create(configs);
    const std::string others = entered();
    EXPECT_EQ(std::ranges::count(others, '1'), 30);
    EXPECT_NE(others, players);
}

TEST_F(BackendTest, TestsContinueInNewerConfigs) {
    Upload(Uploaded());
    input.AddItem("level", 11);
    Request();
    const UsingConfig member = *stored;
    EXPECT_EQ(member.VersionName, "For winners");
    Upload(Uploaded("two", "2.0"));
    Upload(Uploaded("three", "3.0"));
    // 3.1 satisfies all three configs and the newest is taken. The member moves along into its
    // test, though the test and group IDs are different there.
    user.userAppVersion = VersionData("3.1");
    Request();
    EXPECT_EQ(change, State::StillInTest);
    EXPECT_EQ(stored->ConfigId, "three");
    EXPECT_EQ(stored->TestId, "size-three");
    EXPECT_EQ(stored->GroupName, member.GroupName);
    EXPECT_EQ(Request(), "");

    stored = member;
    // The member's version can no longer be found, so the membership cannot be carried over and
    // the player enters the test of the newest config afresh.
    stored->VersionId = "gone";
    Request();
    EXPECT_EQ(change, State::ReenterInOtherTest) << "the test no longer has the player's version";

    auto two = Uploaded("two", "2.0");
    // Config "three" still has its test, but "two" between it and "one" has none. This gap ends
    // the continuation, so the member enters the test in "three" as another one.
    two.tests.clear();
    Upload(two);
    stored = member;
    Request();
    EXPECT_EQ(change, State::ReenterInOtherTest);
}

TEST_F(BackendTest, TestersGetTheirConfigs) {
    auto config = Uploaded();
    // With no share of participants and an inactive config, a listed user ID is the only way to
    // get any JSON.
    config.tests[0].participation = 0;
    config.tests[0].groups[1].forcedUserIDs = {"Tess"};
    config.isActive = false;
    Upload(config);
    // As long as only "Tess" is listed, "tess" gets nothing, so being a tester at all takes an
    // exact match.
    for (auto& [id, json] : {std::pair("Tess", R"({"color":"red","size":2})"), std::pair("tess", "")}) {
        input.AddItem(UserDataAccumulator::ForcedConfigUserIDKey, std::string(id));
        EXPECT_EQ(RequestAnew(), json) << id;
        EXPECT_EQ(Request(), json) << "testers get the whole config each time";
        EXPECT_EQ(stored->ResultConfigHash, "");
    }
    config.id = "two";
    config.tests[0].id = "size-two";
    // Now "tess" is listed as well and counts as a tester. The search that follows ignores case
    // and stops at "Tess" in the first config, hence size 2 and not the 1 of the group that lists
    // "tess".
    config.tests[0].groups[0].forcedUserIDs = {"tess"};
    Upload(config);
    EXPECT_EQ(RequestAnew(), R"({"color":"red","size":2})")
        << "the first matching tester counts, whatever the case of the id";
}

TEST(RemoteConfigsAdminTest, ReportsErrorsInConfigs) {
    using Config = ApplicationConfig;
    const std::string test = "Test id 'size-one' name 'Size': ";
    // Each function spoils a fresh valid config. The first two also empty the JSON, which shows
    // the order of the checks: minAppVersion comes before the JSON, and the JSON before the
    // config's ID.
    const std::pair<void (*)(Config&), std::string> cases[] = {
        {[](Config& c) { c.minAppVersion = c.json = ""; }, "Field minAppVersion must be filled"},
        {[](Config& c) { c.id = c.json = ""; }, "Base JSON must be filled"},
        {[](Config& c) { c.id = ""; }, "Config ID must be filled"},
        {[](Config& c) { c.versions.push_back(c.versions[0]); }, "Versions has duplicated ids"},
        {[](Config& c) { c.tests.push_back(c.tests[0]); }, "Tests has duplicated ids"},
        {[](Config& c) { c.versions[0].replacementJsonFragment = ""; },
         "Version id 'winners' name 'For winners' replacement Json fragment must be filled"},
        {[](Config& c) { c.versions[0].conditions[0].parameter = "return x > 1"; },
         "Version id 'winners' name 'For winners': condition error: Not found expression"},
        {[](Config& c) { c.tests[0].runningStartTime = 1000; },
         test + "recruiting period must be inside running period"},
        {[](Config& c) { c.tests[0].runningEndTime = -1; }, test + "has wrong running start-end times"},
        {[](Config& c) { c.tests[0].recruitmentEndTime = 0; }, test + "has wrong recruiting start-end times"},
        {[](Config& c) { c.tests[0].groups.clear(); }, test + "must contains at least one group"},
        {[](Config& c) { c.tests[0].conditions = {{TypeOfCondition::Int}}; }, test + "condition error"},
        {[](Config& c) { c.tests[0].groups[0].id = ""; }, test + "has group without ID"},
    };
    EXPECT_TRUE(Validate(Uploaded()));
    for (auto& [spoil, error] : cases) {
        ApplicationConfig config = Uploaded();
        spoil(config);
        // The empty first argument means that nothing is stored yet.
        const auto added = RemoteConfigsAdminBackend::AddOrReplaceConfig({}, config);
        ASSERT_FALSE(added) << error;
        EXPECT_EQ(added.GetError().text, error);
    }
    ApplicationConfig config = Uploaded();
    config.json = "[]";
    // The same config without its tests is passed as the stored one, because the JSON is merged
    // only when a test joins a stored config.
    EXPECT_FALSE(RemoteConfigsAdminBackend::AddOrReplaceConfig(WithoutTests(config), config))
        << "nothing can be merged into a JSON list";
}

TEST(RemoteConfigsAdminTest, NewConfigIsKeptUnchanged) {
    // With nothing stored, the upload is taken as it is and nothing is frozen. The second call
    // finds a stored config without the test and freezes its JSON.
    ApplicationConfig config = RemoteConfigsAdminBackend::AddOrReplaceConfig({}, Uploaded())->config;
    EXPECT_TRUE(config.tests.at(0).frozenJsonByVersion.empty());
    config = RemoteConfigsAdminBackend::AddOrReplaceConfig(WithoutTests(config), config)->config;
    const auto frozen = config.tests.at(0).frozenJsonByVersion;
    EXPECT_FALSE(frozen.empty());
    config.json = R"({"color":"black"})"; // changed after the test was frozen
    // Again nothing is stored, so the frozen JSON survives although the base is now black and
    // would give another result.
    EXPECT_EQ(RemoteConfigsAdminBackend::AddOrReplaceConfig({}, config)->config.tests.at(0).frozenJsonByVersion,
              frozen);
}

TEST(TextHashes, AreComputedOnce) {
    StringHashCache cache;
    cache.Precalculate(std::vector<std::string>{"", "{}"});
    const std::string& known = cache.GetHash("{}");
    // An empty map is written as {}, so its hash must equal that of the text. GetHash() differs
    // only in using capital letters.
    EXPECT_EQ(known, HashGen::GetObjectHash2(std::map<std::string, int>()));
    EXPECT_EQ(HashGen::GetHash("{}"), Base::Upper(known));
    // The same address shows that the reference leads to the cache's own entry and not to a new
    // string.
    EXPECT_EQ(&cache.GetHash("{}"), &known);
}

TEST(MergeJsonTest, OverridesFieldsOfAnObject) {
    // Objects are merged field by field at any depth seen here. A null leaves the old value, so b
    // stays 1; the list is replaced by default, and the number d gives way to an object.
    EXPECT_EQ(*MergeJson(R"({"a":{"b":1,"c":[1,2]},"d":1})", R"({"a":{"c":[3],"b":null},"d":{"e":2}})"),
              R"({"a":{"b":1,"c":[3]},"d":{"e":2}})");
}

TEST(MergeJsonTest, CombinesListsAsRequested) {
    const auto merge = [](MergeArrayHandling arrays) {
        return *MergeJson(R"({"a":[1,{"b":1}]})", R"({"a":[1,{"c":2},3]})", arrays);
    };
    EXPECT_EQ(merge(MergeArrayHandling::Concat), R"({"a":[1,{"b":1},1,{"c":2},3]})");
    // Only the 1 occurs in both lists, so Union adds it once; the two objects differ and are both
    // kept.
    EXPECT_EQ(merge(MergeArrayHandling::Union), R"({"a":[1,{"b":1},{"c":2},3]})");
    EXPECT_EQ(merge(MergeArrayHandling::Replace), R"({"a":[1,{"c":2},3]})");
    // Merge goes by position: the second elements are objects and are joined, and the 3 has no
    // partner and is appended.
    EXPECT_EQ(merge(MergeArrayHandling::Merge), R"({"a":[1,{"b":1,"c":2},3]})");
}
