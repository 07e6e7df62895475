/*
 * Tests leaderboards whose opponents are simulated on the device, with a clock that the tests set
 * by hand. A table reads `time` through a callback, so a test changes `time` and then calls
 * Update(), or forces a step with RefreshLeaderboard(). Rules go into the shared `info` before
 * Make() builds the table. Scores are kept in `storage` under one fixed id, so the next Make()
 * continues the same table until Forget() is called. The tests at the end check formulas,
 * statistics and configs without this fixture.
 */
#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

using enum ScoringLogic::ScoreChooserType;

struct Leaderboards : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    // The ten places include the player, so a step in which all opponents get one point adds 9 to
    // Sum().
    LeaderboardInfo info{.id = "test", .leaderboardType = LeaderboardType::Sum, .maxCapacity = 10, .isLocal = true};
    NamesConfig names;
    AvatarsConfig avatars;
    BotsService bots{names, avatars};
    DateTime time{2026, 12, 21, 12}, start = time, end = time + TimeSpan::FromDays(3);
    const std::string me = "player";

    Leaderboards() {
        storage.RegisterStorageType<CommonStorage>();
        storage.RegisterStorageType<LocalLeaderboardsStorageV1>();
        storage.RegisterStorageType<LocalLeaderboardsStorage>();
        storage.GetOrCreateItem<CommonStorage>().UserId = me;
        names.Names.resize(100, "Bot");
        info.localLeaderboardInfo.isAutoPopulateOnInitialize = true;
    }
    std::unique_ptr<LocalLeaderboard> Make(LeaderboardOrder order = LeaderboardOrder::Score) {
        return std::make_unique<LocalLeaderboard>(
            "test_1", info, LocalLeaderboard::Period{start, end}, true, order, [this] { return time; }, bots);
    }
    LogicInfoByDifficulty& Rules() {
        return info.localLeaderboardInfo.logicInfosByDifficulty.empty()
                   ? info.localLeaderboardInfo.logicInfosByDifficulty.emplace_back()
                   : info.localLeaderboardInfo.logicInfosByDifficulty.front();
    }
    /// Adds a rule: at each step, all opponents at these places get a point, `repeats` times between two pauses.
    void AddPointsRule(int from, int to, int repeats = 1000, double cooldownMinutes = 0) {
        // Wins and losses share a pool with the single number 1, so the points depend neither on
        // luck nor on the flag given to RefreshLeaderboard().
        OpponentUpdateScoreLogic update{
            100, {{true, {RandomFromPool, {1}}}, {false, {RandomFromPool, {1}}}}, repeats, cooldownMinutes};
        Rules().leaderboardLogics.push_back({{from, to}, update});
    }
    static int Sum(const LocalLeaderboard& table) {
        int sum = 0;
        for (auto& player : table.GetLeaderboard()) sum += player.score;
        return sum;
    }
};

/// A server's config or the device's clock may contain such a date.
TEST_F(Leaderboards, OpponentsContinueAfterADateInTheFarFuture) {
    AddPointsRule(1, 100);
    auto& local = info.localLeaderboardInfo;
    local.refreshesByElapsedTimeSinceEventStarted = {{1, true}};
    // A billionth of a minute, repeated until the latest possible date, gives far too many
    // refreshes to play one by one; Update() must still return.
    local.refreshesByElapsedTimeSincePlayerScoreLastUpdated = {{1e-9, true}};
    local.refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated = {{1, true}};
    end = DateTime::Latest;
    const auto table = Make();
    table->SubmitPlayerScore(1);
    time = DateTime::Latest;
    table->Update();
    const int sumInFuture = Sum(*table);
    EXPECT_GT(sumInFuture, 0);
    time = start + TimeSpan::FromMinutes(1);
    table->Update();
    time = start + TimeSpan::FromDays(10);
    table->Update();
    EXPECT_GT(Sum(*table), sumInFuture) << "opponents must play on after the hours that they have already played";
}

TEST_F(Leaderboards, RankThePlayerAmongOpponents) {
    auto table = Make();
    EXPECT_EQ(table->GetLeaderboard().size(), 10u);
    EXPECT_EQ(table->GetPlayer().position, 10) << "without points the player must be last";
    // Until now the player was tenth among equals with 0 points. After this submission the player
    // leads the ties: one rival with 1 point is ahead, eight with 0 are behind.
    table->SubmitScore(table->GetLeaderboard()[3].userId, 1);
    EXPECT_EQ(table->GetPlayer().position, 2) << "the player must come before the opponents with as many points";
    table->SubmitPlayerScore(3);
    table->SubmitPlayerScore(4);
    EXPECT_EQ(table->GetPlayer().score, 7);
    const std::string rival = table->GetLeaderboard().back().userId;
    table->SubmitScore(rival, 8);
    EXPECT_EQ(table->GetPlayer().position, 2);

    // The new table is built before the assignment destroys the old one, so the points must be in
    // the storage without help from the destructor.
    table = Make();
    EXPECT_EQ(table->GetPlayer().score, 7) << "the points must be in the save";
    table->Forget();
    EXPECT_EQ(Make()->GetPlayer().score, 0) << "a forgotten table must begin without points";
}

TEST_F(Leaderboards, DifferencesOfScoresFitIntoAnInt) {
    const auto table = Make();
    const std::string rival = table->GetLeaderboard().front().userId;
    // Three times INT32_MAX does not fit into an int, nor does INT32_MAX minus INT32_MIN. Scores
    // must stop well inside the range for the difference below to stay positive.
    for (int i = 0; i < 3; ++i) {
        table->SubmitPlayerScore(INT32_MAX);
        table->SubmitScore(rival, INT32_MIN);
    }
    EXPECT_GT(table->GetPlayer().score - table->GetPlayer(rival).score, 1'000'000'000);
}

TEST_F(Leaderboards, EarlierScoreCanWinATie) {
    auto table = Make(LeaderboardOrder::ScoreAndDate);
    const std::string rival = table->GetLeaderboard().front().userId;
    table->SetScore(rival, 5);
    table->SetScore(me, 5);
    table->SetScoreRefreshedDate(rival, time);
    table->SetScoreRefreshedDate(me, time + TimeSpan::FromSeconds(1));
    EXPECT_EQ(table->GetPlayer().position, 2);
}

TEST_F(Leaderboards, OpponentsPlayWhileTheGameIsClosed) {
    AddPointsRule(1, 10);
    info.localLeaderboardInfo.refreshesByElapsedTimeSincePlayerScoreLastUpdated = {{5, true}, {10, true}, {30, true}};
    auto table = Make();
    table->SubmitPlayerScore(0);
    time += TimeSpan::FromMinutes(7);
    table->Update();
    EXPECT_EQ(Sum(*table), 9);
    table.reset();
    // 65 minutes have now passed since the score. The last interval of 30 minutes repeats, so the
    // fourth step is at 60 minutes, not at 35. Make() catches up by itself, before Update().
    time += TimeSpan::FromMinutes(58);
    table = Make();
    EXPECT_EQ(Sum(*table), 9 * 4) << "opponents must have played after 5, 10, 30 and 60 minutes";
    table->Update();
    EXPECT_EQ(Sum(*table), 9 * 4) << "each of these times must count only once";
    time += TimeSpan::FromDays(30);
    table->SetRunning(false);
    table->Update();
    EXPECT_EQ(Sum(*table), 9 * 4) << "after the end opponents must not play on";
}

/// The clock is five hours ahead, is set right, shows a date long ago because the battery was empty, and is right
/// again.
TEST_F(Leaderboards, OpponentsPlayEachHourOnceWhateverTheClockShows) {
    AddPointsRule(1, 10);
    auto& local = info.localLeaderboardInfo;
    for (auto* timetable :
         {&local.refreshesByElapsedTimeSinceEventStarted, &local.refreshesByElapsedTimeSincePlayerScoreLastUpdated}) {
        *timetable = {{60, true}};
        time = start;
        auto table = Make();
        table->SubmitPlayerScore(0);
        const auto hoursPlayed = [&](DateTime shown) {
            time = shown;
            table->Update();
            return Sum(*table) / 9;
        };
        EXPECT_EQ(hoursPlayed(start + TimeSpan::FromHours(5)), 5);
        EXPECT_EQ(hoursPlayed(start + TimeSpan::FromHours(1)), 5);
        EXPECT_EQ(hoursPlayed(DateTime(1970, 1, 1)), 5);
        // In the second pass, hours count from the last score, which is now in 1970. Neither the
        // two hours that follow nor the jump back to the present may add points; only the sixth
        // hour is new.
        table->SubmitPlayerScore(0);
        EXPECT_EQ(hoursPlayed(DateTime(1970, 1, 1, 2)), 5);
        EXPECT_EQ(hoursPlayed(start + TimeSpan::FromHours(5)), 5);
        EXPECT_EQ(hoursPlayed(start + TimeSpan::FromHours(6)), 6);
        table->Forget();
        timetable->clear();
    }
}

TEST_F(Leaderboards, ShuffledRefreshTimesOccurOncePerTurn) {
    AddPointsRule(1, 10);
    // In whatever order they are shuffled, 10, 20 and 30 minutes add up to one hour, so each turn
    // ends exactly on the hour after three steps.
    info.localLeaderboardInfo.refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated = {{10}, {20}, {30}};
    auto table = Make();
    for (int turn = 1; turn <= 3; ++turn) {
        time += TimeSpan::FromHours(1);
        table->Update();
        EXPECT_EQ(Sum(*table), 9 * 3 * turn);
    }
    const auto seconds = table->GetNextRegisteredRefreshesInSeconds();
    // 69 of the 72 hours are left, with 3 steps each: 207, including one at the very end.
    EXPECT_EQ(seconds.size(), 3u * (3 * 24 - 3)) << "there must be times until the end";
    time = table->NextRefresh().value();
    // The seconds count from the call, three hours after the start. `time` has moved since then,
    // so it can't serve as the origin.
    EXPECT_EQ(seconds.front(), (time - start).TotalSeconds() - 3 * 3600);
    table->Update();
    EXPECT_EQ(Sum(*table), 9 * (3 * 3 + 1));
}

TEST_F(Leaderboards, OpponentsPauseRepeatedly) {
    AddPointsRule(1, 10, 2, 60);
    auto table = Make();
    for (int day = 1; day <= 3; ++day) {
        // Two of the five steps bring points, then the pause of 60 minutes begins; a day later it
        // is over. The sums are 18, 36 and 54.
        for (int step = 0; step < 5; ++step) table->RefreshLeaderboard(true);
        EXPECT_EQ(Sum(*table), 9 * 2 * day);
        time += TimeSpan::FromDays(1);
    }
}

TEST_F(Leaderboards, FrozenPlayersKeepTheirScore) {
    AddPointsRule(1, 10);
    auto table = Make();
    const std::string frozen = table->GetLeaderboard().front().userId;
    table->FreezeScore(frozen, true);
    table->RefreshLeaderboard(true);
    EXPECT_EQ(Sum(*table), 8);
    EXPECT_EQ(table->GetPlayer(frozen).score, 0);
}

TEST_F(Leaderboards, OpponentsPauseWhileOffline) {
    AddPointsRule(1, 10);
    auto table = Make();
    table->InternetStatusChanged(false);
    // The step is held back, not lost: the sum stays at the player's 2 points until the network
    // returns, then 9 are added.
    table->RefreshLeaderboard(true);
    table->SubmitPlayerScore(2);
    EXPECT_EQ(Sum(*table), 2);
    table->InternetStatusChanged(true);
    EXPECT_EQ(Sum(*table), 11);
}

TEST_F(Leaderboards, GoingOfflineDoesNotImproveThePlace) {
    AddPointsRule(1, 10);
    auto table = Make();
    table->SubmitPlayerScore(1);
    table->InternetStatusChanged(false);
    // Two steps are needed: after one, opponents would only tie with the player, who comes first
    // in ties. After two, all nine have more points.
    for (int i = 0; i < 2; ++i) table->RefreshLeaderboard(true);
    table->SetRunning(false);
    EXPECT_EQ(table->GetPlayer().position, 1) << "without a network, the place must stay as the player has seen it";
    table->Settle();
    EXPECT_EQ(table->GetPlayer().position, 10) << "Settle() must apply what opponents have won meanwhile";
}

TEST_F(Leaderboards, RivalPlaysUntilBackInFront) {
    BotLogic rival{.position = 2, .actionsCountAfterActivate = 3};
    rival.scoringLogicByResults = {{true, {RandomFromPool, {4}}}, {false, {RandomFromPool, {4}}}};
    rival.cooldownMinutes = 60;
    Rules().botLogics.push_back(rival);
    auto table = Make();
    const int place = 2;
    const std::string id = table->GetLeaderboard().at(place - 1).userId;
    table->SubmitPlayerScore(10);
    // With steps of 4, the third passes the player's 10 points and is also the last allowed
    // action, so the fourth refresh adds nothing.
    for (const int expected : {4, 8, 12, 12}) {
        table->RefreshLeaderboard(false);
        EXPECT_EQ(table->GetPlayer(id).score, expected);
    }
    // The player now has 20 points and the rival 12, but no time has passed since the last step,
    // so the 60 minutes of rest still hold.
    table->SubmitPlayerScore(10);
    table->RefreshLeaderboard(true);
    EXPECT_EQ(table->GetPlayer(id).score, 12) << "the rival must rest after their last step";
    time += TimeSpan::FromHours(2);
    for (int i = 0; i < 3; ++i) table->RefreshLeaderboard(true);
    EXPECT_EQ(table->GetPlayer(id).score, 12) << "the rival must wait until the player gets points";
    table->SubmitPlayerScore(1);
    table->RefreshLeaderboard(true);
    EXPECT_EQ(table->GetPlayer(id).score, 16);
}

TEST_F(Leaderboards, RivalsAreReadFromOldSaves) {
    LocalLeaderboardsStorageV1 old;
    auto& data = old.Leaderboards["world_lb"];
    data.players = {{"bot_a", 9}, {me, 5}, {"bot_b", 3}};
    data.dedicatedBots = {{1, "bot_a"}, {3, "gone"}};
    LocalLeaderboardsStorage now;
    ASSERT_TRUE(now.MigrateFormPrevVersion(storage, old));
    const auto& kept = now.Leaderboards.at("world_lb");
    // Opponents get their index in the list as their new id, while the player keeps theirs. A
    // rival whose old id is not among the players is dropped.
    EXPECT_EQ(kept.players[0].userId, "0");
    EXPECT_EQ(kept.players[1].userId, me);
    EXPECT_EQ(kept.players[2].userId, "2");
    ASSERT_EQ(kept.dedicatedBots.size(), 1u);
    EXPECT_EQ(kept.dedicatedBots[0].userId, "0");
}

TEST(LeaderboardScores, FollowTheScoreOfThePlayer) {
    TestApplication app;
    struct Row {
        ScoringLogic logic;
        int player, toWin, min, max;
    };
    // The configured 40 applies while the player has no points; with 25 points the result is 25.
    // Limits may be reversed: {10, 5} gives 5 to 10. An empty pool gives 0.
    for (auto& [logic, player, toWin, min, max] : {
             Row{{SingleEqualsPlayerScore, {40}}, 0, 0, 40, 40},
             Row{{SingleEqualsPlayerScore, {40}}, 25, 0, 25, 25},
             Row{{RandomInRange, {10, 5}}, 0, 0, 5, 10},
             Row{{RandomInRangeToPlayerScore, {10, 5}}, 12, 0, 10, 12},
             Row{{FormulaWithSingleEqualsPlayerScore, {9, 5}}, 3, 0, 0, 0},
             Row{{FormulaWithRandomInRange, {9, 1, 2}}, 5, 0, 3, 4},
             Row{{RandomInRangeFromPlayerScore, {9, 8}}, 6, 0, 6, 8},
             Row{{FormulaWithRandomTwoInRageToSingle, {100, 4, 0, 2}}, 0, 0, 25, 49},
             Row{{RandomFromPool, {}}, 0, 0, 0, 0},
         })
        for (int i = 0; i < 30; ++i) {
            const int score = logic.Calculate(player, toWin);
            EXPECT_TRUE(score >= min && score <= max) << Base::NameOf(logic.scoreChooserType) << ' ' << score;
        }
}

TEST(LeaderboardBalance, IsTheMeanOfOtherDaysWithWins) {
    FeatureLeaderboardBalanceSave save;
    DateTime day(2026, 12, 21, 12);
    EXPECT_EQ(save.Average(day, 7), 0);
    const auto win = [&](int count) {
        for (int i = 0; i < count; ++i) save.AddWin(day, 7);
    };
    win(5);
    EXPECT_EQ(save.Average(day, 7), 0) << "today's levels must not count";
    day += TimeSpan::FromDays(3);
    win(2);
    // The two days without wins in between are left out; counting them as 0 would lower the mean.
    EXPECT_EQ(save.Average(day, 7), 5);
    day += TimeSpan::FromDays(1);
    // The mean of 5 and 2 is 3.5, which is rounded up.
    EXPECT_EQ(save.Average(day, 7), 4);
    for (int i = 0; i < 20; ++i, day += TimeSpan::FromDays(1)) win(1);
    // Older days are removed, so the save does not grow beyond the 7 days asked for.
    EXPECT_EQ(save.Statistics.size(), 7u);

    // The clock is a year ahead for a week, and is then set right
    day += TimeSpan::FromDays(365);
    for (int i = 0; i < 7; ++i, day += TimeSpan::FromDays(1)) win(30);
    // 372 = 365 + 7 undoes the jump and the week. Then just the two days with 4 wins may count:
    // those with 30 lie in the future, and they have pushed out those with 1.
    day -= TimeSpan::FromDays(372);
    for (int i = 0; i < 2; ++i, day += TimeSpan::FromDays(1)) win(4);
    EXPECT_EQ(save.Average(day, 7), 4) << "wins with a wrong date must not count for ever";
}

TEST(LeaderboardRules, ConfigNeedsNoEnableField) {
    TestApplication app;
    LeaderboardsConfig config;
    const auto answer = Engine::Json::Parse(R"({"leaderboardInfos":[{"id":"cup"}]})");
    EXPECT_TRUE(config.TryDeserialize(*answer, ZephOnline::FeatureConfigSource::Network));
    // The lookup must find the entry "cup" for a table whose id has a number appended.
    EXPECT_TRUE(config.GetLeaderboardInfo("cup_1"));
}

TEST(LeaderboardRules, WithSenselessScoresAreRefused) {
    TestApplication app;
    LeaderboardsConfig config;
    // One senseless number makes the whole config fail. After a score of 2147483647, a single
    // further point would overflow an int.
    for (const auto& [score, isAccepted] : {std::pair("1000", true), {"-2147483648", false}, {"2147483647", false}}) {
        const auto answer = Engine::Json::Parse(
            R"({"leaderboardInfos":[{"localLeaderboardInfo":{"logicInfosByDifficulty":[{"botLogics":[
                {"scoringLogicToBreakthroughs":{"scores":[1,)" +
            std::string(score) + "]}}]}]}}]}");
        EXPECT_EQ(config.TryDeserialize(*answer, ZephOnline::FeatureConfigSource::Network), isAccepted) << score;
    }
}

TEST(RemoteLeaderboard, IsEmpty) {
    RemoteLeaderboard board("world");
    // The submitted score can't be read back from the table, and -1 means that there is no bot to
    // add.
    board.SubmitScore("player", 10);
    EXPECT_TRUE(board.GetLeaderboard(0, 50).empty());
    EXPECT_TRUE(board.GetNextRegisteredRefreshesInSeconds().empty());
    EXPECT_EQ(board.GetNextBotIndex(), -1);
}

} // namespace
