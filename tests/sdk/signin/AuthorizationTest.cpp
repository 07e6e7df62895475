/*
 * Drives the sign-in services through a simulated phone and social network. LogIn() starts a login
 * and answers popups until none is shown, while the callback collects its answers in `results`.
 * The long test takes both services through a refused and an accepted login, then checks stored
 * ids, tokens, friends and logout in turn, so its steps depend on the ones before.
 */
#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/signin/AuthorizationServices.h"
#include "tests/TestApplication.h"

using namespace Modules::General;

namespace {

struct AuthorizationTest : testing::Test {
    TestApplication app;
    ServiceRoot root;
    std::vector<bool> results;

    /// Logs in, and answers all questions of the phone with yes if the player `accepts`, else with no.
    void LogIn(IAuthorizationService& service, bool accepts) {
        // The tests compare the whole vector, so older answers must go first: after a refused
        // login, an accepted one would otherwise give {false, true}.
        results.clear();
        service.LogIn([this](bool result) { results.push_back(result); });
        // An answer may bring up another popup, so the service is asked anew before each press. It
        // may also be null, which ends the loop.
        while (Services::SystemPopupService() && Services::SystemPopupService()->Shown())
            Services::SystemPopupService()->Press(accepts);
    }
};

TEST_F(AuthorizationTest, InstallationKeepsItsId) {
    const std::string id = DefaultAuthorizationService().Id();
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(DefaultAuthorizationService().Id(), id);
}

TEST_F(AuthorizationTest, PlayerSignsInAndOut) {
    GPGSAuthorizationService games;
    FacebookAuthorizationService social;
    auto& network = SocialNetwork::Instance();
    network.email = "ann@garden";
    std::string email, token;
    Base::Connections connections;
    connections += network.OnUserEmailGet.Subscribe([&](const std::string& value) { email = value; });
    connections += network.OnTokenGet.Subscribe([&](const std::string& value) { token = value; });
    for (IAuthorizationService* service :
         {static_cast<IAuthorizationService*>(&games), static_cast<IAuthorizationService*>(&social)}) {
        std::string newId;
        const auto connection = service->OnIdChanged.Subscribe([&](auto& id) { newId = id; });
        LogIn(*service, false);
        EXPECT_EQ(results, std::vector{false});
        EXPECT_EQ(service->Id(), "");
        LogIn(*service, true);
        EXPECT_EQ(results, std::vector{true});
        EXPECT_NE(service->Id(), "");
        EXPECT_EQ(newId, service->Id());
    }
    // A new object finds the id that `games` obtained, so the id is kept outside of the service
    // object. In the same way, LogOut() on one object below empties the id of a new one.
    EXPECT_EQ(GPGSAuthorizationService().Id(), games.Id()) << "the id must be known after the next start, too";
    games.LogOut();
    EXPECT_EQ(GPGSAuthorizationService().Id(), "");
    EXPECT_FALSE(social.Friends().empty());
    EXPECT_EQ(email, "ann@garden");
    EXPECT_NE(token, "");
    // A copy, as the subscription above overwrites `token` during the next call.
    const std::string first = token;
    EXPECT_EQ(network.GetCurrentUserToken(), first)
        << "GetCurrentUserToken() must return the token, and then request the next one";
    EXPECT_NE(token, first);
    network.user.id = "ann";
    network.GetUserProfile();
    EXPECT_EQ(social.Id(), "ann") << "the id must change with each profile that arrives";
    const std::string id = social.Id();
    social.LogOut();
    EXPECT_EQ(social.Id(), "");
    EXPECT_TRUE(social.Friends().empty()) << "after LogOut() there must be no friends";
    // A request in either call would change the token, and the two results would differ.
    EXPECT_EQ(network.GetCurrentUserToken(), network.GetCurrentUserToken())
        << "after LogOut() no new token may be requested";
    LogIn(social, true);
    EXPECT_EQ(social.Id(), id) << "the same player must get the same id";
}

} // namespace
