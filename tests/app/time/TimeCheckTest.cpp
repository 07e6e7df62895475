/*
 * Runs a TimeCheckManager against a local HTTP server and a clock the tests control, to check
 * which time the game believes. The TimeCheck fixture owns the server, the application, the
 * storage and the manager. A test sets the device clock and the server's reply first, then calls
 * Start, which begins counting TimeUpdated events, and then AwaitUpdate, which runs frames until
 * the next one. A good reply confirms the server's time; after a failed one an update still comes,
 * but the time stays unconfirmed.
 */
#include "app/network/InternetManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "app/time/TimeCheckManager.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <atomic>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

// The order of the members matters. The server's handler uses reply and requests, so both are
// declared before it and outlive it. The manager comes after the network and the storage and is
// destroyed before them.
struct TimeCheck : testing::Test {
    std::string reply = LocalServer::Reply(200, R"("2026-05-01T10:00:00.000Z")");
    std::atomic<int> requests = 0;
    LocalServer server{[this](const std::string&) {
        ++requests;
        return reply;
    }};
    TestApplication app;
    InternetManager internet;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    const DateTime serverTime{2026, 5, 1, 10};
    int updates = 0;
    std::unique_ptr<TimeCheckManager> manager;
    Base::Connection connection;

    TimeCheck() {
        RegisterStorageTypes(storage);
        Modules::General::TargetSettings::Instance().timeHost = server.Address("");
        app.RunFrame(0);
        // Seven minutes ahead of the server, so that a test can tell the two clocks apart.
        SetDevice(serverTime + TimeSpan::FromMinutes(7));
    }
    void SetDevice(DateTime utc) { app.clock.SetUtcTicks(utc.Ticks()); }
    // Can be called repeatedly. The new manager is built before the assignment destroys the old
    // one, so a reference returned earlier must not be used afterwards.
    ITimeChecker& Start(bool isCheatPanelEnabled = false) {
        manager = std::make_unique<TimeCheckManager>(internet, isCheatPanelEnabled);
        connection = manager->TimeUpdated.Subscribe([this] { ++updates; });
        return manager->TimeChecker();
    }
    void AwaitUpdate() {
        // The count is taken when the wait begins, so updates that came earlier do not end it.
        app.RunUntil([&, before = updates] { return updates > before; });
    }
};

TEST_F(TimeCheck, ContinuesFromTheTimeOfTheServer) {
    ITimeChecker& time = Start();
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow())
        << "before the server's answer, the device's clock must be used";
    EXPECT_FALSE(time.IsUpdated());
    AwaitUpdate();
    EXPECT_TRUE(time.IsTimeChecked());
    EXPECT_EQ(time.RealServerTime(), serverTime);

    app.clock.SetScale(30); // as while the player skips animations, which must not use up the time of events
    // 300 frames of 0.5 seconds are 150 real seconds. With the scale of 30 applied they would be
    // 4500, so the checks below show that the time follows unscaled seconds.
    for (int i = 0; i < 300; ++i) app.RunFrame(0.5);
    SetDevice(serverTime + TimeSpan::FromDays(3)); // the player turns the clock forward to get lives
    EXPECT_EQ(time.CheckedDateUtc(), serverTime + TimeSpan::FromSeconds(150));
    // Saving makes the manager write its current confirmed time into CommonStorage.
    EXPECT_TRUE(storage.Save());
    EXPECT_EQ(Storage::Get<CommonStorage>()->LastRealUtcTime, serverTime + TimeSpan::FromSeconds(150));
    Storage::GetOrCreate<CommonStorage>().LastRealUtcTime = serverTime - TimeSpan::FromDays(2);
    storage.StorageLoaded.Raise(""); // as if the save of another device had been loaded
    EXPECT_EQ(time.CheckedDateUtc(), serverTime + TimeSpan::FromSeconds(150));
    // The offset of 7200 seconds shows only in CheckedDate; CheckedDateUtc has to stay free of it.
    app.clock.SetLocalOffset(TimeSpan::FromHours(2).Ticks());
    EXPECT_EQ(time.CheckedDate(), serverTime + TimeSpan::FromSeconds(150 + 7200));

    manager.reset();
    // Must be set before Start, whose request receives it. The device is still three days ahead,
    // so the last check fails if the device's clock is used in place of the stored time.
    reply = LocalServer::Reply(500, "");
    ITimeChecker& later = Start();
    AwaitUpdate();
    EXPECT_TRUE(later.IsUpdated());
    EXPECT_FALSE(later.IsTimeChecked());
    EXPECT_LE(later.CheckedDateUtc(), serverTime + TimeSpan::FromSeconds(150))
        << "the confirmed time must not advance while the game is closed";
}

TEST_F(TimeCheck, ServerTimeReplacesAnyDeviceTime) {
    // The years lie on both sides of the server's date, so neither a slow nor a fast device clock
    // may win.
    for (const int year : {1970, 2020, 2040}) {
        SetDevice({year, 1, 1});
        const ITimeChecker& time = Start();
        AwaitUpdate();
        EXPECT_TRUE(time.IsTimeChecked()) << year;
        EXPECT_EQ(time.CheckedDateUtc(), serverTime) << year;
    }
}

TEST_F(TimeCheck, IsRepeatedWhenThePlayerReturns) {
    ITimeChecker& time = Start();
    AwaitUpdate();
    // Pausing withdraws the confirmation. Resuming starts the new request by itself; the test does
    // not call Check here.
    app.Pause();
    EXPECT_FALSE(time.IsTimeChecked());
    app.Resume();
    AwaitUpdate();
    EXPECT_TRUE(time.IsTimeChecked());

    int callbacks = 0;
    const int before = requests;
    for (int i = 0; i < 2; ++i) time.Check([&] { ++callbacks; }); // no call may rely on the request of the one before
    app.RunUntil([&] { return callbacks == 2; });
    EXPECT_EQ(requests, before + 2);

    Modules::General::TargetSettings::Instance().timeHost = "";
    bool isAnswered = false;
    time.Check([&] { isAnswered = true; });
    // No frame has run since the call, so the callback must have been called inside Check.
    EXPECT_TRUE(isAnswered) << "without a server the check must end at once";
}

TEST_F(TimeCheck, IsRepeatedAfterAFailure) {
    bool isServerReachable = false;
    int checks = 0;
    // Answers inside the call, without the local server, and counts the attempts.
    app.web.simulated = [&](auto&, auto answer) {
        ++checks;
        if (isServerReachable)
            answer({.result = Engine::WebResult::Success, .status = 200, .body = R"("2026-05-01T10:00:00.000Z")"});
        else
            answer({.result = Engine::WebResult::NoConnection});
    };
    const auto wait = [this](int seconds) {
        for (int i = 0; i < seconds; ++i) app.RunFrame(1);
    };
    const ITimeChecker& time = Start();
    wait(20);
    // A second attempt within 20 seconds means a first pause shorter than that. Repeated at that
    // pace, 620 seconds would bring about 30 attempts, far above the limit of 10 below.
    EXPECT_GT(checks, 1);
    wait(600);
    EXPECT_LT(checks, 10) << "the pauses must become longer";
    EXPECT_FALSE(time.IsTimeChecked());
    isServerReachable = true;
    // The pause already running may be a long one, so it gets 300 seconds to end.
    wait(300);
    EXPECT_TRUE(time.IsTimeChecked());
    checks = 0;
    wait(600);
    EXPECT_EQ(checks, 0) << "a confirmed time must not be checked again";
}

TEST_F(TimeCheck, DevelopersCanChangeTheTime) {
    ITimeChecker& time = Start(true);
    // Shifts are in minutes and add up: 90 - 30 = 60, the one hour expected below.
    TimeCheckerCheatShift::AddShift(90);
    TimeCheckerCheatShift::AddShift(-30);
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow() + TimeSpan::FromHours(1));
    TimeCheckerCheatShift::ClearShift();
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow());
}

TEST_F(TimeCheck, UsesTheDeviceWithoutAServer) {
    Modules::General::TargetSettings::Instance().timeHost = "";
    const ITimeChecker& time = Start();
    const DumpyTimeChecker device;
    app.clock.SetLocalOffset(TimeSpan::FromHours(2).Ticks());
    // The clock jumps a year ahead and then to three days before the start. As the storage is
    // saved after each step, this also shows that a later saved time does not hold the clock back.
    for (const int days : {0, 365, -3}) {
        SetDevice(serverTime + TimeSpan::FromDays(days));
        EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow()) << days;
        EXPECT_TRUE(storage.Save());
        EXPECT_EQ(device.CheckedDateUtc(), app.clock.UtcNow()) << days;
        EXPECT_EQ(device.CheckedDate(), device.CheckedDateUtc()) << "DumpyTimeChecker must not apply time zones";
    }
    EXPECT_TRUE(device.IsTimeChecked() && device.IsUpdated());
}

TEST_F(TimeCheck, KeepsTheFirstTimeZone) {
    app.clock.SetLocalOffset(TimeSpan::FromHours(3).Ticks());
    Start();
    app.clock.SetLocalOffset(TimeSpan::FromHours(-5).Ticks());
    // The second manager uses the same storage as the first, so it must keep the 3 hours and
    // ignore the new -5.
    Start();
    EXPECT_EQ(manager->StoredHourOffset(), 3);
}

} // namespace
