/*
 * Checks the privacy questions at the start of the game, the consent that follows from them, the
 * exchange with the server and the removal of personal data. Start() builds a new PrivacyManager
 * over the same preferences, as a restart of the game would, while Popup() and Press() stand in
 * for the player. A local server answers on its own thread and records the requests, so the tests
 * take a lock to read them and run frames until a result arrives.
 */
#include "engine/app/Device.h"
#include "engine/content/Json.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/privacy/PrivacySettings.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <algorithm>
#include <mutex>

using namespace Modules::General;

namespace {

struct PrivacyTest : testing::Test {
    std::mutex mutex; // guards `requests`, which the server's thread fills
    std::vector<std::string> requests;
    // The server's thread reads this under `mutex`, so a test that changes it while requests are
    // running must hold the lock.
    std::string userStatus = R"({"userStatus":"ACTIVE","targeting":true})";
    int failures = 0; // number of requests that the server will refuse
    // Declared after the fields that its handler uses, so that it is destroyed before them.
    LocalServer server{[this](const std::string& request) {
        const std::scoped_lock lock(mutex);
        // Keeps only the method and path, such as "POST /api/user". Requests are recorded before
        // the failure check, so refused ones are listed too.
        requests.push_back(request.substr(0, request.find(" HTTP")));
        if (failures > 0) {
            --failures;
            return LocalServer::Reply(500, "");
        }
        // Must come before the general answer to GET, which would otherwise return the user status
        // as a token.
        if (request.starts_with("GET /api/user/token/")) return LocalServer::Reply(200, "abc");
        return LocalServer::Reply(200, request.starts_with("GET") ? userStatus : R"({"id":"u7"})");
    }};
    TestApplication app;
    ServiceRoot root;
    FeskPrivacySettings& settings = FeskPrivacySettings::Instance();
    // Declared after `app` and `root`, so the manager is destroyed before both.
    std::unique_ptr<PrivacyManager> privacy;
    InitializationStatus status = InitializationStatus::None;

    PrivacyTest() {
        settings.termsOfUseUri = "https://game/terms_and_policy";
        settings.shouldSkipGdprConsentPopup = false;
        app.RunFrame(0);
    }
    // Sets both addresses, so that requests reach the local server whichever of the two is used.
    void UseServer() { settings.developmentServerUri = settings.productionServerUri = server.Address("/api"); }
    // Resets the status first, so that a success seen afterwards belongs to this start. The new
    // manager is constructed before the assignment destroys the former one.
    void Start() {
        status = InitializationStatus::None;
        privacy = std::make_unique<PrivacyManager>();
        privacy->InitializeService(root.services,
                                   ServiceStart([this](auto result) { status = result; }, InitializationStatus::None));
        RunFrames();
    }
    void RunFrames() {
        // Advances the game by 1.5 seconds. Tests that depend on an answer from the server use
        // RunUntil() instead, as the answer comes from another thread.
        for (int i = 0; i < 15; ++i) app.RunFrame(0.1);
    }
    /// Returns the label of the first button of the shown message, its title if it has no buttons, or "" without one.
    std::string Popup() {
        const auto* popup = Services::GetOrCreateService<SystemPopupService>().Shown();
        if (!popup) return "";
        return popup->buttons.empty() ? popup->title : popup->buttons[0].title;
    }
    // Runs frames after the press, so that the next question or the final status is there when the
    // test looks.
    void Press(int button) {
        Services::GetOrCreateService<SystemPopupService>().Press(static_cast<std::size_t>(button));
        RunFrames();
    }
    /// Returns and forgets the first lines of all requests.
    std::string TakeRequests() {
        const std::scoped_lock lock(mutex);
        std::string lines;
        for (auto& request : std::exchange(requests, {})) lines += request + "; ";
        return lines;
    }
    // Compares whole lines, so "POST /api/user" does not match "POST /api/user/idfa". Unlike
    // TakeRequests(), it leaves the list as it is.
    bool HasRequest(const char* line) {
        const std::scoped_lock lock(mutex);
        return std::ranges::find(requests, line) != requests.end();
    }
};

TEST_F(PrivacyTest, AsksBeforeOtherServicesStart) {
    Start();
    EXPECT_EQ(Popup(), "Terms of Use");
    // Button 0 only opens the page with the terms, and button 1 accepts them. In the next popup,
    // button 0 is the refusal.
    Press(0);
    EXPECT_EQ(app.device.OpenedAddress(), settings.termsOfUseUri);
    EXPECT_EQ(Popup(), "Terms of Use") << "reading the terms must not accept them";
    Press(1);
    EXPECT_EQ(Popup(), "Deny");
    EXPECT_EQ(status, InitializationStatus::None);
    Press(0);
    EXPECT_EQ(Popup(), "");
    EXPECT_EQ(status, InitializationStatus::Success);
    EXPECT_FALSE(privacy->IsUserConsentAvailable());

    Start();
    // The refusal was stored: the new manager finishes without a press, and the consent stays
    // unavailable.
    EXPECT_EQ(status, InitializationStatus::Success) << "the game must not ask again";
    EXPECT_FALSE(privacy->IsUserConsentAvailable());
}

TEST_F(PrivacyTest, AsksOnlyInCountriesThatRequireIt) {
    FeskActivity::Instance().isLocationInEeaOrUnknown = false;
    Start();
    EXPECT_EQ(status, InitializationStatus::Success);
    // Where no question is required, consent counts as given. The second half of the test shows
    // that this does not carry over once the player is in a country that requires it.
    EXPECT_TRUE(privacy->IsUserConsentAvailable());
    EXPECT_FALSE(privacy->IsPrivacyButtonAvailable());

    FeskActivity::Instance().isLocationInEeaOrUnknown = true; // the player has moved to another country
    settings.shouldSkipGdprConsentPopup = true;
    Start();
    Press(1);
    EXPECT_EQ(status, InitializationStatus::Success);
    EXPECT_FALSE(privacy->IsUserConsentAvailable()) << "without a question there must be no consent";
}

TEST_F(PrivacyTest, SendsTheChoiceToTheServerEventually) {
    UseServer();
    // The first request gets a 500 and must be repeated, which is why two equal lines are expected
    // below.
    failures = 1;
    Start();
    Press(1); // accepts the terms of use
    Press(1); // accepts personal ads
    // Small steps stop the game soon after the first request, so the status is checked while the
    // user id is still to come.
    app.RunUntil([&] { return HasRequest("POST /api/user"); }, 0.01);
    EXPECT_EQ(status, InitializationStatus::Success) << "the start must not wait for the server";
    app.RunUntil([&] { return CustomPrefs::Get<std::string>(PrivacyKeys::UserId) == "u7"; }, 0.5);
    EXPECT_EQ(TakeRequests(), "POST /api/user; POST /api/user; ");

    std::string page;
    privacy->GetTermsAndPolicyURI(Engine::Completion<std::string>([&](auto address) { page = address; }, ""));
    app.RunUntil([&] { return !page.empty(); });
    EXPECT_TRUE(page.starts_with(settings.termsOfUseUri + "?token=abc"));

    // Forgets the earlier requests, so that the checks below see only what the resumes cause.
    TakeRequests();
    app.device.advertisingId = ""; // the player has switched it off
    app.Resume();
    RunFrames();
    EXPECT_FALSE(HasRequest("POST /api/user/idfa"));
    app.device.advertisingId = "reset";
    app.Resume();
    // Waits for the saved id rather than for the request, which covers the whole exchange.
    app.RunUntil([&] { return CustomPrefs::Get<std::string>(PrivacyKeys::SavedIdfa) == "reset"; });
    EXPECT_TRUE(HasRequest("POST /api/user/idfa"));
}

TEST_F(PrivacyTest, DeletingTheDataEndsTheGame) {
    UseServer();
    // Sets up a returning player: the popups have been answered and the server knows the id, so
    // the start asks for the status of "u7".
    CustomPrefs::Set(PrivacyKeys::WasPopupsShown, true);
    CustomPrefs::Set(PrivacyKeys::UserId, std::string("u7"));
    CustomPrefs::Set("coins", 5);
    Services::GetOrCreateService<AnalyticsManager>().SendEvent("bought_coins");
    int deletions = 0;
    const auto connection =
        EventDispatcher::Subscribe<PrivacyPersonalDataDeletingDetected>([&](auto&) { ++deletions; });
    Start();
    const auto consent = privacy->ConsentChanged.Subscribe([&](bool isAvailable) { EXPECT_FALSE(isAvailable); });
    // The first answer, ACTIVE, must delete nothing. Only then does the status change, and the
    // resume makes the game ask again.
    app.RunUntil([&] { return HasRequest("GET /api/user/u7"); });
    EXPECT_EQ(deletions, 0);

    {
        const std::scoped_lock lock(mutex);
        userStatus = R"({"userStatus":"DELETED","targeting":false})";
    }
    app.Resume();
    app.RunUntil([&] { return deletions > 0; });
    EXPECT_EQ(Popup(), "Data removal");
    EXPECT_EQ(CustomPrefs::Get<int>("coins"), 0);
    // The event sent above has "coins" in its name, so finding that word would mean that cached
    // analytics outlived the removal.
    EXPECT_EQ(app.preferences.GetText("analytics_event_cache").find("coins"), std::string::npos);
    // The user id is the exception and must survive the removal.
    EXPECT_EQ(CustomPrefs::Get<std::string>(PrivacyKeys::UserId), "u7");

    Start();
    EXPECT_EQ(status, InitializationStatus::Failed) << "after the removal of all data, the game must not start";
}

} // namespace

TEST(AbTestPopupData, ChoosesTheConsentPopupByVersion) {
    AbTestPopupData data;
    EXPECT_TRUE(data.IsShowGdprPopup());
    EXPECT_FALSE(data.IsShowAttPopup());
    // Refuses an empty text, a single part, letters, a negative part and five parts. A refused
    // value must leave the former one, 14.5, in place.
    for (const char* wrong : {"", "15", "1.x", "1.-2", "1.2.3.4.5"})
        EXPECT_THROW(data.SetAttPopupTargetIosVersion(wrong), std::invalid_argument) << wrong;
    EXPECT_EQ(data.AttPopupTargetIosVersion(), "14.5");
    data.SetAttPopupTargetIosVersion("1.0");
    EXPECT_TRUE(data.IsShowAttPopup());
    // The number of parts matters: 1.0 shows the popup but 1.0.0 does not, so the two are not
    // equal.
    data.SetAttPopupTargetIosVersion("1.0.0");
    EXPECT_FALSE(data.IsShowAttPopup());
}
