#include "online/api/Client.h"

#include "sdk/security/SignedData.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Dodi;

namespace {

struct ApiClientTest : testing::Test {
    std::vector<std::string> requests;
    std::string reply = LocalServer::Reply(200, R"({"message":"hi"})");
    LocalServer server{[this](const std::string& request) {
        requests.push_back(request);
        return reply;
    }};
    TestApplication application{"content"};
    Client client{{server.Address("/api"), "game key", "signing key"}};

    ApiAnswer Send(const ApiRequest& request, int retryCount = 0) {
        std::optional<ApiAnswer> received;
        requests.clear();
        client.Send(request, retryCount, 0.5f, [&](const ApiAnswer& answer) { received = answer; });
        application.RunUntil([&] { return received.has_value(); }, 0.1);
        return *received;
    }
    std::string Header(const std::string& name) const {
        const auto at = requests.back().find("\r\n" + name + ": ") + name.size() + 4;
        return requests.back().substr(at, requests.back().find('\r', at) - at);
    }
};

} // namespace

TEST_F(ApiClientTest, SignsWhatItSends) {
    ApiRequest request{"/players", Engine::WebMethod::Put, {{"a", "1"}, {"b", ""}, {"c", "x y&z"}}, "{}"};
    EXPECT_TRUE(Send(request).isSuccess);
    EXPECT_TRUE(requests[0].starts_with("PUT /api/players?a=1&c=x%20y%26z HTTP"));
    EXPECT_TRUE(requests[0].ends_with("\r\n\r\n{}"));
    EXPECT_EQ(Header("GoogleIdentificationId"), "game key");
    EXPECT_EQ(Header("s1"), BuildLabelGenerator::GetBuildLabel(
                                server.Address("/api/players?a=1&c=x%20y%26z") + "{}" + Header("s2"), "signing key"));

    request.method = Engine::WebMethod::Get;
    request.isSigned = false;
    Send(request);
    EXPECT_TRUE(requests[0].ends_with("\r\n\r\n"));
    EXPECT_EQ(requests[0].find("s1: "), std::string::npos);

    request.file = {"avatar", "my \"face\".png", "pixels", "image/png"};
    Send(request);
    EXPECT_TRUE(requests[0].starts_with("POST "));
    EXPECT_NE(requests[0].find("name=\"avatar\"; filename=\"my %22face%22.png\"\r\nContent-Type: image/png\r\n\r\n"
                               "pixels\r\n--"),
              std::string::npos);
}

TEST_F(ApiClientTest, TriesAgainUnlessTheAnswerIsFinal) {
    struct {
        std::string reply;
        std::size_t attempts;
        int statusCode;
    } const cases[] = {
        {LocalServer::Reply(200, ""), 1, -1},
        {LocalServer::Reply(404, ""), 1, -1},
        {LocalServer::Reply(503, "<html>"), 3, -1},
        {LocalServer::Reply(503, R"({"statusCode":426})"), 1, 426},
        {LocalServer::Reply(503, R"({"statusCode":1})"), 3, 1},
        {"", 3, -1},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.reply);
        reply = test.reply;
        EXPECT_EQ(Send({"/"}, 2).statusCode, test.statusCode);
        EXPECT_EQ(requests.size(), test.attempts);
    }
}

TEST_F(ApiClientTest, ReadsRecords) {
    std::string texts;
    const auto send = [&] {
        bool isDone = false;
        client.Send<ApiAnswer>({"/"}, 0, 0, [&](std::optional<ApiAnswer> record) {
            texts += record ? record->message : "none";
            isDone = true;
        });
        application.RunUntil([&] { return isDone; });
    };
    send();
    reply = LocalServer::Reply(200, "hi");
    send();
    EXPECT_EQ(texts, "hinone");
}
