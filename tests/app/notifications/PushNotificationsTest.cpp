/*
 * Checks which notifications are scheduled when the player leaves, and for what time. The fixture
 * sets the clock to noon on 1 May 2026, then builds the lives, the features and the manager, which
 * is given the other two. Pausing the app makes the manager gather its own reminders and call the
 * hook of the feature `Party`, which registers whatever the test has put into
 * `registerNotifications`. The test then reads the system's list and resumes, which empties it, so
 * each `Scheduled` call starts afresh.
 */
#include "app/notifications/PushNotifications.h"

#include "app/configs/GameConfigs.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/time/Clock.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;
using Modules::General::SystemNotifications;

namespace {

// Starts at the level the fixture's player has, so the party may send notifications at level 5 but
// not at 4.
struct PartyConfig final : RemoteConfigForControllerWithInstance<PartyConfig> {
    PartyConfig() {
        enable = true;
        StartEventTriggerData.Match3LevelIndex = 5;
    }
};

/// Feature that registers its notifications by calling `registerNotifications`, which the tests set.
struct Party final : FeatureController, IPushNotificationRegister {
    explicit Party(const PartyConfig& config) : FeatureController("Party", config) {}
    void Activate(Outcome done) override { done(true); }
    void Deactivate(Outcome done, bool) override { done(true); }
    void RegisterPushNotifications() override { registerNotifications(); }
    // Does nothing by default, because the hook is also called in tests that don't set it, and
    // calling an empty `std::function` would throw.
    std::function<void()> registerNotifications = [] {};
};

struct PushNotificationsTest : testing::Test, IMatch3LevelProvider, IAssetDownloads {
    TestApplication app;
    Modules::General::ServiceRoot services;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    Consumables consumables;
    BaseDataConfig data;
    const DateTime today{2026, 5, 1};
    PartyConfig config;
    int level = 5;
    std::optional<LivesManager> lives;
    std::optional<FeaturesManager> features;
    const std::string waitingPlacement = "RouletteBank";
    std::optional<TimeSpan> adCooldown; // how long the player has to wait for the next ad of this placement
    // Declared after the lives and the features, so it is destroyed before them.
    std::optional<PushNotificationsManager> manager;
    Party* party = nullptr;

    PushNotificationsTest() {
        RegisterStorageTypes(storage);
        app.content.configs.Add<PushNotificationsData>();
        Engine::Files::Write(TestApplication::Folder() + "/content/configs/Records/PushNotificationsData.json",
                             R"({"notifications": [{"type": "Daily"}, {"type": "LivesFull"}, {"type": "LifeRecovery"},
                                                   {"type": "BankRoulette"}, {"type": "DailyAds"}]})");
        app.RunFrame(0);
        // Without an offset, local time equals UTC, so the expected times follow directly from the
        // clock set in the next line.
        app.clock.SetLocalOffset(0);
        app.clock.SetUtcTicks((today + TimeSpan::FromHours(12)).Ticks());
        lives.emplace([this] { return app.clock.UtcNow(); }, consumables, data);
        features.emplace(*this, *this, true);
        manager.emplace(*lives, *features,
                        [this](auto& placement) { return placement == waitingPlacement ? adCooldown : std::nullopt; });
        manager->Initialize();
        // No test here calls `TryActivate`, so the party's notifications are expected without it.
        party = &features->AddFeature<Party>(config);
    }
    int CurrentMatch3LevelIndex() const override { return level; }
    std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return 0; }
    void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override { done(true); }

    /// Pauses the game. Returns the dates of the scheduled notifications that have `id` in their ids.
    std::string Scheduled(std::string_view id) {
        app.Pause();
        std::string dates;
        for (auto& notification : SystemNotifications::Instance().Scheduled)
            if (notification.notificationId.find(id) != std::string::npos)
                dates += (dates.empty() ? "" : ", ") + notification.fireDate.ToText("dd.MM HH:mm");
        app.Resume();
        EXPECT_TRUE(SystemNotifications::Instance().Scheduled.empty())
            << "notifications must be cleared when the player comes back";
        return dates;
    }
    /// Lets the party register notifications, each with its day (1 = today) and hour. Returns when they are scheduled.
    std::string ScheduleParty(std::vector<std::pair<int, double>> dates) {
        // Copies `dates`, as the function stays in `party` after this method has returned and is
        // called again on later pauses. Day 20 with hour 8.5 means 1 May plus 19 days, so 20 May
        // at 08:30.
        party->registerNotifications = [this, dates] {
            int number = 0;
            for (auto [day, hour] : dates)
                manager->Register("party" + std::to_string(number++), "Party", "Come!",
                                  today + TimeSpan::FromDays(day - 1) + TimeSpan::FromHours(hour));
        };
        return Scheduled("party");
    }
};

TEST_F(PushNotificationsTest, RemindersOfAnAbsentPlayerBecomeRarer) {
    EXPECT_EQ(Scheduled("daily.7"), "02.05 12:00, 03.05 12:00, 04.05 12:00, 05.05 12:00, 06.05 12:00, 07.05 12:00, "
                                    "08.05 12:00");
    // `key0` of this series comes 28 days after 1 May, and `key10` 11 times 28, or 308, days after
    // it, on 5 March of the next year.
    EXPECT_EQ(Scheduled("daily.28.key0"), "29.05 12:00");
    EXPECT_EQ(Scheduled("daily.28.key10"), "05.03 12:00");
    EXPECT_EQ(Scheduled("lives"), "") << "with all lives, no notification may be scheduled";
}

TEST_F(PushNotificationsTest, AnnounceLives) {
    // A life takes 30 minutes to come back. Two are back at 13:00 and five at 14:30, and the
    // notification adds an hour to that. The one about the first life comes at 12:30, but not
    // while lives are left.
    for (int i = 0; i < 2; ++i) lives->DecrementLivesCount();
    EXPECT_EQ(Scheduled("lives.full"), "01.05 14:00")
        << "the notification must come an hour after the last life has come back";
    EXPECT_EQ(Scheduled("life.recovery"), "");
    for (int i = 0; i < 3; ++i) lives->DecrementLivesCount();
    EXPECT_EQ(Scheduled("lives.full"), "01.05 15:30");
    EXPECT_EQ(Scheduled("life.recovery"), "01.05 12:30");
}

TEST_F(PushNotificationsTest, FeaturesCanAddNotifications) {
    // At night the hour becomes 10 and the minutes stay: 08:30 turns into 10:30, and 23:15 into
    // 10:15 on the next day.
    EXPECT_EQ(ScheduleParty({{20, 8.5}, {23, 23.25}, {25, 15}}), "20.05 10:30, 24.05 10:15, 25.05 15:00")
        << "notifications at night must move to the morning";
    // The one registered first keeps its place. The other moves until it is two hours away, on the
    // side where it already was: 16:00 goes to 17:00, and 14:00 in the next check goes to 13:00.
    EXPECT_EQ(ScheduleParty({{20, 15}, {20, 16}}), "20.05 15:00, 20.05 17:00")
        << "two notifications must not follow each other closely";
    EXPECT_EQ(ScheduleParty({{20, 15}, {20, 14}}), "20.05 15:00, 20.05 13:00");
    EXPECT_EQ(ScheduleParty({{20, 15}, {20, 15}}), "20.05 15:00")
        << "of two at the same time, only the first must be shown";
    EXPECT_EQ(ScheduleParty({{4, 12}}), "") << "the notification must be dropped, as the game has its own at this time";
    // Both rules apply in turn: 08:30 moves to 10:30, which is too close to 10:00, so it goes on
    // to 12:30.
    EXPECT_EQ(ScheduleParty({{20, 10}, {20, 8.5}}), "20.05 10:00, 20.05 12:30");
    EXPECT_EQ(ScheduleParty({{80, 15}, {400, 15}}), "19.07 15:00")
        << "notifications must not be scheduled a year ahead";
    party->registerNotifications = [this] {
        // The last argument repeats the notification on three days in a row, from 10 June.
        manager->Register("party", "Party", "Come!", today + TimeSpan::FromDays(40) + TimeSpan::FromHours(15), 3);
        manager->Register("party is over", "Party", "Too late!", today + TimeSpan::FromDays(50));
        // This id contains `party` too, so it would show up in the result if it had not been taken
        // back.
        manager->Unregister("party is over");
    };
    EXPECT_EQ(Scheduled("party"), "10.06 15:00, 11.06 15:00, 12.06 15:00");
    level = 4;
    EXPECT_EQ(ScheduleParty({{20, 15}}), "") << "features of later levels must not send notifications";
    level = 5;
    manager->SetNotificationsEnabled(false);
    EXPECT_EQ(ScheduleParty({{20, 15}}), "");
    EXPECT_EQ(Scheduled(""), "");
    // A second manager over the same lives and features stands for the next start; the switch is
    // not carried over to it.
    PushNotificationsManager nextStart(*lives, *features, [](auto&) { return std::nullopt; });
    nextStart.Initialize();
    EXPECT_TRUE(nextStart.IsNotificationsEnabled()) << "notifications must be off only until the next start";
}

TEST_F(PushNotificationsTest, AreDroppedIfTheyWouldComeTooLate) {
    const auto schedule = [this](double hour, double end) {
        party->registerNotifications = [=, this] {
            const DateTime day = today + TimeSpan::FromDays(19);
            manager->Register("other", "Other", "Come!", day + TimeSpan::FromHours(15));
            manager->Register("party", "Party", "It ends!", day + TimeSpan::FromHours(hour), 1,
                              day + TimeSpan::FromHours(end));
        };
        return Scheduled("party");
    };
    // 16:00 moves to 17:00 because of the other one at 15:00. That is in time for an end at 17:30,
    // but with an end at 17:00 it already counts as too late.
    EXPECT_EQ(schedule(16, 17.5), "20.05 17:00");
    EXPECT_EQ(schedule(16, 17), "")
        << "a notification that would come after the end must be dropped: it would move behind the other one";
    EXPECT_EQ(schedule(23, 24), "")
        << "a notification that would come after the end must be dropped: it would move to the morning";
    party->registerNotifications = [this] {
        const DateTime day = today + TimeSpan::FromDays(19);
        manager->Register("other", "Other", "Come!", day + TimeSpan::FromHours(21.25));
        manager->Register("party", "Party", "It ends!", day + TimeSpan::FromHours(21.75), 1,
                          day + TimeSpan::FromHours(22.75));
    };
    EXPECT_EQ(Scheduled("party"), "")
        << "a notification must be dropped if it would move behind the other one, into the night";
}

TEST_F(PushNotificationsTest, NotificationsStillFitWhenThePlayerLeavesAtNight) {
    // The player leaves at 01:54, so the daily reminder and the party both ask for 01:54 on 2 May.
    // Both go to 10:54, and the party then moves on by two hours instead of being dropped.
    app.clock.SetUtcTicks((today + TimeSpan::FromHours(1.9)).Ticks());
    EXPECT_EQ(ScheduleParty({{2, 1.9}}), "02.05 12:54")
        << "the notification must follow the daily reminder, which has moved from the night to 10:54";
}

TEST_F(PushNotificationsTest, AnnounceTheNextRewardedAd) {
    // Noon plus 4 hours is 16:00. The wait holds for one placement; for others the fixture returns
    // none, so nothing is scheduled for the daily ads.
    adCooldown = TimeSpan::FromHours(4);
    EXPECT_EQ(Scheduled("bankRoulette"), "01.05 16:00");
    EXPECT_EQ(Scheduled("dailyAds"), "");
}

} // namespace
