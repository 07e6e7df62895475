#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/PictureStrip.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/cascade/CascadeEventController.h"
#include "features/cups/CashCup.h"
#include "features/cups/KingsCup.h"
#include "features/pinata/Pinata.h"
#include "features/regatta/Regatta.h"
#include "features/tickets/TicketsTournament.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/base/DeviceZone.h"
#include "tests/features/PlayerOfEvents.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

using namespace Dodi;
using Base::DateTime;

namespace {

/// Analytics events of an event's begin and end, and the key of its number.
struct EventKind {
    const char *start, *end, *id;
    int minCount;               // least number of events in forty days
    int eventsWithThisName = 1; // number of events that share this name but count on their own
};
constexpr EventKind Kinds[] = {
    {"event_cup_input", "event_cup_finish", "cup_id", 4},
    {"event_cashcup_finish", "event_cashcup_finish", "cashcup_id", 4},
    {"event_regata_start", "event_regata_finish", "regata_id", 4},
    {"event_balloon_race_start", "event_balloon_race_finish", "balloonrace_id", 3},
    {"event_pass_start", "event_pass_finish", "pass_id", 1, 2}, // the season pass and the pass of the merge event
    {"pvp_event_start", "pvp_event_finished", "event_id", 3},
    {"event_pvp_start", "event_pvp_finish", "pvp_iventid", 3},
    {"event_cash_start", "event_cash_finish", "cash_eventid", 4},
    {"event_pinata_start", "event_pinata_finish", "pinata_id", 3},
    {"event_vantorre_start", "event_vantorre_finish", "vantorre_id", 6},
};

/// Player of all events, with a record of their begins, ends and payments.
struct Calendar : PlayerOfEvents {
    std::map<std::string, std::vector<std::string>> eventNumbers; // by the name of the analytics event
    std::map<std::string, int> payments;                          // of coins, by their reason
    int wonIslands = 0;
    Base::Connection listening, paying;

    Calendar() { Listen(); }
    void Listen() {
        listening = game->analytics.Sent.Subscribe([this](const std::string& name, const Engine::Json& values) {
            for (const auto& kind : Kinds)
                if (name == kind.start || name == kind.end) eventNumbers[name].push_back(values[kind.id].ToText());
            wonIslands += name == "event_lavaquest_tournament_win";
        });
        paying = CountPayments(payments);
    }
    void Visit(int levels) {
        game->progress.SetLevelNumber(83);
        ComeHome();
        GoThroughWindows();
        ContinueRaces();
        for (int i = 0; i < levels; ++i) {
            PlayLevel();
            game->CurrentHome->Enter(GameState::Match3);
            Play(3);
            GoThroughWindows();
        }
    }
    /// Checks that each event has begun and ended once. `maxMissing` is how many begins or ends may be missing in
    /// the record.
    void ExpectEachOnce(int maxMissing) {
        for (const auto& kind : Kinds) {
            auto &starts = eventNumbers[kind.start], &ends = eventNumbers[kind.end];
            EXPECT_LE(std::abs(std::ssize(starts) - std::ssize(ends)), maxMissing * kind.eventsWithThisName)
                << kind.start << ": begun " << starts.size() << " times, ended " << ends.size() << " times";
            for (auto* numbers : {&starts, &ends}) {
                for (const std::string& number : *numbers)
                    EXPECT_LE(std::ranges::count(*numbers, number), kind.eventsWithThisName)
                        << kind.start
                        << ": an event has begun or ended twice, its numbers: " << testing::PrintToString(*numbers);
            }
        }
        EXPECT_FALSE(payments.empty());
        for (auto& [reason, count] : payments) {
            if (reason.starts_with("Regatta_") || reason.starts_with("BalloonRace_")) EXPECT_EQ(count, 1) << reason;
            // Some cups end during the start of the game, so their analytics events are not recorded.
            if (reason == "kings_cup_completed") EXPECT_LE(count, Save<KingsCupStorage>().EventId);
            if (reason == "cash_cup_completed") EXPECT_LE(count, Save<CashCupSave>().EventId);
            if (reason == "vantorre_completed") EXPECT_LE(count, std::ssize(eventNumbers["event_vantorre_finish"]));
            if (reason == "tropical quest finished") EXPECT_LE(count, wonIslands);
        }
    }
};

TEST_F(Calendar, EachEventStartsEndsAndPaysOnceInFortyDays) {
    int maxMissing = 1; // events during the start of the game are not recorded, and the last ones haven't ended
    for (int visit = 0; visit < 40; ++visit) {
        PassDays(1);
        if (visit % 10 == 3) { // the clock of the device is set back for one visit
            PassDays(-2);
            Visit(1);
            PassDays(2);
        }
        if (visit % 7 == 5) { // the game is closed for some time
            game->storage.Flush();
            Close();
            PassDays(visit % 14 == 5 ? 2 : 0.1);
            Open();
            Listen();
            ++maxMissing;
        }
        Visit(visit % 3);
    }
    ExpectEachOnce(maxMissing);
    for (const auto& kind : Kinds)
        EXPECT_GE(std::ssize(eventNumbers[kind.start]), kind.minCount)
            << kind.start << ": too few events in forty days";
}

/// Fixture that notes which windows the player sees.
struct SeenCalendar : Calendar {
    std::vector<std::string> seen;
    Base::Connections seeing;

    SeenCalendar() {
        for (auto* layer : {&game->ui.Windows, &game->ui.Popups})
            seeing += (*layer)->OnFrameShowed.Subscribe([this](auto& name) { seen.push_back(name); });
    }
    void RepeatVisit(int times) {
        for (int i = 0; i < times; ++i) ComeHome(), GoThroughWindows();
    }
};

/// The cup begins only when the player has seen the result of the last one.
TEST_F(SeenCalendar, KingsCupBeginsSoonAfterACashCup) {
    SetClock(DateTime(2026, 5, 30, 12)); // a Saturday
    game->progress.SetLevelNumber(52);
    RepeatVisit(6);
    PlayLevel();
    RepeatVisit(3);
    ASSERT_TRUE(game->features.FindFeature<CashCupFeatureController>()->IsStateInProgress());
    seen.clear();
    PassDays(2);
    RepeatVisit(2);
    EXPECT_THAT(seen, testing::Contains("KingsCupStartWindow"));
}

/// Collecting events pay for the first levels, so the player must know them before.
TEST_F(SeenCalendar, NewEventsAreAnnouncedInTime) {
    SetClock(DateTime(2026, 5, 31, 12)); // on Sunday the player is told of all new events
    game->progress.SetLevelNumber(42);
    RepeatVisit(5);
    seen.clear();
    PassDays(1);
    RepeatVisit(1);
    EXPECT_THAT(seen, testing::Contains("CascadeEventStartWindow")) << "on Monday, before the first level";
    RepeatVisit(1);
    PlayLevel();
    RepeatVisit(1);
    EXPECT_THAT(seen, testing::IsSupersetOf({"KingsCupStartWindow", "KingsCupStartRewardWidnow"}));
    PassDays(1);
    RepeatVisit(1);
    EXPECT_THAT(seen, testing::Contains("PinataMainWindow")) << "on Tuesday, before the first level";
    seen.clear();
    PassDays(2.25);
    RepeatVisit(1);
    EXPECT_THAT(seen, testing::Contains("CascadeEventStartWindow")) << "on Thursday evening";
}

/// The game sends no notifications at night, so an event has no end that suits all time zones. `events` holds the
/// number of events in a week that have each notification.
TEST_F(Calendar, MostPlayersAreRemindedOfEachEnd) {
    const std::map<std::string, int> events{
        {"kingscup.pushnotification.ending", 1},  {"cashcup.pushnotification.ending", 1},
        {"regata.pushnotification.fast", 1},      {"balloon-race.pushnotification.fast", 1},
        {"pinata.pushnotification.event_end", 1}, {"arena.pushnotification.one_hour_finish_event", 2}};
    auto& reminders = Changeable<PushNotificationsConfig>().Data;
    const auto shipped = reminders;
    reminders.MinHoursBetweenNotifications = 0; // otherwise other notifications might take their place
    Open();
    std::map<std::string, std::vector<std::string>> reminderTimes;
    SetClock(DateTime(2026, 6, 2, 13)); // a Tuesday
    for (int day = 0; day < 7; ++day, PassDays(1)) {
        Visit(1);
        for (const int zone : {-5, 0, 3, 9}) {
            const DeviceZone deviceZone(zone);
            app.Pause();
            for (auto& reminder : Modules::General::SystemNotifications::Instance().Scheduled)
                if (reminder.fireDate.ToUtc() < game->now() + Base::TimeSpan::FromDays(1))
                    reminderTimes[reminder.notificationId].push_back(reminder.fireDate.ToText());
            app.Resume();
        }
    }
    for (const auto& [reminder, count] : events)
        EXPECT_GE(std::ssize(reminderTimes[reminder]), 3 * count) // in three of the four zones
            << reminder << " comes only at " << testing::PrintToString(reminderTimes[reminder]);
    reminders = shipped;
}

/// Weekly events, without the features that also send reminders at other times.
struct WeeklyEvents : PlayerOfEvents {
    WeeklyEvents() : PlayerOfEvents({"LeaderboardsConfig", "CascadeEventControllerConfig", "PinataConfig"}) {}
};

/// A reminder that is less than two hours from another one is moved, perhaps to an earlier time.
TEST_F(WeeklyEvents, AreNotAnnouncedBeforeTheyStart) {
    const auto startsOf = [](const auto& times) {
        std::vector<FeatureStartEventTimeInfo> starts;
        for (auto& time : times)
            starts.push_back({.EventStartDayOfWeek = time.EventStartDayOfWeek, .EventStartHour = time.EventStartHour});
        return starts;
    };
    const std::map<std::string, std::vector<FeatureStartEventTimeInfo>> events{
        {"notification.start.event.key", startsOf(CascadeEventControllerConfig::Instance()->cascadeEventsConfigs)},
        {"pinata.pushnotification.event_started", startsOf(PinataConfig::Instance()->StartEventTimeInfos)},
        {"vintorre.pushnotification.event_started",
         startsOf(TicketsTournamentEventConfig::Instance()->StartEventTimeInfos)},
        {"regata.pushnotification.event_started", startsOf(RegattaFeatureConfig::Instance()->Data.StartEventConfigs)},
        {"balloon-race.pushnotification.event_started",
         startsOf(BalloonRaceFeatureConfig::Instance()->Rules.StartEventConfigs)}};
    std::set<std::string> announced;
    const auto checkReminders = [&](int zone) {
        const DeviceZone deviceZone(zone);
        app.Pause();
        for (auto& reminder : Modules::General::SystemNotifications::Instance().Scheduled) {
            const auto event = events.find(reminder.notificationId);
            if (event == events.end()) continue;
            announced.insert(event->first);
            EXPECT_GE(reminder.fireDate.ToUtc(), GetNextStartTime(event->second, game->now()))
                << event->first << " comes at " << reminder.fireDate.ToUtc().ToText() << " in the time zone " << zone
                << ", if the player leaves at " << game->now().ToText();
        }
        app.Resume();
    };
    SetClock(DateTime(2026, 6, 5, 13)); // a Friday
    for (int day = 0; day < 14; ++day) {
        const bool isKeen = day >= 7; // joins races, and finishes collecting events
        game->progress.SetLevelNumber(83);
        ComeHome();
        GoThroughWindows();
        if (isKeen) ContinueRaces();
        PlayLevel();
        game->CurrentHome->Enter(GameState::Match3);
        Play(3);
        GoThroughWindows();
        if (isKeen) game->features.FindFeature<CascadeEventController>()->AddScore_ByCheats(10'000);
        // The player leaves at 20:00 and 5:00. The game also reminds them one day later, when no event starts.
        for (const double hours : {7, 9}) {
            PassDays(hours / 24);
            for (const int zone : {-5, 0, 3, 7}) checkReminders(zone);
        }
        PassDays(8. / 24);
    }
    EXPECT_EQ(announced.size(), events.size()) << testing::PrintToString(announced);
}

/// Reminders that would come at night wait for the morning, and some events are over by then.
TEST_F(WeeklyEvents, AreNotAnnouncedWhenNobodyCanJoin) {
    const DateTime lastStart(2026, 6, 7, 23);
    SetClock(DateTime(2026, 6, 7, 3)); // a Sunday; tickets can be collected from noon on
    game->progress.SetLevelNumber(83);
    ComeHome();
    GoThroughWindows();
    for (const int zone : {-10, -8, -5, 0, 3, 13}) {
        const DeviceZone deviceZone(zone);
        app.Pause();
        for (auto& reminder : Modules::General::SystemNotifications::Instance().Scheduled)
            if (reminder.notificationId == "vintorre.pushnotification.event_started")
                EXPECT_LE(reminder.fireDate.ToUtc(), lastStart) << "in the time zone " << zone;
        app.Resume();
    }
}

/// Takes pictures. The act "day" is a visit: one picture of each window that is shown, and one of the home screen. The
/// log says which is which.
TEST_F(Calendar, Pictures) {
    constexpr int picturesPerSheet = 24;
    std::optional<Engine::PictureStrip> sheet;
    std::string lastWindow;
    int visit = 0, taken = 0;
    const auto take = [&](const std::string& name) {
        if (!sheet) sheet.emplace(picturesPerSheet);
        sheet->Add(*RenderPicture());
        std::printf("PICTURE %d: day %d, %s, %s\n", taken, visit + 1, game->now().ToText().c_str(), name.c_str());
        if (++taken % picturesPerSheet == 0) SavePicture(*sheet->Sheet()), sheet.reset();
    };
    onFrame = [&] {
        const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        const std::string name = frame ? frame->Type() : "";
        if (std::exchange(lastWindow, name) == name || !frame) return;
        Play(1.5);
        take(name);
    };
    TakePictures({{"day",
                   [&] {
                       PassDays(1);
                       Visit(visit % 3);
                       lastWindow.clear();
                       take("home");
                       ++visit;
                   }},
                  {"end", [&] {
                       if (sheet) SavePicture(*sheet->Sheet());
                   }}});
}

/// The player joins all events, and comes back long after their end.
TEST_F(Calendar, EventsThatEndWhileThePlayerIsAwayEndOnce) {
    for (int visit = 0; visit < 8; ++visit) {
        PassDays(8);
        Visit(2);
    }
    ExpectEachOnce(1);
    for (const auto& kind : Kinds) EXPECT_FALSE(eventNumbers[kind.start].empty()) << kind.start << " was never sent";
}

} // namespace
