#include "app/features/FeaturesManager.h"
#include "base/Random.h"
#include "features/cups/CashCup.h"
#include "features/cups/EndContent.h"
#include "features/cups/KingsCup.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/tournaments/Tournaments.h"
#include "tests/features/GameWithFeatures.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

/// Simulates players who play more or less than usual, against the opponents of the shipped configs.
struct Balance : GameWithFeatures {
    static constexpr int WinPercent = 86; // percent of levels that players win
    DateTime time{2026, 12, 21, 12, 30};

    Balance() : GameWithFeatures({"LeaderboardsConfig"}) {}

    std::unique_ptr<LocalLeaderboard> Begin(const char* id, TimeSpan length, int levelsADay) {
        auto table = std::make_unique<LocalLeaderboard>(
            id, *LeaderboardsConfig::Instance()->GetLeaderboardInfo(id), LocalLeaderboard::Period{time, time + length},
            true, LeaderboardOrder::Score, [this] { return time; },
            game->features.FindFeature<LeaderboardsManager>()->Bots());
        table->SetDifficulty(static_cast<int>(std::lround(levelsADay * WinPercent / 100.0)), 0);
        table->SubmitPlayerScore(0);
        return table;
    }
    bool HasLuck(int percent) { return app.random.Integer(0, 100) < percent; }
    /// Hard levels bring twice the points, very hard ones three times.
    int PointsFactor() { return HasLuck(4) ? 3 : HasLuck(7) ? 2 : 1; }
    /// With a factor of at least 2, rivals get the same factor some levels later.
    void PlayLevel(LocalLeaderboard& table, int points, int factor = 0) {
        time += TimeSpan::FromMinutes(4);
        table.Update();
        const bool isWin = HasLuck(WinPercent);
        if (isWin) table.SubmitPlayerScore(points);
        table.RefreshLeaderboard(isWin, factor);
    }
    int PlaceAtTheEnd(LocalLeaderboard& table) {
        time = table.EndTime();
        table.Update();
        const int place = table.GetPlayer().position;
        table.Forget();
        return place;
    }

    // --- cups

    struct Cup {
        const CupConfig& config;
        double startHour, hours;   // hour of the day (UTC) at which it opens, and its length
        double minHoursLeft = 0;   // players can't join later
        bool hasHardLevels = true; // they bring more points
        bool hasHeadStart = true;  // opponents score once before the player's first level
        explicit Cup(const CupConfig& config)
            : config(config), startHour(config.Times.front().EventStartHour),
              hours(config.Times.front().EventDurationMinutes / 60.0),
              minHoursLeft(config.Times.front().StartEventMinimumMinutesLeft / 60.0),
              hasHeadStart(&config != KingsCupEventConfig::Instance()) {}
        explicit Cup(const EndContentEventConfig& config)
            : config(config), startHour(config.StartTimeCondition.startHour),
              hours(config.StartTimeCondition.durationTime / 60.0), hasHardLevels(false) {}
    };
    static std::vector<Cup> Cups() {
        return {Cup(*KingsCupEventConfig::Instance()), Cup(*CashCupFeatureConfig::Instance()),
                Cup(*EndContentEventConfig::Instance())};
    }
    struct Visit {
        int day; // 0 = the day on which the cup opens
        double hour;
        bool isFirst = false, isLast = false;
        bool isLastStart = false; // the player can't join later
    };
    /// Returns the visits of a player who plays at noon and in the evening.
    static std::vector<Visit> VisitsDuring(const Cup& cup) {
        std::vector<Visit> visits;
        for (int day = 0; day <= cup.hours / 24 + 1; ++day)
            for (const double hour : {12.5, 20.0})
                if (const double hours = day * 24 + hour - cup.startHour; hours > 0 && hours < cup.hours)
                    visits.push_back({day, hour});
        visits.front().isFirst = visits.back().isLast = true;
        const auto canJoin = [&cup](const Visit& visit) {
            return cup.startHour + cup.hours - visit.day * 24 - visit.hour >= cup.minHoursLeft;
        };
        std::ranges::find_if(visits.rbegin(), visits.rend(), canJoin)->isLastStart = true;
        return visits;
    }
    /// Returns the player's place, or 0 if they have not joined. As in the game, opponents begin when the player joins.
    int PlayCup(const Cup& cup, int usualLevelsADay, const std::function<double(const Visit&)>& getLevels) {
        const DateTime start = DateTime(2026, 12, 21) + TimeSpan::FromHours(cup.startHour);
        const DateTime end = start + TimeSpan::FromHours(cup.hours);
        std::unique_ptr<LocalLeaderboard> table;
        double levelsDue = app.random.Fraction();
        for (const Visit& visit : VisitsDuring(cup)) {
            time = start.Date() + TimeSpan::FromDays(visit.day) + TimeSpan::FromHours(visit.hour);
            for (levelsDue += getLevels(visit); levelsDue >= 1; --levelsDue) {
                if (!table) {
                    if ((end - time).TotalHours() < cup.minHoursLeft) continue;
                    table = Begin(cup.config.LeaderboardId.c_str(), end - time, usualLevelsADay);
                    if (cup.hasHeadStart) table->RefreshLeaderboard(true);
                }
                const int points = cup.hasHardLevels ? PointsFactor() : 1;
                PlayLevel(*table, points, points);
            }
        }
        return table ? PlaceAtTheEnd(*table) : 0;
    }
    struct Results {
        int firstTen = 0, prizes = 0; // percentages of all cups
    };
    /// `getLevels` returns how many levels the player plays during a visit; its first argument is the number of the
    /// cup. The strength of the opponents follows `usualLevelsADay`.
    Results PlayCups(const char* player, const Cup& cup, int usualLevelsADay,
                     const std::function<double(int, const Visit&)>& getLevels) {
        constexpr int tries = 60;
        int firstTen = 0, prizes = 0;
        for (int i = 0; i < tries; ++i) {
            const int place = PlayCup(cup, usualLevelsADay, [&](auto& visit) { return getLevels(i, visit); });
            firstTen += place > 0 && place <= 10;
            prizes += place > 0 && place <= std::ssize(cup.config.RewardsByPlace);
        }
        const Results results{firstTen * 100 / tries, prizes * 100 / tries};
        std::printf("%s, %d levels a day, %s: first ten %d %%, prize %d %%\n", cup.config.LeaderboardId.c_str(),
                    usualLevelsADay, player, results.firstTen, results.prizes);
        return results;
    }
    Results PlayCupsDaily(const Cup& cup, int levelsADay) {
        const Results daily = PlayCups("all played", cup, levelsADay, [&](int, auto&) { return levelsADay / 2.0; });
        EXPECT_GE(daily.firstTen, 25);
        EXPECT_LE(daily.firstTen, 80);
        return daily;
    }
};

TEST_F(Balance, DailyPlayersAreAmongTheFirstTenInEverySecondCup) {
    for (const Cup& cup : Cups())
        for (const int levels : {3, 12}) {
            SCOPED_TRACE(cup.config.LeaderboardId + ", levels a day: " + std::to_string(levels));
            PlayCupsDaily(cup, levels);
        }
}

/// The limits leave room for luck: with other random numbers, a result differs by up to 10 percent.
TEST_F(Balance, EachLevelAndEachDayHelpsInCups) {
    constexpr int levels = 6;
    for (const Cup& cup : Cups()) {
        SCOPED_TRACE(cup.config.LeaderboardId);
        const auto play = [&](const char* player, auto getLevels) { return PlayCups(player, cup, levels, getLevels); };
        const Results daily = PlayCupsDaily(cup, levels);
        EXPECT_LE(play("half as many", [](int, auto&) { return levels / 4.0; }).firstTen, 35);
        EXPECT_GE(play("half more", [](int, auto&) { return levels * 0.75; }).firstTen, 75);

        // Players who miss days get a prize now and then
        const Results secondDay =
            play("every second day", [](int i, auto& visit) { return (visit.day + i) % 2 == 0 ? levels / 2.0 : 0; });
        const Results thirdDay =
            play("every third day", [](int i, auto& visit) { return (visit.day + i) % 3 == 0 ? levels / 2.0 : 0; });
        EXPECT_GE((secondDay.prizes + thirdDay.prizes) / 2, 4);
        EXPECT_LE(std::max(secondDay.prizes, thirdDay.prizes), daily.prizes - 20);

        // Staying away until the end does not pay
        const Results lateStart = play("late start", [](int, auto& visit) { return visit.isLastStart ? levels : 0; });
        const Results firstAndLast = play("one level, then the last visit", [](int, auto& visit) {
            return visit.isLast ? levels : visit.isFirst ? 1 : 0;
        });
        EXPECT_LE(std::max(lateStart.firstTen, firstAndLast.firstTen), daily.firstTen - 15);
        EXPECT_LE(std::max(lateStart.prizes, firstAndLast.prizes), daily.prizes - 20);

        // Playing a little on the days between is no loss
        const Results levelEachDay = play("the same, with a level on each day", [](int, auto& visit) {
            return visit.isLast ? levels : visit.isFirst || (visit.day > 0 && visit.hour < 13) ? 1 : 0;
        });
        EXPECT_GE(levelEachDay.prizes, firstAndLast.prizes - 15);
    }
}

/// Opponents with points have passed the last level. Whoever got the first ones later would jump there from any level.
TEST_F(Balance, TheSameOpponentsLeadTheWorldAllWeek) {
    for (const char* id : {"world_lb", "region_lb"}) {
        const auto table = Begin(id, TimeSpan::FromDays(7), 5);
        const auto leaders = [&table] {
            std::set<std::string> ids;
            for (const auto& player : table->LivePlayers())
                if (player.score > 0) ids.insert(player.userId);
            return ids;
        };
        table->RefreshLeaderboard(true);
        const auto first = leaders();
        ASSERT_EQ(first.size(), 5u) << id;
        time = table->EndTime();
        table->Update();
        EXPECT_EQ(leaders(), first) << id;
        table->Forget();
    }
}

TEST_F(Balance, TicketFeverCanBeWonAndLost) {
    constexpr int tries = 100;
    std::map<int, int> prizes, victories; // by number of played levels
    for (const int levels : {1, 3, 5, 8})
        for (int i = 0; i < tries; ++i) {
            const auto table = Begin("local_tickets", TimeSpan::FromHours(2), 5);
            for (int level = 0; level < levels; ++level) PlayLevel(*table, app.random.Integer(12, 32));
            const int place = PlaceAtTheEnd(*table);
            prizes[levels] += place <= 3;
            victories[levels] += place == 1;
        }
    for (auto& [levels, count] : prizes)
        std::printf("%d levels: %d of 100 with a prize, %d won\n", levels, count, victories[levels]);
    EXPECT_LE(prizes[3], 30);
    EXPECT_GE(prizes[5], 50);
    EXPECT_LE(victories[5], 75);
    EXPECT_GE(victories[8], 60);
}

/// Opponents are strongest if no prize is planned for the player: in the first middle or large tournament of a weekend,
/// and after victories.
TEST_F(Balance, GoodPlayersWinTournamentsAgainstTheStrongestOpponents) {
    constexpr int tries = 100, noPrize = 4;
    for (const TournamentModel& model : TournamentFeatureConfig::Instance()->Data.Tournaments) {
        if (model.EntryFee == 0) continue;
        const auto countPrizes = [&](double partOfTime) {
            int prizes = 0;
            for (int i = 0; i < tries; ++i) {
                const auto table = Begin("tournament_local_lb", model.CalibrationDuration(), 5);
                table->SetDifficulty(5, noPrize);
                for (int opponent = 1; opponent < model.PlayerCapacity; ++opponent)
                    table->SubmitScore(std::to_string(table->GetNextBotIndex()), 0);
                const DateTime end = time + model.CalibrationDuration() * partOfTime;
                while (time + TimeSpan::FromMinutes(4) <= end) PlayLevel(*table, 10 * PointsFactor());
                prizes += PlaceAtTheEnd(*table) <= std::ssize(model.PrizePlaceRewards);
            }
            return prizes;
        };
        const int whole = countPrizes(1), third = countPrizes(1 / 3.0);
        std::printf("fee %d: %d of 100 with a prize, %d in a third of the time\n", model.EntryFee, whole, third);
        EXPECT_GE(whole, 45) << model.EntryFee;
        EXPECT_LE(third, 20) << model.EntryFee;
    }
}

TEST_F(Balance, OpponentsInTournamentsGetScoresOfLevels) {
    std::set<int> ofLevels;
    for (const int score : TournamentFeatureConfig::Instance()->Data.Match3Scores)
        for (const int difficultyFactor : {1, 2, 3}) ofLevels.insert(score * difficultyFactor);
    const auto& info = *LeaderboardsConfig::Instance()->GetLeaderboardInfo("tournament_local_lb");
    for (auto& rules : info.localLeaderboardInfo.logicInfosByDifficulty)
        for (auto& logic : rules.leaderboardLogics)
            for (auto& [isWin, scoring] : logic.opponentUpdateScoreLogic.scoringLogicByResults)
                for (int i = 0; i < 30; ++i)
                    if (const int score = scoring.Calculate(0, 0); score != 0)
                        EXPECT_THAT(ofLevels, testing::Contains(score));
}

} // namespace
