#include "online/services/SocialTournaments.h"
#include "online/services/Storage.h"
#include "online/services/Versioner.h"
#include "tests/online/GameServer.h"

#include <gmock/gmock.h>

using namespace ZephOnline;
using Engine::Json;

namespace {

const std::string Refused = LocalServer::Reply(500, "no");

/// Server that accepts every login. `answers` holds its responses to other paths; without one it sends null.
struct ServicesTest : GameServer {
    using Answers = std::map<std::string, std::string>;
    Answers answers;

    ServicesTest() {
        answer = [this](const Request& request) {
            if (request.path == "/account/login") return Tokens("A", "R");
            const auto found = answers.find(request.path);
            return found == answers.end() ? "null" : found->second;
        };
    }
};

struct StorageTest : ServicesTest {
    std::shared_ptr<StorageConfig> settings = Settings<StorageConfig>();
    std::string events;
    Storage storage{
        *network, *settings,
        [](const std::string& id) { return id == "lost" ? std::nullopt : std::optional("pixels of " + id); },
        [this](int version) { events += "newer " + std::to_string(version); }};

    void Wait() {
        application.RunUntil([&] { return !storage.IsAnyProcess(); });
    }
};

} // namespace

TEST_F(StorageTest, SavesAreSentCompressed) {
    answers["/saves/send"] = R"({"absentBinarySaveIds":["lost","vase"]})";
    storage.SendData("{\"coins\":5}", {{"vase", ""}}, 12);
    EXPECT_TRUE(storage.IsAnyProcess());
    EXPECT_EQ(storage.LastSendSaveVersion(), -1);
    Wait();
    EXPECT_EQ(storage.LastSendSaveVersion(), 12);
    ASSERT_EQ(requests.size(), 3u) << "login, save, and the one absent picture that the game has";
    const Json &save = requests[1].body, &picture = requests[2].body;
    EXPECT_EQ(save["saveVersion"].Integer(), 12);
    EXPECT_EQ(save["binarySaves"].ToText(), R"([{"id":"vase","hash":""}])");
    EXPECT_EQ(Bytes::FromText(picture["binaryData"].Text())->content, "pixels of vase");

    const auto get = [&](const std::string& data) {
        answers["/saves/get"] = R"({"saveVersion":12,"data":)" + data + "}";
        std::string got;
        storage.GetStored(12, [&](const auto& stored, const auto& json) {
            got = (stored ? "stored " : "none ") + json.value_or("without json");
        });
        Wait();
        return got;
    };
    EXPECT_EQ(get(save["data"].ToText()), "stored {\"coins\":5}");
    EXPECT_EQ(get("null"), "stored without json");
    EXPECT_EQ(get("\"AAAA\""), "stored without json");
}

TEST_F(StorageTest, ReportsAMoreAdvancedSaveOnTheServer) {
    answers["/saves/send"] = R"({"absentBinarySaveIds":["vase"],"hasMoreProgressiveVersion":true})";
    answers["/saves/meta"] = R"({"hasSave":true,"saveVersion":42,"createdAt":"2025-12-31T18:00:00Z","patches":[]})";
    storage.SendData("{}", {}, 1);
    Wait();
    EXPECT_EQ(events, "newer 42");
    EXPECT_EQ(Paths(), "/account/login /saves/send /saves/meta ");
    EXPECT_EQ(storage.LastSendSaveVersion(), -1) << "the server has refused this save";
}

TEST_F(StorageTest, PicturesAreDownloadedInParallel) {
    answers["/saves/binary/get"] = R"({"id":"x","binaryData":"cGl4ZWxz"})";
    const auto load = [&](std::size_t count) {
        events.clear();
        storage.GetAllStoredBinaries(
            std::vector<BinaryInfo>(count),
            [&](const StoredBinaryData& data) { events += data.binaryData.content + " "; },
            [&](bool isDone) { events += isDone ? "done" : "failed"; });
        Wait();
        return events;
    };
    EXPECT_EQ(load(0), "done");
    EXPECT_EQ(load(5), "pixels pixels pixels pixels pixels done");
    int asked = 0;
    const auto usual = answer;
    answer = [&](const Request&) { return ++asked == 2 ? Refused : answers["/saves/binary/get"]; };
    EXPECT_THAT(load(20), testing::EndsWith("failed")) << "a failure is reported once, and nothing after it";
    EXPECT_LT(asked, 10);
    answer = usual;

    for (const bool isDeleted : {true, false}) {
        answers["/saves/delete"] = isDeleted ? "null" : Refused;
        storage.DeleteAllSaves([&](bool is) { EXPECT_EQ(is, isDeleted); });
        Wait();
    }
}

TEST(VersionTest, ComparesLengthBeforeDigits) {
    struct {
        const char *lower, *higher;
    } const cases[] = {{"1.9.0", "1.10.0"}, {"1.2", "1.02"}, {"", "0"}, {"1", "1.0"}, {"1.2.3", "1.2.3.4"}};
    for (auto& [lower, higher] : cases) EXPECT_LT(VersionData(lower), VersionData(higher)) << lower;
    EXPECT_EQ(VersionData("1.2.3.4").patch, "3.4");
    EXPECT_EQ(VersionData("2").AsString(), "2..");
}

TEST_F(ServicesTest, VersionerKeepsTheAnswerOfTheServer) {
    const auto settings = Settings<VersionerConfig>();
    settings->appVersion = VersionData("1.4.9");
    EXPECT_NE(settings->AppVersion(), settings->appVersion) << "appVersion counts only when it is switched on";
    settings->versionUsing = VersionUsing::FromThisConfig;
    std::unique_ptr<Versioner> versioner;
    const auto check = [&] {
        versioner = std::make_unique<Versioner>(*network, *settings);
        versioner->GetVersion([](auto) {});
        application.RunUntil([&] { return !versioner->IsAnyProcess(); });
        return versioner->VersionStatus();
    };
    answers["/versions"] = Refused;
    EXPECT_EQ(check(), VersionStatus::NoUpdatesFound);
    int restarts = 0;
    const auto recheck = [&] { versioner->RecheckRequireds([&] { ++restarts; }); };
    recheck();
    EXPECT_FALSE(versioner->IsAnyProcess()) << "the last check was too recent";

    answers["/versions"] =
        R"({"soft":{"major":"1","minor":"5","patch":"0"},"hard":{"major":"1","minor":"4","patch":"10"}})";
    application.RunFrame(settings->recheckPeriod);
    recheck();
    application.RunUntil([&] { return restarts > 0; });
    EXPECT_EQ(versioner->VersionStatusDescription(), "1.4.10");
    application.RunFrame(settings->recheckPeriod);
    recheck();
    EXPECT_FALSE(versioner->IsAnyProcess()) << "after an answer of the server, versions are not checked again";

    answers["/versions"] = Refused;
    settings->appVersion = VersionData("1.4.10");
    EXPECT_EQ(check(), VersionStatus::UpdateSoftlyRecommended) << "without an answer, the last known versions count";
    EXPECT_EQ(versioner->VersionStatusDescription(), "1.5.0");
}

TEST_F(ServicesTest, ScoresAreKeptUntilTheServerHasThem) {
    ScoreAccumulator accumulator{{2, 3}};
    accumulator.AddItems({1, 2});
    EXPECT_EQ(accumulator.items, (std::vector<std::int64_t>{2, 3, 1}));
    const auto settings = Settings<SocialTournamentsConfig>();
    const auto score = [&](std::int64_t moment) {
        SocialTournaments tournaments(*network, *settings); // a new object, as after a restart
        tournaments.SetCommonData({"id", "Ann", TypeOfAvatar::Facebook, "face"});
        std::optional<bool> isSent;
        tournaments.OnScore(7, Base::DateTime(moment), [&](bool is) { isSent = is; });
        application.RunUntil([&] { return isSent.has_value(); });
        return *isSent;
    };
    answers["/tournaments/scores"] = Refused;
    EXPECT_FALSE(score(1));
    EXPECT_FALSE(score(2));
    answers.clear();
    EXPECT_TRUE(score(3));
    EXPECT_EQ(requests.back().body.ToText(),
              R"({"socialId":"id","playerName":"Ann","avatarType":2,"avatar":"face","level":7,"items":[1,2,3],)"
              R"("ProcessType":1,"ProcessTypeCode":1})");
    EXPECT_TRUE(score(4));
    EXPECT_EQ(requests.back().body["items"].ToText(), "[4]");

    answers["/tournaments/leaderboard"] =
        R"({"timeLeft":5,"scoredUsers":[{"socialId":"bob","playerName":"<color=red>BOB","scores":9,"avatarType":1},)"
        R"({"playerName":"Zoë\n\n)" +
        std::string(100'000, 'e') + "\"}]}";
    SocialTournaments tournaments(*network, *settings);
    std::optional<SocialTournamentsLeaderboard> leaderboard;
    tournaments.GetLeaderboard([&](auto received) { leaderboard = received; });
    application.RunUntil([&] { return leaderboard.has_value(); });
    EXPECT_EQ(leaderboard->scoredUsers.at(0).socialId, "bob");
    EXPECT_EQ(leaderboard->scoredUsers.at(0).scores, 9);
    EXPECT_EQ(leaderboard->scoredUsers.at(0).playerName, "color=red>BOB") << "a name must not contain tags of the text";
    EXPECT_EQ(leaderboard->scoredUsers.at(1).playerName, "Zoë" + std::string(35, 'e')) << "long names are cut off";
}
