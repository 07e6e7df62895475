/*
 * Sends HTTP requests to a LocalServer, whose handler picks the reply by the path, and checks what
 * the client sends, what it answers and which files it leaves. Exchange() starts a request and
 * runs frames until the answer has come, as answers are handed over while frames run. The handler
 * runs on a thread of the server and shares `requests` and two promises with the test, so the test
 * has to wait for a response or a promise before it reads them. Limits and pauses are checked with
 * simulated answers and simulated time.
 */
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/http/HttpClient.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <gtest/gtest.h>

#include <future>

using namespace Http;
using Engine::WebAnswer;
using Engine::WebResult;
namespace Files = Engine::Files;

namespace {

struct HttpTest : testing::Test {
    std::vector<std::string> requests; // written by the server's thread: read them between responses
    // The first is set when "/slow" is requested, the second lets the server respond to it.
    std::promise<void> slowRequested, slowReleased;
    // Declared after the list and the promises its handler uses, so that it is destroyed before
    // them.
    LocalServer server{[this](const std::string& request) -> std::string {
        requests.push_back(request);
        // The text between the first space and " HTTP", including parameters: "GET /hello?a=1
        // HTTP/1.1" gives "/hello?a=1", which gets the default reply at the end.
        const std::string path = request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1);
        if (path == "/slow") {
            // A promise can be set only once, so a test may request "/slow" a single time.
            slowRequested.set_value();
            slowReleased.get_future().wait();
        }
        if (path == "/moved") return LocalServer::Reply(302, "", "Location: /hello\r\n");
        // Announces 1000 bytes but sends 4.
        if (path == "/cut") return "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nhalf";
        if (path == "/closed") return "";
        if (path == "/long") return LocalServer::Reply(200, std::string(5 << 20, 'x'));
        if (path == "/same") return LocalServer::Reply(304, "", "ETag: \"abc\"\r\n");
        // The current request is already in the list, so the first two fail and the third
        // succeeds.
        if (path == "/busy") return LocalServer::Reply(requests.size() < 3 ? 503 : 200, "at last");
        // The path names the status: "/404" is answered with 404.
        if (path.starts_with("/4")) return LocalServer::Reply(std::stoi(path.substr(1)), "an excuse");
        return LocalServer::Reply(200, "hello", "ETag: \"abc\"\r\n");
    }};
    TestApplication application;
    EngineHttpClient client{server.Address()};
    const std::string file = TestApplication::Folder() + "/downloads/file";

    // Returns the answer to the operation, or an empty one if none came. `frame` is the simulated
    // length of a frame in seconds; repeaters need more than 0, or their pauses would never pass.
    WebAnswer Exchange(HttpOperation operation, double frame = 0) {
        std::optional<WebAnswer> received;
        SendAsync(std::move(operation), [&](const WebAnswer& answer) { received = answer; });
        application.RunUntil([&] { return received.has_value(); }, frame);
        return received.value_or(WebAnswer());
    }
    // Needs at least one request to have arrived.
    bool LastRequestHas(const std::string& text) const { return requests.back().find(text) != std::string::npos; }
};

} // namespace

TEST_F(HttpTest, SendsTheWholeRequest) {
    client.SetBasicAuthorizationToken("dG9rZW4=");
    const WebAnswer answer =
        Exchange(client.Get("/hello").SetParameter("a", 1).SetParameter("b", "x").IfNonMatch("abc"));
    EXPECT_EQ(answer.body, "hello");
    // The quotes around the tag belong to the header: ETagOf() removes them and IfNonMatch() adds
    // them.
    EXPECT_EQ(ETagOf(answer), "abc");
    EXPECT_TRUE(requests.back().starts_with("GET /hello?a=1&b=x HTTP"));
    EXPECT_TRUE(LastRequestHas("If-None-Match: \"abc\"\r\n"));
    EXPECT_TRUE(LastRequestHas("Authorization: Basic dG9rZW4=\r\n"));

    // A full address is accepted in place of a path. The body counts as JSON unless a header says
    // otherwise.
    Exchange(client.Post(server.Address("/whole"), "{}").SetHeader("X-Mood", "good"));
    EXPECT_TRUE(requests.back().starts_with("POST /whole HTTP"));
    EXPECT_TRUE(requests.back().ends_with("\r\n\r\n{}"));
    EXPECT_TRUE(LastRequestHas("Content-Type: application/json\r\n"));
    // The condition belonged to the first request only, whereas SetHeader() changes the client for
    // good, as checked at the end.
    EXPECT_FALSE(LastRequestHas("If-None-Match"));

    client.Headers()["Content-Type"] = "text/plain";
    Exchange(client.Post("/"));
    EXPECT_TRUE(LastRequestHas("Content-Type: text/plain\r\n"));
    EXPECT_TRUE(LastRequestHas("X-Mood: good\r\n")) << "the client must keep the header for all requests";
}

// Requests each path twice, once into memory and once into a file; both must give the same result.
// A redirection is followed, so "/moved" ends with 200. Status 304 is a success, but has no
// content to put into a file.
TEST_F(HttpTest, AlwaysAnswersAndKeepsOnlyCompleteDownloads) {
    const struct {
        const char* path;
        WebResult result;
        int status;
        bool leavesFile;
    } cases[] = {
        {"/hello", WebResult::Success, 200, true},      {"/moved", WebResult::Success, 200, true},
        {"/same", WebResult::Success, 304, false},      {"/400", WebResult::HttpError, 400, false},
        {"/404", WebResult::HttpError, 404, false},     {"/cut", WebResult::UnusableData, 200, false},
        {"/closed", WebResult::NoConnection, 0, false},
    };
    for (auto& [path, result, status, leavesFile] : cases) {
        const WebAnswer answer = Exchange(client.Get(path));
        EXPECT_EQ(answer.result, result) << path;
        EXPECT_EQ(answer.status, status) << path;

        // With an old file in place, the checks can tell a new download from a file that was
        // merely left there. After anything but a complete download the old one must be gone too.
        Files::Write(file, "an old one");
        EXPECT_EQ(Exchange(client.DownloadFile(path, file)).result, result) << path;
        EXPECT_EQ(Files::Read(file), leavesFile ? std::optional<std::string>("hello") : std::nullopt) << path;
        // Counts all files in the folder, so a partial download under another name would be
        // noticed.
        EXPECT_EQ(Files::List(TestApplication::Folder() + "/downloads").size(), std::size_t(leavesFile)) << path;
    }
}

TEST_F(HttpTest, SlowRequestsDoNotBlockAndCanBeAborted) {
    int responses = 0;
    auto download = SendAsync(client.DownloadFile("/slow", file), [&](const WebAnswer&) { ++responses; });
    const auto requested = slowRequested.get_future();
    // Makes sure that the server is holding the request before time passes.
    application.RunUntil([&] { return requested.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    // 100 simulated seconds without a response must not end the download.
    for (int i = 0; i < 100; ++i) application.RunFrame(1);
    EXPECT_TRUE(download.IsRunning());
    // Stopped before the server may respond, so the late response has to be dropped without a call
    // of the callback.
    download.Stop();
    application.RunFrame(1);
    // Without this the server's thread would wait forever.
    slowReleased.set_value();
    EXPECT_EQ(Exchange(client.Get("/hello")).body, "hello");
    EXPECT_EQ(responses, 0);
    EXPECT_TRUE(Files::List(TestApplication::Folder() + "/downloads").empty());
}

TEST_F(HttpTest, LimitsSizeAndTimeOfResponsesUnlessTold) {
    // The response has 5 MB, more than a request accepts by default.
    EXPECT_EQ(Exchange(client.Get("/long")).result, WebResult::NoRoom);
    EXPECT_EQ(Exchange(client.Get("/long").AtMost(6 << 20)).body.size(), 5u << 20);
    constexpr double endless = Engine::WebRequest::NoTimeLimit;
    std::vector<double> limits;
    // Answers in place of the server, so only the limit that each request carries is checked.
    application.web.simulated = [&](const Engine::WebRequest& request, auto respond) {
        limits.push_back(request.timeLimit);
        respond({});
    };
    for (const HttpRequest& request :
         {client.Get("/"), client.Post("/"), client.Post("/").Within(90), client.DownloadFile("/", file)})
        Exchange(request);
    // Get and Post have no time limit of their own, Within() sets one, and a download passes 0,
    // which isn't the same as NoTimeLimit.
    EXPECT_EQ(limits, (std::vector<double>{endless, endless, 90, 0}));
}

TEST_F(HttpTest, RepeatersRetryAfterTheirPauses) {
    // Frames of a quarter of a second let the pauses pass in simulated time.
    EXPECT_EQ(Exchange(AddUniformRepeater(client.Get("/busy")), 0.25).status, 503)
        << "the client must give up after the second failure";
    EXPECT_EQ(requests.size(), 2u);
    // The server has counted two requests by now, so this one succeeds at the first attempt.
    EXPECT_EQ(Exchange(AddUniformRepeater(client.Get("/busy")), 0.25).status, 200);

    double now = 0;
    // Returns the pauses of a repeater between its attempts, in milliseconds, when the first `errors` attempts fail.
    const auto pauses = [&](auto repeater, int errors) {
        std::vector<int> milliseconds;
        double lastTime = -1;
        SendAsync(repeater([&]() -> Engine::RoutineOf<WebAnswer> {
            // The first attempt has no pause before it.
            if (lastTime >= 0) milliseconds.push_back(int(std::lround((now - lastTime) * 1000)));
            lastTime = now;
            // 400 is the lowest status that counts as a failure and 399 the highest that doesn't.
            // The number of pauses so far is the number of earlier attempts, so with 3 errors the
            // attempts 1 to 3 fail and the fourth succeeds.
            co_return WebAnswer{.status = int(milliseconds.size()) < errors ? 400 : 399};
        }));
        for (int i = 0; i < 100; ++i) {
            // Advanced before the frame, so that an attempt within it sees the new time. The
            // expected pauses are multiples of 250 ms and are met exactly.
            now += 0.25;
            application.RunFrame(0.25);
        }
        return milliseconds;
    };
    using Pauses = std::vector<int>;
    // The number is that of the attempts: one attempt leaves no pause, and 0 means no limit. By
    // default the incremental repeater makes three attempts. Its pauses grow up to the last
    // argument, so the third, which would be longer than 2500, is cut to that.
    EXPECT_EQ(pauses([](auto o) { return AddUniformRepeater(o, 1); }, 9), Pauses());
    EXPECT_EQ(pauses([](auto o) { return AddUniformRepeater(o, 0, 500); }, 3), Pauses({500, 500, 500}));
    EXPECT_EQ(pauses([](auto o) { return AddIncrementalRepeater(o); }, 9), Pauses({1000, 2000}));
    EXPECT_EQ(pauses([](auto o) { return AddIncrementalRepeater(o, 0, 1000, 2500); }, 4),
              Pauses({1000, 2000, 2500, 2500}));
}

TEST_F(HttpTest, DelayedRequestIsSentWhenTheNetworkReturns) {
    int calls = 0, changes = 0;
    const auto connection = application.web.ReachabilityChanged.Subscribe([&](auto) { ++changes; });
    // Setting the same state again must not be reported as a change.
    for (int i = 0; i < 2; ++i) application.web.SetReachability(Engine::Reachability::None);
    EXPECT_EQ(changes, 1);
    SendAsync(AddInternetReachabilityWaiter(client.Get("/hello")), [&](const WebAnswer&) { ++calls; });
    for (int i = 0; i < 10; ++i) application.RunFrame(1);
    EXPECT_TRUE(requests.empty());
    application.web.SetReachability(Engine::Reachability::Mobile);
    application.RunUntil([&] { return calls == 1; });

    std::stop_source stopSource;
    application.scenes.routines.Start([&]() -> Engine::Routine {
        // Ends normally when it is stopped, so the line after it still runs.
        co_await TaskExtensions::DelayWithoutException(60'000, stopSource.get_token());
        ++calls;
    });
    application.RunFrame(1);
    EXPECT_EQ(calls, 1);
    stopSource.request_stop();
    application.RunFrame(1);
    EXPECT_EQ(calls, 2) << "a stopped delay must end early";
}
