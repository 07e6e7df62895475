/*
 * Plays the game's network client against a local server whose answers come from the function
 * `respond`. Send() hands requests to the client and runs frames until each has called back; the
 * server side records what arrived in `requests`, and messages for the player gather in
 * `shownErrors`. Tests then compare the texts, the order of the requested paths and the messages.
 * Sign-in state lives in `network`, so a test that needs a signed-out client logs off or makes a
 * new one. The last test needs no server and checks the two packing formats.
 */
#include "online/network/Packing.h"
#include "tests/online/GameServer.h"

#include <gtest/gtest.h>

#include <future>

using namespace ZephOnline;

namespace {

// The names are the keys of `service.processes`, and the numbers go into the request bodies: Greet
// is sent as 7, GreetFriend would be 8.
enum class GreetingProcess { Greet = 7, GreetFriend };
ENUM_NAMES(GreetingProcess, Greet, GreetFriend);

struct Greeting {
    std::string text;
    void Describe(Base::Fields& f) { f("text", text); }
};
struct GreetRequest : Greeting {
    static constexpr auto ProcessType = GreetingProcess::Greet;
    using Data = Greeting;
};
struct GreetFriendRequest : Greeting {
    static constexpr auto ProcessType = GreetingProcess::GreetFriend;
    using Data = Greeting;
};

struct NetworkTest : GameServer {
    ZephOnlineFeatureConfig service;
    int responseCount = 0;

    NetworkTest() {
        service.localUrlPrefix = server.Address("");
        service.processes["Greet"] = {.urlPostfix = "/greet", .sendMethod = Engine::WebMethod::Post};
        // Only this process needs a signed-in player. A test that sends GreetFriendRequest
        // therefore sees account requests first, while GreetRequest goes out directly and without
        // an Authorization header.
        service.processes["GreetFriend"] = {
            .urlPostfix = "/friend", .sendMethod = Engine::WebMethod::Post, .needAuthentification = true};
    }

    /// Sends `count` requests, waits for all answers, and returns their joined texts, with "none" for each failure.
    template <class Request = GreetFriendRequest>
    std::string Send(int count = 1, double frame = 0) {
        // The callbacks write to this local string by reference, so Send() must not return before
        // the last of them has run.
        std::string texts;
        responseCount = 0;
        for (int i = 0; i < count; ++i)
            network->SendCommonRequest(service, Request{{"hello"}}, [&](const std::optional<Greeting>& data) {
                texts += data ? data->text : "none";
                ++responseCount;
            });
        application.RunUntil([&] { return responseCount == count; }, frame);
        return texts;
    }
};

const std::string Refused = LocalServer::Reply(400, "no");
// Status and header together mark an expired token, which the client answers by renewing it. The
// header line has to bring its own line end.
const std::string Expired = LocalServer::Reply(401, "old", "IS-TOKEN-EXPIRED: true\r\n");

} // namespace

TEST_F(NetworkTest, SendsAndReceivesRecords) {
    // The id is configured in packed form and set before the client is made; the X-Origin header
    // must carry the unpacked "renovation".
    config->gameId = LZFCompression::CompressToText("renovation");
    network = MakeNetwork();
    respond = [](auto&) { return R"({"text":"hi"})"; };
    EXPECT_EQ(Send<GreetRequest>(), "hi");
    EXPECT_EQ(requests[0].body.ToText(), R"({"text":"hello","ProcessType":7,"ProcessTypeCode":7})");
    const std::string& head = requests[0].head;
    for (const char* header :
         {"POST /greet ", "Content-Type: application/json", "X-Origin: renovation", "platform: Android"})
        EXPECT_NE(head.find(header), head.npos) << header;
    EXPECT_EQ(head.find("Authorization"), head.npos);

    service.processes["Greet"].sendMethod = Engine::WebMethod::Get;
    Send<GreetRequest>();
    EXPECT_TRUE(requests.back().body.IsNone());
    EXPECT_EQ(requests.back().head.find("Content-Type"), head.npos);
}

TEST_F(NetworkTest, TooLargeResponsesAreRejected) {
    std::string numbers = "0";
    for (int i = 0; i < 1'000'000; ++i) numbers += ",0";
    // The text alone would be read as "hi". The list adds 2,000,001 characters, and the answer as
    // a whole must be refused.
    respond = [&](auto&) { return R"({"text":"hi","numbers":[)" + numbers + "]}"; };
    EXPECT_EQ(Send<GreetRequest>(), "none");
}

TEST_F(NetworkTest, ShowsErrorsUnlessTheRequestIsSilent) {
    // Status 200 is not enough for success: "isSuccess":false and a body that is no JSON fail as
    // well. "HTTP" is only the start of a status line, so it counts as a broken connection. The
    // last case gives no data but shows no error either.
    struct {
        std::string reply, error;
    } const cases[] = {
        {Refused, "JSON RESPONSE: no\n"},
        {LocalServer::Reply(200, R"({"isSuccess":false})"), "JSON RESPONSE: {\"isSuccess\":false}\n"},
        {LocalServer::Reply(200, "<html>"), "JSON RESPONSE: <html>\n"},
        {"HTTP", "Connection error!\n"},
        {R"({"text":[]})", "Network error!\n"}, // a success with data of a wrong type
        {"null", ""},                           // a success without data
    };
    for (auto& test : cases) {
        respond = [&](auto&) { return test.reply; };
        for (const bool isSilent : {false, true}) {
            SCOPED_TRACE(test.reply);
            service.processes["Greet"].workSilently = isSilent;
            EXPECT_EQ(Send<GreetRequest>(), "none");
            // The exchange also empties the messages, so that the next pass starts without old
            // ones.
            EXPECT_EQ(std::exchange(shownErrors, ""), isSilent ? "" : test.error);
        }
    }
}

TEST_F(NetworkTest, SlowRequestsTimeOut) {
    std::promise<void> released;
    // The handler is stored in a copyable function object, hence the shared future; a plain one
    // can only be moved.
    respond = [isReleased = released.get_future().share()](auto&) {
        isReleased.wait();
        return "null";
    };
    EXPECT_EQ(Send<GreetRequest>(1, 0.25), "none");
    EXPECT_EQ(shownErrors, "Timeout!\n");
    // Lets the held answer go only now. If it were released earlier, it could arrive before the
    // timeout.
    released.set_value();
}

/// The server knows accounts and tokens. Checks which requests the game sends to sign in, and to stay signed in.
TEST_F(NetworkTest, SignsInOnceForAllRequests) {
    bool isKnown = true;
    std::string valid = "A";
    respond = [&](const Request& request) -> std::string {
        const bool isSignedIn = request.head.find("Authorization: Bearer " + valid) != std::string::npos;
        if (request.path == "/friend") return isSignedIn ? R"({"text":"hi "})" : Expired;
        if (request.path == "/account/login") return isKnown ? Tokens(valid, "R") : Refused;
        if (request.path == "/account/register") return Tokens(valid, "R");
        if (request.path == "/account/refresh")
            return request.body["refreshToken"].Text() == "R" ? Tokens(valid, "R") : Refused;
        return "null";
    };
    EXPECT_EQ(Send(3), "hi hi hi ");
    EXPECT_EQ(requests[0].body["email"].Text(), "id@game");
    EXPECT_EQ(TakePaths(), "/account/login /friend /friend /friend ");

    // The client still holds "A", which the server now calls expired. It must fetch "B" with the
    // refresh token and then repeat the greeting, without a new login.
    valid = "B";
    EXPECT_EQ(Send(), "hi ");
    EXPECT_EQ(TakePaths(), "/friend /account/refresh /friend ") << "an expired token must be renewed";

    bool isLoggedOff = false;
    network->LogOff([&] { isLoggedOff = true; });
    application.RunUntil([&] { return isLoggedOff; });
    EXPECT_EQ(requests[0].body["refreshToken"].Text(), "R");
    EXPECT_NE(requests[0].head.find("Bearer B"), std::string::npos);
    requests.clear();

    // Logging off has dropped the tokens, so a login comes first. As it is refused, the client
    // registers, once for both waiting greetings.
    isKnown = false;
    EXPECT_EQ(Send(2), "hi hi ");
    EXPECT_EQ(requests[1].body["userName"].Text(), "Ann");
    EXPECT_EQ(TakePaths(), "/account/login /account/register /friend /friend ");

    respond = [](auto&) { return Refused; };
    isLoggedOff = false;
    shownErrors.clear();
    network->LogOff([&] { isLoggedOff = true; });
    application.RunUntil([&] { return isLoggedOff; });
    EXPECT_EQ(shownErrors, "JSON RESPONSE: 400\n");
}

TEST_F(NetworkTest, FailedTokenRenewalLeadsToANewLogin) {
    int logins = 0;
    respond = [&](const Request& request) -> std::string {
        // The first login yields A1, which the server treats as expired, and the second yields A2,
        // which works. Since renewal is refused, only a second login can lead to "hi".
        if (request.path == "/account/login") return Tokens("A" + std::to_string(++logins), "R");
        if (request.path == "/account/refresh") return Refused;
        return request.head.find("Bearer A1") == std::string::npos ? R"({"text":"hi"})" : Expired;
    };
    EXPECT_EQ(Send(), "hi");
    EXPECT_EQ(TakePaths(), "/account/login /friend /account/refresh /account/login /friend ");
}

TEST_F(NetworkTest, FailedLoginIsRetriedAsConfigured) {
    int attempts = 0;
    respond = [&](const Request& request) {
        if (request.path == "/friend") return std::string(R"({"text":"hi"})");
        // Counts logins and registrations together: five are refused and the sixth succeeds. That
        // is one login with five registrations, or six logins.
        return ++attempts > 5 ? Tokens("A", "R") : std::string(Refused);
    };
    for (auto* settings : std::initializer_list<ZephOnlineFeatureConfig*>{config.get(), &service})
        for (auto& [name, process] : settings->processes)
            process.timeout = 1e6f; // frames of 0.1 s pass faster than the server can respond
    struct {
        OnLoginFailAction action;
        bool autoRetry;
        const char *paths, *texts = "none";
    } const cases[] = {
        {OnLoginFailAction::Fail, false, "/account/login "},
        {OnLoginFailAction::Registration, false, "/account/login /account/register "},
        {OnLoginFailAction::Registration, true,
         "/account/login /account/register /account/register /account/register /account/register /account/register "
         "/friend ",
         "hi"},
        {OnLoginFailAction::Relogin, false,
         "/account/login /account/login /account/login /account/login /account/login /account/login /friend ", "hi"},
    };
    for (auto& [action, autoRetry, paths, expected] : cases) {
        attempts = 0;
        config->onLoginFailedAction = action;
        config->autoRetryRegistration = autoRetry;
        EXPECT_EQ(Send(1, 0.1), expected);
        EXPECT_EQ(TakePaths(), paths);
        EXPECT_TRUE(expected != std::string("none") || shownErrors.ends_with("CheckAuthentification Failed!\n"));
        // A new client has no tokens, so the next case starts with a login again even if this one
        // signed in.
        network = MakeNetwork();
    }

    respond = [](const Request& request) { return request.path == "/friend" ? Expired : Tokens("A", "R"); };
    EXPECT_EQ(Send(), "none") << "the game must give up on a server that calls its fresh tokens expired";
}

TEST(PackingTest, CompressesAndDecompresses) {
    std::string noise, text = "ab";
    // Makes 20,000 reproducible bytes without visible repetition, as the hard case for packing.
    // The unsigned arithmetic may overflow, as it simply wraps around.
    for (unsigned i = 0, x = 1; i < 20000; ++i) {
        x = x * 1664525 + 1013904223;
        noise += static_cast<char>(x >> 24);
    }
    // A short text, a long run, noise, and noise whose last 5,000 bytes follow a second time, so
    // that a distant repetition and the close one of "ababab" are both unpacked.
    for (const std::string& content :
         {std::string("renovation"), std::string(1000, 'a'), noise, noise + noise.substr(15000) + text + text + text}) {
        const std::string packed = LZFCompression::Compress(content);
        EXPECT_EQ(LZFCompression::Decompress(packed), content);
        EXPECT_FALSE(LZFCompression::Decompress(packed.substr(0, packed.size() - 1)));
        EXPECT_EQ(GZIPCompression::DecompressToString(GZIPCompression::CompressString(content)), content);
    }
    EXPECT_LT(LZFCompression::Compress(std::string(1000, 'a')).size(), 20u);
    EXPECT_FALSE(LZFCompression::Decompress("\x20\x05"))
        << "damaged data that refers to bytes before its beginning must be refused";

    // Hexadecimal digits: 03 announces four plain bytes, and 61 to 64 are the letters a to d.
    EXPECT_EQ(LZFCompression::DecompressText("0361626364"), "abcd");
    // The first has an odd number of digits and the last a G. The second unpacks to "abc" and the
    // byte ff, which cannot occur in UTF-8 text.
    for (const char* damaged : {"036162636", "03616263ff", "0G"})
        EXPECT_FALSE(LZFCompression::DecompressText(damaged)) << damaged;
    // The packed data starts with the unpacked length in four bytes, lowest first. The explicit 4
    // keeps the zero bytes in the string.
    EXPECT_TRUE(GZIPCompression::CompressString("hello").starts_with(std::string("\5\0\0\0", 4)));
    EXPECT_FALSE(GZIPCompression::DecompressToString("\x7f"));
    const std::string bomb = GZIPCompression::CompressString(std::string(17 << 20, 'a'));
    EXPECT_LT(bomb.size(), 100'000u);
    EXPECT_FALSE(GZIPCompression::DecompressToString(bomb)) << "unpacking must end at a limit that no save reaches";
}
