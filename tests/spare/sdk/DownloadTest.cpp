#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/http/ApiClient.h"
#include "spare/sdk/http/DownloadingQueue.h"
#include "spare/sdk/http/FileDownloader.h"
#include "tests/spare/sdk/DownloadFixture.h"

#include <gmock/gmock.h>
#include <zlib.h>

using namespace testing;
namespace Files = Engine::Files;

namespace {

struct Thing {
    std::string name;
    void Describe(Base::Fields& f) { FIELDS(f, name); }
};

} // namespace

TEST_F(DownloadTest, QueueDownloadsOneFileAfterAnother) {
    Http::DownloadingQueue queue{Http::EngineHttpClient(server.Address())};
    std::int64_t received = 0;
    std::vector<Http::DownloadFileRequest> files;
    for (const char* path : {"/new", "/same", "/gone", "/hearsay", "/long"})
        files.emplace_back(path, file + path, "abc");
    files.back().AtMost(1000);
    for (auto& request : files) queue.Enqueue(request.OnProgress([&](std::int64_t bytes) { received = bytes; }));
    application.RunUntil([&] { return !queue.InProgress(); }, 0.1);

    EXPECT_THAT(Paths(), ElementsAre("GET /new", "GET /same", "GET /gone", "GET /gone", "GET /hearsay", "GET /long"))
        << "requests with an error are sent a second time";
    EXPECT_NE(requests[0].find("If-None-Match: abc\r\n"), std::string::npos);
    const auto result = [&](int i) {
        const auto& response = files[i].Response().value();
        return std::to_string(response.ResponseCode) + " " + response.Path + " " + response.ETag;
    };
    EXPECT_EQ(result(0), "200 " + file + "/new abc");
    EXPECT_EQ(result(1), "304  abc");
    EXPECT_EQ(result(2), "404  ");
    EXPECT_EQ(result(3), "203  ") << "an unexpected status is returned without a file";
    EXPECT_EQ(result(4), "0  ") << "the file is larger than AtMost() allows";
    EXPECT_TRUE(Files::Exists(file + "/new"));
}

TEST_F(DownloadTest, CancelledRequestIsAnsweredImmediately) {
    Http::DownloadingQueue queue{Http::EngineHttpClient(server.Address())};
    std::stop_source stopAll, stopOne;
    queue.SetExecutionCancellationToken(stopAll.get_token());
    const Http::DownloadFileRequest slow("/slow", file), cancelled("/b", file, "", stopOne.get_token()),
        last("/c", file);
    for (auto* request : {&slow, &cancelled, &last}) queue.Enqueue(*request);
    application.RunFrame(0.1);
    stopOne.request_stop();
    EXPECT_TRUE(cancelled.IsDone());
    EXPECT_FALSE(slow.IsDone());
    stopAll.request_stop();
    application.RunFrame(0.1);
    for (auto* request : {&slow, &cancelled, &last}) EXPECT_TRUE(request->IsDone() && !request->Response());
    EXPECT_FALSE(queue.InProgress());
    slowAnswer.set_value();

    queue.SetExecutionCancellationToken({});
    const Http::DownloadFileRequest next("/d", file);
    queue.Enqueue(next);
    application.RunUntil([&] { return next.IsDone(); });
    EXPECT_EQ(next.Response()->ResponseCode, 200);
}

TEST_F(DownloadTest, ApiRequestsAreRepeatedUnlessTheErrorIsFinal) {
    using namespace Dodi::Networking;
    struct ThingRequest : RequestOf<Thing> {
        RequestMethod method = RequestMethod::Post;
        std::string path = "/thing";
        RequestMethod Method() const override { return method; }
        std::string Path() const override { return path; }
    };
    struct Picture : BinaryFormDataRequest {
        RequestMethod Method() const override { return RequestMethod::Put; }
        std::string Path() const override { return "/picture"; }
        std::string FieldName() const override { return "avatar"; }
        std::string FileName() const override { return "me\".png"; }
        std::string FileBytes() const override { return "\x89PNG"; }
        std::string MimeType() const override { return "image/png"; }
    };
    Client client({server.Address(""), "secret", "label", "1.2.3"});
    std::vector<int> codes;
    const auto listening = Client::OnRequestFinished().Subscribe([&](auto& data) { codes.push_back(data.statusCode); });
    const auto send = [&](const std::shared_ptr<Request>& request) -> bool {
        std::vector<bool> answers;
        request->SetCallback([&](Request&, bool success) { answers.push_back(success); });
        request->Send(client, 2, 0.5f);
        application.RunUntil([&] { return !answers.empty(); }, 0.1);
        for (int i = 0; i < 20; ++i) application.RunFrame(0.1);
        EXPECT_EQ(answers.size(), 1u);
        return answers.front();
    };

    const auto thing = std::make_shared<ThingRequest>();
    thing->AddQuery("a", "1").AddQuery("b", "").AddQuery("c", "x y").SetPayload(Thing{"cup"});
    EXPECT_TRUE(send(thing));
    EXPECT_EQ(thing->Result()->name, "vase");
    EXPECT_THAT(requests.back(),
                AllOf(StartsWith("POST /thing?a=1&c=x%20y HTTP"), HasSubstr("Content-Type: application/json"),
                      HasSubstr("GoogleIdentificationId: secret\r\n"), HasSubstr("bver: 1.2.3\r\n"),
                      HasSubstr("\"name\":\"cup\"")));
    EXPECT_TRUE(send(std::make_shared<Picture>()));
    EXPECT_THAT(requests.back(),
                AllOf(StartsWith("POST /picture"), HasSubstr("name=\"avatar\"; filename=\"me%22.png\""),
                      HasSubstr("image/png\r\n\r\n\x89PNG\r\n--")));

    thing->method = RequestMethod::Get;
    requests.clear(), codes.clear();
    for (const char* path : {"/gone", "/old", "/busy", "/cut"}) {
        thing->path = path;
        EXPECT_FALSE(send(thing));
    }
    EXPECT_THAT(requests, SizeIs(1 + 1 + 3 + 3));
    EXPECT_THAT(codes, ElementsAre(-1, 426, -1, -1));
    thing->path = "/long";
    EXPECT_FALSE(send(thing));
    client.SetMaxAnswerSize(4 << 20);
    EXPECT_TRUE(send(thing));
    thing->method = RequestMethod::None;
    EXPECT_THROW(client.Send(thing, 0, 0), std::invalid_argument);
}

TEST_F(DownloadTest, SlowDownloadsAreAbortedAndTheOldFileIsKept) {
    using Dodi::DownloadUtils, Dodi::RequestInfo;
    Dodi::FileDownloader downloader;
    std::string outcome;
    const auto run = [&](auto make, double frame = 0) {
        outcome.clear();
        application.scenes.routines.Start([&] { return make(); });
        application.RunUntil([&] { return !outcome.empty(); }, frame);
    };
    const auto recordOutcome = [&](bool completed, bool isNotModified, const RequestInfo& info) {
        outcome = std::to_string(completed) + std::to_string(isNotModified) + " " + std::to_string(info.responseCode);
    };
    Files::Write(file, R"({"name": "cup"})");
    run([&] { return DownloadUtils::DownloadObject(downloader, server.Address("/gone"), file, {}, recordOutcome); });
    EXPECT_EQ(outcome, "00 404");
    run([&] { return DownloadUtils::DownloadObject(downloader, server.Address("/same"), file, {}, recordOutcome); });
    EXPECT_EQ(outcome, "11 304");
    EXPECT_EQ(DownloadUtils::ReadObject<Thing>(file)->name, "cup");
    run([&] {
        return DownloadUtils::DownloadAndReadObject<Thing>(
            downloader, server.Address("/new"), file, {},
            [&](bool, bool, auto thing, const RequestInfo& info) { outcome = thing->name + info.etag; });
    });
    EXPECT_EQ(outcome, "vase\"abc\"");
    EXPECT_THAT(Files::List(TestApplication::Folder() + "/downloads"), ElementsAre("file"));

    run([&] {
        return downloader.GetDownloadingSize(server.Address("/new"), {},
                                             [&](bool, std::int64_t size) { outcome = std::to_string(size); });
    });
    EXPECT_EQ(outcome, "16");
    EXPECT_THAT(requests.back(), StartsWith("HEAD "));

    const std::uint32_t crc = crc32_z(0, reinterpret_cast<const Bytef*>(R"({"name": "vase"})"), 16);
    run([&] {
        return downloader.DownloadAssetBundle(server.Address("/new"), "0123", crc, {},
                                              [&](bool completed, auto) { outcome = completed ? "a bundle" : "none"; });
    });
    EXPECT_EQ(outcome, "none") << "the file is no archive";
    int ended = 0, bundles = 0;
    for (int i = 0; i < 2; ++i)
        application.scenes.routines.Start([&] {
            return downloader.DownloadAssetBundle(server.Address("/bundle"), "4567", 0, {}, [&](bool completed, auto) {
                ++ended;
                bundles += completed;
            });
        });
    application.RunUntil([&] { return ended == 2; });
    EXPECT_EQ(bundles, 2) << "two downloads of the same archive do not disturb each other";
    for (const std::int64_t maxBytes : {10, 20}) {
        run([&] {
            return downloader.DownloadFile(server.Address("/new"), file + "3", false, {.maxBytes = maxBytes},
                                           recordOutcome);
        });
        EXPECT_EQ(Files::Exists(file + "3"), maxBytes == 20);
    }

    run([&] { return downloader.SendEtagRequest(server.Address("/new"), true, {}, recordOutcome); });
    EXPECT_EQ(outcome, "10 200");
    EXPECT_THAT(requests.back(), StartsWith("HEAD /new"));
    run([&] { return downloader.SendSimpleRequest(server.Address("/gone"), true, {}, recordOutcome); });
    EXPECT_EQ(outcome, "00 404");
    run([&] {
        return downloader.DownloadBuffer(
            server.Address("/new"), true, {},
            [&](bool, bool, const std::string& bytes, const RequestInfo& info) { outcome = bytes + info.etag; });
    });
    EXPECT_EQ(outcome, R"({"name": "vase"}"abc")");
    run([&] {
        return DownloadUtils::DownloadAndReadObjectAndRemove<Thing>(
            downloader, server.Address("/new"), file + "4", {},
            [](const std::string& path) { DownloadUtils::WriteObject(Thing{"changed"}, path); },
            [&](bool success, bool, auto thing, auto&) { outcome = success ? thing->name : "none"; });
    });
    EXPECT_EQ(outcome, "changed");
    EXPECT_FALSE(Files::Exists(file + "4"));

    run([&] { return downloader.DownloadFile(server.Address("/slow"), file + "2", true, {}, recordOutcome); }, 0.5);
    EXPECT_EQ(outcome, "01 0");
    slowAnswer.set_value();
    EXPECT_FALSE(Files::Exists(file + "2"));
}

TEST_F(DownloadTest, StoredObjectsCanBeCompressed) {
    using Utils = Dodi::DownloadUtils;
    constexpr auto zlib = Utils::Compression::Zlib;
    Files::Write(file, "abc");
    EXPECT_EQ(Utils::TryCompress(Utils::Compression::None, file, true), "abc");
    const std::string packed = Utils::TryCompress(zlib, file, false).value();
    EXPECT_EQ(Utils::TryDecompressBytes(zlib, packed, false), "abc");
    EXPECT_EQ(Utils::TryDecompressBytes(zlib, packed, true), "\xEF\xBB\xBF"
                                                             "abc")
        << "texts begin with a byte order mark";
    EXPECT_EQ(Utils::TryDecompressBytes(zlib, "abc", true), std::nullopt);
    Files::Write(file, packed);
    EXPECT_EQ(Utils::TryDecompress(zlib, file, false), "abc");
    EXPECT_EQ(Utils::TryDecompress(zlib, file + "5", false), std::nullopt);
    using Etags = std::map<std::string, std::string>;
    EXPECT_EQ(Dodi::FileDownloader::Etags(), Etags());
    Utils::WriteObject(Etags{{"/vase", "abc"}}, Dodi::FileDownloader::EtagsDictionaryPath());
    EXPECT_EQ(Dodi::FileDownloader::Etags(), (Etags{{"/vase", "abc"}}));
    EXPECT_EQ(Utils::Sha1Hash("a", "b"), Utils::Sha1Hash("ab"));
}
