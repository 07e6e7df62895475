/*
 * Tests web requests against a local server whose answer depends on the requested path. Exchange()
 * sends a request, calls web.Run() until it is done, and checks that exactly one answer came.
 * Tests that abort a request call Send() themselves, as they need its handle. The test of the
 * network watch needs no server: it changes a variable that the watch reads, and runs frames.
 */
#include "engine/net/Web.h"

#include "engine/files/Files.h"
#include "engine/net/NetworkWatch.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

using namespace Engine;

namespace {

struct WebTest : testing::Test {
    // Declared before the server, whose handler writes to it, so that it is destroyed after the
    // server.
    std::string lastRequest;
    LocalServer server{[this](const std::string& request) -> std::string {
        lastRequest = request;
        // Takes what stands between the first space and " HTTP". In "GET /moved HTTP/1.1" these
        // are at 3 and 10, which gives 10 - 3 - 1 = 6 characters from position 4.
        const std::string path = request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1);
        if (path == "/moved") return LocalServer::Reply(302, "", "Location: /hello\r\n");
        if (path == "/missing") return LocalServer::Reply(404, "no such thing");
        // Announces 1000 bytes but sends 4, like a connection that is lost halfway.
        if (path == "/broken") return "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nhalf";
        if (path == "/closed") return "";
        if (path == "/large") return LocalServer::Reply(200, std::string(2 << 20, 'x'));
        if (path == "/packed")
            return LocalServer::Reply(200, Pack("unpacked", Packing::Gzip), "Content-Encoding: gzip\r\n");
        return LocalServer::Reply(200, "hello", "X-Mood: good\r\n");
    }};
    Web web;

    WebAnswer Exchange(WebRequest request) {
        int answerCount = 0;
        WebAnswer lastAnswer;
        const auto handle = web.Send(std::move(request), [&](const WebAnswer& answer) {
            ++answerCount;
            lastAnswer = answer;
        });
        // Send() itself must not call back; the answer has to wait for Run().
        EXPECT_EQ(answerCount, 0);
        // Limits the wait, so that a request that never ends fails the test instead of blocking
        // it.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!handle.IsDone() && std::chrono::steady_clock::now() < deadline) web.Run();
        // One more run, to notice an answer that is given twice.
        web.Run();
        EXPECT_EQ(answerCount, 1);
        return lastAnswer;
    }
};

} // namespace

TEST_F(WebTest, DistinguishesResults) {
    // The redirection is followed to its target. The header is found although the server writes
    // its name with capitals.
    const auto good = Exchange({.address = server.Address("/moved")});
    EXPECT_EQ(good.result, WebResult::Success);
    EXPECT_EQ(good.body, "hello");
    EXPECT_EQ(good.Header("x-mood"), "good");
    EXPECT_EQ(Exchange({.address = server.Address("/packed")}).body, "unpacked");

    const auto missing = Exchange({.address = server.Address("/missing")});
    EXPECT_EQ(missing.result, WebResult::HttpError);
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.body, "no such thing");
    EXPECT_EQ(Exchange({.address = server.Address("/broken")}).result, WebResult::UnusableData);
    EXPECT_EQ(Exchange({.address = server.Address("/closed")}).result, WebResult::NoConnection);
    EXPECT_EQ(Exchange({.address = "http://127.0.0.1:1/"}).result, WebResult::NoConnection); // nothing listens there
}

TEST_F(WebTest, SendsMethodHeadersAndBody) {
    Exchange({.address = server.Address("/x"),
              .method = WebMethod::Patch,
              .headers = {{"X-Origin", "42"}},
              .body = "{\"a\": 1}"});
    EXPECT_TRUE(lastRequest.starts_with("PATCH /x HTTP/1.1"));
    EXPECT_NE(lastRequest.find("X-Origin: 42\r\n"), std::string::npos);
    // The blank line ends the headers, and nothing may follow the body.
    EXPECT_TRUE(lastRequest.ends_with("\r\n\r\n{\"a\": 1}"));
}

TEST_F(WebTest, DownloadedFileExistsOnlyAfterSuccess) {
    const std::string folder = OwnFolder("web-test");
    EXPECT_TRUE(Exchange({.address = server.Address(), .file = folder + "/good"}));
    EXPECT_EQ(Files::Read(folder + "/good"), "hello");
    EXPECT_FALSE(Exchange({.address = server.Address("/broken"), .file = folder + "/bad"}));
    // Downloads are written to a file with this ending first. Each write to /dev/full fails, as on a full disk.
    std::filesystem::create_symlink("/dev/full", folder + "/large.part");
    int warnings = 0;
    const auto full = Files::DiskFull().Subscribe([&] { ++warnings; });
    EXPECT_FALSE(Exchange({.address = server.Address(), .file = folder + "/large"}));
    EXPECT_EQ(warnings, 1);
    // Neither the failed downloads nor their ".part" files may stay behind.
    EXPECT_EQ(Files::List(folder), std::vector<std::string>{"good"});
    Files::Delete(folder);
}

TEST_F(WebTest, ServersCannotReadOrFillTheDevice) {
    const std::string secret = OwnFolder("web-test-secret");
    Files::Write(secret, "mine");
    EXPECT_FALSE(Exchange({.address = "file://" + secret})) << "a server must not be able to read files of the device";
    Files::Delete(secret);

    // The limit counts unpacked bytes: "unpacked" has 8, so 7 are too few and 8 just enough. The
    // packed form is longer, as the header and trailer of gzip alone take 18 bytes.
    const auto large = Exchange({.address = server.Address("/packed"), .maxBytes = 7});
    EXPECT_EQ(large.result, WebResult::NoRoom);
    EXPECT_TRUE(Exchange({.address = server.Address("/packed"), .maxBytes = 8}));
    // /dev/null is no folder, so no file can be created at this path.
    EXPECT_EQ(Exchange({.address = server.Address(), .file = "/dev/null/no/such/place"}).body, "")
        << "a download that can't be stored must not be kept in memory";
}

TEST_F(WebTest, LargeResponsesAreAborted) {
    // The body has 2 << 20 bytes, or 2 MiB. That is above the default limit for answers in memory,
    // but below the 4 MiB allowed in the next request.
    EXPECT_EQ(Exchange({.address = server.Address("/large")}).result, WebResult::NoRoom);
    EXPECT_TRUE(Exchange({.address = server.Address("/large"), .maxBytes = 4 << 20}));
    const std::string file = OwnFolder("web-test") + "/large";
    EXPECT_TRUE(Exchange({.address = server.Address("/large"), .file = file}))
        << "the size limit of answers in memory must not apply to downloads into a file";
    // Relies on OwnFolder() returning the same path for the same name.
    Files::Delete(OwnFolder("web-test"));
}

TEST(NetworkWatch, ReportsChangesWithinASecond) {
    TestApplication app{"content"};
    int changes = 0;
    // Subscribed before the watch exists, so that the change to no network is counted too.
    const auto changed = app.web.ReachabilityChanged.Subscribe([&](auto) { ++changes; });
    Reachability reachability = Reachability::None;
    const NetworkWatch watch([&] { return reachability; });
    EXPECT_FALSE(app.web.IsOnline());
    reachability = Reachability::Mobile;
    // Makes 1.8 s, more than the second within which the watch has to notice the change.
    for (int frame = 0; frame < 3; ++frame) app.RunFrame(0.6);
    EXPECT_TRUE(app.web.IsOnline());
    EXPECT_EQ(changes, 2) << "first the network has to be lost, then replaced by a mobile one";
}

TEST_F(WebTest, AnAbortedRequestIsNotAnswered) {
    int answers = 0;
    auto handle = web.Send({.address = server.Address()}, [&](const WebAnswer&) { ++answers; });
    web.Run();
    handle.Abort();
    // Gives a late answer many chances to arrive, since there is no event that could end the wait.
    for (int i = 0; i < 1000; ++i) web.Run();
    EXPECT_TRUE(handle.IsDone());
    EXPECT_EQ(handle.Answer().result, WebResult::Cancelled);
    EXPECT_EQ(answers, 0);
}

TEST_F(WebTest, FileCanBeDownloadedAgainAfterAnAbort) {
    const std::string folder = OwnFolder("web-test");
    auto handle = web.Send({.address = server.Address(), .file = folder + "/good"});
    // Comes before the first Run(). The next request writes to the same place, so the aborted one
    // must not keep it occupied.
    handle.Abort();
    EXPECT_TRUE(Exchange({.address = server.Address(), .file = folder + "/good"}));
    EXPECT_EQ(Files::Read(folder + "/good"), "hello");
    Files::Delete(folder);
}
