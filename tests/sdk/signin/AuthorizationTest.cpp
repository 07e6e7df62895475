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

    /// Answers all questions that come.
    void LogIn(IAuthorizationService& service, bool isWilling) {
        results.clear();
        service.LogIn([this](bool result) { results.push_back(result); });
        while (Services::SystemPopupService() && Services::SystemPopupService()->Shown())
            Services::SystemPopupService()->Press(isWilling);
    }
};

TEST_F(AuthorizationTest, AnInstallationKeepsItsId) {
    const std::string id = DefaultAuthorizationService().Id();
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(DefaultAuthorizationService().Id(), id);
}

TEST_F(AuthorizationTest, APlayerSignsInAndOut) {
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
    EXPECT_EQ(GPGSAuthorizationService().Id(), games.Id()) << "also after the next start";
    games.LogOut();
    EXPECT_EQ(GPGSAuthorizationService().Id(), "");
    EXPECT_FALSE(social.Friends().empty());
    EXPECT_EQ(email, "ann@garden");
    EXPECT_NE(token, "");
    const std::string first = token;
    EXPECT_EQ(network.GetCurrentUserToken(), first) << "and asks for the next one";
    EXPECT_NE(token, first);
    network.user.id = "ann";
    network.GetUserProfile();
    EXPECT_EQ(social.Id(), "ann") << "whoever has asked";
    const std::string id = social.Id();
    social.LogOut();
    EXPECT_EQ(social.Id(), "");
    EXPECT_TRUE(social.Friends().empty()) << "nothing is known of him";
    EXPECT_EQ(network.GetCurrentUserToken(), network.GetCurrentUserToken()) << "no other one is asked for";
    LogIn(social, true);
    EXPECT_EQ(social.Id(), id) << "he is the same one";
}

} // namespace
