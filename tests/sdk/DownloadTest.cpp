/*
 * Runs a downloading queue against a local server and checks the order of requests, the repeated
 * attempts, the handling of ETags and two levels of cancellation. Requests are handed to the
 * queue, frames are run so that it can work, and the outcome is then read from the same request
 * objects.
 */
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/http/DownloadingQueue.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/DownloadFixture.h"
#include "tests/sdk/TestApplication.h"

#include <gmock/gmock.h>
#include <zlib.h>

#include <future>

using namespace testing;
namespace Files = Engine::Files;

namespace {

struct Thing {
    std::string name;
    void Describe(Base::Fields& f) { FIELDS(f, name); }
};

} // namespace

TEST_F(DownloadTest, AQueueTakesOneFileAfterTheOther) {
    Http::DownloadingQueue queue{Http::EngineHttpClient(server.Address())};
    std::int64_t received = 0;
    std::vector<Http::DownloadFileRequest> files;
    // The last argument is a known ETag, which reaches the server as If-None-Match.
    for (const char* path : {"/new", "/same", "/gone"}) files.emplace_back(path, file + path, "abc");
    for (auto& one : files) queue.Enqueue(one.OnProgress([&](std::int64_t bytes) { received = bytes; }));
    application.RunUntil([&] { return !queue.InProgress(); }, 0.1);

    // Paths are in the order of Enqueue. Only the 404 is asked for twice; 200 and 304 are both
    // final.
    EXPECT_THAT(Paths(), ElementsAre("GET /new", "GET /same", "GET /gone", "GET /gone")) << "errors are tried again";
    EXPECT_NE(requests[0].find("If-None-Match: abc\r\n"), std::string::npos);
    const auto result = [&](int i) {
        const auto& response = files[i].Response().value();
        // An empty part leaves its space behind: "304  abc" has no path because nothing new was
        // saved, and "404  " has neither path nor tag.
        return std::to_string(response.ResponseCode) + " " + response.Path + " " + response.ETag;
    };
    EXPECT_EQ(result(0), "200 " + file + "/new abc");
    EXPECT_EQ(result(1), "304  abc");
    EXPECT_EQ(result(2), "404  ");
    EXPECT_TRUE(Files::Exists(file + "/new"));
}

TEST_F(DownloadTest, WhoCancelsIsAnsweredAtOnce) {
    Http::DownloadingQueue queue{Http::EngineHttpClient(server.Address())};
    // `all` stops the whole queue, `one` just the request `left`.
    std::stop_source all, one;
    queue.SetExecutionCancellationToken(all.get_token());
    const Http::DownloadFileRequest slow("/slow", file), left("/b", file, "", one.get_token()), last("/c", file);
    for (auto* request : {&slow, &left, &last}) queue.Enqueue(*request);
    // Starts the first request; the other two wait behind it.
    application.RunFrame(0.1);
    one.request_stop();
    // No frame has run since the stop, so a waiting request must be finished by the stop itself,
    // while the one before it goes on.
    EXPECT_TRUE(left.IsDone());
    EXPECT_FALSE(slow.IsDone());
    all.request_stop();
    application.RunFrame(0.1);
    // Cancelled requests are done but have no response, which tells them apart from those the
    // server refused.
    for (auto* request : {&slow, &left, &last}) EXPECT_TRUE(request->IsDone() && !request->Response());
    EXPECT_FALSE(queue.InProgress());
    // Comes after the checks, so the cancellations can't have depended on it.
    patience.set_value();

    // A stop can't be taken back, so the queue needs a fresh token before it accepts work again.
    queue.SetExecutionCancellationToken({});
    const Http::DownloadFileRequest next("/d", file);
    queue.Enqueue(next);
    application.RunUntil([&] { return next.IsDone(); });
    EXPECT_EQ(next.Response()->ResponseCode, 200);
}
