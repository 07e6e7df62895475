#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/cups/CashCup.h"
#include "features/cups/KingsCup.h"
#include "features/duel/PvpFeature.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/regatta/Regatta.h"
#include "features/tickets/TicketsTournament.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameState.h"

using namespace Dodi;
using Base::DateTime;

namespace {

/// The server shortens, empties or removes an event while the player takes part in it. The player must keep what they
/// have won.
struct ChangedConfigs : GameWithFeatures {
    ChangedConfigs() : GameWithFeatures({"LeaderboardsConfig", "TropicalQuestFeatureConfig"}) {
        SetClock(DateTime(2026, 12, 21, 9)); // a Monday
        game->progress.SetLevelNumber(83);
        ComeHome();
        CloseWindows();
    }
    template <class T>
    T& Event() {
        return *game->features.FindFeature<T>();
    }
    void WinLevel() {
        PlayLevel();
        game->CurrentHome->Enter(GameState::Match3);
        Play(6);
        CloseWindows();
    }
    void Restart() {
        game->storage.Flush();
        Open();
        game->features.TryActivate([] {});
        Play(1);
    }
};

TEST_F(ChangedConfigs, RunningCupContinuesWithoutTimesAndWithAnotherLeaderboard) {
    WinLevel();
    WinLevel();
    ASSERT_EQ(Event<KingsCupEventController>().State(), CupState::InProgress);
    Event<KingsCupEventController>().Leaderboard()->SubmitPlayerScore(10'000);
    auto& config = Changeable<KingsCupEventConfig>();
    const auto times = std::exchange(config.Times, {});
    const auto leaderboardId = std::exchange(config.LeaderboardId, "unknown");
    Restart();
    PassDays(4);
    Play(2);
    auto& cup = Event<KingsCupEventController>();
    ASSERT_EQ(cup.State(), CupState::Completed);
    const int coins = game->currencies.GetHardCurrency();
    cup.ShowLeaderboardWindow();
    Play(1);
    Touch("Claim");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + config.RewardsByPlace.front().RewardInfos.front().Amount);
    EXPECT_EQ(cup.State(), CupState::Rest);
    config.Times = times;
    config.LeaderboardId = leaderboardId;
}

TEST_F(ChangedConfigs, WonRaceIsPaidWhateverHappensToTheEvent) {
    ASSERT_TRUE(Event<RegattaFeatureController>().StartNewRace());
    auto& config = Changeable<RegattaFeatureConfig>();
    const RegattaConfig shipped = config.Data;
    Event<RegattaFeatureController>().ActualRace()->Table()->SetScore(LocalLeaderboard::PlayerId(),
                                                                      shipped.Match3LevelsGoal - 1);
    Event<RegattaFeatureController>().CompleteMatch3(true, 1);
    ASSERT_TRUE(Event<RegattaFeatureController>().ActualRace()->CanClaim());
    config.Data.StartEventConfigs.clear();
    config.Data.PrizePlaces.resize(1);
    Configure<RegattaFeatureConfig>(R"({"enable":false})"); // the event is removed, and comes back a day later
    Restart();
    PassDays(1);
    Configure<RegattaFeatureConfig>(R"({"enable":true})");
    auto& tables = Changeable<LeaderboardsConfig>().leaderboardInfos;
    const auto shippedTables = std::exchange(tables, {});
    Restart();
    tables = shippedTables;
    const auto race = Event<RegattaFeatureController>().ActualRace();
    ASSERT_TRUE(race);
    EXPECT_TRUE(race->CanClaim());
    EXPECT_FALSE(race->Prize().RewardInfos.empty());
    config.Data = shipped;
}

TEST_F(ChangedConfigs, WonDuelIsPaidWithFewerConfiguredDuels) {
    PassDays(2.4);
    // The first visit ends the old event, the second one begins a new one
    for (int i = 0; i < 2; ++i) ComeHome(), CloseWindows();
    auto& duels = Changeable<PvpConfig>().EventInfo.DuelSettings;
    const auto shippedDuels = duels;
    auto& event = *Save<PvpStorage>().ActivePvp;
    event.DuelIndex = 3;
    event.ClaimedProgressRewardsCount = 1'000'000'000; // more chests than there are, as in a damaged save
    Event<PvpFeature>().Duel.StartDuel();
    game->match3.PvpDuelScore.Add(10'000);
    Event<PvpFeature>().AwardMatch3(true, 1);
    ASSERT_EQ(Event<PvpFeature>().State(), PvpState::DuelFinished);
    const int coins = game->currencies.GetHardCurrency();
    duels.resize(1);
    Restart();
    ComeHome();
    // Invitations of other events may lead the player into a level
    for (int i = 0; i < 5 && !game->ui.FindActiveFrame("PvpDuelWindow"); ++i) {
        TryTouch("closeButton");
        Play(1);
    }
    AcceptAll();
    EXPECT_GE(game->currencies.GetHardCurrency(),
              coins + shippedDuels.front().PackRewardInfo.RewardInfos.front().Amount);
    duels = shippedDuels;
}

// --- all events, with a reward that the player hasn't taken

/// What the server does to the event.
enum class Change { Shorter, Removed };

struct WonEvent {
    const char* name;
    DateTime time;
    const char* reason;  // reason of the payment
    const char* shorter; // JSON that leaves the event no time
    std::function<void(ChangedConfigs&)> win;
    std::function<void(const std::string& changes)> configure;

    friend void PrintTo(const WonEvent& event, std::ostream* to) { *to << event.name; }
};

template <class Cup>
void WinCup(ChangedConfigs& test) {
    test.WinLevel();
    test.WinLevel();
    ASSERT_EQ(test.Event<Cup>().State(), CupState::InProgress);
    test.Event<Cup>().Leaderboard()->SubmitPlayerScore(10'000);
    test.PassDays(4);
    test.Play(2);
    ASSERT_EQ(test.Event<Cup>().State(), CupState::Completed);
}

void WinTickets(ChangedConfigs& test) {
    auto& event = test.Event<TicketsTournamentEventController>();
    event.ShowStartWindow();
    test.Play(1);
    test.Touch("playButton");
    for (int i = 0; i < 5; ++i) test.Play(2), test.TryTouch("Dim");
    ASSERT_EQ(event.State(), CupState::InProgress);
    event.Leaderboard()->SubmitPlayerScore(10'000);
    test.PassDays(0.2);
    test.Play(2);
}

template <class Races>
void WinRace(ChangedConfigs& test) {
    auto& event = test.Event<Races>();
    if (!event.GetProgress().IsRunning) { // the result of the other race must be shown first
        test.ComeHome();
        test.CloseWindows();
    }
    ASSERT_TRUE(event.StartNewRace());
    const auto race = event.ActualRace();
    race->Table()->SetScore(LocalLeaderboard::PlayerId(), race->Rules.goal - 1);
    event.CompleteMatch3(true, 1);
    ASSERT_TRUE(event.ActualRace()->CanClaim());
}

void WinIslands(ChangedConfigs& test) {
    auto& event = test.Event<TropicalQuestFeatureController>();
    event.CurrentCompetition()->StartChallenge();
    for (int i = 0; i < TropicalQuestFeatureConfig::Instance()->Data.StagesCount(); ++i) event.CompleteMatch3(true, 1);
    event.CurrentCompetition()->OnReadyToClaimRewards(); // as after the player has seen the islands
}

void WinDuel(ChangedConfigs& test) {
    test.Event<PvpFeature>().Duel.StartDuel();
    test.game->match3.PvpDuelScore.Add(10'000);
    test.Event<PvpFeature>().AwardMatch3(true, 1);
    ASSERT_EQ(test.Event<PvpFeature>().State(), PvpState::DuelFinished);
}

const DateTime AMonday(2026, 12, 21, 9), AWednesday(2026, 12, 23, 18), AThursday(2026, 12, 24, 18),
    AFriday(2026, 12, 25, 9);

const WonEvent WonEvents[] = {
    {"KingsCup", AMonday, "kings_cup_completed", R"({"StartEventTimeData":[]})", WinCup<KingsCupEventController>,
     ChangedConfigs::Configure<KingsCupEventConfig>},
    {"CashCup", AThursday, "cash_cup_completed", R"({"StartEventConfigs":[]})", WinCup<CashCupFeatureController>,
     ChangedConfigs::Configure<CashCupFeatureConfig>},
    {"Islands", AMonday, "tropical quest finished", R"({"Data":{"ActiveHours":0}})", WinIslands,
     ChangedConfigs::Configure<TropicalQuestFeatureConfig>},
    {"Tickets", AFriday, "vantorre_completed", R"({"StartEventTimeInfos":[],"StartEventPlayDurationTime":1})",
     WinTickets, ChangedConfigs::Configure<TicketsTournamentEventConfig>},
    {"Regatta", AMonday, "Regatta_1_1", R"({"Data":{"StartEventConfigs":[]}})", WinRace<RegattaFeatureController>,
     ChangedConfigs::Configure<RegattaFeatureConfig>},
    {"BalloonRace", AFriday, "BalloonRace_1_1", R"({"StartEventConfigs":[]})", WinRace<BalloonRaceFeatureController>,
     ChangedConfigs::Configure<BalloonRaceFeatureConfig>},
    {"Duel", AWednesday, "ArenaDuelReward", R"({"EventInfo":{"StartEventTimeInfos":[]}})", WinDuel,
     ChangedConfigs::Configure<PvpConfig>},
};

struct EventsWithPrizes : ChangedConfigs {
    std::map<std::string, int> payments; // number of payments of coins, by their reason

    Base::Connection paying;

    /// Starts the game again. Some rewards are paid during the start, so these are counted, too.
    void ComeBack(const std::string& reason) {
        const int coins = game->currencies.GetHardCurrency();
        Restart();
        payments[reason] += game->currencies.GetHardCurrency() > coins;
        paying = CountPayments(payments);
    }
    /// Lets the player come home and take everything, until there is nothing new twice in a row. Several visits are
    /// needed, since only some windows are shown at each.
    void TakeAll() {
        for (int visit = 0, quietVisits = 0; visit < 6 && quietVisits < 2; ++visit) {
            ComeHome();
            bool isQuiet = true;
            const int closingStep = visit % 2 ? 17 : 5; // closes offers, at every second visit only at the end
            for (int step = 0; step < 18; ++step) {
                for (const char* button :
                     {"Claim", "acceptButton", "continueButton", "TapArea", "clickArea", "Go", "Dim"})
                    isQuiet &= !TryTouch(button);
                if (step == closingStep) isQuiet &= !TryTouch("closeButton");
                Play(0.5);
            }
            quietVisits = isQuiet ? quietVisits + 1 : 0;
        }
    }
};

struct ChangedEvents : EventsWithPrizes, testing::WithParamInterface<std::tuple<WonEvent, Change>> {};

TEST_P(ChangedEvents, ArePaidOnce) {
    const auto& [event, change] = GetParam();
    SetClock(event.time);
    game->progress.SetLevelNumber(83);
    // The first visit ends the old event, the second one begins a new one
    for (int i = 0; i < 2; ++i) ComeHome(), CloseWindows();
    event.win(*this);
    if (HasFatalFailure()) return;
    if (change == Change::Shorter) {
        event.configure(event.shorter);
    } else { // the event comes back a day later
        event.configure(R"({"enable":false})");
        ComeBack(event.reason);
        ComeHome();
        CloseWindows();
        PassDays(1);
        event.configure(R"({"enable":true})");
    }
    ComeBack(event.reason);
    TakeAll();
    EXPECT_EQ(payments[event.reason], 1) << "the reward must be paid although the event has changed";
    ComeBack(event.reason);
    TakeAll();
    EXPECT_EQ(payments[event.reason], 1) << "the reward must be paid exactly once";
}

struct AnnouncedEvents : EventsWithPrizes, testing::WithParamInterface<WonEvent> {};

/// These events run as soon as the player has been told of them.
TEST_P(AnnouncedEvents, ContinueWhenLaterOnesStartAtAHigherLevel) {
    const WonEvent& event = GetParam();
    SetClock(event.time);
    game->progress.SetLevelNumber(83);
    ComeHome();
    CloseWindows();
    ComeHome(); // one kind of race begins only after the result of the other one has been shown
    CloseWindows();
    event.configure(
        R"({"StartEventTriggerData":{"Match3LevelIndex":999},"UnlockTriggerData":{"Match3LevelIndex":999}})");
    Restart();
    ComeHome();
    CloseWindows();
    event.win(*this);
    if (HasFatalFailure()) return;
    ComeBack(event.reason);
    TakeAll();
    EXPECT_EQ(payments[event.reason], 1) << "the running event must go on and pay its reward";
}

/// Without the first three (cups and islands), which begin only when the player plays.
INSTANTIATE_TEST_SUITE_P(All, AnnouncedEvents, testing::ValuesIn(WonEvents + 3, std::end(WonEvents)),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(ChangedConfigs, UnstartedEventsUseTheNewStartLevel) {
    const char* const later = R"({"StartEventTriggerData":{"Match3LevelIndex":999}})";
    Configure<KingsCupEventConfig>(later);
    Configure<TropicalQuestFeatureConfig>(later);
    Restart();
    WinLevel();
    EXPECT_EQ(Event<KingsCupEventController>().State(), CupState::Rest);
    EXPECT_FALSE(Event<TropicalQuestFeatureController>().CurrentCompetition());
}

struct EventsAfterAWrongClock : EventsWithPrizes, testing::WithParamInterface<std::tuple<WonEvent, int>> {};

/// The clock of the device was ahead for one visit. Events that the player met then must not keep them from later ones.
TEST_P(EventsAfterAWrongClock, StartAgain) {
    const auto& [event, daysAhead] = GetParam();
    game->progress.SetLevelNumber(83);
    SetClock(event.time);
    PassDays(daysAhead);
    Restart();
    ComeHome();
    CloseWindows();
    WinLevel();
    PassDays(-daysAhead);
    ComeBack(event.reason);
    TakeAll();
    ComeHome();
    CloseWindows();
    payments.clear();
    event.win(*this);
    if (HasFatalFailure()) return;
    ComeBack(event.reason);
    TakeAll();
    const std::string reasonWithoutNumber =
        std::string(event.reason).substr(0, std::string_view(event.reason).find("_1_1"));
    int paid = 0;
    for (auto& [reason, count] : payments) paid += reason.starts_with(reasonWithoutNumber) ? count : 0;
    EXPECT_EQ(paid, 1) << "the next event must begin, and pay its reward once";
}

INSTANTIATE_TEST_SUITE_P(All, ChangedEvents,
                         testing::Combine(testing::ValuesIn(WonEvents),
                                          testing::Values(Change::Shorter, Change::Removed)),
                         [](const auto& info) {
                             return std::string(std::get<0>(info.param).name) +
                                    (std::get<1>(info.param) == Change::Shorter ? "Shorter" : "Removed");
                         });

INSTANTIATE_TEST_SUITE_P(All, EventsAfterAWrongClock,
                         testing::Combine(testing::ValuesIn(WonEvents), testing::Values(8, 1100)),
                         [](const auto& info) {
                             return Base::Format("{0}{1}DaysAhead", std::get<0>(info.param).name,
                                                 std::get<1>(info.param));
                         });

} // namespace
