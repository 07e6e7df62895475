/*
 * Tests the services for saves, app versions and tournament scores against a local server that
 * accepts logins and answers other paths from the map `responses`. A test fills in the answers,
 * calls a service, runs frames until it has finished, and then looks at the callbacks and the
 * recorded requests. Several tests build the service object anew to show that versions and unsent
 * scores outlive it. For that reason the order of the steps within a test matters: later
 * expectations build on what earlier ones left behind.
 */
#include "online/services/SocialTournaments.h"
#include "online/services/Storage.h"
#include "online/services/Versioner.h"
#include "tests/online/GameServer.h"

#include <gmock/gmock.h>

using namespace ZephOnline;
using Engine::Json;

namespace {

const std::string Refused = LocalServer::Reply(500, "no");

/// Server that accepts every login. `responses` holds those to other paths; without one it sends null.
struct ServicesTest : GameServer {
    using Responses = std::map<std::string, std::string>;
    Responses responses;

    ServicesTest() {
        // The map is searched at each request, so a test can change an answer between two calls.
        // Paths without an entry get "null", which the services take as success.
        respond = [this](const Request& request) {
            if (request.path == "/account/login") return Tokens("A", "R");
            const auto found = responses.find(request.path);
            return found == responses.end() ? "null" : found->second;
        };
    }
};

struct StorageTest : ServicesTest {
    std::shared_ptr<StorageConfig> settings = Settings<StorageConfig>();
    std::string events;
    // Declared last because it uses `settings` while being built and its callbacks write to
    // `events`. The first callback supplies the picture for an id, or nothing for "lost"; the
    // second reports a newer version on the server.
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
    responses["/saves/send"] = R"({"absentBinarySaveIds":["lost","vase"]})";
    settings->UploadThreads = 1; // the lost picture comes first
    storage.SendData("{\"coins\":5}", {{"vase", ""}}, 12);
    EXPECT_TRUE(storage.IsAnyProcess());
    // -1 means that no save has been accepted yet. The version may change only with the server's
    // answer, not when sending starts.
    EXPECT_EQ(storage.LastSendSaveVersion(), -1);
    Wait();
    EXPECT_EQ(storage.LastSendSaveVersion(), 12);
    ASSERT_EQ(requests.size(), 3u)
        << "the server must get the login, the save, and the one absent picture that the game has";
    const Json &save = requests[1].body, &picture = requests[2].body;
    EXPECT_EQ(save["saveVersion"].Integer(), 12);
    EXPECT_EQ(save["binarySaves"].ToText(), R"([{"id":"vase","hash":""}])");
    EXPECT_EQ(Bytes::FromText(picture["binaryData"].Text())->content, "pixels of vase");

    // Takes raw JSON, so that both null and a quoted text can stand for "data". The result tells
    // apart whether a record arrived and whether its content could be unpacked: damaged content
    // still gives "stored", but without JSON.
    const auto loadSave = [&](const std::string& data) {
        responses["/saves/get"] = R"({"saveVersion":12,"data":)" + data + "}";
        std::string result;
        storage.GetStored(12, [&](const auto& stored, const auto& json) {
            result = (stored ? "stored " : "none ") + json.value_or("without json");
        });
        Wait();
        return result;
    };
    EXPECT_EQ(loadSave(save["data"].ToText()), "stored {\"coins\":5}");
    EXPECT_EQ(loadSave("null"), "stored without json");
    EXPECT_EQ(loadSave("\"AAAA\""), "stored without json");
}

TEST_F(StorageTest, ReportsAMoreAdvancedSaveOnTheServer) {
    responses["/saves/send"] = R"({"absentBinarySaveIds":["vase"],"hasMoreProgressiveVersion":true})";
    responses["/saves/meta"] = R"({"hasSave":true,"saveVersion":42,"createdAt":"2025-12-31T18:00:00Z","patches":[]})";
    // The refused save sets off a question for the details of the server's save, and its version
    // 42 reaches the callback. The absent "vase" must not be uploaded any more, so no further path
    // appears.
    storage.SendData("{}", {}, 1);
    Wait();
    EXPECT_EQ(events, "newer 42");
    EXPECT_EQ(TakePaths(), "/account/login /saves/send /saves/meta ");
    EXPECT_EQ(storage.LastSendSaveVersion(), -1) << "a save that the server has refused must not count as sent";
}

TEST_F(StorageTest, PicturesAreDownloadedInParallel) {
    responses["/saves/binary/get"] = R"({"id":"x","binaryData":"cGl4ZWxz"})";
    const auto loadPictures = [&](std::size_t count) {
        events.clear();
        storage.GetAllStoredBinaries(
            std::vector<BinaryInfo>(count),
            [&](const StoredBinaryData& data) { events += data.binaryData.content + " "; },
            [&](bool isDone) { events += isDone ? "done" : "failed"; });
        Wait();
        return events;
    };
    EXPECT_EQ(loadPictures(0), "done");
    EXPECT_EQ(loadPictures(5), "pixels pixels pixels pixels pixels done");
    int requestCount = 0;
    const auto usualResponse = respond;
    // The second of twenty downloads fails. Others are already under way by then, so the number of
    // pictures before "failed" is open and only the end is compared. Fewer than ten requests show
    // that no new ones are started after the failure.
    respond = [&](const Request&) { return ++requestCount == 2 ? Refused : responses["/saves/binary/get"]; };
    EXPECT_THAT(loadPictures(20), testing::EndsWith("failed"))
        << "a failure must be reported once, and nothing after it";
    EXPECT_LT(requestCount, 10);
    respond = usualResponse;

    for (const bool isDeleted : {true, false}) {
        responses["/saves/delete"] = isDeleted ? "null" : Refused;
        storage.DeleteAllSaves([&](bool isSuccess) { EXPECT_EQ(isSuccess, isDeleted); });
        Wait();
    }
}

TEST(VersionTest, ComparesLengthBeforeDigits) {
    struct {
        // A longer part counts as higher before digits are compared: "10" beats "9", and even "02"
        // beats "2". A missing part is empty and so lower than "0". What follows the second dot
        // belongs to the patch, which makes "3.4" higher than "3".
        const char *lower, *higher;
    } const cases[] = {{"1.9.0", "1.10.0"}, {"1.2", "1.02"}, {"", "0"}, {"1", "1.0"}, {"1.2.3", "1.2.3.4"}};
    for (auto& [lower, higher] : cases) EXPECT_LT(VersionData(lower), VersionData(higher)) << lower;
    EXPECT_EQ(VersionData("1.2.3.4").patch, "3.4");
    EXPECT_EQ(VersionData("2").AsString(), "2..");
}

TEST_F(ServicesTest, VersionerKeepsTheAnswerOfTheServer) {
    const auto settings = Settings<VersionerConfig>();
    settings->appVersion = VersionData("1.4.9");
    EXPECT_NE(settings->AppVersion(), settings->appVersion) << "appVersion must be ignored until it is switched on";
    settings->versionUsing = VersionUsing::FromThisConfig;
    std::unique_ptr<Versioner> versioner;
    // Makes a new object each time, as after a restart, so that only what was stored outside it
    // can carry over.
    const auto check = [&] {
        versioner = std::make_unique<Versioner>(*network, *settings);
        versioner->GetVersion([](auto) {});
        application.RunUntil([&] { return !versioner->IsAnyProcess(); });
        return versioner->VersionStatus();
    };
    responses["/versions"] = Refused;
    EXPECT_EQ(check(), VersionStatus::NoUpdatesFound);
    int restarts = 0;
    const auto recheck = [&] { versioner->RecheckRequireds([&] { ++restarts; }); };
    recheck();
    EXPECT_FALSE(versioner->IsAnyProcess()) << "soon after the last check, the versions must not be checked again";

    responses["/versions"] =
        R"({"soft":{"major":"1","minor":"5","patch":"0"},"hard":{"major":"1","minor":"4","patch":"10"}})";
    // One frame as long as the whole period makes the next check due. The hard version 1.4.10 is
    // above the app's 1.4.9, so the restart callback must be called.
    application.RunFrame(settings->recheckPeriod);
    recheck();
    application.RunUntil([&] { return restarts > 0; });
    EXPECT_EQ(versioner->VersionStatusDescription(), "1.4.10");
    application.RunFrame(settings->recheckPeriod);
    recheck();
    EXPECT_FALSE(versioner->IsAnyProcess()) << "after an answer of the server, the versions must not be checked again";

    responses["/versions"] = Refused;
    // The app now meets the hard version 1.4.10 but not the soft 1.5.0. Both are known only from
    // the answer that the previous object received.
    settings->appVersion = VersionData("1.4.10");
    EXPECT_EQ(check(), VersionStatus::UpdateSoftlyRecommended)
        << "without an answer, the last known versions must be used";
    EXPECT_EQ(versioner->VersionStatusDescription(), "1.5.0");
}

TEST_F(ServicesTest, ScoresAreKeptUntilTheServerHasThem) {
    ScoreAccumulator accumulator{{2, 3}};
    // 2 is already there and is not added twice; the order of arrival is kept.
    accumulator.AddItems({1, 2});
    EXPECT_EQ(accumulator.items, (std::vector<std::int64_t>{2, 3, 1}));
    const auto settings = Settings<SocialTournamentsConfig>();
    const auto sendScore = [&](std::int64_t moment) {
        SocialTournaments tournaments(*network, *settings); // a new object, as after a restart
        tournaments.SetCommonData({"id", "Ann", TypeOfAvatar::Facebook, "face"});
        std::optional<bool> isSent;
        tournaments.OnScore(7, Base::DateTime(moment), [&](bool isSuccess) { isSent = isSuccess; });
        application.RunUntil([&] { return isSent.has_value(); });
        return *isSent;
    };
    // Scores 1 and 2 fail and must be stored, so the third attempt sends [1,2,3]. Its success
    // clears them, and the fourth sends just [4].
    responses["/tournaments/scores"] = Refused;
    EXPECT_FALSE(sendScore(1));
    EXPECT_FALSE(sendScore(2));
    responses.clear();
    EXPECT_TRUE(sendScore(3));
    EXPECT_EQ(requests.back().body.ToText(),
              R"({"socialId":"id","playerName":"Ann","avatarType":2,"avatar":"face","level":7,"items":[1,2,3],)"
              R"("ProcessType":1,"ProcessTypeCode":1})");
    EXPECT_TRUE(sendScore(4));
    EXPECT_EQ(requests.back().body["items"].ToText(), "[4]");

    SocialTournaments tournaments(*network, *settings);
    int answers = 0;
    const auto usualResponse = respond;
    // Score 5 goes out as [5] and is accepted. Score 6 is won before that answer arrives and goes
    // out as [5,6], which is refused. The answer to the first request may remove only 5, so that 6
    // is sent again together with 7.
    respond = [&](const Request& request) {
        return request.body["items"].Size() == 2 ? Refused : usualResponse(request);
    };
    for (const int moment : {5, 6}) tournaments.OnScore(7, Base::DateTime(moment), [&](bool) { ++answers; });
    application.RunUntil([&] { return answers == 2; });
    respond = usualResponse;
    EXPECT_TRUE(sendScore(7));
    EXPECT_EQ(requests.back().body["items"].ToText(), "[6,7]")
        << "a score must be kept if it was won while the previous one was being sent";

    responses["/tournaments/leaderboard"] =
        R"({"timeLeft":5,"scoredUsers":[{"socialId":"bob","playerName":"<color=red>BOB","scores":9,"avatarType":1},)"
        R"({"playerName":"Zoë\n\n)" +
        std::string(100'000, 'e') + "\"}]}";
    std::optional<SocialTournamentsLeaderboard> leaderboard;
    tournaments.GetLeaderboard([&](auto received) { leaderboard = received; });
    application.RunUntil([&] { return leaderboard.has_value(); });
    EXPECT_EQ(leaderboard->scoredUsers.at(0).socialId, "bob");
    EXPECT_EQ(leaderboard->scoredUsers.at(0).scores, 9);
    EXPECT_EQ(leaderboard->scoredUsers.at(0).playerName, "color=red>BOB") << "a name must not contain tags of the text";
    // The two line breaks are gone, and of the 100,000 letters 35 are left, which makes 38
    // characters with "Zoë".
    EXPECT_EQ(leaderboard->scoredUsers.at(1).playerName, "Zoë" + std::string(35, 'e')) << "long names must be cut off";
}
