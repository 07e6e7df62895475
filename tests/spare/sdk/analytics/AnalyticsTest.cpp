/*
 * Sends cross-promotion requests to a local HTTP server and checks the answers that the Firebase
 * dummies give. The server's handler records the request and replies with the current `status`,
 * while the test runs application frames until the callback has stored a result. The dummies need
 * no server: their answers are collected in one string, so their order is checked as well.
 */
#include "spare/sdk/analytics/CrossPromotion.h"
#include "spare/sdk/analytics/FirebaseDummies.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

using namespace Modules::General;

namespace {

TEST(CrossPromotion, SendsTrackingRequests) {
    std::string request; // written by the server's thread, only during a request
    int status = 200;
    LocalServer server([&](const std::string& received) {
        // Keeps the method and target only: "GET /seen/com.garden?campaign=spring HTTP/1.1" is cut
        // before " HTTP".
        request = received.substr(0, received.find(" HTTP"));
        return LocalServer::Reply(status, "");
    });
    TestApplication app;
    std::optional<bool> result;
    const auto track = [&](auto send) {
        // Clears the answer of the previous call, or RunUntil would return at once with it.
        result.reset();
        send("com.garden", {{"campaign", "spring"}}, [&](bool success) { result = success; });
        app.RunUntil([&] { return result.has_value(); });
        return result.value();
    };
    EXPECT_FALSE(track(CrossPromotion::TrackCrossPromoClick)) << "nothing is sent without an address";
    auto& settings = CrossPromotionSettings::Instance();
    settings.clickEndpoint = server.Address("/click"), settings.impressionEndpoint = server.Address("/seen");
    EXPECT_TRUE(track(CrossPromotion::TrackCrossPromoClick));
    EXPECT_EQ(request, "GET /click/com.garden?campaign=spring");
    // A redirect counts as a failure, although the request does arrive.
    status = 302;
    EXPECT_FALSE(track(CrossPromotion::TrackCrossPromoImpression));
    EXPECT_EQ(request, "GET /seen/com.garden?campaign=spring");

    using CrossPromotion::GetCampaignName;
    EXPECT_EQ(GetCampaignName({{"af_status", "Non-organic"}, {"campaign", "spring"}}), "spring");
    EXPECT_EQ(GetCampaignName({{"af_status", "Organic"}, {"campaign", "spring"}}), "CommonxPromo");
}

TEST(FirebaseDummies, AnswerWithoutData) {
    using namespace Modules::Firebase;
    std::string answers;
    const auto recordAnswer = [&](bool success) { answers += success ? "yes " : "no "; };
    FirebaseAuthenticationDummy().SignIn("token", recordAnswer);
    FirebaseDatabaseDummy().SetUserData("{}", recordAnswer);
    FirebaseDatabaseDummy().GetUserData([&](const std::string& data) { answers += "'" + data + "' "; });
    FirebaseRemoteConfigDummy config;
    // Subscribed before Initialize(), whose "no" is the last answer in the expected text.
    const auto fetch = config.OnRemoteConfigFetch.Subscribe(recordAnswer);
    config.Initialize();
    EXPECT_EQ(answers + config.GetRemoteSettingsString("any"), "no no '' no ");
}

} // namespace
