#include "app/network/InternetManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "app/time/TimeCheckManager.h"
#include "app/time/WonTime.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/TestApplication.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct TimeCheck : testing::Test {
    std::string reply = LocalServer::Reply(200, R"("2026-05-01T10:00:00.000Z")");
    LocalServer server{[this](const std::string&) { return reply; }};
    TestApplication app;
    InternetManager internet;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    const DateTime atServer{2026, 5, 1, 10};
    int updates = 0;
    std::unique_ptr<TimeCheckManager> manager;
    Base::Connection listening;

    TimeCheck() {
        RegisterStorageTypes(storage);
        Modules::General::TargetSettings::Instance().timeHost = server.Address("");
        app.RunFrame(0);
        SetDevice(atServer + TimeSpan::FromMinutes(7));
    }
    void SetDevice(DateTime utc) { app.clock.SetUtcTicks(utc.Ticks()); }
    ITimeChecker& Start(bool isCheatPanelEnabled = false) {
        manager = std::make_unique<TimeCheckManager>(internet, isCheatPanelEnabled);
        listening = manager->TimeUpdated.Subscribe([this] { ++updates; });
        return manager->TimeChecker();
    }
    void AwaitUpdate() {
        app.RunUntil([&, before = updates] { return updates > before; });
    }
};

TEST_F(TimeCheck, GoesOnFromWhatTheServerSaid) {
    ITimeChecker& time = Start();
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow()) << "nothing better is known yet";
    EXPECT_FALSE(time.IsUpdated());
    AwaitUpdate();
    EXPECT_TRUE(time.IsTimeChecked());
    EXPECT_EQ(time.RealServerTime(), atServer);

    for (int i = 0; i < 300; ++i) app.RunFrame(0.5);
    SetDevice(atServer + TimeSpan::FromDays(3)); // the player wants his lives back
    EXPECT_EQ(time.CheckedDateUtc(), atServer + TimeSpan::FromSeconds(150));
    EXPECT_TRUE(storage.Save());
    EXPECT_EQ(Storage::Get<CommonStorage>()->LastRealUtcTime, atServer + TimeSpan::FromSeconds(150));
    Storage::GetOrCreate<CommonStorage>().LastRealUtcTime = atServer - TimeSpan::FromDays(2);
    storage.StorageLoaded.Raise(""); // from another device
    EXPECT_EQ(time.CheckedDateUtc(), atServer + TimeSpan::FromSeconds(150));
    app.clock.SetLocalOffset(TimeSpan::FromHours(2).Ticks());
    EXPECT_EQ(time.CheckedDate(), atServer + TimeSpan::FromSeconds(150 + 7200));

    manager.reset();
    reply = LocalServer::Reply(500, "");
    ITimeChecker& later = Start();
    AwaitUpdate();
    EXPECT_TRUE(later.IsUpdated());
    EXPECT_FALSE(later.IsTimeChecked());
    EXPECT_LE(later.CheckedDateUtc(), atServer + TimeSpan::FromSeconds(150)) << "it stood still while nobody played";
}

TEST_F(TimeCheck, AServerThatIsYearsAwayIsMistaken) {
    for (const char* answer : {R"("9999-12-31T23:59:59.999Z")", R"("1970-01-01T00:00:00.000Z")"}) {
        reply = LocalServer::Reply(200, answer);
        const ITimeChecker& time = Start();
        AwaitUpdate();
        EXPECT_FALSE(time.IsTimeChecked()) << answer;
        EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow()) << answer;
    }
    storage.GetOrCreateItem<CommonStorage>().LastRealUtcTime = DateTime::Latest; // taken over by an older version
    EXPECT_EQ(Start().CheckedDateUtc(), app.clock.UtcNow());

    SetDevice({1970, 1, 1}); // its battery was empty; the game knows how old it is
    Modules::General::TargetSettings::Instance().releaseDate = atServer - TimeSpan::FromDays(90);
    reply = LocalServer::Reply(200, R"("2026-05-01T10:00:00.000Z")");
    const ITimeChecker& time = Start();
    AwaitUpdate();
    EXPECT_TRUE(time.IsTimeChecked());
}

TEST_F(TimeCheck, IsRepeatedWhenThePlayerComesBack) {
    ITimeChecker& time = Start();
    AwaitUpdate();
    app.Pause();
    EXPECT_FALSE(time.IsTimeChecked());
    app.Resume();
    AwaitUpdate();
    EXPECT_TRUE(time.IsTimeChecked());

    Modules::General::TargetSettings::Instance().timeHost = "";
    bool isAnswered = false;
    time.Check([&] { isAnswered = true; });
    EXPECT_TRUE(isAnswered) << "there is nobody to ask";
}

TEST_F(TimeCheck, LetsDevelopersTurnTheClock) {
    ITimeChecker& time = Start(true);
    TimeCheckerCheatShift::AddShift(90);
    TimeCheckerCheatShift::AddShift(-30);
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow() + TimeSpan::FromHours(1));
    TimeCheckerCheatShift::ClearShift();
    EXPECT_EQ(time.CheckedDateUtc(), app.clock.UtcNow());
}

TEST(SeenTimeTest, WaitsForAClockThatIsBehindAndBelievesOneThatWasAhead) {
    const DateTime monday(2026, 5, 4, 10);
    const auto day = [&](double days) { return monday + TimeSpan::FromDays(days); };
    SeenTime seen;
    for (const double days : {0.0, 0.5, 1.0}) EXPECT_EQ(seen.Follow(day(days)), day(days));
    for (const DateTime wrong : {day(0.5), day(-10), DateTime(1970, 1, 1)}) { // for a visit of an hour each
        const DateTime before = seen.Time;
        EXPECT_EQ(seen.Follow(wrong), before);
        EXPECT_EQ(seen.Follow(wrong + TimeSpan::FromHours(1)), before + TimeSpan::FromHours(1));
    }
    EXPECT_EQ(seen.Follow(day(2)), day(2)) << "it is right again";

    EXPECT_EQ(seen.Follow(day(32)), day(32)) << "he may have been away";
    EXPECT_EQ(seen.Follow(day(2.1)), day(2.1)) << "he hasn't";
    for (const double days : {40.0, 40.5, 41.5}) EXPECT_EQ(seen.Follow(day(days)), day(days));
    EXPECT_EQ(seen.Follow(day(30)), day(41.5)) << "he has, and now it is wrong";

    SeenTime again;
    for (const double days : {0.0, 1.0, 0.5, 31.0}) again.Follow(day(days)); // half a day ahead, right, a month ahead
    EXPECT_EQ(again.Follow(day(0.6)), day(1)) << "the month was none; the half day passes before time goes on";

    for (const auto& [first, second] :
         {std::pair(20.0, 30.0), {30.0, 10.0}, {30.0, 31.5}, {30.0, -10.0}, {-10.0, 30.0}}) {
        SeenTime twice; // wrong in a row
        for (const double days : {0.0, first, second}) twice.Follow(day(days));
        EXPECT_EQ(twice.Follow(day(0.6)), day(0.6)) << first << ' ' << second;
    }
}

TEST(SeenTimeTest, GoesOnForWhoHasBegunWithAClockThatWasAhead) {
    const DateTime today(2026, 5, 4, 10);
    SeenTime seen;
    const DateTime first = seen.Follow(today + TimeSpan::FromDays(365));
    EXPECT_EQ(seen.Follow(today), first);
    for (int week = 1; week <= 3; ++week)
        EXPECT_EQ(seen.Follow(today + TimeSpan::FromDays(7 * week)), first + TimeSpan::FromDays(2 * week));
    EXPECT_EQ(seen.Follow(today + TimeSpan::FromDays(22)), first + TimeSpan::FromDays(7));
}

TEST(SeenTimeTest, APrizeDoesNotLastForWhoeverSetsTheClockBackAgainAndAgain) {
    const DateTime monday(2026, 5, 4, 10);
    for (const int detour : {0, 3}) { // days ahead, each time before he sets it back
        SeenTime seen;
        seen.Follow(monday);
        DateTime start, end, clock = monday + TimeSpan::FromDays(30);
        OlderTime older;
        const WonTime prize{start, end, older};
        prize.Extend(seen.Follow(clock), TimeSpan::FromMinutes(30));
        int minutes = 0;
        for (int time = 0; time < 80; ++time) {
            for (int minute = 0; minute < 29; ++minute) {
                clock += TimeSpan::FromMinutes(1);
                const DateTime now = seen.Follow(clock);
                prize.FollowClock(now);
                minutes += now < end;
            }
            seen.Follow(clock + TimeSpan::FromDays(detour));
            clock -= TimeSpan::FromMinutes(30);
        }
        EXPECT_LE(minutes, 120) << detour;
        EXPECT_EQ(seen.Follow(monday + TimeSpan::FromHours(40)), monday + TimeSpan::FromHours(40)) << "it is right";
    }
}

TEST_F(TimeCheck, EndlessLivesFollowWhatTheServerSays) {
    SetDevice(atServer + TimeSpan::FromDays(30));
    ITimeChecker& time = Start();
    EXPECT_EQ(time.DeviceDateUtc(), app.clock.UtcNow());
    AwaitUpdate();
    EXPECT_EQ(time.DeviceDateUtc(), atServer);
    for (int i = 0; i < 10; ++i) app.RunFrame(0.5);
    EXPECT_EQ(time.DeviceDateUtc(), time.RealServerTime());
}

TEST_F(TimeCheck, WithoutAServerTheDeviceIsBelievedOnlyForwards) {
    Modules::General::TargetSettings::Instance().timeHost = "";
    const DateTime before = Start().CheckedDateUtc();
    SetDevice(before - TimeSpan::FromDays(3));
    EXPECT_EQ(manager->TimeChecker().CheckedDateUtc(), before);
    EXPECT_TRUE(storage.Save());
    EXPECT_EQ(Start().DeviceDateUtc(), before) << "nor after a restart";
}

TEST_F(TimeCheck, KeepsTheFirstTimeZone) {
    app.clock.SetLocalOffset(TimeSpan::FromHours(3).Ticks());
    Start();
    app.clock.SetLocalOffset(TimeSpan::FromHours(-5).Ticks());
    Start();
    EXPECT_EQ(manager->StoredHourOffset(), 3);
}

} // namespace
