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

    /// Logs in, and answers all questions of the phone with yes if `isWilling`, else with no.
    void LogIn(IAuthorizationService& service, bool isWilling) {
        results.clear();
        service.LogIn([this](bool result) { results.push_back(result); });
        while (Services::SystemPopupService() && Services::SystemPopupService()->Shown())
            Services::SystemPopupService()->Press(isWilling);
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
    Base::Connections hearing;
    hearing += network.OnUserEmailGet.Subscribe([&](const std::string& told) { email = told; });
    hearing += network.OnTokenGet.Subscribe([&](const std::string& told) { token = told; });
    for (IAuthorizationService* service :
         {static_cast<IAuthorizationService*>(&games), static_cast<IAuthorizationService*>(&social)}) {
        std::string told;
        const auto listening = service->OnIdChanged.Subscribe([&](auto& id) { told = id; });
        LogIn(*service, false);
        EXPECT_EQ(results, std::vector{false});
        EXPECT_EQ(service->Id(), "");
        LogIn(*service, true);
        EXPECT_EQ(results, std::vector{true});
        EXPECT_NE(service->Id(), "");
        EXPECT_EQ(told, service->Id());
    }
    EXPECT_EQ(GPGSAuthorizationService().Id(), games.Id()) << "the id has to be known after the next start, too";
    games.LogOut();
    EXPECT_EQ(GPGSAuthorizationService().Id(), "");
    EXPECT_FALSE(social.Friends().empty());
    EXPECT_EQ(email, "ann@garden");
    EXPECT_NE(token, "");
    const std::string first = token;
    EXPECT_EQ(network.GetCurrentUserToken(), first) << "returns the token, and requests the next one";
    EXPECT_NE(token, first);
    network.user.id = "ann";
    network.GetUserProfile();
    EXPECT_EQ(social.Id(), "ann") << "the id changes with each profile that arrives";
    const std::string id = social.Id();
    social.LogOut();
    EXPECT_EQ(social.Id(), "");
    EXPECT_TRUE(social.Friends().empty()) << "after LogOut() there are no friends";
    EXPECT_EQ(network.GetCurrentUserToken(), network.GetCurrentUserToken())
        << "after LogOut() no new token is requested";
    LogIn(social, true);
    EXPECT_EQ(social.Id(), id) << "the same player has to get the same id";
}

} // namespace
