#include "app/features/FeaturesManager.h"
#include "base/Random.h"
#include "features/cups/CashCup.h"
#include "features/cups/EndContent.h"
#include "features/cups/KingsCup.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/tournaments/Tournaments.h"
#include "tests/features/GameWithFeatures.h"

#include <cmath>
#include <set>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

/// Simulates players who play more or less than usual, against the opponents of the shipped configs.
struct Balance : GameWithFeatures {
    static constexpr int WinPercent = 86; // percent of levels that players win
    DateTime time;

    Balance() : GameWithFeatures({"LeaderboardsConfig"}) {}

    std::unique_ptr<LocalLeaderboard> Begin(const char* id, TimeSpan length, int levelsADay) {
        time = DateTime(2026, 12, 21, 12, 30);
        auto table = std::make_unique<LocalLeaderboard>(
            id, *LeaderboardsConfig::Instance()->GetLeaderboardInfo(id), LocalLeaderboard::Period{time, time + length},
            true, LeaderboardOrder::Score, [this] { return time; },
            game->features.FindFeature<LeaderboardsManager>()->Bots());
        table->SetDifficulty(static_cast<int>(std::lround(levelsADay * WinPercent / 100.0)), 0);
        table->SubmitPlayerScore(0);
        return table;
    }
    bool HasLuck(int percent) { return app.random.Integer(0, 100) < percent; }
    void PlayLevel(LocalLeaderboard& table, int points) {
        time += TimeSpan::FromMinutes(4);
        table.Update();
        const bool isWin = HasLuck(WinPercent);
        if (isWin) table.SubmitPlayerScore(points);
        table.RefreshLeaderboard(isWin);
    }
    int PlaceAtTheEnd(LocalLeaderboard& table) {
        time = table.EndTime();
        table.Update();
        const int place = table.GetPlayer().position;
        table.Forget();
        return place;
    }
    /// Returns the percentage of cups with one of the first ten places, which have the good prizes, for a player who
    /// plays at noon and in the evening. During the cup, they play `levelsADay`; the strength of the opponents follows
    /// `usualLevelsADay`.
    int PrizePercent(const char* id, int days, int usualLevelsADay, double levelsADay) {
        const bool hasHardLevels = days < 7; // the cup of a week counts rounds, which bring one point each
        constexpr int tries = 30;
        int prizes = 0;
        for (int i = 0; i < tries; ++i) {
            const auto table = Begin(id, TimeSpan::FromDays(days) - TimeSpan::FromHours(6), usualLevelsADay);
            double levelsDue = 0;
            for (const DateTime start = time; time < table->EndTime();) {
                for (levelsDue += levelsADay / 2; levelsDue >= 1; --levelsDue) {
                    const bool isHard = HasLuck(11), isVeryHard = HasLuck(4);
                    PlayLevel(*table, hasHardLevels ? 1 + isHard + isVeryHard : 1);
                }
                const bool isNoon = (time - start).TotalHours() - 24 * (time - start).Days() < 7;
                time = start + TimeSpan::FromDays((time - start).Days()) + TimeSpan::FromHours(isNoon ? 7.5 : 24);
            }
            prizes += PlaceAtTheEnd(*table) <= 10;
        }
        return prizes * 100 / tries;
    }
};

TEST_F(Balance, RegularPlayersWinEverySecondCupAndMorePlayHelps) {
    for (const auto& [id, days] : {std::pair("local_kings_cup", 3), {"local_end_content", 7}})
        for (const int usual : {3, 5, 12}) {
            const int prizesForLess = PrizePercent(id, days, usual, usual * 0.5),
                      prizesForUsual = PrizePercent(id, days, usual, usual),
                      prizesForMore = PrizePercent(id, days, usual, usual * 1.5);
            std::printf(
                "%s, %d levels a day: %d of 100 cups among the first ten, %d with half as many, %d with half more\n",
                id, usual, prizesForUsual, prizesForLess, prizesForMore);
            EXPECT_GE(prizesForUsual, 30) << id << ", " << usual << " levels a day";
            EXPECT_LE(prizesForUsual, 75) << id << ", " << usual << " levels a day";
            EXPECT_LE(prizesForLess, 25) << id << ", " << usual << " levels a day";
            EXPECT_GE(prizesForMore, 85) << id << ", " << usual << " levels a day";
        }
}

/// Opponents are as strong as the player is on the days on which they play.
TEST_F(Balance, PlayersOfEveryThirdDayGetPrizes) {
    constexpr int tries = 60, levels = 6;
    const std::tuple<const char*, int, const CupConfig*> cups[] = {
        {"local_kings_cup", 3, KingsCupEventConfig::Instance()},
        {"local_cash_cup", 3, CashCupFeatureConfig::Instance()},
        {"local_end_content", 7, EndContentEventConfig::Instance()}};
    for (const auto& [id, days, config] : cups) {
        int prizes = 0;
        for (int i = 0; i < tries; ++i) {
            const auto table = Begin(id, TimeSpan::FromDays(days), levels);
            for (time += TimeSpan::FromHours(i % 3 * 24 + 8); time < table->EndTime(); time += TimeSpan::FromDays(3))
                for (int level = 0; level < levels; ++level) PlayLevel(*table, 1);
            prizes += PlaceAtTheEnd(*table) <= std::ssize(config->RewardsByPlace);
        }
        std::printf("%s: prizes in %d of %d cups\n", id, prizes, tries);
        EXPECT_GE(prizes, tries / 4) << id;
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
            for (int level = 0; level < levels; ++level) PlayLevel(*table, app.random.Integer(36, 55));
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
