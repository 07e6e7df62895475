/*
 * Runs the update checker and the server time service against a small web server inside the test
 * process, and once against web answers that the test gives by hand. A test puts the next answer
 * into `reply`, starts a service, runs frames until the outcome shows, and then may look at
 * `request` to see what was asked. The update tests are also the A/B test service themselves, so
 * they switch reminders and forced updates on by writing to `data`. A first frame of length zero
 * comes before the clock is set or read.
 */
#include "engine/app/Device.h"
#include "engine/time/Clock.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/time/CheckServerTimeService.h"
#include "sdk/updates/InAppUpdateChecker.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct ServersTest : testing::Test {
    // Atomic, because a test polls it while the server's handler may be counting. It grows after
    // `request` is written, so whoever sees the new count also finds the new text.
    std::atomic<int> requestCount = 0;
    std::string request, reply; // touched by the server only while a request is under way
    // Declared after the members that its handler uses, so it is built after them and destroyed
    // before them.
    LocalServer server{[this](const std::string& received) {
        request = received;
        ++requestCount;
        return reply;
    }};
    TestApplication application;
    ServiceRoot root;
    TargetSettings& settings = TargetSettings::Instance();

    // The settings are one object for the whole process and the tests change them, so they are
    // written anew for each test.
    ServersTest() {
        settings.storeHost = settings.timeHost = server.Address("");
        settings.applicationIdentifier = "com.renovation.game";
        settings.versionName = "1.2.3";
    }
};

struct UpdateTest : ServersTest, IAbTestService {
    InAppUpdateAbTestData data;
    SystemPopupService popups;
    std::unique_ptr<InAppUpdateChecker> checker;
    InitializationStatus status = InitializationStatus::None;

    UpdateTest() {
        root.services.AddSingletonService<IAbTestService>(static_cast<IAbTestService&>(*this));
        root.services.AddSingletonService<SystemPopupService>(popups);
    }
    // The key is ignored: whatever data is asked for, the answer is `data`, which a test may
    // change between two starts.
    const void* FindTestData(Base::TypeKey) const override { return &data; }

    /// Starts the game in version `app` while the store offers version `store`. Returns the buttons of the message that
    /// appears, or the result of the start if there is none.
    std::string Start(const std::string& app, const std::string& store) {
        settings.versionName = app;
        // On the store's page, the version is the first number in three brackets
        reply = LocalServer::Reply(200, R"(["1.1.1"],[[["x"]],[[[")" + store + R"("]],[[["9.9.9"]])");
        status = InitializationStatus::None;
        while (popups.Shown()) popups.Close();
        checker = std::make_unique<InAppUpdateChecker>();
        checker->InitializeService(root.services,
                                   ServiceStart([this](auto result) { status = result; }, InitializationStatus::None));
        // While a message is open, the checker has not answered yet and the status is still None,
        // so either of the two ends the wait.
        application.RunUntil([&] { return status != InitializationStatus::None || popups.Shown(); });
        if (!popups.Shown()) return Base::NameOf(status);
        std::string titles;
        for (auto& button : popups.Shown()->buttons) titles += button.title + ". ";
        return titles;
    }
};

} // namespace

TEST_F(UpdateTest, RemindsOfANewVersionOnceAWeek) {
    const char* const question = "Remind later. Update now. ";
    application.RunFrame(0);                       // from here on the clocks stand still
    EXPECT_EQ(Start("1.2.9", "1.3.0"), "Success"); // reminders are off by default
    EXPECT_TRUE(request.starts_with("GET /store/apps/details?id=com.renovation.game&hl=en "));
    data.IsSoftUpdateEnabled = true;
    // The game is newer than the store's version, so there is nothing to remind of.
    EXPECT_EQ(Start("9.9.9", "1.3.0"), "Success");
    EXPECT_EQ(Start("1.2.9", "1.3.0"), question);
    // Button 1 opens the store's page but doesn't let the game go on; only button 0 finishes the
    // start.
    popups.Press(1);
    EXPECT_EQ(application.device.OpenedAddress(), settings.storeHost + "/store/apps/details?id=com.renovation.game");
    EXPECT_EQ(status, InitializationStatus::None);
    popups.Press(0); // the message is shown again
    EXPECT_EQ(status, InitializationStatus::Success);
    // The week counts from the moment the reminder was put off. One tick before its end the start
    // is still silent, and at exactly seven days the question returns.
    const DateTime nextWeek = application.clock.UtcNow() + TimeSpan::FromDays(7);
    application.clock.SetUtcTicks(nextWeek.Ticks() - 1);
    EXPECT_EQ(Start("1.2.9", "1.3.0"), "Success");
    application.clock.SetUtcTicks(nextWeek.Ticks());
    // A version without a third number counts as older than the same one with a zero there, so 1.3
    // is offered 1.3.0.
    EXPECT_EQ(Start("1.3", "1.3.0"), question);
}

TEST_F(UpdateTest, StopsVersionsThatAreTooOld) {
    data.ForcedUpdateVersion = "1.3.0";
    // The page also holds a 9.9.9 further on. If that were taken for the store's version, this
    // start would be stopped.
    EXPECT_EQ(Start("1.2.0", "1.2.9"), "Success"); // the store doesn't offer the wanted version yet
    EXPECT_EQ(Start("1.2.0", "1.3.0"), "Update now. ");
    EXPECT_EQ(Start("1.3.0", "1.4.0"), "Success");
    // The parts are compared as numbers, so 03 equals 3 and the wanted 1.3.0 is reached.
    EXPECT_EQ(Start("1.03.0", "1.4.0"), "Success");
    // A wanted version that can't be read stops nobody.
    data.ForcedUpdateVersion = "soon";
    EXPECT_EQ(Start("1.2.0", "1.3.0"), "Success");
    settings.storeHost = "http://127.0.0.1:1";
    data.ForcedUpdateVersion = "1.3.0";
    EXPECT_EQ(Start("1.2.0", "1.3.0"), "Success"); // the store can't be reached
    bool mayContinue = false;
    // Without a store the answer must still be true, or the wait below doesn't end.
    checker->CheckForUpdates([&](bool answer) { mayContinue = answer; });
    application.RunUntil([&] { return mayContinue; });
}

TEST_F(ServersTest, TimeComesFromTheServerNotFromTheDevice) {
    auto& clock = application.clock;
    application.RunFrame(0);
    const DateTime truth(2025, 3, 1, 18, 5, 9);
    clock.SetUtcTicks((truth + TimeSpan::FromDays(1)).Ticks());
    reply = LocalServer::Reply(200, "\"2025-03-01T18:05:09.000Z\"");
    {
        CheckServerTimeService service;
        EXPECT_EQ(service.CheckedDate(), truth + TimeSpan::FromDays(1))
            << "until the server answers, the device's time must be used";
        application.RunUntil([&] { return service.RealUtcTime() == truth; });
        EXPECT_EQ(service.CheckedDate(), truth);
        EXPECT_TRUE(request.starts_with("GET /v1/info/time?build=game1.2.3 "));

        // A failed answer must leave the time from the first one in force: one second later, the
        // checked date is `truth` plus one second.
        reply = LocalServer::Reply(500, "");
        application.Resume(); // asks the server again
        application.RunUntil([&] { return requestCount == 2; });
        application.RunFrame(1);
        EXPECT_EQ(service.CheckedDate(), truth + TimeSpan::FromSeconds(1));
    }
    // Without a host the new service has just the device's time, which is now nine days behind.
    // The last answer has outlived the service that received it and is the lower limit.
    settings.timeHost.clear();
    clock.SetUtcTicks((truth - TimeSpan::FromDays(9)).Ticks());
    const CheckServerTimeService service;
    EXPECT_EQ(service.RealUtcTime(), truth - TimeSpan::FromDays(9));
    EXPECT_EQ(service.CheckedDate(), truth) << "the checked time must not go back behind the server's last answer";
}

TEST_F(ServersTest, EachTimeRequestGetsItsOwnResponse) {
    std::vector<Engine::Web::Handler> responders;
    // Nothing is sent. The test keeps the handlers and so decides in which order the requests are
    // answered.
    application.web.simulated = [&](auto&, auto respond) { responders.push_back(std::move(respond)); };
    application.RunFrame(0);
    application.clock.SetUtcTicks(0); // as after an empty battery
    const auto service = std::make_unique<CheckServerTimeService>();
    application.Resume();
    ASSERT_EQ(responders.size(), 2u) << "there must be one request at the start, and one when the game is resumed";
    // The later request fails first. The earlier one must still be able to deliver its time
    // afterwards.
    responders[1]({.result = Engine::WebResult::NoConnection});
    responders[0]({.result = Engine::WebResult::Success, .status = 200, .body = R"("2035-03-01T18:05:09.000Z")"});
    EXPECT_EQ(service->CheckedDate(), DateTime(2035, 3, 1, 18, 5, 9));
}
